using Engine.Files;
using Engine.Net;
using Player.Core;
using RARadiz;

namespace Player.CourseModel;

/// <summary>Where the side file of a resource lies, with what an author or a teacher changed in it, and its copy on this machine.</summary>
public static class SideFilePlace
{
    /// <summary>Where the side file of a bundle lies: one for all systems, named like the bundle.</summary>
    public static string Of(string bundle)
    {
        var ending = Address.Ending(bundle);
        var own = (ResourceKind.OfEnding(ending) ?? ResourceKind.OfTag(bundle))?.SideEnding ?? ".xml";
        // An author's folder keeps it apart from what is packed.
        var side = Address.Join(bundle, "side");
        if (Directory.Exists(side)) return Directory.GetFiles(side, "*" + own).FirstOrDefault() ?? "";
        // Only the ending is exchanged: the same letters may be part of a server's name.
        if (ResourceKind.OfEnding(ending) is { Tag: not "" }) bundle = bundle[..^ending.Length] + own;
        var address = GeneralUtility.GetBundleSrcConfigUrlFromTagPlatformUrl(bundle);
        if (GeneralUtility.IsBundleSrcTagUrl(address)) address = Address.Join(address, Address.Name(address)[..^GeneralUtility.GetStandardBundleTypeTag(address).Length] + own);
        return address.Trim();
    }

    /// <summary>Where the one of a server is kept, beside the lesson that it belongs to.</summary>
    /// <param name="own">The learner's own folder, or the one that came with the program.</param>
    public static string KeptAt(string address, bool own) => Path.Combine(own ? SystemSetting.cacheDir : SystemSetting.streamingCacheDir, FileCache.NameOf(address));

    /// <summary>The copy that there is, if any.</summary>
    public static string? Kept(string address) => ((bool[])[true, false]).Select(own => KeptAt(address, own)).FirstOrDefault(File.Exists);
}
