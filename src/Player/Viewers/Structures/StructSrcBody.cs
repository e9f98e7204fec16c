using System.Numerics;
using Engine.Content;
using Engine.Scenes;
using Player.Controllers;
using Player.CourseModel;
using RARadiz;

namespace Player.Viewers;

/// <summary>
/// The root of a structure model: knows its parts, takes them apart and puts them together again, and shows single layers of
/// it. Everything at or below it that lies in the engine's layer "View0" belongs to the first layer, and so on.
/// </summary>
[OpensKind("struct")]
public sealed class StructSrcBody : Component, IQVSrcCellInfo, IAvatarPlace
{
    private const float Ahead = 0.8f;

    /// <summary>What the learner reads; as many layers as names.</summary>
    public List<string> viewLayerName = [];

    /// <summary>Where whoever answers questions about the model stands.</summary>
    public SceneObject? aiAvatarBodyTransform;
    SceneObject? IAvatarPlace.AvatarPlace => aiAvatarBodyTransform;

    /// <summary>Where the resource was loaded from.</summary>
    [NotAuthored] public string srcUrl = "";

    /// <summary>The part that the learner looks at.</summary>
    [NotAuthored] public PartBody? curFocusPart;

    private readonly List<List<SceneObject>> gObjListInViewLayer = [];
    private Routine? fitting;

    /// <summary>Stands for the whole model; made if the author has set none.</summary>
    public PartBody RootPart { get; private set; } = null!;

    public int countOfViewLayer => gObjListInViewLayer.Count;

    public bool isExploding { get; private set; }

    /// <summary>Goes up whenever a list of the parts would look different.</summary>
    public int Version { get; internal set; }

    /// <summary>The middle of the whole model, in its own coordinates.</summary>
    internal Vector3 rootCenterV3OffsetRoot { get; private set; }

    public string GetSrcUrl() => srcUrl;

    protected override void OnWake()
    {
        if (Owner.Get<Part>() is { } older) older.Renew();
        RootPart = Owner.Get<PartBody>() is { } own ? own : Owner.Add<PartBody>(made => made.actorName = "Root Part");
        rootCenterV3OffsetRoot = Owner.PointToLocal(GeneralUtility.GetBounds(Owner).Center);
    }

    protected override void OnStart()
    {
        ParsePartsInfo();
        // Before the model moves, and of all parts: one that is hidden now may be shown when the others are apart.
        RootPart.Measure(this);
        PlaceAheadOfView();
    }

    protected override void OnUpdate()
    {
        // Pointing at it and away would take the outline off.
        if (curFocusPart != null && curFocusPart.isFocus) curFocusPart.ShowHighlight(0, 1);
    }

    /// <summary>Finds the layers and the parts, also for scenes that have added some.</summary>
    public void ParsePartsInfo()
    {
        gObjListInViewLayer.Clear();
        ParseViewLayer();
        ParseSonsOfPart(RootPart);
        Version++;
    }

    /// <summary>Selects a part with the learner's pointer, which lets go of the one before.</summary>
    public void SelectPart(PartBody? part)
    {
        if (CtrllerManager.TryGetRig(out var rig) && rig.mainHand != null) rig.mainHand.Select(part);
    }

    public void UnselectCurSelectPart() => SelectPart(null);

    /// <summary>Brings the view to a part, where the device lets others move it.</summary>
    public void ViewPart(PartBody part)
    {
        if (!part.Owner.ActiveInHierarchy || !CtrllerManager.TryGetRig(out var rig) || rig.head == null) return;
        if (rig.mInteractiveType is not (InteractiveType.MouseCtrller3rdPSAtNormalPC or InteractiveType.Space or InteractiveType.VR
            or InteractiveType.TouchCtrller3rdPSAtPad or InteractiveType.None or InteractiveType.OcuviaCtrller)) return;
        var bounds = GeneralUtility.GetBounds(part.Owner);
        // Nothing of it can be seen, so there is nowhere to go.
        if (bounds.Size == Vector3.Zero)
        {
            Focus(part);
            return;
        }
        rig.SwitchPersonType(toFirstPerson: false);
        rig.head.AlignHeadToTarget(bounds.Center, bounds.Size, null);
        Focus(part);
    }

    /// <summary>Takes the whole model apart.</summary>
    public void Explode()
    {
        RootPart.ExplodeSelf();
        isExploding = true;
        Fit(PartBody.MoveTime);
    }

    /// <summary>Puts all parts so far apart at once: 0 together, 1 as far as they go.</summary>
    public void Explode(float ratio)
    {
        RootPart.ExplodeSelf(ratio);
        isExploding = true;
        Fit(0);
    }

    public void Unexplode()
    {
        RootPart.UnexplodeSelf();
        isExploding = false;
        Fit(PartBody.MoveTime);
    }

    /// <summary>Everything as it was when the model came, before the view.</summary>
    public void ResetStatus()
    {
        var delay = isExploding ? PartBody.MoveTime : 0;
        Unexplode();
        for (var i = 0; i < countOfViewLayer; i++) ShowLayer(i, true);
        RootPart.ResetVisible();
        UnselectCurSelectPart();
        StopRoutine(fitting);
        StartRoutine(DelayAlignViewer(delay));
    }

    /// <summary>Shows or hides all that belongs to a layer.</summary>
    public void ShowLayer(int layer, bool shown)
    {
        foreach (var part in gObjListInViewLayer[layer])
            if (part != null) part.Active = shown;
        Version++;
    }

    public void PlaceAheadOfView()
    {
        if (CtrllerManager.TryGetHead(out var head)) head.AlignGameObjectAheadOfView(Owner, Ahead, null, true);
    }

    internal void Focus(PartBody? part)
    {
        curFocusPart = part;
        Version++;
    }

    /// <summary>Brings all of the model between the windows again, once its parts stand where they go.</summary>
    private void Fit(float delay)
    {
        StopRoutine(fitting);
        fitting = StartRoutine(Later());

        IEnumerator<IWait?> Later()
        {
            if (delay > 0) yield return Wait.Seconds(delay);
            yield return null;
            if (Owner.Get<BetweenWindows>() is { } shown && CtrllerManager.TryGetRig(out var rig) && !rig.IsFirstPerson) shown.ShowAgain();
        }
    }

    private IEnumerator<IWait?> DelayAlignViewer(float delay)
    {
        // The parts arrive in that frame.
        if (delay > 0) yield return Wait.Seconds(delay);
        yield return null;
        PlaceAheadOfView();
    }

    private void ParseViewLayer()
    {
        foreach (var _ in viewLayerName) gObjListInViewLayer.Add([]);
        Collect(Owner);

        void Collect(SceneObject at)
        {
            if (!at.Active) return;
            var layer = at.Layer - Layers.FirstView;
            if (layer >= 0 && layer < countOfViewLayer) gObjListInViewLayer[layer].Add(at);
            foreach (var child in at.Children) Collect(child);
        }
    }

    /// <summary>Finds the parts below a part. What is no part itself hides those below it.</summary>
    private static void ParseSonsOfPart(PartBody part)
    {
        foreach (var child in part.Owner.Children.ToArray())
        {
            // One of an older bundle that was never active has not become a part yet.
            if (child.Get<Part>() is { } older) older.Renew();
            if (child.Get<PartBody>() is not { } son) continue;
            part.SetSons(son);
            ParseSonsOfPart(son);
        }
    }
}
