using Engine.Events;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Interface;

public enum ButtonLook { Plain, Primary, Outlined, Text, Danger, Icon, Close, Bare }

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
        var (usable, hover, press) = (IsInteractable, IsHovered, IsPressed && IsHovered);
        string Pick(string rest, string hovered, string pressed) => press ? pressed : hover ? hovered : rest;
        var (fill, edge, text) = Look switch
        {
            ButtonLook.Primary => (Pick("accent", "accentHover", "accentPressed"), "none", "onAccent"),
            ButtonLook.Outlined => (Pick("none", "ink3", "ink2"), Pick("control", "control", "text3"), "text1"),
            ButtonLook.Text => (Pick("none", "accentSoft", "none"), "none", Pick("accent", "accent", "accentPressed")),
            ButtonLook.Danger => (Pick("errSoft", "errHover", "errPressed"), "none", "err"),
            ButtonLook.Icon => (Pick("none", "ink3", "ink2"), "none", Pick("text2", "text1", "text2")),
            ButtonLook.Close => (Pick("none", "close", "close"), "none", Pick("text2", "white", "white")),
            ButtonLook.Bare => ("none", "none", "text1"),
            _ => (Pick("ink3", "ink4", "ink2"), "none", Pick("text1", "text1", "text2")),
        };
        if (On) (fill, text) = ("accentSoft", "accent");
        if (!usable)
            (fill, edge, text) = Look switch
            {
                ButtonLook.Outlined => ("none", "ink4", "off"),
                ButtonLook.Text or ButtonLook.Bare => ("none", "none", "off"),
                ButtonLook.Icon or ButtonLook.Close => ("none", "none", "iconOff"),
                _ => ("ink2", "none", "off"),
            };
        if (Owner.Get<Box>() is { } box)
        {
            (box.Fill, box.Edge, box.EdgeWidth) = (Theme.ColorOf(fill), Theme.ColorOf(edge), edge == "none" ? 0 : 1.5f);
            box.FocusRing = IsFocused && Focus.ByKeys;
        }
        if (Look == ButtonLook.Bare) return;
        Color ink = Theme.ColorOf(text);
        foreach (var label in Owner.GetAllBelow<Label>(inactiveToo: true))
        {
            label.Color = ink;
            label.Bold = Look == ButtonLook.Primary && usable;
        }
        foreach (var icon in Owner.GetAllBelow<Icon>(inactiveToo: true)) icon.Color = ink;
    }
}

/// <summary>A component that Enter or Space works on while it has the focus.</summary>
public interface ISubmitHandler { void Submit(); }
