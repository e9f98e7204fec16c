using System.Numerics;
using Engine.Animation.Tweens;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Judging;

namespace Player.Missions;

/// <summary>The panel of a question whose options are things. It floats in the scene and is worked like anything there.</summary>
public sealed class CommonChoosable3DTrigger : Component, ILangView
{
    private const float Leaving = 0.3f;

    [Part("Title")] public SceneText titleText = null!;
    [Part("Options")] public SceneObject choosableTriggerOptionTranParent = null!;
    [Part("Option")] public CommonChoosable3DTriggerOption choosableTriggerOption = null!;

    /// <summary>Stands behind everything, and keeps clicks from what is behind it. It hangs from its upper edge.</summary>
    [Part("Board")] public SceneObject board = null!;
    [Part("Result")] public SceneObject? resultTran;
    [Part("Confirm")] public CommonChoosable3DTriggerConfirm choosableTriggerConfirm = null!;
    [Part("Close")] public CommonChoosable3DTriggerClose choosable3DTriggerClose = null!;

    /// <summary>Letters in a line of the explanation; 0 for one line.</summary>
    public int resultLineLength = 18;

    private Common3DChoosingStep step = null!;
    private ShownAnswer answer;
    private bool isExecuted;

    /// <summary>The answer counts; the learner may still be reading why.</summary>
    public bool IsJudged { get; private set; }

    public List<CommonChoosable3DTriggerOption> choosable3DTriggerOptionsList { get; } = [];

    private CommonMissionSrc? Mission() => step != null ? step.MyCommonMissionSrc() : null;

    public void InitializeTrigger(Common3DChoosingStep step)
    {
        this.step = step;
        for (var i = 0; i < step.choosableTriggerOptionInfos.Length; i++)
        {
            var made = choosableTriggerOption.Owner.Copy(choosableTriggerOptionTranParent);
            made.LocalPosition = FloatingPanel.Spot(i, step.choosableTriggerOptionInfos.Length);
            made.Active = true;
            choosable3DTriggerOptionsList.Add(made.Get<CommonChoosable3DTriggerOption>()!);
            choosable3DTriggerOptionsList[i].InitializeOption(step.choosableTriggerOptionInfos[i]);
        }
        FloatingPanel.Widen(step.choosableTriggerOptionInfos.Length, board, titleText, resultTran, choosableTriggerConfirm, choosable3DTriggerClose);
        choosableTriggerConfirm.DelegateConfirmAction(Confirm);
        choosable3DTriggerClose.target3DChoosingStep = step;
        choosable3DTriggerClose.targetChoosable3DTriggerGObj = Owner;
        Mission()?.RegisterLangView(this);
        RefreshLanguage();
    }

    public void RefreshLanguage()
    {
        titleText.Text = CommonLang.Text(step, "titleStr", step.titleStr);
        for (var i = 0; i < choosable3DTriggerOptionsList.Count; i++)
        {
            var option = choosable3DTriggerOptionsList[i];
            option.optionText.Text = option.actorName = CommonLang.Text(step, $"choosableTriggerOptionInfos[{i}].optionText", step.choosableTriggerOptionInfos[i].optionText);
        }
        Name(choosableTriggerConfirm, IsJudged ? "继续" : "确定");
        Name(choosable3DTriggerClose, "关闭");
        if (resultTran != null && resultTran.Active) resultTran.GetBelow<SceneText>(inactiveToo: true)!.Text = WrapAnalysis(CurrentAnalysisText());
    }

    private void Name(Actor button, string name) => button.Owner.GetBelow<SceneText>(inactiveToo: true)!.Text = button.actorName = CommonUiLang.Text(step, name);

    protected override void OnDestroy() => Mission()?.UnregisterLangView(this);

    /// <summary>What the confirm button does, by how far the question has come.</summary>
    private void Confirm()
    {
        if (isExecuted) return;
        if (IsJudged)
        {
            if (answer.WasSeen) ExecuteTrigger();
        }
        else if (step.IsFinished || choosable3DTriggerOptionsList.Exists(option => option.IsSelected)) ConfirmChoosedOption(isAuto: false);
        else if (MsgWinManager.Instance is var box && box != null)
            box.ShowMsg(CommonUiLang.Text(step, "没做任何选择，确定的话本步骤将不能得分。确定吗？"), CommonUiLang.Text(step, "确定"), () => { if (this != null) ConfirmChoosedOption(isAuto: true); }, destroys: true);
    }

    /// <param name="isAuto">Nothing was chosen, which costs everything.</param>
    public void ConfirmChoosedOption(bool isAuto)
    {
        if (IsJudged) return;
        IsJudged = true;
        answer.Show();
        QuestionJudge.Judge(step, step.choosableTriggerOptionInfos, i => choosable3DTriggerOptionsList[i].IsSelected, isAuto, "自动完成本步骤扣分；", Scoring.MissedNote);
        if (Mission() is { IsExamine: true })
        {
            ExecuteTrigger();
            return;
        }
        foreach (var option in choosable3DTriggerOptionsList) option.ShowResult();
        Name(choosableTriggerConfirm, "继续");
        // What was answered stands: the only way is on.
        choosable3DTriggerClose.Owner.Active = false;
        if (resultTran != null && CurrentAnalysisText() is { Length: > 0 } why) FloatingPanel.Explain(resultTran, WrapAnalysis(why), board, choosableTriggerConfirm, choosable3DTriggerClose);
        FloatingPanel.Unfold(choosableTriggerConfirm.Owner);
    }

    public void ExecuteTrigger()
    {
        if (isExecuted) return;
        isExecuted = true;
        Tween.Scale(Owner, Vector3.Zero, Leaving);
        foreach (var option in choosable3DTriggerOptionsList)
            if (option.IsSelected) option.optionInfo.selectedEvent.Invoke();
        if (step.myDatum != null) step.myDatum.SetRightValue();
        var done = step;
        if (step.responseBehaviourWhenTrigger != null) step.responseBehaviourWhenTrigger.Execute(() =>
        {
            if (done != null) done.FinishSelf();
            if (this != null) Owner.Destroy();
        });
    }

    private string CurrentAnalysisText() => CommonLang.Text(step, "analysisStr", step.analysisStr) is { Length: > 0 } why ? why : step.TipsText;

    private string WrapAnalysis(string text) => FloatingPanel.Wrap(text, resultLineLength);
}
