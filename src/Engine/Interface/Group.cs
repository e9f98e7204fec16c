using Engine.Scenes;

namespace Engine.Interface;

/// <summary>
/// Makes an element and all below it one piece: a window. It fades and moves as a whole, and can be closed to the
/// pointer. What several groups say adds up: alphas multiply, and one "no" above is a "no" for all below.
/// </summary>
public sealed class Group : Component
{
    [Authored] public float Alpha { get; set => field = Math.Clamp(value, 0, 1); } = 1;

    /// <summary>Whether buttons and the like below it work.</summary>
    [Authored]
    public bool Interactable
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            if (Owner == null) return;
            foreach (var widget in Owner.GetAllBelow<Widget>()) widget.RefreshLook();
        }
    } = true;

    /// <summary>Whether the pointer meets what is below it; if not, it reaches what lies behind, even if this can be seen.</summary>
    [Authored] public bool BlocksPointers { get; set; } = true;
}
