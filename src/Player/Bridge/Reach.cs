using Engine.Base;
using Engine.Files;
using Engine.Net;
using Engine.Scenes;
using Player.Core;

namespace Player.Bridge;

/// <summary>What reaches out of a resource, beside files.</summary>
public enum Outside { Camera, Microphone, Serial, Bluetooth, Modbus, Broker, Server }

/// <summary>
/// What the components of a resource may read, write and use. Content of the installation, of the school and of an author's own
/// folder may do all that it is wired for. A stranger's keeps to its own files, and the learner is asked for the rest.
/// </summary>
public static class Reach
{
    private static readonly Dictionary<Outside, string> Names = new()
    {
        [Outside.Camera] = "使用摄像头",
        [Outside.Microphone] = "使用麦克风",
        [Outside.Serial] = "使用串口设备",
        [Outside.Bluetooth] = "使用蓝牙设备",
        [Outside.Modbus] = "使用Modbus设备",
        [Outside.Broker] = "使用消息服务器",
        [Outside.Server] = "把数据发送到服务器",
    };

    /// <summary>Whether a component may use what lies outside. Where the learner has to be asked first, what he allows is done then.</summary>
    /// <param name="where">The address, of a server or device that has one.</param>
    /// <param name="then">What was wanted; not called when the answer is yes already.</param>
    public static bool May(Component asking, Outside what, string where, Action then)
    {
        var origin = asking.Owner.Origin;
        if (Provenance.IsTrusted(origin) || what == Outside.Server && (where.Length == 0 || Provenance.IsServer(where))) return true;
        var place = Uri.TryCreate(where, UriKind.Absolute, out var uri) && uri.Host.Length > 0 ? uri.Authority : where;
        var key = $"Reach {what} {(what == Outside.Server ? place : "")}|{origin}";
        var mark = ForeignSums.Current.Of(origin);
        if (Consent.Current.Known(key, mark) is { } known)
        {
            if (!known) Log.Warn($"{asking.Owner.Name} 的 {asking.GetType().Name} 没有得到允许：{Names[what]}", asking);
            return known;
        }
        var target = place.Length > 0 ? $"（{Consent.Plain(place)}）" : "";
        Consent.Current.Ask(new(origin, key, mark, $"“{Consent.Plain(Address.NameWithoutEnding(origin))}”要{Names[what]}{target}。资源来自：\n{Consent.OneLine(origin)}\n\n它不是随本软件安装的，也不在设置的服务器上。只有信任提供者时才允许。", "允许", "不允许"), may =>
        {
            if (may && asking != null && asking.IsActiveAndEnabled) then();
        });
        return false;
    }

    /// <summary>Whether a component may read and write there. A stranger's resource stays in the folder from which it was opened, and in those for what lessons write.</summary>
    public static bool MayTouch(Component asking, string path)
    {
        var origin = asking.Owner.Origin;
        // Pictures, sounds and texts of servers are fetched freely.
        if (path.Length == 0 || Provenance.IsTrusted(origin) || WebAddress.IsWeb(path)) return true;
        // Even to look for it would tell another machine who is here.
        if (Shares.IsClosed(path)) return false;
        if (IsBesideIt(origin, path) || Own(origin).Any(folder => IsIn(folder, path))) return true;
        Log.Warn($"{asking.Owner.Name} 的 {asking.GetType().Name} 不能使用此文件，已忽略: {path}", asking);
        return false;
    }

    /// <summary>What a stranger's lesson leaves free on the disk, however much it writes: the learner's results need room there.</summary>
    private const long LeftFree = 200 << 20;

    /// <summary>Tells how many bytes are free where a folder lies, and how many there are.</summary>
    public static Func<string, (long Free, long All)> Space { get; set; } = Disk.Space;

    /// <summary>Whether a component may go on writing into a folder. Where a learner has 100 MB in all, a tenth of that stays free.</summary>
    public static bool HasRoom(Component asking, string folder) =>
        Provenance.IsTrusted(asking.Owner.Origin) || Space(folder) is var (free, all) && free >= Math.Min(LeftFree, all / 10);

