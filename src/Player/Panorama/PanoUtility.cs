using Engine.Base;
using Engine.Files;
using Engine.Net;
using Player.CourseModel;

namespace Player.Panorama;

/// <summary>What the parts of an open tour share: its nodes by their ids, and where its files lie. There is one tour at a time.</summary>
public static partial class PanoUtility
{
    /// <summary>The folder beside an introduction in which its files lie: its name and this.</summary>
    private const string IntroFolder = "_IntroSrc";

    private static readonly string[] Streams = ["rtmp://", "rtsp://"];

    private sealed class OpenTour
    {
        public readonly Dictionary<string, PanoNode> Nodes = [];
        public string Address = "";
    }

    public static Dictionary<string, PanoNode> dicFromIDtoPanoNode => Owners.Of<OpenTour>().Nodes;

    /// <summary>Where the tour was read from: relative paths in it start there.</summary>
    public static string panoSrcPath
    {
        get => Owners.Of<OpenTour>().Address;
        set => Owners.Of<OpenTour>().Address = value;
    }

    internal static void ForgetTour() => Owners.Replace(new OpenTour());

    public static void ClearDicFromIDtoPanoNode() => dicFromIDtoPanoNode.Clear();

    /// <summary>Ties nodes, maps and the first view together by their ids. What names an id that nobody has leads nowhere.</summary>
    public static void ParsePanoSrc(PanoSrc tour)
    {
        ClearDicFromIDtoPanoNode();
        foreach (var group in tour.panoGroups)
        {
            group.myPanoSrc = tour;
            foreach (var node in group.panoNodes)
            {
                node.myPanoGroup = group;
                if (node.id.Length == 0 || !dicFromIDtoPanoNode.TryAdd(node.id, node)) Log.Warn($"全景节点“{node.name}”的ID为空或重复：{node.id}");
            }
            // The nodes of later groups are not known yet: a group's map leads to its own and earlier ones.
            Link(group.panoMap);
        }
        tour.mainPanoNode ??= tour.mainPanoNodeID.Length > 0 ? dicFromIDtoPanoNode.GetValueOrDefault(tour.mainPanoNodeID)
            : tour.panoGroups.FirstOrDefault()?.panoNodes.FirstOrDefault();
        Link(tour.panoMap);
    }

    public static PanoNode? GetNode(PanoSrc? tour, string id)
    {
        if (dicFromIDtoPanoNode.Count == 0 && tour is not null) ParsePanoSrc(tour);
        return dicFromIDtoPanoNode.GetValueOrDefault(id);
    }

    /// <summary>The address of something that the tour names.</summary>
    public static string GetFullPath(string path)
    {
        if (path.Length == 0) return path;
        path = path.Replace('\\', '/');
        Log.Info("relativeInnerPath:" + path);
        return IsWhole(path) || Array.Exists(Streams, path.StartsWith) ? path : Beside(panoSrcPath, ResourceKind.Of(SrcType.Pano).FilesFolder, path);
    }

    /// <summary>The address of something that an introduction names.</summary>
    public static string GetIntroFullPath(string path, string introPath)
    {
        if (path.Length == 0) return path;
        Log.Info("relativeInnerPath:" + path);
        Log.Info("IntroSrcPath:" + introPath);
        return IsWhole(path) ? path : Beside(introPath, IntroFolder, path);
    }

    private static bool IsWhole(string path) =>
        WebAddress.IsWeb(path) || Address.IsContent(path) || path.StartsWith("[VLVR]", StringComparison.Ordinal)
        || path[0] == '/' || path.Length > 1 && path[1] == ':' && char.IsAsciiLetter(path[0]);

    private static string Beside(string file, string folder, string path)
    {
        if (Address.IsContent(file)) return ResolveContentBeside(file, folder, path);
        // What has no folder of its own lies where the program looks anyway.
        return Address.Parent(file) is { Length: > 0 } parent ? $"{Address.Join(parent, Address.NameWithoutEnding(file))}{folder}/{path}".Replace('\\', '/') : path;
    }

    private static void Link(PanoMap? map)
    {
        foreach (var point in map?.panoMapPoints ?? []) point.targetNode = dicFromIDtoPanoNode.GetValueOrDefault(point.targetNodeID);
    }
}
