using Engine.Interface;

namespace Engine.Input;

/// <summary>Takes in what devices and scripts report, and makes one unchanging picture of it for each frame.</summary>
internal static class InputQueue
{
    private static List<InputEvent> waiting = [], later = [];
    private static readonly HashSet<(InputKind, long)> Held = [];

    public static void Add(in InputEvent happened) => waiting.Add(happened);

    public static void BeginFrame()
    {
        Keyboard.BeginFrame();
        Mouse.Buttons.BeginFrame();
        Touches.BeginFrame();
        Held.Clear();
        Mouse.Wheel = default;
        var before = Mouse.Position;
        foreach (var happened in waiting)
        {
            var key = (Group(happened.Kind), happened.Kind is InputKind.KeyDown or InputKind.KeyUp ? (long)happened.Key : happened.Number);
            // What follows a change that has to wait must wait too.
            if (Held.Contains(key) || !Take(happened))
            {
                Held.Add(key);
                later.Add(happened);
            }
        }
        (waiting, later) = (later, waiting);
        later.Clear();
        Mouse.Delta = Mouse.Position - before;
        FeedPointers();
    }

    public static void Reset()
    {
        waiting.Clear();
        later.Clear();
        Keyboard.Reset();
        Mouse.Reset();
        Touches.Reset();
        Clipboard.Reset();
    }

    private static InputKind Group(InputKind kind) => kind switch
    {
        InputKind.KeyDown or InputKind.KeyUp => InputKind.KeyDown,
        InputKind.MouseDown or InputKind.MouseUp => InputKind.MouseDown,
        InputKind.TouchDown or InputKind.TouchMove or InputKind.TouchUp or InputKind.TouchCancel => InputKind.TouchDown,
        _ => kind,
    };

    private static bool Take(in InputEvent happened)
    {
        switch (happened.Kind)
        {
            case InputKind.KeyDown:
                if (!happened.Repeated && !Keyboard.Keys.Turn((int)happened.Key, true)) return false;
                Keyboard.Strike(happened.Key);
                return true;
            case InputKind.KeyUp:
                return Keyboard.Keys.Turn((int)happened.Key, false);
            case InputKind.MouseMove:
                Mouse.Position = happened.Position;
                return true;
            case InputKind.MouseDown or InputKind.MouseUp:
                return Mouse.Buttons.Turn((int)happened.Number, happened.Kind == InputKind.MouseDown);
            case InputKind.Wheel:
                Mouse.Wheel += happened.Position;
                return true;
            case InputKind.Text:
                if (Focus.Current is ITextTarget typed) typed.OnTyped(happened.Text);
                return true;
            case InputKind.Composition:
                if (Focus.Current is ITextTarget composed) composed.OnComposition(happened.Text, happened.Start, happened.Length);
                return true;
            default:
                return Touches.Change(happened);
        }
    }

    private static void FeedPointers()
    {
        var mouse = Pointers.Mouse;
        mouse.Position = Mouse.Position;
        for (var button = 0; button < 3; button++) mouse.Buttons[button] = Mouse.Held(button);
        mouse.Scroll = Mouse.Wheel;
        foreach (var touch in Touches.All)
        {
            var finger = Pointers.Get((int)(touch.Id & 0xFFFF));
            finger.Position = touch.Position;
            finger.Buttons[0] = touch.Phase is not (TouchPhase.Ended or TouchPhase.Cancelled);
            finger.Present = touch.Phase != TouchPhase.Cancelled;
        }
        for (var i = Pointers.List.Count - 1; i >= 0; i--)
            if (Pointers.List[i].Id >= 0 && !Touches.All.Any(touch => (int)(touch.Id & 0xFFFF) == Pointers.List[i].Id)) Pointers.Remove(Pointers.List[i].Id);
    }
}
