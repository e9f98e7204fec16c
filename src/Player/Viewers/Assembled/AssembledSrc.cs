using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.CourseModel;

namespace Player.Viewers;

/// <summary>
/// The root of what an author has assembled from things to click: some open resources or media, some do something. Those
/// marked for it are also buttons in a list.
/// </summary>
public abstract class AssembledSrc : Component, IQVSrcCellInfo, IAvatarPlace
{
    /// <summary>Where the resource was loaded from.</summary>
    [NotAuthored] public string srcUrl = "";

    /// <summary>Where the learner looks from at first, and what he looks at.</summary>
    public Camera? initialCam;
    public SceneObject? initialCamTarget;

    /// <summary>He cannot look elsewhere from there.</summary>
    public bool lockInitialCam;

    /// <summary>The view follows the camera all the time instead of going there once.</summary>
    public bool initialCamAlignAlways;

    /// <summary>Where whoever answers questions about the resource stands.</summary>
    public SceneObject? aiAvatarBodyTransform;
    SceneObject? IAvatarPlace.AvatarPlace => aiAvatarBodyTransform;

    private readonly HashSet<Actor> unnamed = [];

    /// <summary>Everything that can be clicked, in the order of the tree.</summary>
    public Actor[] Actors { get; private set; } = [];

    public string GetSrcUrl() => srcUrl;

    protected override void OnWake()
    {
        if (initialCam != null)
        {
            var target = CtrllerUtility.ParsePreCamTarget(Owner, initialCam);
            if (initialCamTarget == null) initialCamTarget = target;
        }
        Actors = [.. Owner.GetAllBelow<Actor>(inactiveToo: true)];
        // An actor without a name takes its object's when it starts.
        unnamed.UnionWith(Actors.Where(actor => actor.actorName.Length == 0));
    }

    /// <summary>It is still there, but the learner is elsewhere.</summary>
    protected virtual bool IsCovered => false;

    protected override void OnUpdate()
    {
        if (!initialCamAlignAlways || initialCam == null || IsCovered || !CtrllerManager.TryGetHead(out var head)) return;
        head.KeepUpWith(initialCam, initialCamTarget);
        head.lockHeadViewViaCamera |= lockInitialCam;
    }

    /// <summary>Says where the resource lies; what it opens by a relative address lies beside it.</summary>
    public void SetSrcUrl(string url)
    {
        srcUrl = url;
        foreach (var actor in Owner.GetAllBelow<GeneralSourceActor>(inactiveToo: true)) actor.urlPrefix = CourseSrcUtility.GetUrlPrefix(url);
    }

    /// <summary>What the author or a side file calls an actor; empty if nobody named it.</summary>
    internal string NameOf(Actor actor) => unnamed.Contains(actor) && actor.actorName == actor.Owner.Name ? "" : actor.actorName;
}
