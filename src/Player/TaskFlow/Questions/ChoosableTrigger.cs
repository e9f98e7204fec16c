using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Judging;
using Player.Missions;

namespace Player.TaskFlow;

/// <summary>
/// A question with options of which several may be right. The first press on confirm judges and explains, the second goes on.
/// Its kinds differ in what an option is.
/// </summary>
public abstract class ChoosableTrigger : Component
{
    protected const float LeavingTime = 0.5f;

    private enum Stage { Choosing, Confirmed, Executed }

    [NotAuthored] public QVStep? targetStep;
    [NotAuthored] public ResponseBehaviour? responseBehaviourWhenTrigger;
    [NotAuthored] public TaskDatum? myDatum;
    [NotAuthored] public string analysisStr = "";
    [NotAuthored] public bool followTriggerCamera;

    private Stage stage;
    private ShownAnswer answer;
    private bool hasLeft;

    public bool selectWrongAnswer { get; protected set; }
    public bool unselectRightAnswer { get; protected set; }

    /// <summary>The answers count: nobody can change them any more.</summary>
    internal bool IsConfirmed => stage != Stage.Choosing;

    /// <summary>What the confirm button does, by how far the question has come. A third press does nothing.</summary>
    public void PressConfirm()
    {
        if (stage != Stage.Choosing)
        {
            if (answer.WasSeen) ExecuteTrigger();
        }
        else if (!HasChoice && MsgWinManager.Instance is var box && box != null)
            box.ShowMsg("没做任何选择，确定的话会影响本步骤的得分。确定吗？", "确定", () => { if (this != null) ConfirmChoosedOption(isAuto: false); }, destroys: true);
        else ConfirmChoosedOption(isAuto: false);
    }

    /// <summary>Shows the answer; the learner reads it and goes on himself.</summary>
    public void AutoExecuteTrigger() => ConfirmChoosedOption(isAuto: true);

    /// <param name="isAuto">The step has cost its points already.</param>
    public void ConfirmChoosedOption(bool isAuto)
    {
        if (IsConfirmed) return;
        Log.Info("确定选择", this);
        stage = Stage.Confirmed;
        answer.Show();
        var why = HasChoice ? "" : QuestionJudge.Empty;
        ShowResult();
        if (targetStep == null || isAuto) return;
        if (selectWrongAnswer) targetStep.MinusOperateScoreOfTask(Scoring.WrongValue, "");
        else if (unselectRightAnswer) targetStep.MinusOperateScoreOfTask(Scoring.WrongChoice, why);
    }

    public void ExecuteTrigger()
    {
        if (stage != Stage.Confirmed) return;
        stage = Stage.Executed;
        if (Camera == null) Log.Info("没有设置触发预置摄像头", this);
        else if (!followTriggerCamera) PreView.Align(Camera, CtrllerUtility.ParsePreCamTarget(Camera, 1), fade: false, locked: false);
        foreach (var chosen in Chosen()) chosen.Invoke();
        if (responseBehaviourWhenTrigger != null) responseBehaviourWhenTrigger.Execute();
        if (myDatum != null) Note(myDatum);
        if (targetStep != null) targetStep.BeginAnswer();
        ResponseHost.Current.StartRoutine(FinishLater());
    }

    /// <summary>For scenes.</summary>
    public void DriveStep()
    {
        if (targetStep != null) targetStep.FinishSelf();
    }

    /// <summary>Takes the question away, once.</summary>
    public void Leave()
    {
        if (hasLeft) return;
        hasLeft = true;
        Remove();
    }

    /// <summary>Shows the question in the language that the learner has chosen now. What is marked stays marked.</summary>
    internal virtual void RefreshLanguage() => LessonLanguage.Relabel(Owner);

    /// <summary>The learner has marked an option.</summary>
    protected abstract bool HasChoice { get; }

    protected abstract void Remove();

    /// <summary>Colours the options, and says what was wrong and why.</summary>
    protected abstract void ShowResult();

    /// <summary>What the scene does on the options that the learner has chosen.</summary>
    protected abstract IEnumerable<SceneEvent> Chosen();

    protected virtual void Note(TaskDatum datum) => datum.SetRightValue();

    private Camera? Camera => targetStep == null ? null : targetStep.TriggerCam;

    private IEnumerator<IWait?> FinishLater()
    {
        var seconds = responseBehaviourWhenTrigger == null ? 0 : responseBehaviourWhenTrigger.behaviourTime;
        for (var begun = Now; Now - begun < seconds;)
        {
            if (followTriggerCamera && Camera != null) PreView.Follow(Camera, CtrllerUtility.ParsePreCamTarget(Camera, 1));
            yield return null;
        }
        if (targetStep != null) targetStep.FinishSelf();
        if (this != null) Leave();
    }
}
