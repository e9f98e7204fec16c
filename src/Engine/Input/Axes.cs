namespace Engine.Input;

/// <summary>Pairs of keys and movements of the mouse as numbers by name; 0 for a name that no device here has.</summary>
public static class Axes
{
    private static readonly Dictionary<string, (Key Minus, Key Plus, Key OtherMinus, Key OtherPlus)> Pairs = new()
    {
        ["Horizontal"] = (Key.A, Key.D, Key.Left, Key.Right),
        ["Vertical"] = (Key.S, Key.W, Key.Down, Key.Up),
        ["JK"] = (Key.J, Key.K, Key.None, Key.None),
        ["UI"] = (Key.U, Key.I, Key.None, Key.None),
    };

    /// <summary>-1 to 1 for a pair of keys; a tenth a notch for "Mouse ScrollWheel".</summary>
    public static float Get(string name)
    {
        if (name == "Mouse ScrollWheel") return Mouse.Wheel.Y * 0.1f;
        if (!Pairs.TryGetValue(name, out var pair)) return 0;
        return (Keyboard.Held(pair.Plus) || Keyboard.Held(pair.OtherPlus) ? 1 : 0) - (Keyboard.Held(pair.Minus) || Keyboard.Held(pair.OtherMinus) ? 1 : 0);
    }
}
