using Engine.Base;
using Engine.Files;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Media;

namespace Player.Panorama;

/// <summary>
/// Shows panoramas all around the learner: tours with marks and ways from one view to the next, or single pictures, films
/// and live streams. It is open for one at a time.
/// </summary>
[OneInProgram]
public sealed partial class PanoSourcePlayer : Component
{
    private static readonly string[] Pictures = [".jpg", ".jpeg", ".png", ".bmp"], Films = [".mp4", ".mov", ".avi", ".mkv"];
    private static readonly string[] Schemes = ["rtmp://", "rtsp://", "http://", "https://"];

    /// <summary>Something else is in front; and whether a film or a stream was still on its way then.</summary>
    private bool isHidden, wasOnItsWay;

    public static PanoSourcePlayer? Instance => World.Latest<PanoSourcePlayer>();

    /// <summary>The open tour.</summary>
    public PanoSrc? curPanoSrc { get; private set; }
    public PanoNode? curPanoNode { get; private set; }

    [NotAuthored] public PanoContentLoader panoContentLoader = null!;

    /// <summary>The first ones below if not set.</summary>
    public PanoImageRenderer panoImageRenderer = null!;
    public PanoVideoRenderer panoVideoRenderer = null!;

    /// <summary>What shows films; others fit it to their own displays.</summary>
    public SceneObject? panoVideoScreen => panoVideoRenderer.targetRenderer == null ? null : panoVideoRenderer.targetRenderer.Owner;

    protected override void OnWake()
    {
        if (panoImageRenderer == null) panoImageRenderer = Owner.GetBelow<PanoImageRenderer>(inactiveToo: true)!;
        if (panoVideoRenderer == null) panoVideoRenderer = Owner.GetBelow<PanoVideoRenderer>(inactiveToo: true)!;
        panoContentLoader = Owner.GetBelow<PanoContentLoader>(inactiveToo: true)!;
        WakeSounds();
        WakeActions();
        panoScreen.Active = false;
    }

    /// <summary>The open tour goes with the scene, or each signing out would leave all of that in memory.</summary>
    protected override void OnDestroy() => PanoUtility.ForgetTour();

    /// <summary>What an address is that is opened on its own.</summary>
    public static PanoSourceType GetPanoSourceType(string address) => Address.Ending(address).ToLowerInvariant() switch
    {
        _ when address.Length == 0 => PanoSourceType.Unknown,
        var ending when Pictures.Contains(ending) => PanoSourceType.Image,
        var ending when Films.Contains(ending) => PanoSourceType.Video,
        ".pano" => PanoSourceType.PanoFile,
        _ => Array.Exists(Schemes, address.StartsWith) ? PanoSourceType.LiveStream : PanoSourceType.Unknown,
    };

    /// <summary>What a node shows.</summary>
    public static PanoMediaType GetPanoMediaType(string address) => GetPanoSourceType(address) switch
    {
        PanoSourceType.Image => PanoMediaType.Image,
        PanoSourceType.Video => PanoMediaType.Video,
        _ => Array.Exists(Schemes, address.StartsWith) || address.EndsWith("m3u8", StringComparison.Ordinal) ? PanoMediaType.Live : PanoMediaType.Unknown,
    };

    /// <summary>Opens a tour or a single panorama in the place of what is open.</summary>
    /// <param name="failed">Told why a tour cannot be opened, after the learner.</param>
    public void LoadPanoSource(string address, Action<string>? failed = null)
    {
        Forget();
        PanoUtility.panoSrcPath = address;
        switch (GetPanoSourceType(address))
        {
            case PanoSourceType.PanoFile: StartRoutine(panoContentLoader.LoadPanoFile(address, failed)); break;
            case PanoSourceType.Unknown:
                Log.Error("不支持的媒体类型: " + address, this);
                failed?.Invoke("不支持的媒体类型");
                break;
            default:
                InitializePanoSource(OnePlace(address));
                // There is nowhere else to go.
                if (panoSourceMainViewer != null) panoSourceMainViewer.panoNodesViewer.Close(atOnce: true);
                break;
        }
    }

    /// <summary>A picture, a film or a stream alone is a tour of one place.</summary>
    private static PanoSrc OnePlace(string address)
    {
        var name = Address.NameWithoutEnding(address);
        var place = new PanoNode { name = name, url = MediaFile.RegularMediaPath(address), viewRotOffsetY = 0, viewrotOffsetX = 0 };
        return new() { name = name, panoGroups = [new() { name = name, panoNodes = [place] }] };
    }

