using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Interface;

public enum StepState { NotYet, Current, Finished }

/// <summary>A step of a mission in its list: the square with its number, its text and the ground show how it stands.</summary>
public sealed class StepRow : Component
{
    /// <summary>The square with the number.</summary>
    public Image? status;
    public Label? number, label;

    [Authored] public StepState State { get; set { field = value; Show(); } }

    protected internal override void OnWake() => Show();

    private void Show()
    {
        var (signal, state) = State switch
        {
            StepState.Finished => (new Color(0, 1, 0), WidgetState.Right),
            StepState.Current => (new Color(0, 1, 1), WidgetState.Chosen),
            _ => (Color.White, WidgetState.Rest),
        };
        if (status != null) status.Color = signal;
        if (number != null) number.Color = Looks.StepNumber(state).Text;
        if (label != null) label.Color = Theme.ColorOf(state == WidgetState.Right ? "text2" : "text1");
        if (Owner != null && Owner.Get<Box>() is { } box) box.Fill = Theme.ColorOf(state == WidgetState.Chosen ? "selected" : "none");
    }
}
