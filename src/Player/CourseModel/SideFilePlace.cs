using Engine.Base;
using Engine.Files;
using Engine.Net;
using Engine.Scenes;
using Player.Core;
using RARadiz;

namespace Player.CourseModel;

/// <summary>Where the side file of a resource lies, with what an author or a teacher changed in it, and its copy on this machine.</summary>
public static class SideFilePlace
{
    /// <summary>Seconds for a server that says nothing, where an earlier answer is here.</summary>
    internal const double Briefly = 3;

    /// <summary>The same where it is only asked whether it has the lesson.</summary>
    private const double Patience = 10;

    /// <summary>Where the side file of a bundle lies: one for all systems, named like the bundle.</summary>
    public static string Of(string bundle)
    {
        var ending = Address.Ending(bundle);
        var own = (ResourceKind.OfEnding(ending) ?? ResourceKind.OfTag(bundle))?.SideEnding ?? ".xml";
        // An author's folder keeps it apart from what is packed.
        var side = Address.Join(bundle, "side");
        if (!Shares.IsClosed(side) && Directory.Exists(side)) return Directory.GetFiles(side, "*" + own).FirstOrDefault() ?? "";
        // Only the ending is exchanged: the same letters may be part of a server's name.
        if (ResourceKind.OfEnding(ending) is { Tag: not "" }) bundle = bundle[..^ending.Length] + own;
        var address = GeneralUtility.GetBundleSrcConfigUrlFromTagPlatformUrl(bundle);
        if (GeneralUtility.IsBundleSrcTagUrl(address)) address = Address.Join(address, Address.Name(address)[..^GeneralUtility.GetStandardBundleTypeTag(address).Length] + own);
        return address.Trim();
    }

    /// <summary>Where the one of a server is kept, beside the lesson that it belongs to.</summary>
    /// <param name="own">The learner's own folder, or the one that came with the program.</param>
    public static string KeptAt(string address, bool own) => Path.Combine(own ? SystemSetting.cacheDir : SystemSetting.streamingCacheDir, FileCache.NameOf(address));

    /// <summary>The copy that there is, if any; an empty one says that the server has none.</summary>
    public static string? Kept(string address) => new[] { SystemSetting.cacheDir, SystemSetting.KeptCacheFolder, SystemSetting.streamingCacheDir }.OfType<string>()
        .Select(folder => Path.Combine(folder, FileCache.NameOf(address))).FirstOrDefault(File.Exists);

    /// <summary>Asks a server for one. What it says is kept, also that there is none: otherwise no lesson would open while its server is away.</summary>
    /// <param name="bundle">The address of the lesson itself.</param>
    /// <param name="failed">Nobody knows; gets the question that was not answered.</param>
    /// <param name="found">Gets the file; an empty one if there is none.</param>
    /// <param name="tries">How often a gateway is asked before its refusal counts as the server's word.</param>
    public static IEnumerator<IWait?> Fetch(string address, string bundle, bool own, Action<Request> failed, Action<byte[]>? found = null, int tries = 3)
    {
        using var request = Request.Get(address).AsFile().Silence(Kept(address) is null ? ResManager.Patience : Briefly).Send();
        yield return request;
        var isMissing = request.Status is 404 or 410;
        if (!isMissing && (request.Status is >= 300 and < 500 and not (408 or 429) || request.Cause is ForeignPageException))
        {
            // Some servers say in other words that there is none. They hand out the lesson; a network that wants a sign-in does not.
            using var lesson = Request.Peek(bundle).NoPage().Silence(Patience).Send();
            yield return lesson;
            isMissing = lesson.Succeeded;
            // Where a whole class comes at once, gateways refuse one question and not the next.
            if (isMissing && tries > 1 && request.Cause is ForeignPageException { IsPage: false })
            {
                yield return Wait.For(Fetch(address, bundle, own, failed, found, tries - 1));
                yield break;
            }
        }
        if (!isMissing && !request.Succeeded)
        {
            failed(request);
            yield break;
        }
        var file = isMissing ? [] : request.Bytes;
        found?.Invoke(file);
        var keeping = Task.Run(() => Keep(KeptAt(address, own), file));
        yield return Wait.For(keeping);
        if (keeping.Exception?.InnerException is { } problem) Log.Warn("The side file cannot be kept: " + problem.Message);
    }

    private static void Keep(string path, byte[] file)
    {
        // Whoever opens the lesson again need not wait for the virus scanner again.
        if (!File.Exists(path) || !File.ReadAllBytes(path).AsSpan().SequenceEqual(file)) Disk.Write(path, file);
    }
}
