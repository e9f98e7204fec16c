using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>
/// A step of a mission in its list. The colour that logic gives the square with its number says how it stands, and the
/// whole row follows: green finished, cyan to be done now, white not yet.
/// </summary>
public sealed class StepRow : Component
{
    private Color? shown;

    /// <summary>The square with the number.</summary>
    public Image? status;
    public Label? number, label;

    protected internal override void OnEnable() => shown = null;

    protected internal override void OnLateUpdate()
    {
        if (status == null || status.Color == shown) return;
        shown = status.Color;
        var state = status.Color == Finished ? WidgetState.Right : status.Color == Current ? WidgetState.Chosen : WidgetState.Rest;
        if (number != null) number.Color = Looks.StepNumber(state).Text;
        if (label != null) label.Color = Theme.ColorOf(state == WidgetState.Right ? "text2" : "text1");
        if (Owner.Get<Box>() is { } box) box.Fill = Theme.ColorOf(state == WidgetState.Chosen ? "selected" : "none");
    }

    private static readonly Color Finished = new(0, 1, 0), Current = new(0, 1, 1);
}
