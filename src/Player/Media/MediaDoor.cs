using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.CourseModel;
using RARadiz;

namespace Player.Media;

/// <summary>Puts the media windows into the operations by which everybody opens resources, while their panel can be seen.</summary>
public sealed class MediaDoor : Component
{
    private MultiMediaWindowController windows = null!;

    protected override void OnWake() => windows = Owner.Get<MultiMediaWindowController>()!;

    protected override void OnEnable()
    {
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
        api.openPPTAction = (url, para) => windows.OpenPPTWindow(url, para, defaultMaxWindow: true, listShow: false);
        api.openPPTsAction = urls => windows.OpenPPTWindow(urls, defaultMaxWindow: true, listShow: false);
        api.openQVSrcCellAction += Open;
    }

    protected override void OnDisable() => GeneralSourceViewAPI.Instance.openQVSrcCellAction -= Open;

    protected override void OnStart()
    {
        var manager = CtrllerManager.instance;
        if (manager == null) return;
        manager.LoadExtSourceAction = LoadExtSource;
        manager.LoadSourceActionByUrlName += OpenSource;
    }

    protected override void OnDestroy()
    {
        var manager = CtrllerManager.instance;
        if (manager == null) return;
        if (manager.LoadExtSourceAction == LoadExtSource) manager.LoadExtSourceAction = null;
        manager.LoadSourceActionByUrlName -= OpenSource;
    }

    private void Open(QVSrcCell entry, Rect? from, Action? exited) => Open(entry.Type, entry.Url, entry.Para, entry.Name, exited);

    private void OpenSource(string url, string name, string id, Rect? from, Action? exited)
    {
        // Only the hub can keep the resource that asks for another one in 3D.
        var type = CourseSrcUtility.ParseType(url);
        if (ResourceKind.Of(type).IsBundle) CourseSrcUtility.Refuse(type);
        else Open(type, url, "", name, exited);
    }

    private void Open(SrcType type, string url, string para, string name, Action? exited)
    {
        var kind = ResourceKind.Of(type);
        if (windows.Open(type, url, para, exited ?? (static () => { })) is { } window) Name(window, name);
        else if (kind.OpenWindow is { } open) open(url);
        else if (!kind.ShowsOnStage) CourseSrcUtility.Refuse(type);
    }

    private void LoadExtSource(ExtMedia media, Action? exited)
    {
        Log.Info($"打开附加媒体：{media.GetType().Name}——{media.mediaName}");
        switch (media)
        {
            case ExtUrlMedia file: Open(CourseSrcUtility.ParseType(file.absoluteUrl), file.absoluteUrl, "", media.mediaName, exited); break;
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
