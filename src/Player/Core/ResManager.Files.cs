using System.Text;
using Engine.Base;
using Engine.Files;
using Engine.Net;
using Engine.Rendering;
using Engine.Scenes;
using RARadiz;

namespace Player.Core;

// Texts and pictures, from servers, from this machine or from other programs of an Android device. The caller runs the
// routines on a component of its own, so that they end with it. Nothing is kept: each call reads anew.
public sealed partial class ResManager
{
    /// <summary>After so many seconds without a byte a server counts as gone.</summary>
    internal const float Patience = 30;

    /// <summary>Reads a text. A relative address lies in the program's data.</summary>
    public IEnumerator<IWait?> LoadOnceTxtFromStreamingAssetsPath(string url, Action<string>? loaded, Action<string>? failed = null)
    {
        var address = Resolve(url, inStreamingAssets: true);
        Log.Info("LoadOnceTxtFromStreamingAssetsPath : " + address);
        return LoadText(address, loaded, failed);
    }

    /// <summary>Reads a text. A relative address lies among the learner's data.</summary>
    public IEnumerator<IWait?> LoadOnceTxtFrompPersistentDataPathPath(string url, Action<string>? loaded, Action<string>? failed = null) =>
        LoadText(Resolve(url, inStreamingAssets: false), loaded, failed);

    /// <summary>Reads a text of the program's data within the call. A file that cannot be read is an exception.</summary>
    public void LoadTxtSync(string path, Action<string>? loaded) => loaded?.Invoke(Disk.ReadText(Address.Join(Folders.Resources, path)));

    /// <summary>Reads a picture. When that fails, the caller is told so and then gets none.</summary>
    public IEnumerator<IWait?> LoadImgFromStreamingAssetsPath(string url, Action<Texture?>? loaded, Action<string>? failed = null)
    {
        var address = Resolve(url, inStreamingAssets: true);
        return IsContent(address) ? LoadContentPicture(address, loaded, failed) : LoadPicture(address, loaded, failed);
    }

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

    private static IEnumerator<IWait?> LoadText(string address, Action<string>? loaded, Action<string>? failed)
    {
        if (IsContent(address))
        {
            var reading = Task.Run(() => (Read: TryReadContentText(address, out var text, out var error), text, error));
            yield return Wait.For(reading);
            if (reading.Result.Read) loaded?.Invoke(reading.Result.text);
            else
            {
                Log.Error("读取文件字节失败！" + reading.Result.error);
                failed?.Invoke(reading.Result.error);
            }
            yield break;
        }
        using var request = Request.Get(address).Silence(Patience).Send();
        yield return request;
        if (request.Succeeded) loaded?.Invoke(request.Text);
        else
        {
            Log.Info($"{address[(address.LastIndexOf('/') + 1)..]}: Error: {request.Error}");
            failed?.Invoke("webRequest.error : " + Reason.Of(request));
        }
    }

    private static IEnumerator<IWait?> LoadPicture(string address, Action<Texture?>? loaded, Action<string>? failed)
    {
        Log.Info("LoadImgFromStreamingAssetsPath:" + address);
        using var request = Request.Get(address).Silence(Patience).Decode(bytes => Picture.Decode(bytes)).Send();
        yield return request;
        if (request.Result<Picture>() is { } picture) loaded?.Invoke(new Texture(picture));
        else
        {
            Log.Info($"加载{address}出错；webRequest.error : {request.Error}");
            failed?.Invoke(Reason.Of(request));
            loaded?.Invoke(null);
        }
    }

    private static IEnumerator<IWait?> LoadContentPicture(string address, Action<Texture?>? loaded, Action<string>? failed)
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
            loaded?.Invoke(new Texture(picture));
            yield break;
        }
        if (bytes is null) Log.Error($"读取文件字节失败！{problem} {address}");
        else Log.Error("图片解码失败！");
        failed?.Invoke(bytes is null ? problem : "图片解码失败");
        loaded?.Invoke(null);
    }

    private static string Resolve(string url, bool inStreamingAssets) => GeneralUtility.GetTotalUrl(url.Replace('\\', '/'), inStreamingAssets);

    private static bool IsContent(string address) => Platform.IsAndroid && Address.IsContent(address);
}
