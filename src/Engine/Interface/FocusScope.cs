using Engine.Scenes;

namespace Engine.Interface;

/// <summary>
/// Keeps the keyboard's focus inside a window while it is used: Tab goes round in it, Enter presses its primary button,
/// Escape asks it to close. When it closes, the focus goes back to where it came from.
/// </summary>
public sealed class FocusScope : Component
{
    /// <summary>The Escape key was pressed. Without a listener it presses the window's close button.</summary>
    public SceneEvent onEscape = new();

    /// <summary>Enter presses the window's primary button. Off where that does what cannot be taken back, or where people write at length.</summary>
    public bool enterAgrees = true;

    /// <summary>It opens unasked: whoever is typing goes on, and its turn comes when that window is closed or it is pressed.</summary>
    public bool letsType;

    /// <summary>Who had the focus before the window took it, whether from being pressed, and in which window.</summary>
    internal (IFocusable? Who, bool ByPress, FocusScope? Window) CameFrom;

    protected internal override void OnDestroy() => FocusWindows.Destroyed(this);

    /// <summary>A window that fades in is open from the start, one that fades out is closed; one that is only locked stays open.</summary>
    internal bool IsOpen => IsActiveAndEnabled && IsReachable(Owner);

    /// <summary>Whether no group above is closed to the pointer, and no window has begun to close.</summary>
    internal static bool IsReachable(SceneObject from)
    {
        for (var at = from; at != null; at = at.Parent)
            if (at.Get<Group>() is { Enabled: true, BlocksPointers: false } || at.Get<Window>() is { IsOpen: false }) return false;
        return true;
    }
}
