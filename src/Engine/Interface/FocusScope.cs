using Engine.Events;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>
/// Keeps the keyboard's focus inside a window while it is the front one: Tab goes round in it, Enter presses its primary
/// button, Escape asks it to close. When it closes, the focus goes back to where it came from.
/// </summary>
public sealed class FocusScope : Component
{
    /// <summary>The Escape key was pressed while the window was the front one.</summary>
    public SceneEvent onEscape = new();

    /// <summary>Whoever had the focus before the window took it.</summary>
    internal IFocusable? CameFrom;

    /// <summary>Open, and not closed to the pointer.</summary>
    internal bool IsOpen
    {
        get
        {
            if (!IsActiveAndEnabled) return false;
            for (var at = Owner; at != null; at = at.Parent)
                if (at.Get<Group>() is { Enabled: true } group && (group.Alpha <= 0 || !group.Interactable)) return false;
            return true;
        }
    }
}
