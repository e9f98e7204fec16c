using Engine.Scenes;

namespace Engine.Interface;

/// <summary>
/// Makes an element and all below it one piece: a window. It fades and moves as a whole, and can be closed to the
/// pointer. What several groups say adds up: alphas multiply, and one "no" above is a "no" for all below.
/// </summary>
public sealed class Group : Component
{
    [Authored] public float Alpha { get; set => field = Math.Clamp(value, 0, 1); } = 1;

    /// <summary>
    /// Whether buttons and the like below it work. Those that the pointer still meets look locked then, unless they keep
    /// their looks; where it goes through as well, all of it is about to go.
    /// </summary>
    [Authored] public bool Interactable { get; set => Change(ref field, value); } = true;

    /// <summary>Whether the pointer meets what is below it; if not, it reaches what lies behind, even if this can be seen.</summary>
    [Authored] public bool BlocksPointers { get; set => Change(ref field, value); } = true;

    /// <summary>Nothing below it shows that it cannot be used: it is only for a moment.</summary>
    [Authored] public bool KeepsLooks { get; set => Change(ref field, value); }

    /// <summary>Whether what is below it shows that it cannot be used.</summary>
    internal bool LooksLocked => Enabled && !Interactable && BlocksPointers && !KeepsLooks && Owner.Get<Window>() is not { IsOpen: false };

    private void Change(ref bool field, bool value)
    {
        if (field == value) return;
        var before = Owner != null && LooksLocked;
        field = value;
        if (Owner == null || LooksLocked == before) return;
        foreach (var widget in Owner.GetAllBelow<Widget>()) widget.RefreshLook();
    }
}
