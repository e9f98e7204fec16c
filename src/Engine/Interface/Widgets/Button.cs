using Engine.Events;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>Does something when it is clicked, or when Enter or Space is pressed while it has the focus.</summary>
public class Button : Widget, IPointerClickHandler, ISubmitHandler
{
    /// <summary>How it looks: primary for the next sensible action, of which there is only one at a time.</summary>
    [Authored] public ButtonLook Look { get; set { field = value; RefreshLook(); } }

    /// <summary>Shown as switched on, for tools that stay open.</summary>
    [Authored] public bool On { get; set { field = value; RefreshLook(); } }

    public SceneEvent onClick = new();

    /// <summary>The first text below it.</summary>
    public Label? Label => Owner.GetBelow<Label>(inactiveToo: true);

    public void OnPointerClick(PointerEvent pointer)
    {
        if (pointer.Button == PointerEvent.Left) Submit();
    }

    /// <summary>The same as a click, unless it is locked.</summary>
    public void Submit()
    {
        if (IsActiveAndEnabled && IsInteractable) onClick.Invoke();
    }

    protected override void ShowState()
    {
        var ground = Looks.Button(Look, State | (On ? WidgetState.Chosen : 0));
        if (Owner.Get<Box>() is { } box) box.Show(ground, State);
        if (Look == ButtonLook.Bare) return;
        foreach (var label in Owner.GetAllBelow<Label>(inactiveToo: true)) (label.Color, label.Bold) = (ground.Text, ground.Bold);
        foreach (var icon in Owner.GetAllBelow<Icon>(inactiveToo: true)) icon.Color = ground.Icon;
    }
}

/// <summary>A component that Enter or Space works on while it has the focus.</summary>
public interface ISubmitHandler { void Submit(); }
