using Engine.Base;
using Engine.Files;
using Player.Core;

namespace RARadiz;

/// <summary>
/// Small helpers that everybody shares. Here: from an address as authors write it, once for all systems, to the one to
/// load on this system, and to the files beside a bundle.
/// </summary>
/// <remarks>
/// A bundle for several systems is a folder whose name ends with a tag, with one folder for each system in it:
/// "Pump[struct]/Windows/Pump.struct". What all systems share lies beside those. Older addresses mark the folder itself
/// instead, as in "Pump#Windows".
/// </remarks>
public static partial class GeneralUtility
{
    internal const string StaticRootMark = "[VLVR]";

    private static readonly string[] BundleTags = ["[struct]", "[iani]", "[sani]", "[qvw]", "[gtf]", "[cuso]", "[cuss]", "[kmap]", "[cms]", "[cab]"];
    private static readonly string[] Schemes = ["http:", "https:", "qvexe:", "vlvr:", "dnvr:", "krvr:"];

    /// <summary>The address to load. A relative one lies in the program's data, or else among the learner's.</summary>
    public static string GetTotalUrl(string url, bool inStreamingAssets)
    {
        url = ReplacePlatformTagIfBeingBundleSrc(ReplaceVLVR(url));
        return IsHttpUrl(url) ? url : Address.Resolve(inStreamingAssets ? Folders.Resources : Folders.Persistent, url);
    }

    /// <summary>Puts the static server's address in the place of a leading "[VLVR]".</summary>
    public static string ReplaceVLVR(string url) =>
        url.StartsWith(StaticRootMark, StringComparison.Ordinal) ? ReplaceVLVR(url, Installation.Current.StaticRoot) : url;

    /// <summary>The same with another root, with one "/" behind it.</summary>
    internal static string ReplaceVLVR(string url, string root)
    {
        if (!url.StartsWith(StaticRootMark, StringComparison.Ordinal)) return url;
        root = root.TrimEnd('/') + "/";
        return url.Replace(StaticRootMark + "/", root).Replace(StaticRootMark, root);
    }

    /// <summary>The address of a bundle for this system; other addresses stay.</summary>
    public static string ReplacePlatformTagIfBeingBundleSrc(string url) =>
        GetStandardBundleTypeTag(url) == "" ? url : IsBundleSrcTagUrl(url) ? LinkSuffixForBundleSrcTagUrl(url) : ReplaceBundleSrcPlatformTagToCurOS(url);

    /// <summary>The tag that tells what kind of bundle the address speaks of; empty without one.</summary>
    public static string GetStandardBundleTypeTag(string url) => Array.Find(BundleTags, tag => url.Contains(tag)) ?? "";

    /// <summary>Whether the address names the bundle's whole folder.</summary>
    public static bool IsBundleSrcTagUrl(string url) => Array.Exists(BundleTags, tag => url.EndsWith(tag, StringComparison.Ordinal));

    /// <summary>From a bundle's folder to the bundle for this system.</summary>
    public static string LinkSuffixForBundleSrcTagUrl(string url)
    {
        url = url.Replace('\\', '/');
        var tag = GetStandardBundleTypeTag(url);
        return tag == "" ? url : $"{url}/{SystemSetting.curOSNum}/{Address.Name(url).Replace(tag, Ending(tag))}";
    }

    /// <summary>Exchanges the system that an address speaks of for this one.</summary>
    public static string ReplaceBundleSrcPlatformTagToCurOS(string url)
    {
        var tag = GetStandardBundleTypeTag(url);
        if (tag != "") return ReplaceCurOSNameInBundleSrcUrl(url, tag);
        var (own, others, unmarked) = SystemSetting.curOSNum switch
        {
            OSNum.Windows => ("#Windows", new[] { "#Android", "[WebGL]" }, url.IndexOfAny(['#', '.']) < 0),
            OSNum.Android => ("[Android]", ["#Windows", "[WebGL]", "#Android"], !url.Contains('#')),
            OSNum.WebGL => ("[WebGL]", ["#Windows", "#Android"], !url.Contains('#')),
            _ => ("", [], false),
        };
        if (Array.Find(others, mark => url.Contains(mark)) is { } other) return url.Replace(other, own);
        var folder = url.LastIndexOf('/');
        return unmarked && folder > 0 && !url.Contains(own) ? url.Insert(folder, own) : url;
    }

    public static string ReplaceCurOSNameInBundleSrcUrl(string url, string tag)
    {
        var own = Step(tag, SystemSetting.curOSNum.ToString());
        return url.Contains(own, StringComparison.OrdinalIgnoreCase) || FindStep(url, tag) is not { } step ? url
            : url.Replace(step, own, StringComparison.OrdinalIgnoreCase);
    }

