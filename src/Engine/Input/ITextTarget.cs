using Engine.Base;
using Engine.Hosting;

namespace Engine.Input;

/// <summary>Something focused that texts are typed into.</summary>
public interface ITextTarget
{
    /// <summary>Letters that are finished.</summary>
    void OnTyped(string text);

    /// <summary>What an input method holds but has not finished; an empty text ends it.</summary>
    void OnComposition(string text, int start, int length);
}

/// <summary>Turns the system's text input on while a field is typed into, and says where its caret is.</summary>
public static class TextInput
{
    private static bool started;

    /// <param name="secret">For passwords: input methods that can tell then type plain letters.</param>
    public static void Start(bool secret = false)
    {
        started = true;
        Window.Current?.Sdl.StartTextInput(secret);
    }

    public static void Stop()
    {
        started = false;
        Window.Current?.Sdl.StopTextInput();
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
        Window.Current?.Sdl.PlaceCaret((int)x, (int)(Screen.Height - bottom - height), Math.Max(1, (int)width), (int)height);
}

/// <summary>The text that programs exchange by copying; without a window, one of the program's own.</summary>
public static class Clipboard
{
    private static string own = "";

    /// <exception cref="InvalidOperationException">The system does not take the text.</exception>
    public static string Text
    {
        get => Window.Current?.Sdl.ClipboardText ?? own;
        set
        {
            own = value;
            if (Window.Current is { } window) window.Sdl.ClipboardText = value;
        }
    }

    internal static void Reset() => own = "";
}
