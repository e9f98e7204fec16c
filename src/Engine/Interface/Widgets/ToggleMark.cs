using SkiaSharp;

namespace Engine.Interface;

/// <summary>The part of a toggle that shows whether it is on: the switch, the check mark, the dot, the line under a tab.</summary>
public sealed class ToggleMark : Graphic, IMeasured
{
    public ToggleMark() => AcceptsPointers = false;

    public float PreferredWidth => Look switch { ToggleLook.Switch => 52, ToggleLook.Tab => 0, _ => 24 };

    public float PreferredHeight(float width) => Look switch { ToggleLook.Switch => 30, ToggleLook.Tab => 0, _ => 24 };

    protected internal override float Overflow => Controls.RingReach;

    protected internal override void Paint(SKCanvas canvas, float width, float height)
    {
        if (Owner.GetAbove<Toggle>() is not { } toggle) return;
        var state = toggle.MarkState;
        // What was chosen has to be seen beside what would have been right.
        if (toggle.Judged != Judgement.None) state &= ~WidgetState.Locked;
        var size = toggle.Look == ToggleLook.Switch ? new SKSize(52, 30) : new SKSize(24, 24);
        var area = SKRect.Create((width - size.Width) / 2, (height - size.Height) / 2, size.Width, size.Height);
        switch (toggle.Look)
        {
            case ToggleLook.Switch: Controls.Toggle(canvas, area, state); break;
            case ToggleLook.CheckBox: Controls.CheckBox(canvas, area, state, toggle.OnPaper); break;
            case ToggleLook.Tab when toggle.IsOn: Controls.TabLine(canvas, SKRect.Create(width, height)); break;
            case ToggleLook.Tab: break;
            case ToggleLook.Radio: Controls.Radio(canvas, area, state, toggle.OnPaper); break;
            // The option itself shows that it is hovered or focused. One that is in no group does not exclude the others.
            case ToggleLook.Option when toggle.Joined == null: Controls.CheckBox(canvas, area, state & ~(WidgetState.Focused | WidgetState.Hovered), toggle.OnPaper); break;
            default: Controls.Radio(canvas, area, state & ~(WidgetState.Focused | WidgetState.Hovered), toggle.OnPaper); break;
        }
    }

    private ToggleLook Look => Owner.GetAbove<Toggle>()?.Look ?? ToggleLook.Switch;
}