    /// <summary>From a system's own folder up to what all systems share.</summary>
    public static string RemoveOSNameInBundleSrcUrl(string url, string tag) =>
        FindStep(url, tag) is { } step ? url.Replace(step, tag + "/", StringComparison.OrdinalIgnoreCase) : url;

    /// <summary>Where a bundle's side file lies. The caller has put ".xml" in the place of the bundle's ending.</summary>
    public static string GetBundleSrcConfigUrlFromTagPlatformUrl(string url) =>
        Address.IsContent(url) ? BuildContentBundleConfigUrl(url) : Shared(url.Replace('\\', '/'));

    public static string BuildContentBundleConfigUrl(string contentUrl)
    {
        var name = Address.Name(contentUrl);
        if (name.EndsWith(".cuss", StringComparison.OrdinalIgnoreCase)) name = name[..^5] + ".xml";
        return Address.Join(ContentUriDirectoryOutsideOsFolder(contentUrl), name);
    }

    /// <summary>Where a bundle's thumbnail lies, but for its ending, which the caller exchanges.</summary>
    public static string GetBundleSrcThumbnailUrlFromTagPlatformUrl(string url)
    {
        url = url.Replace('\\', '/');
        return IsBundleSrcTagUrl(url) ? LinkSuffixForBundleSrcTagUrl(url) : Shared(url);
    }

    /// <summary>Where a file lies that a bundle brings along.</summary>
    public static string GetBundleSrcExtMediaUrlFromTagPlatformUrl(string bundleUrl, string media) => Address.IsContent(bundleUrl)
        ? Address.Join(ContentUriDirectoryOutsideOsFolder(bundleUrl), Address.Name(media))
        : Address.Join(Address.Parent(Shared(bundleUrl.Replace('\\', '/'))), media);

    /// <summary>Where a bundle's scripts lie.</summary>
    public static string GetBundleSrcAssemblyUrlFromTagPlatformUrl(string url)
    {
        url = url.Replace('\\', '/');
        var tag = GetStandardBundleTypeTag(url);
        if (tag == "") return url;
        url = RemoveOSNameInBundleSrcUrl(url, tag);
        return url.EndsWith(Ending(tag), StringComparison.Ordinal) ? url[..^Ending(tag).Length] + "Dll.bytes" : url;
    }

    /// <summary>The folder above the one that holds a file: of a bundle its tagged folder.</summary>
    public static string GetBundleSrcRootFolderPath(string path)
    {
        path = path.Replace('\\', '/');
        return Address.Parent(Address.Parent(Address.IsAbsolute(path) ? path : Path.GetFullPath(path)));
    }

    public static string ContentUriDirectoryOutsideOsFolder(string contentUrl)
    {
        var folder = Address.Parent(contentUrl);
        return IsOsFolderName(Address.Name(folder)) ? Address.Parent(folder) : folder;
    }

    public static bool IsOsFolderName(string name) => Platform.IsSystemFolder(name);

    /// <summary>Whether a server or another program is asked for the address.</summary>
    public static bool IsHttpUrl(string url) => Array.Exists(Schemes, scheme => url.StartsWith(scheme, StringComparison.Ordinal));

    /// <param name="flags">One digit for each system; "0" says no.</param>
    public static bool ISSourceSupportCurOS(string flags) => (int)SystemSetting.curOSNum < flags.Length && flags[(int)SystemSetting.curOSNum] != '0';

    /// <summary>Whether this program is at least as new as the editor that made a resource.</summary>
    public static bool PlatformVersionIsHigherThanVersion(string editorVersion) =>
        SystemSetting.TryParseVersion(editorVersion, out var version)
        && (SystemSetting.versionL1, SystemSetting.versionL2, SystemSetting.versionL3).CompareTo(version) >= 0;

    private static string Shared(string url) =>
        GetStandardBundleTypeTag(url) is var tag && tag != "" ? RemoveOSNameInBundleSrcUrl(url, tag) : ReplacePlatformTagIfBeingBundleSrc(url);

    /// <summary>"[struct]" stands for files that end with ".struct".</summary>
    private static string Ending(string tag) => "." + tag[1..^1];

    private static string Step(string tag, string system) => $"{tag}/{system}/";

    private static string? FindStep(string url, string tag) =>
        Platform.SystemFolders.Select(system => Step(tag, system)).FirstOrDefault(step => url.Contains(step, StringComparison.OrdinalIgnoreCase));
}