    /// <summary>A name out of a scene, a device or a model's answer: it holds no folder.</summary>
    public static bool IsName(Component asking, string name)
    {
        if (name.AsSpan().IndexOfAny('/', '\\', ':') < 0 && name.Trim() is not (".." or ".")) return true;
        Log.Warn($"{asking.Owner.Name} 的 {asking.GetType().Name} 文件名不能包含文件夹，已忽略: {name}", asking);
        return false;
    }

    /// <summary>
    /// Where a path of a component leads. Lessons write into folders that all of them share: a stranger's has one of its own in
    /// each, or it could read, change and clear what the others have written there.
    /// </summary>
    public static string Place(Component asking, string path)
    {
        var origin = asking.Owner.Origin;
        if (Provenance.IsTrusted(origin) || WebAddress.IsWeb(path) || Shares.IsClosed(path)) return path;
        var own = NameOf(origin);
        foreach (var folder in Outputs)
            if (Way(folder, path) is { } way) return way.Split(Path.DirectorySeparatorChar)[0] == own ? path : Path.Combine(folder, own, way).Replace('\\', '/');
        return path;
    }

    private static IEnumerable<string> Own(string origin)
    {
        if (!WebAddress.IsWeb(origin) && Path.IsPathFullyQualified(origin) && FolderOf(origin) is { } folder) yield return folder;
        foreach (var output in Outputs) yield return Path.Combine(output, NameOf(origin));
    }

    private static string[] Outputs =>
    [
        .. new[] { Folders.Persistent, Folders.Application, Folders.Resources }.Select(static root => Path.Combine(root, Provenance.Output)),
        Path.Combine(Folders.Desktop, Folders.ProductName), Path.Combine(Folders.Documents, Folders.ProductName),
    ];

    /// <summary>What the learner finds on his desktop should say whose it is.</summary>
    private static string NameOf(string origin) =>
        string.Concat(Address.NameWithoutEnding(origin).Where(char.IsLetterOrDigit).Take(20)) + "-" + Digest.Sha256(origin)[..8];

    /// <summary>The folder that a resource is, or that was packed for it with one below for each system. One that is a single file may lie among whatever the learner has.</summary>
    private static string? FolderOf(string origin)
    {
        if (Directory.Exists(origin)) return origin;
        var folder = Address.Parent(origin);
        return Platform.IsSystemFolder(Address.Name(folder)) && Address.Parent(folder) is var packed && RARadiz.GeneralUtility.IsBundleSrcTagUrl(packed) ? packed : null;
    }

    /// <summary>Whether a file belongs to a resource that is one, by its name: "Tour.xml" and all in "Tour_PanoSrc" to "Tour.qvpano".</summary>
    private static bool IsBesideIt(string origin, string path)
    {
        if (WebAddress.IsWeb(origin) || !File.Exists(origin) || Way(Path.GetDirectoryName(origin)!, path) is not { } way) return false;
        var (first, name) = (way.Split(Path.DirectorySeparatorChar)[0], Path.GetFileNameWithoutExtension(origin));
        return way.Equals(Path.GetFileName(origin), Comparison) || way.StartsWith(name + ".", Comparison) && way.EndsWith("xml", Comparison) || first.StartsWith(name + "_", Comparison) && first.EndsWith("Src", Comparison) && first != way;
    }

    private static bool IsIn(string folder, string path) => Way(folder, path) is not null;

    /// <summary>The way from a folder to what lies in it; none to anything else.</summary>
    private static string? Way(string folder, string path)
    {
        try
        {
            // A link in the folder may lead anywhere.
            var (real, whole) = (Disk.Real(folder), Disk.Real(WebAddress.LocalPath(path)));
            return whole.Equals(real, Comparison) ? "" : whole.StartsWith(real + Path.DirectorySeparatorChar, Comparison) ? whole[(real.Length + 1)..] : null;
        }
        catch (Exception e) when (e is ArgumentException or IOException or NotSupportedException or UnauthorizedAccessException) { return null; }
    }

    private static StringComparison Comparison => OperatingSystem.IsLinux() ? StringComparison.Ordinal : StringComparison.OrdinalIgnoreCase;
}
