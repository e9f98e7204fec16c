using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.Missions;

namespace Player.TaskFlow;

/// <summary>
/// Does a step by a control on a canvas and a button that confirms it. What is chosen becomes a value, which is judged when it
/// is confirmed.
/// </summary>
public abstract class UITrigger : Component
{
    private const float ShareOfPenDisplay = 0.58f;

    public TaskDatum? triggerDatum;
    public Button? confirmBtn;
    public ResponseBehaviour? responseBehaviourWhenTrigger;

    [NotAuthored] public QVStep? targetStep;

    private ShownAnswer shown;

    /// <summary>What it stands at when it appears.</summary>
    private string? offered;

    internal virtual bool CanBeConfirmed => confirmBtn != null;

    /// <summary>What is chosen at the moment.</summary>
    protected abstract string Chosen { get; }

    /// <summary>The window in which Enter confirms, from the first choice on: before, it means something else that stands there.</summary>
    private FocusScope? waiting;

    protected override void OnEnable()
    {
        shown.Show();
        offered = null;
        if (Owner.Get<FocusScope>() is { enterAgrees: true } window) (waiting, window.enterAgrees) = (window, false);
    }

    protected override void OnStart()
    {
        if (confirmBtn != null) confirmBtn.onClick.Add(Confirm);
        else Log.Error("没有指定confirmBtn，本步骤只能用提交按钮完成", source: this);
    }

    /// <summary>Fires as it stands. The step does not wait for the scene's answer.</summary>
    public void ExecuteTrigger()
    {
        if (responseBehaviourWhenTrigger != null) responseBehaviourWhenTrigger.Execute();
        if (triggerDatum != null)
        {
            triggerDatum.SetValue(Chosen);
            if (targetStep != null) targetStep.Judge(triggerDatum);
        }
        DriveStep();
    }

    /// <summary>Does the step for the learner; the control is not needed any more.</summary>
    public void AutoExecuteTrigger()
    {
        if (responseBehaviourWhenTrigger != null) responseBehaviourWhenTrigger.Execute();
        QVStep.PutRight(triggerDatum);
        DriveStep();
        Owner.Destroy();
    }

    public void DriveStep()
    {
        if (targetStep != null) targetStep.FinishSelf();
    }

    /// <summary>The same under the name that scenes know.</summary>
    public void Operate() => DriveStep();

    /// <summary>Shows a value while it is being chosen; only what is confirmed is noted.</summary>
    protected void Try(string text)
    {
        if (waiting != null && text != offered) waiting.enterAgrees = true;
        if (triggerDatum != null) triggerDatum.SetValue(text, recordOperation: false);
    }

    /// <summary>Before the light pen's display the content fills its share of the place, in the middle. On a panel, the first part is only its title.</summary>
    protected override void OnLateUpdate()
    {
        offered ??= Chosen;
        if (!OcuviaStepView.Active() || Owner.ChildCount == 0 || Owner.Get<Stack>() is not null || Owner.Get<Rect>() is not { } place || Owner.Child(0).Get<Rect>() is not { } content) return;
        if (MathF.Abs(place.Size.Y) < 1 || MathF.Abs(content.Size.Y) < 1) return;
        content.Owner.LocalScale = new(MathF.Abs(place.Size.Y) * ShareOfPenDisplay / MathF.Abs(content.Size.Y));
        content.Offset = default;
    }

    private void Confirm()
    {
        // A slow double click means the control before, whose button was there. Whoever has chosen something has seen this one.
        if (!shown.WasRead && Chosen == offered) return;
        ExecuteTrigger();
        Owner.Active = false;
    }
}
