/*
 * Opens the content windows of the panel and hands them what they show. The public methods differ
 * in the kind of content and window; through the private Open<T>, directly or by a helper such as
 * OpenImages, they take the window from the QVWinManager, prepare it, open it and only then set
 * its content. Open chooses among them by resource type. The closing methods share Close, which
 * looks for open windows below the panel. Callers find the controller through instance, which
 * follows enabling and disabling.
 */
using Engine.Audio;
using Engine.Base;
using Engine.Content;
using Engine.Rendering;
using Engine.Scenes;
using Player.CourseModel;

namespace Player.Media;

/// <summary>
/// The one way to show a text, picture, sound, film, page or slide deck in a window. Stands on the panel of the windows; each
/// kind has one, made when it is first needed. Callbacks are optional and last: closed by the learner, page shown, pages there are.
/// </summary>
public sealed class MultiMediaWindowController : Component
{
    /// <summary>
    /// Fetched from the same scene object in OnWake, so that object must carry a QVWinManager
    /// before a window is asked for.
    /// </summary>
    private QVWinManager manager = null!;

    /// <summary>That of the panel that can be seen now.</summary>
    public static MultiMediaWindowController? instance { get; private set; }

    public QVWindow OpenTextWindow(TextAsset text, Action? exit = null, Action<int>? stepNumber = null, Action<int>? stepCount = null)
    {
        var window = Open<QVTextWindow>("Window_Text", WindowType.TextWindow, exit, stepNumber, stepCount);
        window.SetContent(text);
        return window;
    }

    public QVWindow OpenTextWindow(string text, Action? exit = null, Action<int>? stepNumber = null, Action<int>? stepCount = null) =>
        Show(text, Open<QVTextWindow>("Window_Text", WindowType.TextWindow, exit, stepNumber, stepCount));

    public QVWindow OpenImageWindow(string url, Action? exit = null, Action<int>? stepNumber = null, Action<int>? stepCount = null) =>
        Show(url, OpenImages(exit, stepNumber, stepCount));

    public QVWindow OpenImageWindow(IReadOnlyList<string> urls, Action? exit = null, Action<int>? stepNumber = null, Action<int>? stepCount = null) =>
        Show(urls, OpenImages(exit, stepNumber, stepCount));

    public QVWindow OpenImageWindow(Texture? picture, Action? exit = null, Action<int>? stepNumber = null, Action<int>? stepCount = null) =>
        OpenImageWindow([picture], exit, stepNumber, stepCount);

    /// <summary>
    /// The pictures stay the caller's: the image window takes them with own false and so does not
    /// dispose them when other content replaces them. A null entry is left out of the strip of
    /// small pages, yet keeps its place in the order.
    /// </summary>
    public QVWindow OpenImageWindow(IReadOnlyList<Texture?> pictures, Action? exit = null, Action<int>? stepNumber = null, Action<int>? stepCount = null)
    {
        var window = OpenImages(exit, stepNumber, stepCount);
        window.SetContent(pictures);
        return window;
    }

    public QVWindow OpenAudioWindow(string url, Action? exit = null, Action<int>? stepNumber = null, Action<int>? stepCount = null) =>
        Show(url, OpenSounds(exit, stepNumber, stepCount));

    public QVWindow OpenAudioWindow(IReadOnlyList<string> urls, Action? exit = null, Action<int>? stepNumber = null, Action<int>? stepCount = null) =>
        Show(urls, OpenSounds(exit, stepNumber, stepCount));

    public QVWindow OpenAudioWindow(AudioClip clip, Action? exit = null, Action<int>? stepNumber = null, Action<int>? stepCount = null) =>
        OpenAudioWindow([clip], exit, stepNumber, stepCount);

    /// <summary>
    /// Clips need no loading, so the first one starts within this call. An empty list leaves the
    /// window open with the sounds it had before.
    /// </summary>
    public QVWindow OpenAudioWindow(IReadOnlyList<AudioClip> clips, Action? exit = null, Action<int>? stepNumber = null, Action<int>? stepCount = null)
    {
        var window = OpenSounds(exit, stepNumber, stepCount);
        window.SetContent(clips);
        return window;
    }

    public QVWindow OpenVideoWindow(string url, Action? exit = null, Action<int>? stepNumber = null, Action<int>? stepCount = null) =>
        OpenVideoWindow([url], exit, stepNumber, stepCount);

    public QVWindow OpenVideoWindow(IReadOnlyList<string> urls, Action? exit = null, Action<int>? stepNumber = null, Action<int>? stepCount = null) =>
        Show(urls, Open<QVVideoWindow>("Window_Video", WindowType.VideoWindow, exit, stepNumber, stepCount));

    public QVWindow OpenWebWindow(string url, Action? exit = null, Action<int>? stepNumber = null, Action<int>? stepCount = null) =>
        OpenWebWindow([url], exit, stepNumber, stepCount);

    public QVWindow OpenWebWindow(IReadOnlyList<string> urls, Action? exit = null, Action<int>? stepNumber = null, Action<int>? stepCount = null) =>
        Show(urls, Open<QVWebWindow>("Window_Web", WindowType.WebWindow, exit, stepNumber, stepCount));

