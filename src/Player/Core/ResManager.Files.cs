using System.Text;
using Engine.Base;
using Engine.Files;
using Engine.Net;
using Engine.Rendering;
using Engine.Scenes;
using RARadiz;

namespace Player.Core;

// Texts and pictures, from servers, from this machine or from other programs of an Android device. Nothing is kept: each
// call reads anew. Of the operations that call back, the caller runs the routine on a component of its own, so that it ends
// with that.
public sealed partial class ResManager
{
    /// <summary>After so many seconds without a byte a server counts as gone.</summary>
    internal const float Patience = 30;

    /// <summary>Reads a text. A relative address lies in the program's data, or else among the learner's.</summary>
    public Load<string> LoadText(string url, bool inStreamingAssets = true) => new(this, load => ReadText(load, Resolve(url, inStreamingAssets)));

    /// <summary>Reads a picture.</summary>
    public Load<Texture> LoadPicture(string url) => new(this, load => ReadPicture(load, Resolve(url, inStreamingAssets: true)));

    public IEnumerator<IWait?> LoadOnceTxtFromStreamingAssetsPath(string url, Action<string>? loaded, Action<string>? failed = null)
    {
        Log.Info("LoadOnceTxtFromStreamingAssetsPath : " + Resolve(url, inStreamingAssets: true));
        return Tell(() => LoadText(url), loaded, reason => failed?.Invoke(AsTold(url, reason)));
    }

    public IEnumerator<IWait?> LoadOnceTxtFrompPersistentDataPathPath(string url, Action<string>? loaded, Action<string>? failed = null) =>
        Tell(() => LoadText(url, inStreamingAssets: false), loaded, reason => failed?.Invoke(AsTold(url, reason)));

    /// <summary>Reads a text of the program's data within the call. A file that cannot be read is an exception.</summary>
    public void LoadTxtSync(string path, Action<string>? loaded) => loaded?.Invoke(Disk.ReadText(Address.Join(Folders.Resources, path)));

    /// <summary>When it fails, the caller is told so and then gets no picture.</summary>
    public IEnumerator<IWait?> LoadImgFromStreamingAssetsPath(string url, Action<Texture?>? loaded, Action<string>? failed = null) => Tell(() => LoadPicture(url), loaded, reason =>
    {
        failed?.Invoke(reason);
        loaded?.Invoke(null);
    });

    /// <summary>Reads a text that another program of an Android device hands out.</summary>
    public static bool TryReadContentText(string contentUrl, out string text, out string error)
    {
        (text, error) = ("", "");
        try
        {
            if (Address.ContentAddresses?.Read(contentUrl) is { } bytes) text = TextBytes.Decode(bytes);
            else error = "读取文件字节失败";
        }
        catch (Exception e) { error = $"{e.Message} {contentUrl}"; }
        return error == "";
    }

    /// <summary>The text without a leading byte-order mark.</summary>
    public static string DecodeUtf8Text(byte[] bytes) => Encoding.UTF8.GetString(bytes.AsSpan().StartsWith(Encoding.UTF8.Preamble) ? bytes.AsSpan(3) : bytes);

    /// <summary>Waits for a load as a part of the caller's routine, and ends with it.</summary>
    private static IEnumerator<IWait?> Tell<T>(Func<Load<T>> begin, Action<T>? loaded, Action<string> failed) where T : class
    {
        using var load = begin();
        yield return load;
        if (load.Take() is { } result) loaded?.Invoke(result);
        else failed(load.Reason);
    }

    private static string AsTold(string url, string reason) => IsContent(url) ? reason : "webRequest.error : " + reason;

    private static IEnumerator<IWait?> ReadText(Load<string> load, string address)
    {
        if (IsContent(address))
        {
            var reading = Task.Run(() => (Read: TryReadContentText(address, out var text, out var error), text, error));
            yield return Wait.For(reading);
            if (reading.Result.Read) load.Succeed(reading.Result.text);
            else
            {
                Log.Error("读取文件字节失败！" + reading.Result.error);
                load.Fail(reading.Result.error);
            }
            yield break;
        }
        using var request = Request.Get(address).AsFile().Send();
        yield return request;
        if (request.Succeeded) load.Succeed(request.Text);
        else
        {
            Log.Info($"{address[(address.LastIndexOf('/') + 1)..]}: Error: {request.Error}");
            load.Fail(Reason.Of(request));
        }
    }

    private static IEnumerator<IWait?> ReadPicture(Load<Texture> load, string address)
    {
        if (IsContent(address))
        {
            yield return Wait.For(ReadContentPicture(load, address));
            yield break;
        }
        Log.Info("LoadImgFromStreamingAssetsPath:" + address);
        using var request = Request.Get(address).AsFile().Decode(bytes => Texture.FromFile(bytes)).Send();
        yield return request;
        if (request.Result<Texture>() is { } picture) load.Succeed(picture);
        else
        {
            Log.Info($"加载{address}出错；webRequest.error : {request.Error}");
            load.Fail(Reason.Of(request));
        }
    }

    private static IEnumerator<IWait?> ReadContentPicture(Load<Texture> load, string address)
    {
        var reading = Task.Run(() =>
        {
            try { return (Bytes: Address.ContentAddresses?.Read(address), Problem: "读取文件字节失败"); }
            catch (Exception e) { return (null, e.Message); }
        });
        yield return Wait.For(reading);
        var (bytes, problem) = reading.Result;
        Task<Picture?>? decoding = null;
        if (bytes is not null) yield return Wait.For(decoding = Picture.DecodeAsync(bytes));
        if (decoding?.Result is { } picture)
        {
            load.Succeed(new(picture));
            yield break;
        }
        if (bytes is null) Log.Error($"读取文件字节失败！{problem} {address}");
        else Log.Error("图片解码失败！");
        load.Fail(bytes is null ? problem : "图片解码失败");
    }

    private static string Resolve(string url, bool inStreamingAssets) => GeneralUtility.GetTotalUrl(url.Replace('\\', '/'), inStreamingAssets);

    private static bool IsContent(string address) => Platform.IsAndroid && Address.IsContent(address);
}
