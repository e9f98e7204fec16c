using Engine.Animation.Tweens;
using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Hub;
using Player.Media;
using RARadiz;

namespace Player.Panorama;

// What the screen shows. Pictures are fetched one after the other while the learner looks at the first, so that the next
// one is there at once.
public sealed partial class PanoSourcePlayer
{
    private const float ToBlack = 0.3f, FromBlack = 1;

    /// <summary>Wide enough for the catalogue. The whole picture in a list of thirty would hold them all on the card.</summary>
    private const int ThumbnailWidth = 320;

    /// <summary>The black sphere before the picture and the marks.</summary>
    public SceneObject fadeScreen = null!;
    public Renderer fadeRenderer = null!;

    /// <summary>Brings the learner to another node. The next one ends it, so nothing that comes late is seen.</summary>
    private Routine? loadImageCoroutine;
    private Tween? fading;
    private readonly List<Texture> thumbnails = [];

    private sealed record NodePicture(Texture Whole, Texture Thumbnail);

    public void SwitchScreen(bool on) => Fade(0, 1, 0.5f, 0.5f).Then(() => Fade(1, 0, 0.5f));

    /// <summary>How far round the picture has turned, or how much of the film has been played, from 0 to 1.</summary>
    public float GetCurNodeProgress() => curPanoNode?.mediaType switch
    {
        PanoMediaType.Image => Pivot.LocalEuler.Y is var angle && MathF.Abs(angle) < 1e-3f ? 0 : Math.Clamp((360 - Angles.Wrap360(angle)) / 360, 0, 1),
        PanoMediaType.Video => panoVideoRenderer.GetProgress(),
        _ => 0,
    };

    public void SetCurNodeProgress(float progress)
    {
        if (curPanoNode?.mediaType == PanoMediaType.Image) Pivot.LocalEuler = Pivot.LocalEuler with { Y = progress };
        else if (curPanoNode?.mediaType == PanoMediaType.Video) panoVideoRenderer.SetProgress(progress);
    }

    /// <summary>Turns a picture slowly; plays or holds a film.</summary>
    public void PlayPausePanoMedia(bool play)
    {
        if (curPanoNode?.mediaType == PanoMediaType.Image) isAutoRot = play;
        else if (curPanoNode?.mediaType is not (PanoMediaType.Video or PanoMediaType.Live)) return;
        else if (play) panoVideoRenderer.Play();
        else panoVideoRenderer.Pause();
    }

    /// <summary>Whether the picture turns or the film plays.</summary>
    internal bool IsMoving => curPanoNode?.mediaType == PanoMediaType.Image ? isAutoRot : panoVideoRenderer.IsPlaying;

    /// <summary>Whether the learner sits in the dark until something arrives.</summary>
    internal bool IsWaiting => fadeScreen.Active && fading is not { IsDone: false };

    private void RenderPanoNode(PanoNode node)
    {
        Log.Info("打开全景节点_panoNode.url：" + node.url, this);
        StopRoutine(loadImageCoroutine);
        loadImageCoroutine = StartRoutine(GoTo(node));
    }

    private IEnumerator<IWait?> GoTo(PanoNode node)
    {
        var comes = before is null;
        if (comes)
        {
            // Nobody who comes from outside sits in the dark: what he saw stays until there is something to see.
            if (node.mediaType == PanoMediaType.Image) yield return Wait.For(HavePicture(node));
            // The scene behind may still be on its way: its view is the one to go back to. Meanwhile something else may come to the front.
            while (isHidden || ResManager.Instance.IsChangingScene || ViewManager.Instance is var views && views != null && views.IsLeadingBack)
                yield return ResManager.Instance.IsChangingScene ? Wait.For(Arrival.SceneStands()) : null;
            EnterPanoSpace();
        }
        panoScreen.Active = true;
        // From outside, or while the last picture is still on its way, it is dark already.
        var seen = comes ? 1 : fadeScreen.Active ? fadeRenderer.Material.Color.A : 0;
        yield return Fade(seen, 1, ToBlack * (1 - seen));
        LookAt(node);
        ExtActorsManager.Instance!.InitializePanoActors(node);
        if (node.mediaType != PanoMediaType.Image) panoImageRenderer.HideScreen();
        else panoVideoRenderer.HideScreen();
        switch (node.mediaType)
        {
            case PanoMediaType.Live: panoVideoRenderer.RenderLive(node.url, Arrive, reason => TellNone("渲染全景直播流出错。" + reason)); break;
            case PanoMediaType.Video: panoVideoRenderer.RenderVideo(node.url, Arrive, reason => TellNone("渲染全景视频出错。" + reason)); break;
            case PanoMediaType.Image:
                if (!comes) yield return Wait.For(HavePicture(node));
                if (node.imagePanoNodeTexture2D is { } picture)
                {
                    panoImageRenderer.RenderImage(picture);
                    yield return Wait.Until(() => picture.IsReady);
                }
                else panoImageRenderer.HideScreen();
                FadeIn();
                break;
            default: FadeIn(); break;
        }

        // It may come while the learner is on his way to the next node.
        void Arrive()
        {
            if (node == curPanoNode) FadeIn();
        }
    }

