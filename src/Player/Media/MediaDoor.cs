/*
 * Connects the program's general operations for opening texts, pictures, films, sounds and decks
 * with the MultiMediaWindowController on the same owner. OnWake fetches the controller, OnEnable
 * fills the operations in, and OnStart offers LoadExtSource to the CtrllerManager for media
 * attached to a course. Such media pass through Outgoing.Show first, and Open then chooses the
 * window by their class.
 */
using Engine.Base;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.CourseModel;

namespace Player.Media;

/// <summary>Puts the media windows into the operations by which everybody opens resources, while their panel can be seen.</summary>
public sealed class MediaDoor : Component
{
    private MultiMediaWindowController windows = null!;

    protected override void OnWake() => windows = Owner.Get<MultiMediaWindowController>()!;

    protected override void OnEnable()
    {
        // Each assignment replaces what was set before, so the door enabled last is the one that
        // opens resources.
        var api = GeneralSourceViewAPI.Instance;
        api.openTextAction = url => windows.OpenTextWindow(url);
        api.openTextAssetAction = text => windows.OpenTextWindow(text);
        api.openImageAction = url => windows.OpenImageWindow(url);
        api.openImagesAction = urls => windows.OpenImageWindow(urls);
        api.openTex2DAction = picture => windows.OpenImageWindow(picture);
        api.openTex2DsAction = pictures => windows.OpenImageWindow(pictures);
        api.openVideoAction = url => windows.OpenVideoWindow(url);
        api.openVideosAction = urls => windows.OpenVideoWindow(urls);
        api.openAudioAction = url => windows.OpenAudioWindow(url);
        api.openAudiosAction = urls => windows.OpenAudioWindow(urls);
        api.openAudioClipAction = clip => windows.OpenAudioWindow(clip);
        api.openAudioClipsAction = clips => windows.OpenAudioWindow(clips);
        // Both ways of opening decks ask for a maximised window without its list; the values
        // passed here are the same for one deck and for several.
        api.openPPTAction = (url, para) => windows.OpenPPTWindow(url, para, defaultMaxWindow: true, listShow: false);
        api.openPPTsAction = urls => windows.OpenPPTWindow(urls, defaultMaxWindow: true, listShow: false);
    }

    protected override void OnStart()
    {
        var manager = CtrllerManager.instance;
        if (manager == null) return;
        manager.LoadExtSourceAction = LoadExtSource;
    }

    protected override void OnDestroy()
    {
        var manager = CtrllerManager.instance;
        if (manager == null) return;
        // Delegates are equal if object and method are the same, so this takes back its own entry
        // and leaves one that another door has set since.
        if (manager.LoadExtSourceAction == LoadExtSource) manager.LoadExtSourceAction = null;
    }

    /// <summary>
    /// Outgoing.Show receives the address of linked media and films, and an empty text for the
    /// other kinds. The opening itself is handed over as a callback and does not happen here.
    /// </summary>
    private void LoadExtSource(ExtMedia media, Action? exited) => Outgoing.Show(Outgoing.From, media switch { ExtUrlMedia one => one.absoluteUrl, ExtVideo film => film.absoluteUrl, _ => "" }, () => Open(media, exited));

    private void Open(ExtMedia media, Action? exited)
    {
        Log.Info($"打开附加媒体：{media.GetType().Name}——{media.mediaName}");
        switch (media)
        {
            case ExtUrlMedia { absoluteUrl: var url }:
                // The kind of window follows from the address. If the controller returns no window
                // for it, the address goes to the general loader instead, and there is no title to
                // set.
                if (windows.Open(CourseSrcUtility.ParseType(url), url, "", exited) is { } window) Name(window, media.mediaName);
                else CourseSrcUtility.GeneralLoad(url);
                break;
            // The braces demand a value: an ExtPicture whose picture is null does not match and
            // ends in the default case, where the user is told that the medium is not supported.
            // Sounds and texts below work the same way.
            case ExtPicture { picture: { } picture }: Name(windows.OpenImageWindow(picture, exited), media.mediaName); break;
            case ExtPictures { pictures: var pictures }: Name(windows.OpenImageWindow(pictures, exited), media.mediaName); break;
            case ExtVideo { absoluteUrl: var url }: Name(windows.OpenVideoWindow(url, exited), media.mediaName); break;
            case ExtAudio { audio: { } clip }: Name(windows.OpenAudioWindow(clip, exited), media.mediaName); break;
            case ExtText { textAsset: { } text }: Name(windows.OpenTextWindow(text, exited), media.mediaName); break;
            default: TipsWinManager.Tell("不支持该类附加媒体"); break;
        }
    }

    /// <summary>Without a name of its own it keeps that of its file.</summary>
    private static void Name(QVWindow window, string name)
    {
        if (name.Length > 0) window.setWindowTitle(name);
    }
}
