using Engine.Base;

namespace Engine.Input;

/// <summary>Takes in what devices and scripts report, and makes one unchanging picture of it for each frame.</summary>
internal static class InputQueue
{
    private static List<InputEvent> waiting = [], later = [];
    private static readonly HashSet<Key> lagging = [];
    private static readonly bool[] blocked = new bool[3];

    public static void Add(in InputEvent happened)
    {
        if (!MouseFinger.IsPlayed || !MouseFinger.Take(happened, waiting)) waiting.Add(happened);
    }

    public static void BeginFrame()
    {
        TextInput.BeginFrame();
        Keyboard.BeginFrame();
        Mouse.Buttons.BeginFrame();
        Touches.BeginFrame();
        (Mouse.Wheel, Mouse.GaveUp) = (default, false);
        Mouse.Way.Clear();
        lagging.Clear();
        Array.Clear(blocked);
        var before = Mouse.Position;
        for (var i = 0; i < waiting.Count; i++)
        {
            var happened = waiting[i];
            var device = DeviceOf(happened.Kind);
            if (!blocked[device] && !lagging.Contains(happened.Key) && Take(happened)) continue;
            // What follows a change that has to wait must wait too. Only the keys of signs may lag behind the others,
            // or fast typing would come in one letter a frame.
            if (IsSign(happened.Key)) lagging.Add(happened.Key);
            else blocked[device] = true;
            later.Add(happened);
        }
        (waiting, later) = (later, waiting);
        later.Clear();
        FingerButtons.Update();
        if (Touches.Count > 0)
        {
            // While fingers point, nothing is to look as if the mouse were there too.
            (Mouse.Present, Mouse.Position) = (false, Touches.All[0].Position);
        }
        Mouse.Delta = Mouse.Position - before;
    }

    public static void Reset()
    {
        waiting.Clear();
        later.Clear();
        Keyboard.Reset();
        Mouse.Reset();
        Touches.Reset();
        MouseFinger.Reset();
        FingerButtons.Reset();
        TextInput.Reset();
        Clipboard.Reset();
    }

    private static int DeviceOf(InputKind kind) => kind switch
    {
        InputKind.MouseMove or InputKind.MouseLeave or InputKind.MouseDown or InputKind.MouseUp or InputKind.Wheel or InputKind.FocusLost => 1,
        InputKind.TouchDown or InputKind.TouchMove or InputKind.TouchUp or InputKind.TouchCancel => 2,
        _ => 0,
    };

    private static bool IsSign(Key key) => key is >= Key.A and <= Key.KeypadMinus or Key.Space or >= Key.Plus and <= Key.Slash;

    private static bool IsModifier(Key key) => key >= Key.LeftCtrl;

    /// <summary>False when it has to wait for the next frame, because it would change the meaning of what came before it in this one.</summary>
    private static bool Take(in InputEvent happened)
    {
        switch (happened.Kind)
        {
            case InputKind.KeyDown or InputKind.KeyUp:
                if (IsModifier(happened.Key) && Keyboard.HasStruck(static key => !IsModifier(key))) return false;
                var down = happened.Kind == InputKind.KeyDown;
                if (!happened.Repeated && !Keyboard.Keys.Turn((int)happened.Key, down)) return false;
                if (down) Keyboard.Strike(happened.Key);
                return true;
            case InputKind.Text or InputKind.Composition:
                // A press that came before may give the focus to another field, but only after this.
                if (Mouse.Buttons.Changed || Touches.AnyBegan || blocked[1] || blocked[2]) return false;
                // Keys that edit a text are read after all letters of the frame.
                if (Keyboard.HasStruck(static key => !IsModifier(key) && !IsSign(key))) return false;
                if (Keyboard.Listener() is ITextTarget target) Tell(target, happened);
                return true;
            case InputKind.MouseMove:
                // A press counts where it happened, not where the mouse has got to since.
                if (Mouse.Buttons.Changed && happened.Position != Mouse.Position) return false;
                Mouse.Position = happened.Position;
                Mouse.Way.Add(happened.Position);
                Mouse.Present = true;
                return true;
            case InputKind.MouseLeave:
                // A drag goes on outside of the window.
                if (!Mouse.Held(0) && !Mouse.Held(1) && !Mouse.Held(2)) Mouse.Present = false;
                return true;
            case InputKind.MouseDown or InputKind.MouseUp:
                return Mouse.Buttons.Turn((int)happened.Number, happened.Kind == InputKind.MouseDown);
            case InputKind.FocusLost:
                // Whoever lets go in another program tells nobody here.
                for (var button = 0; button < 3; button++)
                {
                    if (!Mouse.Held(button)) continue;
                    if (!Mouse.Buttons.Turn(button, false)) return false;
                    (Mouse.GaveUp, Mouse.Present) = (true, false);
                }
                Touches.Cancel();
                if (Keyboard.Listener() is ITextTarget left) left.OnLeft();
                return true;
            case InputKind.Wheel:
                Mouse.Wheel += happened.Position;
                return true;
            default:
                return Touches.Change(happened);
        }
    }

    private static void Tell(ITextTarget target, in InputEvent happened)
    {
        try
        {
            if (happened.Kind == InputKind.Text) target.OnTyped(happened.Text);
            else target.OnComposition(happened.Text, happened.Start, happened.Length);
        }
        catch (Exception e) { Log.Error("Typing a text failed", e, target); }
    }
}