    /// <param name="para">Which pages, such as "3-5".</param>
    /// <param name="listShow">Whether the strip of small pages is open.</param>
    public QVWindow OpenPPTWindow(string url, string para, bool defaultMaxWindow, bool listShow, Action? exit = null, Action<int>? stepNumber = null, Action<int>? stepCount = null)
    {
        var window = OpenDeck(defaultMaxWindow, listShow, exit, stepNumber, stepCount);
        window.setContent(url, para);
        return window;
    }

    public QVWindow OpenPPTWindow(IReadOnlyList<string> urls, bool defaultMaxWindow, bool listShow, Action? exit = null, Action<int>? stepNumber = null, Action<int>? stepCount = null) =>
        Show(urls, OpenDeck(defaultMaxWindow, listShow, exit, stepNumber, stepCount));

    /// <summary>Shows a resource in the window for its kind; none if such a kind has no window.</summary>
    public QVWindow? Open(SrcType type, string url, string para = "", Action? exit = null, Action<int>? stepNumber = null, Action<int>? stepCount = null)
    {
        // Only a deck receives para and the page callbacks; the other kinds get exit alone.
        // Pictures are opened large here, unlike through OpenImageWindow. A deck that lists its
        // pages starts with the strip open and defaultMaxWindow false, any other deck the other
        // way round. For a kind without a window the result is null and exit is not called.
        var kind = ResourceKind.Of(type);
        return kind.Window switch
        {
            "Window_Img" => Show(url, OpenImages(exit, null, null, isLarge: true)),
            "Window_PPT" => OpenPPTWindow(url, para, defaultMaxWindow: !kind.ListsPages, listShow: kind.ListsPages, exit, stepNumber, stepCount),
            "Window_Text" => OpenTextWindow(url, exit),
            "Window_Video" => OpenVideoWindow(url, exit),
            "Window_Audio" => OpenAudioWindow(url, exit),
            "Window_Web" => OpenWebWindow(url, exit),
            _ => null,
        };
    }

    public void CloseAllWindow() => Close(_ => true);

    /// <summary>Not those that the present click has opened.</summary>
    public void CloseEarlier() => Close(static window => window.Opened < Time.Frame);

    /// <param name="canvasName">"Window_Text", "Window_Img", "Window_PPT", "Window_Video", "Window_Audio" or "Window_Web".</param>
    public void CloseAllWindowWithName(string canvasName) => Close(window => window.Owner.Name == canvasName);

    protected override void OnWake() => manager = Owner.Get<QVWinManager>()!;

    protected override void OnEnable() => instance = this;

    protected override void OnDisable()
    {
        // Another panel may have been enabled before this one is disabled; instance is then
        // already the other controller and has to stay.
        if (instance == this) instance = null;
    }

    private void Close(Predicate<QVWindow> meant)
    {
        // Windows are kept after closing, so isOpen is tested before meant is asked. For
        // CloseEarlier a window with Opened 120 stays during frame 120 and can be closed from
        // frame 121 on.
        foreach (var window in Owner.GetAllBelow<QVWindow>())
            if (window.isOpen && meant(window)) window.closeSelf();
    }

    /// <summary>
    /// IsLarge is written at every opening, also when false: the window is used again, and one that
    /// was last opened large would otherwise keep that size.
    /// </summary>
    private QVImageWindow OpenImages(Action? exit, Action<int>? stepNumber, Action<int>? stepCount, bool isLarge = false) =>
        Open<QVImageWindow>("Window_Img", WindowType.ImageWindow, exit, stepNumber, stepCount, window => window.IsLarge = isLarge);

    private QVAudioWindow OpenSounds(Action? exit, Action<int>? stepNumber, Action<int>? stepCount) =>
        Open<QVAudioWindow>("Window_Audio", WindowType.AudioWindow, exit, stepNumber, stepCount);

    private QVPptWindow OpenDeck(bool defaultMaxWindow, bool listShow, Action? exit, Action<int>? stepNumber, Action<int>? stepCount) =>
        Open<QVPptWindow>("Window_PPT", WindowType.PptWindow, exit, stepNumber, stepCount, window =>
        {
            window.defaultMaxWindow = defaultMaxWindow;
            window.previewPanel.Shown = listShow;
        });

    /// <summary>
    /// name and type must lead to a window of class T, or the cast throws. before runs between
    /// fetching and opening, for settings that openSelf should already find. One callback is enough
    /// to take the second overload, which then gets null for the missing ones.
    /// </summary>
    private T Open<T>(string name, WindowType type, Action? exit, Action<int>? stepNumber, Action<int>? stepCount, Action<T>? before = null) where T : QVWindow
    {
        var window = (T)manager.getWindow(name, type);
        before?.Invoke(window);
        if (exit is null && stepNumber is null && stepCount is null) window.openSelf();
        else window.openSelf(exit, stepNumber, stepCount);
        return window;
    }

    /// <summary>
    /// Takes the base class, since setContent is overridden and the window's own class decides what
    /// to do with the string. The window is already open when its content arrives, as the argument
    /// is evaluated first.
    /// </summary>
    private static QVWindow Show(string content, QVWindow window)
    {
        window.setContent(content);
        return window;
    }

    private static QVWindow Show(IReadOnlyList<string> contents, QVWindow window)
    {
        window.setContent(contents);
        return window;
    }
}
