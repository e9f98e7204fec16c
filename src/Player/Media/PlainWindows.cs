/*
 * Loads pictures, texts and sounds by address and shows them in windows of this component. While
 * enabled it listens to GeneralSourceViewAPI; a handler lets Make create a hidden window, loads in
 * a routine, and fills and opens the window when the content has come, or Fail removes it. The
 * handlers receive just an address, so Open leaves title and closing callback in opening, where
 * Make picks them up. The dictionary windows finds what is already shown.
 */
using Engine.Audio;
using Engine.Content;
using Engine.Files;
using Engine.Interface;
using Engine.Net;
using Engine.Rendering;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using RARadiz;

namespace Player.Media;

/// <summary>
/// Opens pictures, texts and sounds in a plain window each and pages with the system, until the hub and its content
/// windows take their places in the open operations.
/// </summary>
public sealed partial class PlainWindows : Component
{
    /// <summary>The title of the window behind can still be read.</summary>
    private const float Step = 60;

    private const float LargestWidth = 860, LargestHeight = 900;

    /// <summary>By the address or the piece of media that they show.</summary>
    private readonly Dictionary<object, SceneObject> windows = [];
    /// <summary>
    /// Filled just for the duration of an opening call and emptied afterwards, so that a window
    /// asked for directly through the API does not inherit a title or callback.
    /// </summary>
    private (string Title, Action? Closed) opening = ("", null);
    private int opened;

    protected override void OnEnable()
    {
        var api = GeneralSourceViewAPI.Instance;
        api.openImageAction += ShowPicture;
        api.openTextAction += ShowText;
        api.openAudioAction += PlaySound;
    }

    protected override void OnDisable()
    {
        var api = GeneralSourceViewAPI.Instance;
        api.openImageAction -= ShowPicture;
        api.openTextAction -= ShowText;
        api.openAudioAction -= PlaySound;
        // What was still loading never comes now; its hidden window would keep the learner from opening it again.
        foreach (var window in windows.Values)
            if (window != null && !window.Active) window.Destroy();
    }

    public void Open(SrcType type, string url, string name, Action? exited)
    {
        opening = (name, exited);
        if (ResourceKind.Of(type).OpenWindow is { } open) open(url);
        else CourseSrcUtility.Refuse(type);
        opening = ("", null);
    }

    public void CloseAll()
    {
        // Destroyed windows are not taken out of the dictionary, hence the check.
        foreach (var window in windows.Values)
            if (window != null) window.Get<Window>()!.Close();
    }

    private void ShowPicture(string url)
    {
        if (Make("PictureWin", url) is not { } window) return;
        StartRoutine(ResManager.Instance.LoadImgFromStreamingAssetsPath(url, texture =>
        {
            // The window may have been destroyed while the picture was loading.
            if (window != null && texture is not null) Show(window, texture);
        }, _ => Fail(url)));
    }

    private static void Show(SceneObject window, Texture texture)
    {
        // Shrinks to fit both limits and never enlarges: 1720 x 900 gives min(1, 0.5, 1) = 0.5, so
        // 860 x 450, while 400 x 300 keeps its size.
        var scale = MathF.Min(1, MathF.Min(LargestWidth / texture.Width, LargestHeight / texture.Height));
        window.Get<Rect>()!.Width = texture.Width * scale;
        var picture = window.Find("Body/Picture")!;
        picture.Get<Rect>()!.Height = texture.Height * scale;
        picture.Get<Image>()!.Texture = texture;
        window.Get<Window>()!.Open();
    }

    private void ShowText(string url)
    {
        if (Make("TextWin", url) is not { } window) return;
        StartRoutine(ResManager.Instance.LoadOnceTxtFromStreamingAssetsPath(url, text =>
        {
            if (window != null) Show(window, text);
        }, _ => Fail(url)));
    }

    private void Show(SceneObject window, string text)
    {
        var sheet = window.Find("Body/Sheet")!;
        sheet.Find("Viewport/Content/Text")!.Get<Label>()!.Text = text;
        // As high as there is room below the window's upper edge.
        var (bar, paper) = (window.Find("TitleBar")!.Get<Rect>()!, sheet.Get<Rect>()!);
        // With a panel 1000 high, a window offset of -120 and a bar of 50 there is room for 830; a
        // shorter text keeps its WantedHeight.
        paper.Height = MathF.Min(paper.WantedHeight, Owner.Get<Rect>()!.Size.Y + window.Get<Rect>()!.Offset.Y - bar.WantedHeight);
        window.Get<Window>()!.Open();
    }

    private void PlaySound(string url)
    {
        if (Make("SoundWin", url) is { } window) StartRoutine(Play(window, url));
    }

    private IEnumerator<IWait?> Play(SceneObject window, string url)
    {
        using var request = Request.Get(GeneralUtility.GetTotalUrl(url, inStreamingAssets: true)).Decode(bytes => AudioClip.Decode(url, bytes)).Send();
        yield return request;
        if (window == null) yield break;
        // Waits for the inner routine, which runs until the window is gone, so the request is
        // disposed only then.
        if (request.Result<AudioClip>() is { } clip) yield return Wait.For(Play(window, clip));
        else Fail(url);
    }

    private static IEnumerator<IWait?> Play(SceneObject window, AudioClip clip)
    {
        window.Get<Window>()!.Open();
        var (source, button) = (window.GetBelow<AudioSource>()!, window.Find("Body/PlayBtn")!.Get<Button>()!);
        source.Clip = clip;
        source.Play();
        button.onClick.Add(() =>
        {
            if (source.IsPlaying) source.Stop();
            else source.Play();
        });
        // Asks in each frame because a sound also ends by itself, without a click on the button.
        // The routine ends once the window is gone.
        while (window != null)
        {
            button.Label!.Text = source.IsPlaying ? "停止" : "播放";
            yield return null;
        }
    }

    /// <summary>A window that stays hidden until its content has come; none if there is one already for what it shows.</summary>
    private SceneObject? Make(string template, object shown)
    {
        // The null tells the caller to load nothing, as the open window has only been brought to
        // the front.
        if (windows.TryGetValue(shown, out var known) && known != null && known.Get<Window>() is { IsOpen: true } open)
        {
            open.BringToFront();
            return null;
        }
        var window = Store.Create(template, Owner)!;
        window.Active = false;
        windows[shown] = window;
        // Copied now, since opening is emptied before the learner closes the window, and the
        // handler below needs the callback then.
        var (title, closed) = opening;
        window.Find("TitleBar/Title")!.Get<Label>()!.Text = title.Length == 0 && shown is string url ? Address.NameWithoutEnding(url) : title;
        var frame = window.Get<Window>()!;
        frame.AfterClosing = ClosedWindow.Destroyed;
        frame.onClosed.Add(() => closed?.Invoke());
        var rect = window.Get<Rect>()!;
        // Successive windows stand 0, 60, 120 and 180 from the top left, and the fifth starts at 0
        // again.
        var shift = opened++ % 4 * Step;
        (rect.Dock, rect.Margin) = ("top left", $"{shift} {shift} 0 0");
        return window;
    }

    private void Fail(string url)
    {
        if (windows.Remove(url, out var window)) window.Destroy();
        CourseSrcUtility.TellMissing(url);
    }
}
