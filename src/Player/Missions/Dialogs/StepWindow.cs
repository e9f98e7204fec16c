using Engine.Interface;
using Engine.Scenes;
using Player.Core;

namespace Player.Missions;

/// <summary>
/// The window of a step. It is judged once: from the press that carries the step out, its buttons do nothing more. The step is
/// finished when the scene has answered.
/// </summary>
public abstract class StepWindow : Component, ILangView
{
    private WindowStep? step;
    private ShownAnswer answer;

    /// <summary>The step was carried out; the scene may still answer.</summary>
    protected internal bool IsExecuted { get; private set; }

    /// <summary>The answer counts; the learner may still be reading why. From now on nothing costs points.</summary>
    public bool IsJudged
    {
        get;
        protected set
        {
            Mission()?.Operated();
            field = value;
            answer.Show();
        }
    }

    /// <summary>Goes on: what was answered stands.</summary>
    public abstract void ExecuteTrigger();

    /// <summary>The step was done for the learner, or before: the window has only to be put away.</summary>
    protected bool IsDone => step != null && step.IsFinished;

    internal bool GivesWay => !IsExecuted && step != null && step.HasWayBack;

    protected CommonMissionSrc? Mission() => step != null ? step.MyCommonMissionSrc() : null;

    protected bool IsExamine => Mission() is { IsExamine: true };

    public virtual void InitializeTrigger(WindowStep step)
    {
        this.step = step;
        Owner.Get<Window>()!.Open();
        Mission()?.RegisterLangView(this);
        RefreshLanguage();
    }

    public abstract void RefreshLanguage();

    /// <summary>Whoever opens it can write at once, also after a double click: its second press takes the keys back to the scene.</summary>
    internal virtual void TakeKeys() { }

    protected override void OnEnable()
    {
        if (step == null) return;
        Mission()?.RegisterLangView(this);
        RefreshLanguage();
    }

    protected override void OnDisable() => Mission()?.UnregisterLangView(this);

    protected string Text(string path, string fallback) => CommonLang.Text(step, path, fallback);

    protected string Fixed(string text) => CommonUiLang.Text(Mission(), text);

    /// <summary>Asks before something that costs points or loses what was done.</summary>
    protected void Ask(string question, Action confirmed)
    {
        var box = MsgWinManager.Instance;
        if (box != null) box.ShowMsg(Fixed(question), Fixed("确定"), () =>
        {
            // The answer may come when the window has gone on.
            if (this != null && !IsExecuted) confirmed();
        }, destroys: true);
    }

    /// <summary>The learner has read how it was.</summary>
    protected void GoOn()
    {
        if (answer.WasSeen) ExecuteTrigger();
    }

    /// <returns>False if it was carried out before.</returns>
    protected bool Execute(Action? told = null)
    {
        if (IsExecuted || step == null) return false;
        IsExecuted = true;
        var group = Owner.GetOrAdd<Group>();
        (group.Interactable, group.BlocksPointers) = (false, false);
        Owner.Get<Window>()!.Close();
        if (Mission() is { } mission && mission.trigger2DViewer != null) mission.trigger2DViewer.CloseWindow();
        told?.Invoke();
        var done = step;
        if (step.responseBehaviourWhenTrigger != null) step.responseBehaviourWhenTrigger.Execute(() =>
        {
            if (done != null) done.FinishSelf();
            if (this != null) Owner.Destroy();
        });
        return true;
    }
}
