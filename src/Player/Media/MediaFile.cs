using Engine.Base;
using Engine.Files;
using Engine.Net;
using Engine.Scenes;
using Player.Core;

namespace Player.Media;

/// <summary>The files that content windows show, by their addresses as courses and settings write them.</summary>
public static class MediaFile
{
    private const string SharedStorage = "/storage/emulated/";

    private static SystemKind System => Platform.IsAndroid ? SystemKind.Android : Platform.IsWebBuild ? SystemKind.WebGL : Platform.Reported;

    /// <summary>The address to open on a system. What does not say by itself where it lies is the learner's.</summary>
    public static string RegularMediaPath(string address, SystemKind system)
    {
        address = address.Replace('\\', '/');
        if (address.StartsWith("http:", StringComparison.Ordinal) || address.StartsWith("https:", StringComparison.Ordinal)) return address;
        return system switch
        {
            SystemKind.Android => Address.IsContent(address) || address.StartsWith(SharedStorage, StringComparison.Ordinal) ? address : Address.Join(Folders.Persistent, address),
            SystemKind.WebGL => Address.Join(Folders.Persistent, address),
            _ => address.Contains(':') ? address : Path.Combine(Folders.Persistent, address),
        };
    }

    /// <summary>The same on this system. A relative address may also mean a file that came with the program.</summary>
    public static string RegularMediaPath(string address)
    {
        var path = RegularMediaPath(address, System);
        var shipped = Address.IsAbsolute(address) ? path : Address.Join(Folders.Resources, address);
        return shipped != path && !Disk.Exists(path) && Disk.Exists(shipped) ? shipped : path;
    }

    /// <summary>Reads what is shown at once, decoded on another thread. What was kept of a server's file is shown only while the server does not answer.</summary>
    public static Load<T> Read<T>(Component reader, string url, Func<byte[], T?> decode) where T : class => new(reader, load => Read(load, url, decode));

    /// <summary>Brings a file that has to lie on this machine, and tells its path. Those of servers are kept.</summary>
    /// <param name="renew">What was kept is damaged: the server's file takes its place, if there still is one.</param>
    public static Load<string> GetMediaFromCache(Component reader, string url, bool renew = false) => new(reader, load => Bring(load, url, renew), ProgressWin.Report);

    /// <summary>Whether another try can bring a whole file in the place of a damaged one.</summary>
    public static bool CanRenew(string url) => WebAddress.IsWeb(RegularMediaPath(url));

    private static IEnumerator<IWait?> Read<T>(Load<T> load, string url, Func<byte[], T?> decode) where T : class
    {
        var address = RegularMediaPath(url);
        if (Address.IsContent(address))
        {
            var reading = Task.Run(() => Address.ContentAddresses?.Read(address) is { } bytes ? decode(bytes) : null);
            yield return Wait.For(reading);
            if (reading is { IsCompletedSuccessfully: true, Result: { } found }) load.Succeed(found);
            else load.Fail("读取文件字节失败");
            yield break;
        }
        using var request = Request.Get(address).AsFile().Decode(decode).Send();
        yield return request;
        var result = request.Result<T>();
        // A gateway answers while the server behind it starts anew.
        if ((request.Outcome == Outcome.ConnectionError || request.Status >= 500) && Kept(url) is { } kept)
        {
            using var old = Request.Get(kept).Decode(decode).Send();
            yield return old;
            result = old.Result<T>();
        }
        if (result is not null) load.Succeed(result);
        else load.Fail(Reason.Of(request));
    }

    private static string? Kept(string url) => Array.Find([AssetInfo.GetSrcCacheUrlIfHave(url), AssetInfo.GetSrcStreamingCacheUrlIfHave(url)], path => path.Length > 0);

    private static IEnumerator<IWait?> Bring(Load<string> load, string url, bool renew)
    {
        var address = WebAddress.LocalPath(RegularMediaPath(url));
        if (Address.IsContent(address))
        {
            // The programs that need a file cannot read the other program's address.
            var copy = Path.Combine(Folders.Working, $"temp_media_{DateTime.Now.Ticks}{Address.Ending(address)}");
            var copying = Task.Run(() => Disk.Write(copy, Address.ContentAddresses?.Read(address) ?? throw new FileNotFoundException(address)));
            yield return Wait.For(copying);
            if (copying.IsCompletedSuccessfully) load.Succeed(copy);
            else load.Fail("读取文件字节失败");
        }
        else if (WebAddress.IsWeb(address)) yield return Wait.For(ResManager.fileDownloader.OpenCached(address, url, download => load.Succeed(download.Path), load.Report, load.Fail, renew));
        else if (Disk.Find(address) is { } file) load.Succeed(file);
        // Before it is packed, an author's deck is the folder of its pages.
        else if (Address.Ending(address) == ".qvppt" && !Shares.IsClosed(address) && Directory.Exists(address[..^6])) load.Succeed(address[..^6]);
        else load.Fail("这台电脑上没有这个文件");
    }
}
