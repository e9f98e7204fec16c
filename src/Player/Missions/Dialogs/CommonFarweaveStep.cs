using System.Xml;
using Engine.Audio;
using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Judging;

namespace Player.Missions;

/// <summary>A step that a device or an AI service finishes and scores, through the bridge.</summary>
public sealed class CommonFarweaveStep : CommonStepBase
{
    /// <summary>Off while the step is locked.</summary>
    public SceneObject[] farweaveObjects = [];
    public bool needConfirmBeforeFinishing;
    public CommonResponseBehaviour? responseBehaviourWhenTrigger;

    private bool isResponding, toldToBegin;
    private List<StepActor>? finishers;

    /// <summary>The question is still to come, or more was sent while it stood there: a sensor sends in each frame.</summary>
    private bool isWanted, goesOn;

    /// <summary>
    /// When a device last said what an answer is worth, and when it gave that one. The worth may be known only later; what is
    /// said of it again counts no more.
    /// </summary>
    private long ratedFrame = -1, drivenFrame = -1;

    /// <summary>Another box may take the place of the question, and then nobody answers it.</summary>
    private string? asked;

    public bool IsActive => IsActiveStep;
    public override bool TrigerIsActive => IsActiveStep;
    internal override bool IsAnswered => isResponding;

    private bool IsGiven => IsFinished || isResponding || isWanted || IsAsking;
    private bool IsAsking => MsgWinManager.Instance is var box && box != null && box.isOpen && box.tipsText.Text == asked;

    /// <summary>What ends the step when it is clicked, because its author has wired it so.</summary>
    internal override IEnumerable<Actor?> ToClick => finishers ??= MyCommonMissionSrc() is not { } mission ? []
        : mission.Owner.GetAllBelow<StepActor>(inactiveToo: true).FindAll(actor => actor.clickEvent.Authored.Any(call => ReferenceEquals(call.Target, this)));

    // Whatever comes out of the bridge finishes the step; what it is does not matter.

    public void DriveFinishStep() => DriveStep();

    public void DriveFinishStepByBoolEvent(bool value) => DriveStep();

    public void DriveFinishStepByIntEvent(int value) => DriveStep();

    public void DriveFinishStepByFloatEvent(float value) => DriveStep();

    public void DriveFinishStepByFloatEvent(XmlNode value) => DriveStep();

    public void DriveFinishStepByStringEvent(string value) => DriveStep();

    public void DriveFinishStepByAudioClipEvent(AudioClip value) => DriveStep();

    public void DriveFinishStepByTextureEvent(Texture value) => DriveStep();

    /// <summary>What the answer was worth, from 0 to 1. Each call takes what is missing.</summary>
    public void SetNormalizationScore(float score)
    {
        if (IsEarly()) return;
        // A device may give an answer first and rate it in the same breath: an earlier one's worth says nothing of that.
        var isOfThis = drivenFrame == Time.Frame && ratedFrame < drivenFrame;
        if (IsGiven && ratedFrame >= 0 && !isOfThis) return;
        ratedFrame = Time.Frame;
        score = Math.Clamp(score, 0, 1);
        if (1 - score >= 1e-6f) MinusOperateScoreOfStepByRatio(1 - score, "数据Farweave自动按规则计算赋值扣分。");
    }

    public override void ShowStepTips()
    {
        ShowFromTipCamera();
        ShowPaidHint(tipsContent + Scoring.HintMark);
    }

    public override void LockStep() => Switch(false);

    public override void UnlockStep() => Switch(true);

    protected override bool IsDoneForLearner => true;

    protected override void OnAutoExecuteStep() => OnDriveStep();

    protected override void OnUndoAction() => ratedFrame = -1;

    /// <summary>What devices send by themselves begins nothing and costs nothing: the learner may still choose how he wants to work. He hears once that he has to begin.</summary>
    private bool IsEarly()
    {
        if (MyCommonMissionSrc() is not { IsEarly: true } mission) return false;
        toldToBegin = toldToBegin || IsActiveStep && !mission.IsArriving && mission.RefuseEarly();
        return true;
    }

    private void DriveStep()
    {
        // A device goes on sending when the step is done: that is no repetition by the learner.
        if (IsFinished || IsEarly()) return;
        // While the scene answers or the learner is asked, more events say nothing new.
        var box = MsgWinManager.Instance;
        if (isResponding) return;
        if (!IsGiven) drivenFrame = Time.Frame;
        if (!needConfirmBeforeFinishing || box == null) OnDriveStep();
        else if (IsAsking) goesOn = true;
        else
        {
            isWanted = true;
            Ask(box);
        }
    }

    protected override void OnUpdate()
    {
        // It may have been done for him meanwhile.
        isWanted &= !IsFinished && !isResponding;
        if (isWanted && MsgWinManager.Instance is var box && box != null) Ask(box);
    }

    /// <summary>The learner may just be asked whether he wants to leave: that goes first.</summary>
    private void Ask(MsgWinManager box)
    {
        if (box.IsTaken) return;
        isWanted = goesOn = false;
        box.ShowMsg($"步骤【{stepName}】将按当前的操作提交数据，是否确定", "确定", () =>
        {
            if (this != null) OnDriveStep();
        }, () =>
        {
            if (goesOn) box.LetLeave();
        }, destroys: true);
        asked = box.tipsText.Text;
    }

    private void OnDriveStep()
    {
        if (responseBehaviourWhenTrigger == null || isResponding) return;
        isResponding = true;
        MyCommonMissionSrc()?.Operated();
        responseBehaviourWhenTrigger.Execute(() =>
        {
            isResponding = false;
            if (this != null) FinishSelf();
        });
    }

    private void Switch(bool active)
    {
        foreach (var part in farweaveObjects)
            if (part != null) part.Active = active;
    }
}
