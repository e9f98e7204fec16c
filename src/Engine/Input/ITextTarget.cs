using Engine.Base;

namespace Engine.Input;

/// <summary>Something focused that texts are typed into.</summary>
public interface ITextTarget
{
    /// <summary>Letters that are finished.</summary>
    void OnTyped(string text);

    /// <summary>What an input method holds but has not finished; an empty text ends it.</summary>
    void OnComposition(string text, int start, int length);

    /// <summary>Another program comes to the front: the input method forgets what it holds.</summary>
    void OnLeft() { }
}

/// <summary>What input needs of the program's window.</summary>
internal interface IInputWindow
{
    /// <summary>The window that is open, if any.</summary>
    static Func<IInputWindow?> Open { get; set; } = static () => null;

    string ClipboardText { get; set; }

    void ShowCursor(bool visible);
    void ShapeCursor(MouseShape shape);
    void StartTextInput(bool secret);
    void StopTextInput();

    /// <summary>In real pixels from the upper left.</summary>
    void PlaceCaret(int x, int y, int width, int height);
}

/// <summary>Turns the system's text input on while a field is typed into, and says where its caret is.</summary>
public static class TextInput
{
    private static bool started, isSecret;

    /// <param name="secret">For passwords: input methods that can tell then type plain letters.</param>
    public static void Start(bool secret = false)
    {
        // An input method that is begun anew forgets what it holds.
        if (started && isSecret == secret) return;
        (started, isSecret) = (true, secret);
        IInputWindow.Open()?.StartTextInput(secret);
    }

    public static void Stop()
    {
        started = false;
        IInputWindow.Open()?.StopTextInput();
    }

    /// <summary>A field that was destroyed stops nothing itself, and an input method would go on to swallow keys.</summary>
    internal static void BeginFrame()
    {
        if (started && !Keyboard.IsTyping) Stop();
    }

    internal static void Reset()
    {
        if (started) Stop();
    }

    /// <summary>Where the candidate list belongs: the caret's rectangle in real pixels, y counted from below.</summary>
    public static void PlaceCaret(float x, float bottom, float width, float height) =>
        IInputWindow.Open()?.PlaceCaret((int)x, (int)(Screen.Height - bottom - height), Math.Max(1, (int)width), (int)height);
}

/// <summary>The text that programs exchange by copying; without a window, one of the program's own.</summary>
public static class Clipboard
{
    private static string own = "";

    /// <exception cref="InvalidOperationException">The system does not take the text.</exception>
    public static string Text
    {
        get => IInputWindow.Open()?.ClipboardText ?? own;
        set
        {
            own = value;
            if (IInputWindow.Open() is { } window) window.ClipboardText = value;
        }
    }

    internal static void Reset() => own = "";
}