    private IEnumerator<IWait?> HavePicture(PanoNode node)
    {
        if (node.nodeSrcLoading) Log.Info("预加载进程正在加载中，请稍候……", this);
        yield return Wait.Until(() => !node.nodeSrcLoading);
        if (node.imagePanoNodeTexture2D is null)
            yield return Wait.For(LoadPicture(node, static reason => TipsWinManager.Tell("渲染全景图出错。" + reason, TipsKind.Error)));
    }

    private IEnumerator<IWait?> Preload(PanoSrc tour)
    {
        Log.Info("预加载全景节点资源", this);
        foreach (var node in tour.Nodes)
        {
            // The node that the learner looks at is fetched for him first.
            yield return Wait.Until(() => !tour.Nodes.Any(other => other.nodeSrcLoading));
            if (node.imagePanoNodeTexture2D is not null) continue;
            if (Path.GetExtension(node.url).ToLowerInvariant() is not (".jpg" or ".jpeg" or ".png"))
            {
                Log.Info("不必预加载，全景节点资源不为图片：" + node.url, this);
                continue;
            }
            Log.Info("开始加载：" + node.url, this);
            yield return Wait.For(LoadPicture(node, reason => Log.Info("全景图预加载失败。" + reason, this)));
            yield return null;
        }
    }

    private IEnumerator<IWait?> LoadPicture(PanoNode node, Action<string> failed)
    {
        node.nodeSrcLoading = true;
        try
        {
            using var load = MediaFile.Read(this, GeneralUtility.ReplaceVLVR(PanoUtility.GetFullPath(node.url)), static file =>
                Texture.FromFile(file, Graphics.LargestPanorama, smaller: false) is { } whole && Texture.FromFile(file, ThumbnailWidth) is { } small ? new NodePicture(whole, small) : null);
            yield return load;
            if (load.Take() is not { } picture)
            {
                failed(load.Reason);
                yield break;
            }
            node.imagePanoNodeTexture2D = picture.Whole;
            thumbnails.Add(picture.Thumbnail);
            if (node.thumbnail == node.url) node.ShowThumbnail(node.thumbnailImage, picture.Thumbnail);
        }
        finally { node.nodeSrcLoading = false; }
    }

    /// <summary>Fetches the small picture that a node has besides its own.</summary>
    internal IEnumerator<IWait?> LoadThumbnail(PanoNode node)
    {
        var address = PanoUtility.GetFullPath(node.thumbnail);
        Log.Info("开始加载缩略图：" + address, this);
        using var load = MediaFile.Read(this, GeneralUtility.ReplaceVLVR(address), static file => Texture.FromFile(file, ThumbnailWidth));
        yield return load;
        if (load.Take() is not { } picture)
        {
            Log.Info("加载缩略图失败。" + load.Reason, this);
            yield break;
        }
        thumbnails.Add(picture);
        node.ShowThumbnail(node.thumbnailImage, picture);
    }

    private void ForgetPictures()
    {
        // A screen that is shown again before its next picture is there must not show what is gone.
        panoImageRenderer.RenderImage(null);
        panoImageRenderer.HideScreen();
        foreach (var node in curPanoSrc?.Nodes ?? []) node.imagePanoNodeTexture2D?.Dispose();
        foreach (var thumbnail in thumbnails) thumbnail.Dispose();
        thumbnails.Clear();
    }

    /// <summary>Also where nothing has come: before the dark screen the learner sees the marks that lead on.</summary>
    private void FadeIn() => Fade(1, 0, FromBlack).Then(() => fadeScreen.Active = false);

    private Tween Fade(float from, float to, float seconds, float delay = 0)
    {
        StopFading();
        fadeScreen.Active = true;
        fadeRenderer.Material.Color = Color.Black with { A = from };
        return fading = Tween.Alpha(fadeRenderer.Material, to, seconds).After(delay);
    }

    private void StopFading() => fading?.Stop();
}
