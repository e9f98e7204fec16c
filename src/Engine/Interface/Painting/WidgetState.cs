namespace Engine.Interface;

/// <summary>What a widget shows of how it is being used; several can hold at once.</summary>
[Flags]
public enum WidgetState
{
    Rest = 0,
    Hovered = 1,
    Pressed = 2,

    /// <summary>It has the focus, and a key was used last.</summary>
    Focused = 4,

    /// <summary>It cannot be used now.</summary>
    Locked = 8,

    /// <summary>Switched on, selected, or the text field that is written in.</summary>
    Chosen = 16,

    /// <summary>A right answer or a finished step.</summary>
    Right = 32,

    /// <summary>A wrong answer or a field with an error.</summary>
    Wrong = 64,
}