    /// <summary>Opens a tour that has been read.</summary>
    public void InitializePanoSource(PanoSrc tour)
    {
        curPanoSrc = tour;
        tour.SetSrcUrl(PanoUtility.panoSrcPath);
        PanoUtility.ParsePanoSrc(tour);
        if (tour.panoGroups.Count == 0)
        {
            Log.Error("全景节点数据为空", this);
            commonMissionSrcUIInitializingAction?.Invoke(null);
            return;
        }
        StartRoutine(Preload(tour));
        if (tour.mainPanoNode is null) Log.Info("未指定全景主节点", this);
        else
        {
            Log.Info("加载全景主节点", this);
            InitializePanoNode(tour.mainPanoNode);
        }
        StartRoutine(Present(tour));
    }

    /// <summary>Windows and sounds come with the first picture: until then the learner is where he was.</summary>
    private IEnumerator<IWait?> Present(PanoSrc tour)
    {
        while (tour.mainPanoNode is not null && before is null && avatarTran != null) yield return null;
        if (panoSourceMainViewer != null) panoSourceMainViewer.InitializeMainViewer(tour);
        PlayTourSound(tour);
        yield return Wait.For(LoadMission(tour));
    }

    /// <summary>Brings the learner to a node: through black, as in a film.</summary>
    public void InitializePanoNode(PanoNode? node)
    {
        if (node is null) return;
        CloseWindows();
        if (before is not null && !isHidden) EnterPanoSpace();
        ExtActorsManager.Instance!.ClearAllExtActors();
        // What was heard and seen elsewhere does not go on here.
        if (node != curPanoNode) subBGAudioIsPlaying = mediaIsPlaying = false;
        node.mediaType = GetPanoMediaType(node.url);
        curPanoNode = node;
        RenderPanoNode(node);
        PlayNodeSound(node);
        if (panoSourceMainViewer != null) panoSourceMainViewer.UpdateUIAtInitializingNewPanoNode(node);
    }

    /// <summary>Something else comes to the front: the tour waits.</summary>
    public void HidePanoSrc()
    {
        (isHidden, viewBehind) = (true, View);
        ExtActorsManager.Instance!.HideAllExtActors();
        HoldSounds();
        if (curPanoNode?.mediaType is PanoMediaType.Video or PanoMediaType.Live)
        {
            if (wasOnItsWay = IsWaiting) panoVideoRenderer.HideScreen();
            else if (panoVideoRenderer.IsPlaying)
            {
                mediaIsPlaying = true;
                panoVideoRenderer.Pause();
            }
        }
        CloseReading();
        LockView(false);
        OcuviaPanoFit.Leave();
    }

    /// <summary>What once went on when the tour was hidden goes on every time it comes back.</summary>
    public void ShowPanoSrc()
    {
        isHidden = false;
        ExtActorsManager.Instance!.ShowAllExtActors();
        ResumeSounds();
        if (wasOnItsWay && curPanoNode is { } node) RenderPanoNode(node);
        else if (mediaIsPlaying) panoVideoRenderer.Play();
        wasOnItsWay = false;
        if (before is not null) LockView(true);
    }

    /// <summary>The learner leaves the tour and stands where he was.</summary>
    public void ClearSrc()
    {
        Forget();
        ExitPanoSpace();
        (avatarTran, avatarCams) = (null, []);
    }

    /// <summary>Ends all that belongs to what is open, first what could still bring something.</summary>
    private void Forget()
    {
        StopAllRoutines();
        StopFading();
        HoldSounds(stop: true);
        panoVideoRenderer.HideScreen();
        panoImageRenderer.HideScreen();
        CloseWindows();
        ExtActorsManager.Instance!.ClearAllExtActors();
        ExtActorsManager.Instance.ShowAllExtActors();
        ForgetMission();
        ForgetPictures();
        panoScreen.Active = isHidden = wasOnItsWay = srcBGAudioIsPlaying = subBGAudioIsPlaying = mediaIsPlaying = false;
        (curPanoNode, curPanoSrc) = (null, null);
    }

    private void TellNone(string problem)
    {
        TipsWinManager.Tell(problem, TipsKind.Error);
        if (fadeScreen.Active) FadeIn();
    }
}
