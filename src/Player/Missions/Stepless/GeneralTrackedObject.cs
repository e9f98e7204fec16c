using Engine.Base;
using Engine.Scenes;
using Player.Controllers;
using Player.CourseModel.Records;
using Player.Judging;

namespace Player.Missions;

/// <summary>
/// Something in a resource without steps that counts how it is operated. It is done after the first time; every time is
/// recorded.
/// </summary>
public abstract class GeneralTrackedObject : Component
{
    public string stepName = "";

    /// <summary>Seconds since the operation before; 0 if it may take as long as it likes.</summary>
    public int expectTime;

    /// <summary>What the operation is good for.</summary>
    public string tipsContent = "";

    public GeneralSrcInfo? MyGeneralSrcInfo { get; private set; }
    public SrcOpStep objOpStep => run.Record;
    public bool IsFinished => run.IsFinished;

    /// <summary>The window shows what has changed.</summary>
    public Action? uiActionFinishingEvent { get; set; }

    private readonly RunStep run = new();

    internal StepPoints Points => run.Points;

    /// <summary>An object that stands alone is judged all the same.</summary>
    private Run Run => MyGeneralSrcInfo != null ? MyGeneralSrcInfo.Run : field ??= new();

    [Authored] public float fullScoreOfStep { get => Points.Full; set => Points.Told = value; }
    public float GetFullScoreOfStep => Culture.Round(fullScoreOfStep, 1);
    public float minusScoreOfStep => Points.Lost;
    public float scoreOfStep => Points.Taken;
    public float GetScore => Culture.Round(scoreOfStep, 1);

    protected override void OnWake()
    {
        MyGeneralSrcInfo = Owner.GetAbove<GeneralSrcInfo>();
        SetTrackingAction();
    }

    /// <summary>Has whoever notices the operation call <see cref="TrackSelf"/>.</summary>
    protected abstract void SetTrackingAction();

    public void SetFullScoreOfStep(float points) => fullScoreOfStep = points;

    /// <summary>It was operated.</summary>
    public void TrackSelf(string operatingDesc)
    {
        RecordSrcOpStepInfo(operatingDesc);
        if (MyGeneralSrcInfo != null) MyGeneralSrcInfo.UpdateFinishingStep(this);
    }

    public virtual void RecordSrcOpStepInfo(string operatingDesc)
    {
        if (MyGeneralSrcInfo != null) MyGeneralSrcInfo.UpdatePreSimpleOpStep();
        UpdateObjOpStep(operatingDesc);
        if (MyGeneralSrcInfo != null) MyGeneralSrcInfo.Note(this, operatingDesc);
    }

    public void UpdateObjOpStep(string operatingDesc)
    {
        var verdicts = objOpStep.evaluation;
        CalScoreOfStep();
        Run.Write(run, MyGeneralSrcInfo != null ? MyGeneralSrcInfo.srcSimpleOpSteps.Count : 0, stepName, tipsContent, expectTime, eachTime: true);
        objOpStep.evaluation = verdicts + GeneralSrcInfo.Operated;
        if (operatingDesc.Length > 0) objOpStep.ext_data = operatingDesc;
        uiActionFinishingEvent?.Invoke();
    }

    public void CalScoreOfStep() => Run.Finish(run, expectTime, eachTime: true);

    /// <summary>Takes points, which are missing from the next operation on.</summary>
    public void MinusScoreOfStep(float points, string reason)
    {
        Points.Lose(points);
        Explain(reason, $"操作错误，扣除【{Culture.Text(points)}分】;\n");
    }

    public void MinusOperateScoreOfStepByRatio(float ratio, string reason)
    {
        var points = Culture.Round(Math.Clamp(ratio, 0, 1) * fullScoreOfStep, 1);
        Points.Lose(points);
        Explain(reason, $"操作扣分：从本步骤总分【{Culture.Text(GetFullScoreOfStep)}分】中扣除【{Culture.Text(points)}分】；\n");
    }

    private void Explain(string reason, string usual)
    {
        var note = reason.Length > 0 ? reason : usual;
        run.Explain(note, note.TrimEnd());
    }
}

/// <summary>Counts the clicks on an actor.</summary>
public sealed class GeneralTrackedActor : GeneralTrackedObject
{
    public Actor? targetActor;

    /// <summary>What the report says was done.</summary>
    public string trackedInfo = "";

    protected override void OnWake()
    {
        if (stepName.Length == 0) stepName = "操作" + Owner.Name;
        base.OnWake();
    }

    protected override void SetTrackingAction()
    {
        if (targetActor != null) targetActor.trackingAction = () =>
        {
            if (MyGeneralSrcInfo != null) MyGeneralSrcInfo.BeginByHand();
            TrackSelf(trackedInfo);
        };
    }
}
