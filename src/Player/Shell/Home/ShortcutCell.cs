using System.Xml;
using Engine.Base;
using Engine.Files;
using Player.Core;
using Player.CourseModel;
using RARadiz;

namespace Player.Shell;

/// <summary>A shortcut of the home screen: what its element in the settings says, and where its target and its picture lie.</summary>
public sealed class ShortcutCell
{
    /// <summary>Pictures that come with the program, by the keys that settings use for them.</summary>
    private static readonly string[] BuiltInIcons = ["QV", "VL"];

    public string name;

    /// <summary>"png" with a picture, "url", a built-in key, or the target's ending.</summary>
    public string iconType;
    public string iconPath = "";
    public string targetPath;
    public bool fileExist, imageExist, isSys;

    public ShortcutCell(XmlElement element)
    {
        MyXmlNode = element;
        var url = element.GetAttribute("url").Replace('\\', '/');
        var thumbnail = element.GetAttribute("thumbnail").Replace('\\', '/');
        name = element.GetAttribute("name") is { Length: > 0 } given ? given : Address.NameWithoutEnding(url);
        isSys = element.GetAttribute("isSys").Equals("true", StringComparison.OrdinalIgnoreCase);
        (targetPath, fileExist) = Find(url);

        if (thumbnail.Contains('/')) (iconType, (iconPath, imageExist)) = ("png", Find(thumbnail));
        else if (thumbnail.Length > 0) (iconType, iconPath, imageExist) = (thumbnail, thumbnail, BuiltInIcons.Contains(thumbnail));
        else if (url.EndsWith(".course", StringComparison.Ordinal)) (iconType, (iconPath, imageExist)) = ("png", Find(url.Replace(".course", ".png")));
        else iconType = GeneralUtility.IsHttpUrl(url) ? "url" : Address.Ending(url);

        var opened = (XmlElement)element.CloneNode(true);
        opened.SetAttribute("url", targetPath);
        opened.SetAttribute("name", name);
        // Elsewhere a thumbnail says whose product it is, and this one would say: nobody's.
        if (thumbnail.Contains('/')) opened.RemoveAttribute("thumbnail");
        targetSrcCell = CourseSrcUtility.MakeSrcCell(opened, "");
    }

    /// <summary>The element in the settings, which goes when the shortcut is removed.</summary>
    public XmlElement MyXmlNode { get; }

    /// <summary>What opens.</summary>
    public QVSrcCell targetSrcCell { get; }

    /// <summary>The address under which something is found; a relative one lies in the program's data or among the learner's.</summary>
    private static (string Address, bool Exists) Find(string url)
    {
        if (url.Length == 0) return (url, false);
        if (!Address.IsAbsolute(url) && url.Contains("../")) url = Address.Join(Folders.Application, url.Replace("../", ""));
        var installed = GeneralUtility.GetTotalUrl(url, inStreamingAssets: true);
        // A server is asked when somebody wants to see it.
        if (GeneralUtility.IsHttpUrl(installed) || Platform.IsAndroid || Platform.IsWebBuild || Disk.Exists(installed)) return (url, true);
        if (Disk.Exists(GeneralUtility.GetTotalUrl(url, inStreamingAssets: false))) return (Address.Join(Folders.Persistent, url), true);
        // Older installations mark the folder of a system instead of having one for each.
        var marked = $"{Address.Parent(url)}#Windows/{Address.Name(url)}";
        return Disk.Exists(Address.Resolve(Folders.Resources, marked)) ? (marked, true) : (url, false);
    }
}
