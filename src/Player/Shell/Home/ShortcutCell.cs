using System.Diagnostics.CodeAnalysis;
using System.Xml;
using Engine.Base;
using Engine.Files;
using Engine.Scenes;
using Player.CourseModel;
using RARadiz;

namespace Player.Shell;

/// <summary>A shortcut of the home screen: what its element in the settings says, and where its target and its picture lie.</summary>
public sealed class ShortcutCell
{
    /// <summary>Pictures that come with the program, by the keys that settings use for them.</summary>
    private static readonly string[] BuiltInIcons = ["QV", "VL"];

    public string name;

    private readonly string url, picture = "";

    /// <summary>"png" with a picture, "url", a built-in key, or the target's ending.</summary>
    public string iconType;
    public string iconPath = "";
    public string targetPath;
    public bool fileExist, imageExist, isSys;

    /// <summary>It keeps its place on the page until the next start, and stands for nothing.</summary>
    public bool isRemoved;

    public ShortcutCell(XmlElement element)
    {
        MyXmlNode = element;
        targetPath = url = element.GetAttribute("url").Replace('\\', '/');
        var thumbnail = element.GetAttribute("thumbnail").Replace('\\', '/');
        name = element.GetAttribute("name") is { Length: > 0 } given ? given : Address.NameWithoutEnding(url);
        isSys = element.GetAttribute("isSys").Equals("true", StringComparison.OrdinalIgnoreCase);
        // As long as nobody knows better, it is there.
        fileExist = url.Length > 0;

        if (thumbnail.Contains('/')) (iconType, picture) = ("png", thumbnail);
        else if (thumbnail.Length > 0) (iconType, iconPath, imageExist) = (thumbnail, thumbnail, BuiltInIcons.Contains(thumbnail));
        else if (url.EndsWith(".course", StringComparison.Ordinal)) (iconType, picture) = ("png", url.Replace(".course", ".png"));
        else iconType = GeneralUtility.IsHttpUrl(url) ? "url" : Address.Ending(url);
        targetSrcCell = MakeTarget();
        Look();
    }

    /// <summary>The element in the settings, which goes when the shortcut is removed.</summary>
    public XmlElement MyXmlNode { get; }

    /// <summary>What opens.</summary>
    public QVSrcCell targetSrcCell { get; private set; }

    /// <summary>The search for its files, which takes half a minute on a share that does not answer.</summary>
    public Task<((string Address, bool Exists) Target, (string Address, bool Exists) Picture)> Looking { get; private set; }

    /// <summary>What stands for it on its page.</summary>
    public SceneObject? Icon { get; internal set; }

    /// <summary>Looks for its files beside the frames, on a thread of its own: many that wait for a share would hold up everybody else's work.</summary>
    [MemberNotNull(nameof(Looking))]
    public void Look()
    {
        // The learner, or the school, has put it there.
        Shares.Open(url);
        Func<(string, bool)> target = PlacesOf(url), image = PlacesOf(picture);
        // Even to begin one takes a while where few cores are busy.
        Looking = Task.Run(() => Task.Factory.StartNew(() => (target(), image()), TaskCreationOptions.LongRunning));
    }

    /// <summary>Believes what the search has found, if it has ended.</summary>
    public void TakeFound()
    {
        if (!Looking.IsCompletedSuccessfully) return;
        (targetPath, fileExist) = Looking.Result.Target;
        if (picture.Length > 0) (iconPath, imageExist) = Looking.Result.Picture;
        targetSrcCell = MakeTarget();
    }

    private QVSrcCell MakeTarget()
    {
        var opened = (XmlElement)MyXmlNode.CloneNode(true);
        opened.SetAttribute("url", targetPath);
        opened.SetAttribute("name", name);
        // Elsewhere a thumbnail says whose product it is, and this one would say: nobody's.
        if (opened.GetAttribute("thumbnail").AsSpan().ContainsAny('/', '\\')) opened.RemoveAttribute("thumbnail");
        return CourseSrcUtility.MakeSrcCell(opened, "");
    }

    /// <summary>Finds the address under which something is there; a relative one lies in the program's data or among the learner's. What it returns may run on any thread.</summary>
    private static Func<(string Address, bool Exists)> PlacesOf(string url)
    {
        if (url.Length == 0) return () => (url, false);
        if (!Address.IsAbsolute(url) && url.Contains("../")) url = Address.Join(Folders.Application, url.Replace("../", ""));
        var (installed, own) = (GeneralUtility.GetTotalUrl(url, inStreamingAssets: true), GeneralUtility.GetTotalUrl(url, inStreamingAssets: false));
        // A server is asked when somebody wants to see it.
        if (GeneralUtility.IsHttpUrl(installed) || Platform.IsAndroid || Platform.IsWebBuild) return () => (url, true);
        return () =>
        {
            if (Disk.Exists(installed)) return (url, true);
            if (Disk.Exists(own)) return (Address.Join(Folders.Persistent, url), true);
            // Older installations mark the folder of a system instead of having one for each.
            var marked = $"{Address.Parent(url)}#Windows/{Address.Name(url)}";
            return Disk.Exists(Address.Resolve(Folders.Resources, marked)) ? (marked, true) : (url, false);
        };
    }
}
