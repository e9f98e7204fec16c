using System.Numerics;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Panorama;

// A tour as an author builds it in a scene: objects below one another, with marks and ways standing around their node.
// CreatePanoSrcFromMonoScript makes a tour of them. What it does not read is kept for the tools of authors.

/// <summary>The outermost object of a tour.</summary>
public sealed class PanoSrcMono : Component
{
    public string srcUrl = "", srcName = "";

    /// <summary>A text, or the address of a text or ".intro" file behind "@".</summary>
    public string intro = "";
    public bool showIntroAtStart;
    public SceneObject? commonMissionSrcObj;
    public string commonMissionSrcUrl = "", bgAudioUrl = "";
    [NotAuthored] public PanoNode? mainPanoNode;

    /// <summary>What is shown first; the first node if not set.</summary>
    public PanoNodeMono? mainPanoNodeMono;
    public List<PanoGroupMono> panoGroups = [];
    public int curActiveGroupNum = -1;

    /// <summary>The map of the whole tour.</summary>
    public PanoMapMono? panoMap;
}

public sealed class PanoGroupMono : Component
{
    public string groupName = "", intro = "";
    public bool folded;
    public string bgAudioUrl = "";
    public List<PanoNodeMono> panoNodes = [];
    public PanoMapMono? panoMap;
}

/// <summary>A place of a tour. The object is turned as the learner's first look is.</summary>
public sealed class PanoNodeMono : Component
{
    public string nodeName = "", intro = "";

    /// <summary>A picture, a film or a live stream.</summary>
    public string url = "";
    public string thumbnail = "";
    public Texture? thumbnailSprite;
    public PanoMediaType mediaType;
    public string bgAudioUrl = "";
    public float sceneScale = 1;
    public List<PanoExtActorMono> extActors = [];
    public List<PanoExtPanoNodeMono> extPanoNodes = [];
    public Vector3 viewPolar;
    public Rect? uiRectTran;
}

/// <summary>A mark, standing around its node where it is seen.</summary>
public sealed class PanoExtActorMono : Component
{
    public string actorName = "";
    public PanoExtEvent[] targetEvents = [];
}

/// <summary>A way to another node, standing around its own.</summary>
public sealed class PanoExtPanoNodeMono : Component { public PanoNodeMono? targetNodeMono; }

public sealed class PanoMapMono : Component
{
    public string mapName = "", mapImageUrl = "";
    public List<PanoMapPointMono> panoMapPoints = [];
}

/// <summary>A point of the map that it lies below, at its place there.</summary>
public sealed class PanoMapPointMono : Component
{
    public string mapPointName = "";
    public PanoNodeMono? targetNodeMono;
}
