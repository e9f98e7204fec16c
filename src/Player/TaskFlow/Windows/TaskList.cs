using Engine.Base;
using Engine.Files;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.CourseModel;
using Player.Hub;
using Player.Judging;

namespace Player.TaskFlow;

/// <summary>The list of groups, tasks and steps, with three buttons that help with the current step.</summary>
public sealed class TaskList : FlowList
{
    private const float FlashSeconds = 5;

    [Part] public Button tipsBtn = null!, autoExecuteBtn = null!, submitCurStepBtn = null!;

    private TaskFlowSrc? mission;
    private bool? offered;

    /// <summary>What the button was pressed for: once is enough, also while the learner has yet to confirm.</summary>
    private QVStep? doneByItself;

    /// <summary>A click that comes just as a step ends means that one, and not the next: there is no question before it costs all points.</summary>
    private ShownAnswer opened;
    private QVStep? known;

    protected override void OnStart()
    {
        base.OnStart();
        tipsBtn.IsUnread = autoExecuteBtn.IsUnread = submitCurStepBtn.IsUnread = _ => !opened.WasRead;
    }

    /// <summary>Its buttons come to stand where 继续任务 was.</summary>
    internal void Appear() => opened.Show();

    /// <summary>Only for the current step, and not while the scene answers: what is done is done.</summary>
    protected override void OnUpdate()
    {
        base.OnUpdate();
        var step = Current();
        if (step != null && step != known)
        {
            known = step;
            opened.Show();
        }
        tipsBtn.Interactable = step != null && step.tipsContent.Length > 0;
        autoExecuteBtn.Interactable = step != null && step != doneByItself;
        submitCurStepBtn.Interactable = step != null && step.MaySubmit;
        if (mission != null && mission.Started != offered) ShowPrices(mission.Started);
    }

    private QVStep? Current() => mission != null && mission.CurStep() is { IsJudged: false } step ? step : null;

    public void OpenMission() => mission!.myTaskStepViewer!.OpenMission();

    public void ShowTips()
    {
        if (Current() is not { } step) return;
        step.ShowTips();
        if (step.switchNextStepNeedManual) submitCurStepBtn.Owner.GetOrAdd<ButtonHighLighter>().FlashOn(FlashSeconds);
    }

    public void AutoExecute()
    {
        if (Current() is not { } step) return;
        Log.Info($"自动完成：当前子任务的第{step.NumInTask}步", this);
        doneByItself = step;
        step.AutoExecute();
    }

    public void SubmitCurStep()
    {
        if (Current() is { } step) step.SubmitStepManuall();
    }

    public void OpenMedia(ExtMedia media)
    {
        if (CtrllerManager.instance == null || CtrllerManager.instance.LoadExtSourceAction is not { } open) return;
        if (media is ExtVideo video && mission!.srcUrl is { Length: > 0 } bundle)
            StartRoutine(FilmBeside.Find(bundle, Address.Name(video.absoluteUrl), found => open(new ExtVideo { mediaName = video.mediaName, absoluteUrl = found }, null)));
        else Outgoing.For(mission == null ? "" : mission.Owner.Origin, () => open(media, null));
    }

    public void InitializeTaskFlowInfo(TaskFlowSrc mission)
    {
        (this.mission, offered) = (mission, null);
        Show(mission);
    }

    internal override void ShowMedia(Rows buttons, FlowTask task) => buttons.Show(((QVTask)task).Media, (Button button, ExtMedia media) =>
    {
        button.Label!.Text = Wording.Of(media.mediaName);
        button.Owner.GetBelow<Icon>(inactiveToo: true)!.Glyph = ResourceKind.OfMedia(media).Icon;
    });

    private void ShowPrices(bool started)
    {
        offered = started;
        const string locked = "开始任务后可用";
        tipsBtn.Owner.Get<Tooltip>()!.Text = Wording.Of(started ? Scoring.HintTip : locked);
        autoExecuteBtn.Owner.Get<Tooltip>()!.Text = Wording.Of(started ? Scoring.DoneTip : locked);
        submitCurStepBtn.Owner.Get<Tooltip>()!.Text = started ? "" : Wording.Of(locked);
    }
}
