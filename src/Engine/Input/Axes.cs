namespace Engine.Input;

/// <summary>Pairs of keys and movements of the mouse as numbers by name; 0 for a name that no device here has.</summary>
public static class Axes
{
    private static readonly Dictionary<string, (Key Minus, Key Plus)> Pairs = new()
    {
        ["Horizontal"] = (Key.A, Key.D),
        ["Vertical"] = (Key.S, Key.W),
        ["JK"] = (Key.J, Key.K),
        ["UI"] = (Key.U, Key.I),
    };

    /// <summary>-1 to 1 for a pair of keys; a tenth a notch for "Mouse ScrollWheel".</summary>
    public static float Get(string name)
    {
        if (name == "Mouse ScrollWheel") return Mouse.Wheel.Y * 0.1f;
        if (!Pairs.TryGetValue(name, out var pair)) return 0;
        return (Keyboard.Held(pair.Plus) ? 1 : 0) - (Keyboard.Held(pair.Minus) ? 1 : 0);
    }
}
