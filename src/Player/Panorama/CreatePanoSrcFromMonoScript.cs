/*
 * Turns a tree of authored components into the plain PanoSrc data of a tour.
 * ParsePanoSrcMonoToPanoSrc first has Gather refill the lists of the authored components from the
 * object tree, then Group, Node and Map copy them into new objects. Nodes are referred to by the
 * ids of GetObjID, which come from sibling indices, so the start node, ways and map points match
 * their nodes only if the tree stays as it is during the conversion. The class keeps no state, but
 * Gather does change the components it is given.
 */
using Engine.Base;
using Engine.Files;
using Engine.Scenes;

namespace Player.Panorama;

/// <summary>Makes a tour of the objects that an author has placed in a scene.</summary>
public static class CreatePanoSrcFromMonoScript
{
    /// <summary>The scale at which authors place marks of the usual size.</summary>
    private const float UsualScale = 0.01f;

    /// <summary>Where an object hangs: its place among its neighbours, behind those of what it hangs from. Nodes are known by it.</summary>
    public static string GetObjID(SceneObject target) => target.Parent == null ? ""
        : GetObjID(target.Parent) is { Length: > 0 } above ? $"{above}-{target.SiblingIndex}" : $"{target.SiblingIndex}";

    /// <summary>
    /// Gives null, after logging, if the root itself carries no PanoSrcMono; its children are not
    /// searched for one.
    /// </summary>
    public static PanoSrc? ParsePanoSrcMonoToPanoSrc(SceneObject root)
    {
        if (root.Get<PanoSrcMono>() is not { } authored)
        {
            Log.Error("sourcePanoSrcMono为空");
            return null;
        }
        // Has to come first: it fills the lists and the start node that are read below.
        Gather(authored);
        var tour = new PanoSrc
        {
            name = authored.srcName,
            intro = authored.intro,
            showIntroAtStart = authored.showIntroAtStart,
            bgAudioUrl = authored.bgAudioUrl,
            mainPanoNodeID = IdOf(authored.mainPanoNodeMono),
            panoGroups = authored.panoGroups.ConvertAll(Group),
            panoMap = Map(authored.panoMap),
        };
        if (authored.commonMissionSrcObj is var mission && mission != null)
        {
            // An object named "Pump" gives "pump[cms]/Windows/pump.cms".
            var name = mission.Name.ToLowerInvariant();
            (tour.commonMissionSrcObj, tour.commonMissionSrcUrl) = (mission, $"{name}[cms]/Windows/{name}.cms");
        }
        return tour;
    }

    /// <summary>What hangs below an object belongs to it. Where nothing of a kind does, the author's own lists hold.</summary>
    private static void Gather(PanoSrcMono tour)
    {
        if (tour.Owner.GetAllBelow<PanoGroupMono>() is { Count: > 0 } groups) tour.panoGroups = groups;
        foreach (var group in tour.panoGroups)
        {
            // Taken over even when empty, so a group's nodes come only from the objects below it.
            group.panoNodes = group.Owner.GetAllBelow<PanoNodeMono>();
            foreach (var node in group.panoNodes)
            {
                if (node.Owner.GetAllBelow<PanoExtPanoNodeMono>() is { Count: > 0 } ways) node.extPanoNodes = ways;
                if (node.Owner.GetAllBelow<PanoExtActorMono>() is { Count: > 0 } marks) node.extActors = marks;
            }
            if (group.Owner.GetBelow<PanoMapMono>() is { } map) group.panoMap = map;
        }
        // Looks at direct children only, so that a map deeper down, in a group, is not taken for
        // the tour's. The last one found counts.
        foreach (var child in tour.Owner.Children)
            if (child.Get<PanoMapMono>() is { } map) tour.panoMap = map;
        // Comes last because it reads the node lists filled above. With no group, or no node in
        // the first one, it stays null and its id becomes "".
        if (tour.mainPanoNodeMono == null) tour.mainPanoNodeMono = tour.panoGroups.FirstOrDefault()?.panoNodes.FirstOrDefault();
    }

    private static PanoGroup Group(PanoGroupMono group) => new()
    {
        name = group.groupName,
        intro = group.intro,
        bgAudioUrl = group.bgAudioUrl,
        panoNodes = group.panoNodes.ConvertAll(Node),
        panoMap = Map(group.panoMap),
    };

    /// <summary>
    /// With a url but no thumbnail, the picture is sought as "thumbnail.png" in the folder of the
    /// url; without either, the thumbnail stays empty.
    /// </summary>
    private static PanoNode Node(PanoNodeMono node) => new()
    {
        id = GetObjID(node.Owner),
        name = node.nodeName,
        intro = node.intro,
        url = node.url,
        thumbnail = node.url.Length == 0 || node.thumbnail.Length > 0 ? node.thumbnail : Address.Join(Address.Parent(node.url), "thumbnail.png"),
        bgAudioUrl = node.bgAudioUrl,
        viewRotOffsetY = node.Owner.LocalEuler.Y,
        viewrotOffsetX = node.Owner.LocalEuler.X,
        sceneScale = node.sceneScale,
        extActors = node.extActors.ConvertAll(mark =>
        {
            var (right, up, scale) = Look(mark.Owner);
            return new ExtActor { billboard = true, actorName = mark.actorName, targetEvents = mark.targetEvents, rotOffsetY = right, rotOffsetX = up, scale = scale };
        }),
        extPanoNodes = node.extPanoNodes.FindAll(way => way != null).ConvertAll(way =>
        {
            var (right, up, scale) = Look(way.Owner);
            return new ExtPanoNode { targetNodeID = IdOf(way.targetNodeMono), rotOffsetY = right, rotOffsetX = up, scale = scale };
        }),
    };

    /// <summary>
    /// The points are those found below the map's object; its own panoMapPoints list is not read.
    /// </summary>
    private static PanoMap? Map(PanoMapMono? map) => map == null ? null : new()
    {
        name = map.mapName,
        mapImageUrl = map.mapImageUrl,
        panoMapPoints = map.Owner.GetAllBelow<PanoMapPointMono>().ConvertAll(point => new PanoMapPoint
        {
            name = point.mapPointName,
            targetNodeID = IdOf(point.targetNodeMono),
            posX = point.Owner.LocalPosition.X,
            posY = point.Owner.LocalPosition.Y,
            rot = point.Owner.LocalEuler.Z,
        }),
    };

    /// <summary>
    /// An object with sibling index 2, below one with index 1, below a root without parent, has the
    /// id "1-2". No node gives "".
    /// </summary>
    private static string IdOf(PanoNodeMono? node) => node == null ? "" : GetObjID(node.Owner);

    /// <summary>Where something stands around its node, as tours have it: the angle in the plane to the right, and the one up.</summary>
    private static (float Right, float Up, float Scale) Look(SceneObject mark)
    {
        // Only the direction counts, the distance is dropped. Asin below needs length 1, since it
        // takes the height as the sine of the angle.
        var way = Maths.Normalize(mark.LocalPosition);
        // Straight ahead along Z is 0° and along X is 90° to the right: a mark at (1, 0, 1) gives
        // right 45, up 0; one at (0, 1, 1) gives right 0, up 45.
        var (right, up) = (float.RadiansToDegrees(MathF.Atan2(way.X, way.Z)), float.RadiansToDegrees(MathF.Asin(way.Y)));
        Log.Info($"水平角度: {right}°, 垂直角度: {up}°");
        // A mark with local scale 0.02 gets 2. Only X is read.
        return (right, up, mark.LocalScale.X / UsualScale);
    }
}
