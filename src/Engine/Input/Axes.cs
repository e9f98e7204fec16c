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

    /// <summary>-1 to 1 for a pair of keys, 0 or 1 for a button, a tenth a notch and a pixel for the mouse.</summary>
    public static float Get(string name)
    {
        switch (name)
        {
            case "Mouse ScrollWheel": return Mouse.Wheel.Y * 0.1f;
            case "Mouse X": return Mouse.Delta.X * 0.1f;
            case "Mouse Y": return Mouse.Delta.Y * 0.1f;
            case "Fire1": return Mouse.Held(0) ? 1 : 0;
            case "Fire2": return Mouse.Held(1) ? 1 : 0;
            case "Fire3": return Mouse.Held(2) ? 1 : 0;
            case "Jump": return Keyboard.Held(Key.Space) ? 1 : 0;
            case "Submit": return Keyboard.Held(Key.Enter) ? 1 : 0;
        }
        if (!Pairs.TryGetValue(name, out var pair)) return 0;
        return (Keyboard.Held(pair.Plus) || Keyboard.Held(pair.OtherPlus) ? 1 : 0) - (Keyboard.Held(pair.Minus) || Keyboard.Held(pair.OtherMinus) ? 1 : 0);
    }
}
