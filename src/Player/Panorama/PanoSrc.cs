using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Panorama;

// A tour as its ".pano" file has it: JSON whose members are these fields. What is not in the file is marked.

/// <summary>A tour through a place: views all round, in groups, with ways from one to the next.</summary>
public sealed class PanoSrc
{
    /// <summary>Where the tour was read from.</summary>
    [NonSerialized] public string srcUrl = "";
    public string name = "";

    /// <summary>A text, or "@" and the path of a text or an ".intro" file.</summary>
    public string intro = "";
    public bool showIntroAtStart;

    /// <summary>The bundle of the tour's mission.</summary>
    public string commonMissionSrcUrl = "";
    [NonSerialized] public SceneObject? commonMissionSrcObj;
    public string bgAudioUrl = "";

    /// <summary>What is shown first.</summary>
    [NonSerialized] public PanoNode? mainPanoNode;

    /// <summary>Empty for the first node of the first group.</summary>
    public string mainPanoNodeID = "";
    public List<PanoGroup> panoGroups = [];

    /// <summary>Nobody sets it: the map of the whole tour comes first.</summary>
    [NonSerialized] public int curActiveGroupNum = -1;
    public PanoMap? panoMap;

    internal IEnumerable<PanoNode> Nodes => panoGroups.SelectMany(group => group.panoNodes);

    public void SetSrcUrl(string url) => srcUrl = url;
}

public sealed class PanoGroup
{
    public string name = "";
    public string intro = "";

    /// <summary>The catalogue shows only its title.</summary>
    [NonSerialized] public bool folded;

    /// <summary>Sounds at those of its nodes that have no sound of their own.</summary>
    public string bgAudioUrl = "";
    public List<PanoNode> panoNodes = [];
    public PanoMap? panoMap;
    [NonSerialized] public PanoSrc? myPanoSrc;
}

/// <summary>A place where the learner stands and looks round.</summary>
public sealed class PanoNode
{
    /// <summary>What links and maps call it by.</summary>
    public string id = "";
    public string name = "";
    public string intro = "";

    /// <summary>A picture, a film or a live stream, as far as one can turn.</summary>
    public string url = "";

    /// <summary>Kept as long as the tour is open.</summary>
    [NonSerialized] public Texture? imagePanoNodeTexture2D;
    [NonSerialized] public bool nodeSrcLoading;

    /// <summary>The same address as the picture's for that picture.</summary>
    public string thumbnail = "";
    [NonSerialized] public Image? thumbnailImage;
    internal Texture? thumbnailPicture;
    [NonSerialized] public PanoMediaType mediaType = PanoMediaType.Unknown;
    public string bgAudioUrl = "";
    public List<ExtActor> extActors = [];
    public List<ExtPanoNode> extPanoNodes = [];

    /// <summary>Where the learner looks first, in degrees: to the left, and up.</summary>
    public float viewRotOffsetY = 45;
    public float viewrotOffsetX = 10;

    /// <summary>How far off things are, in parts of 20 m. Headsets need it.</summary>
    public float sceneScale = 1;

    /// <summary>Its row in the catalogue.</summary>
    [NonSerialized] public Rect? uiRectTran;
    [NonSerialized] public PanoGroup? myPanoGroup;

    /// <summary>Shows its small picture in the catalogue; whichever of the two is there first waits for the other.</summary>
    internal void ShowThumbnail(Image? place, Texture? picture)
    {
        (thumbnailImage, thumbnailPicture) = (place, picture);
        if (place != null && picture is not null) (place.Texture, place.Enabled) = (picture, true);
    }
}

/// <summary>A mark in the picture that does something when it is clicked.</summary>
public sealed class ExtActor
{
    public string actorName = "";

    /// <summary>Kept with the file, as is the path of a model; neither has an effect.</summary>
    public bool billboard;

    /// <summary>Where it is, in degrees: to the right of the picture's middle, and up.</summary>
    public float rotOffsetY, rotOffsetX;
    public float scale = 1;
    public string modelPath = "";
    public PanoExtEvent[]? targetEvents;
}

public sealed class PanoExtEvent
{
    public PanoExtEventType eventType;
    public string eventPara = "";
}

/// <summary>A way to another node.</summary>
public sealed class ExtPanoNode
{
    public float rotOffsetY, rotOffsetX;
    public float scale = 1;
    public string modelPath = "";

    /// <summary>Kept with the file; every way leads through black.</summary>
    public PanoTranType panoTranType;
    public string targetNodeID = "";
    [NonSerialized] public PanoNode? targetNode;
}

public sealed class PanoMap
{
    public string name = "";
    public string mapImageUrl = "";
    public List<PanoMapPoint> panoMapPoints = [];
}

public sealed class PanoMapPoint
{
    public string name = "";

    /// <summary>From the middle of the map to the right and up, in units of the interface.</summary>
    public float posX, posY;
    public float rot;
    public string targetNodeID = "";
    [NonSerialized] public PanoNode? targetNode;
}

public enum PanoMediaType { Image, Video, Live, Unknown }

/// <summary>What can be opened on its own.</summary>
public enum PanoSourceType { Image, Video, LiveStream, PanoFile, Unknown }

public enum PanoExtEventType { ShowIntro, OpenVLVRSrc, ShowCommonMissionSrcStep, ShowABModelInFront, ShowABModelAtPos }

public enum PanoTranType { FadeBlack, FadeTransparent }
