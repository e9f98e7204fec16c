/*
 * Loads texts, pictures, sounds and bundles by address, and can put the result on a scene object.
 * The loaders of text, pictures and sounds are thin layers over Load, which checks the address,
 * asks for consent where a component asks, waits for pending writing, sends the request and hands
 * over the finished one. Bundles use it too, unless they are found on disk. LoadExtendSrcs picks
 * by file ending between these loaders, a direct read of text and PlayFilm. Time passes between
 * the start of a load and its callback, so the callbacks there check again that their target still
 * exists.
 */
using Engine.Audio;
using Engine.Content;
using Engine.Files;
using Engine.Interface;
using Engine.Net;
using Engine.Rendering;
using Engine.Scenes;
using Engine.Video;
using Player.Bridge;
using Player.Core;

namespace Farweave;

/// <summary>What a sound file holds, by its ending.</summary>
public enum AudioType { Unknown, Wav, OggVorbis, Mpeg }

// Reading. Each of these is a routine that the caller runs, and that ends by calling either "done" or "failed". Components of
// scenes say who they are: the learner may have to agree first. Programs of lessons are built against those that do not.
public static partial class GeneralUtility
{
    /// <summary>After so many seconds without a byte a server counts as gone.</summary>
    private const double Patience = 30;

    /// <summary>
    /// Matches exactly, with the dot and in lower case: ".mp3" gives Mpeg, while "mp3", ".MP3" and
    /// null give Unknown. LoadExtendSrcs lowers the ending before it asks.
    /// </summary>
    public static AudioType GetAudioTypeByExtension(string? extWithDot) => extWithDot switch
    {
        ".wav" => AudioType.Wav,
        ".ogg" => AudioType.OggVorbis,
        ".mp3" => AudioType.Mpeg,
        _ => AudioType.Unknown,
    };

    public static IEnumerator<IWait?> LoadText(string? url, Action<string>? done, Action<string>? failed = null) => LoadText(null, url, done, failed);

    internal static IEnumerator<IWait?> LoadText(Component? asking, string? url, Action<string>? done, Action<string>? failed) =>
        Load(url, "文本路径为空", request => done?.Invoke(request.Text), failed, asking);

    /// <summary>The picture belongs to whoever is told.</summary>
    public static IEnumerator<IWait?> LoadImage(string? url, Action<Texture>? done, Action<string>? failed = null) => LoadImage(null, url, done, failed);

    internal static IEnumerator<IWait?> LoadImage(Component? asking, string? url, Action<Texture>? done, Action<string>? failed) =>
        Load(url, "图片路径为空", request =>
        {
            // Load calls this only for a request that succeeded, and for an address that is not
            // empty; both null-forgiving marks rest on that.
            var picture = request.Result<Texture>()!;
            picture.Name = Address.Name(url!);
            // With nobody to take the picture over, it is disposed here.
            if (done is null) picture.Dispose();
            else done(picture);
        }, failed, asking, static bytes => Texture.FromFile(bytes));

    /// <param name="audioType">Only what callers know of it: the file itself says what it holds.</param>
    public static IEnumerator<IWait?> LoadAudioClip(string? url, AudioType audioType, Action<AudioClip>? done, Action<string>? failed = null) => LoadAudioClip(null, url, audioType, done, failed);

    internal static IEnumerator<IWait?> LoadAudioClip(Component? asking, string? url, AudioType audioType, Action<AudioClip>? done, Action<string>? failed) =>
        Load(url, "音频路径为空", request => done?.Invoke(request.Result<AudioClip>()!), failed, asking, bytes => AudioClip.Decode(Address.Name(url!), bytes));

    /// <summary>The bundle belongs to whoever is told.</summary>
    public static IEnumerator<IWait?> LoadAssetBundle(string? url, Action<Bundle>? done, Action<string>? failed = null) => LoadAssetBundle(null, url, done, failed);

    internal static IEnumerator<IWait?> LoadAssetBundle(Component? asking, string? url, Action<Bundle>? done, Action<string>? failed)
    {
        if (string.IsNullOrEmpty(url))
        {
            failed?.Invoke("AssetBundle 路径为空");
            yield break;
        }
        BundleLoad load;
        // A bundle on disk is opened by its path; any other address is fetched through Load and
        // opened from its bytes.
        if (Disk.Find(url) is { } path)
        {
            if (asking != null) WrittenAddresses.Doubt(path);
            load = BundleLoad.FromFile(path);
        }
        else
        {
            byte[]? bytes = null;
            yield return Wait.For(Load(url, "", request => bytes = request.Bytes, failed, asking));
            // No bytes means that Load has already called "failed" with the reason, so the routine
            // ends without a second report.
            if (bytes is null) yield break;
            load = BundleLoad.FromBytes(url, bytes);
        }
        yield return load;
        if (load.Bundle is { } bundle)
        {
            // The bundle is handed over only after this wait, so "done" never gets one that is
            // still being noted.
            yield return Wait.For(ForeignSums.Current.Note(bundle));
            done?.Invoke(bundle);
        }
        else failed?.Invoke("内容为空");
    }

    /// <summary>Puts a file where it belongs on an object: a text, a picture, a sound, a film or a model.</summary>
    public static IEnumerator<IWait?> LoadExtendSrcs(string? srcFullFilePath, SceneObject? targetObject, Action? done = null, Action<string>? failed = null) =>
        LoadExtendSrcs(null, srcFullFilePath, targetObject, done, failed);

    /// <summary>
    /// Not an iterator itself: the checks, the reading of text and the start of a film happen
    /// during the call, and "done" or "failed" may be called before the caller has the routine in
    /// hand. Pictures, sounds and bundles do their work when the returned routine is run.
    /// </summary>
    internal static IEnumerator<IWait?> LoadExtendSrcs(Component? asking, string? srcFullFilePath, SceneObject? targetObject, Action? done, Action<string>? failed)
    {
        if (string.IsNullOrEmpty(srcFullFilePath)) return Fail(failed, "资源路径为空");
        if (targetObject == null) return Fail(failed, "目标物体为空，无法加载: " + srcFullFilePath);
        // Taken now, because the messages may be needed after the object has gone.
        var name = targetObject.Name;
        string Lacks(string what) => $"在目标物体 {name} {what}";
        void Done()
        {
            // The object may have been destroyed during the load; "done" is called all the same.
            if (targetObject != null) DispTransformsToRowRank.Resized(targetObject);
            done?.Invoke();
        }
        var ending = Address.Ending(srcFullFilePath).ToLowerInvariant();
        // Happens before anything is loaded. Pictures and unknown endings leave the object as
        // active or inactive as it was.
        if (ending is not (".png" or ".jpg" or ".jpeg") && IsKnown(ending)) targetObject.Active = true;
        switch (ending)
        {
            case ".txt":
                string text;
                try { text = Disk.ReadText(srcFullFilePath); }
                catch (Exception e) { return Fail(failed, "读取文件失败: " + e.Message); }
                if (targetObject.Get<IText>() is { } label)
                {
                    label.Text = text;
                    Done();
                    return Nothing();
                }
                return Fail(failed, Lacks("上没有找到 Label、IText 或 SceneText"));
            case ".png" or ".jpg" or ".jpeg":
                return LoadImage(asking, srcFullFilePath, picture =>
                {
                    // The place for the picture is looked for only once it has arrived. If there
                    // is none, or the object has gone, the picture is disposed below, since nobody
                    // else holds it.
                    if (targetObject != null && Slot.Of(targetObject) is { } slot)
                    {
                        slot.Show(picture);
                        Done();
                        return;
                    }
                    picture.Dispose();
                    failed?.Invoke(Lacks("上没有找到 Image 或 Renderer"));
                }, problem => failed?.Invoke("加载图片失败: " + problem));
            case ".mp3" or ".wav" or ".ogg":
                // Looked for before the load, so a target without a source fails without a
                // request.
                if (targetObject.GetBelow<AudioSource>() is not { } source) return Fail(failed, Lacks("及其子物体上没有找到 AudioSource"));
                return LoadAudioClip(asking, srcFullFilePath, GetAudioTypeByExtension(ending), clip =>
                {
                    if (source != null)
                    {
                        source.Enabled = true;
                        source.Clip = clip;
                        source.Play();
                    }
                    Done();
                }, problem => failed?.Invoke("加载音频失败: " + problem));
            case ".mp4" or ".mov" or ".avi" or ".wmv":
                if (targetObject.GetBelow<VideoPlayer>() is not { } player) return Fail(failed, Lacks("及其子物体上没有找到 VideoPlayer"));
                PlayFilm(player, srcFullFilePath);
                // Reports that playing was started; it does not wait for the film to load or end.
                Done();
                return Nothing();
            case ".cab":
                return LoadAssetBundle(asking, srcFullFilePath, bundle =>
                {
                    // The bundle was handed to this callback, so it is disposed here on each
                    // outcome, after the copy has been made.
                    using (bundle)
                    {
                        if (targetObject == null) failed?.Invoke("目标物体为空，无法加载: " + srcFullFilePath);
                        else if (bundle.AssetNames.Count == 0) failed?.Invoke("AssetBundle 内无可用资源: " + srcFullFilePath);
                        else if (PutModel(bundle, bundle.AssetNames[0], targetObject, Address.NameWithoutEnding(srcFullFilePath)) is { } made)
                        {
                            // Whatever pose and scale the template had, the copy sits at its
                            // parent's origin, unturned and at scale 1. This comes before Done,
                            // which passes the target on to Resized.
                            made.SetLocalPose(default, System.Numerics.Quaternion.Identity);
                            made.LocalScale = System.Numerics.Vector3.One;
                            Done();
                        }
                        else failed?.Invoke($"首个资源 {bundle.AssetNames[0]} 不是场景物体");
                    }
                }, problem => failed?.Invoke("加载 AssetBundle 失败: " + problem));
            default:
                return Fail(failed, "不支持的文件类型: " + srcFullFilePath);
        }
    }

    /// <summary>Plays a film. Copies of a template share their material, so one without an element to show it gets its own.</summary>
    internal static void PlayFilm(VideoPlayer player, string address)
    {
        player.Enabled = true;
        // The surface is chosen before Play; a player that has a Screen keeps it.
        if (player.Screen == null && player.Owner.GetBelow<Renderer>() is { } surface) player.Surface = surface.Material;
        player.Play(address);
    }

    /// <summary>Makes an object of a bundle below another one.</summary>
    /// <returns>None if the asset is no object.</returns>
    internal static SceneObject? PutModel(Bundle bundle, string asset, SceneObject parent, string? name = null)
    {
        if (bundle.Load<SceneObject>(asset) is not { } template) return null;
        var made = template.Copy(parent);
        if (name is not null) made.Name = name;
        // A template may be inactive, and its copy is meant to be seen.
        made.Active = true;
        return made;
    }

    /// <summary>
    /// Decides only whether LoadExtendSrcs activates its target. An ending added to the switch
    /// there but not here would load without waking the object.
    /// </summary>
    private static bool IsKnown(string ending) => ending is ".txt" or ".mp3" or ".wav" or ".ogg" or ".mp4" or ".mov" or ".avi" or ".wmv" or ".cab";

    /// <summary>
    /// As an iterator it does nothing, not even check the address, until it is run. "empty" is the
    /// message for a missing address; without "decode" the caller reads the text or bytes from the
    /// request.
    /// </summary>
    private static IEnumerator<IWait?> Load(string? url, string empty, Action<Request> done, Action<string>? failed, Component? asking, Func<byte[], object?>? decode = null)
    {
        if (string.IsNullOrEmpty(url))
        {
            failed?.Invoke(empty);
            yield break;
        }
        // Consent is asked only for a component whose address is not free. A refusal ends here,
        // before a request is made.
        if (asking != null && !Outgoing.IsFree(asking.Owner.Origin, url))
        {
            var allowed = Outgoing.May(asking.Owner.Origin, url);
            yield return Wait.For(allowed);
            if (!allowed.Result)
            {
                failed?.Invoke("没有得到允许，没有向服务器请求");
                yield break;
            }
        }
        // Holds the request back until the pending writing has completed.
        if (!writing.IsCompleted) yield return Wait.For(writing);
        var request = Request.Get(ToRequestUri(url)).Silence(Patience);
        if (decode is not null) request.Decode(decode);
        // "done" runs inside this block, before what Send returned is disposed. Disposing the
        // routine halfway leaves the block, too.
        using (request.Send())
        {
            yield return request;
            if (request.Succeeded) done(request);
            else failed?.Invoke(request.Error);
        }
    }

    /// <summary>
    /// Calls "failed" at once, then returns an empty routine so that the caller can run it like any
    /// other.
    /// </summary>
    private static IEnumerator<IWait?> Fail(Action<string>? failed, string problem)
    {
        failed?.Invoke(problem);
        return Nothing();
    }

    private static IEnumerator<IWait?> Nothing() { yield break; }
}
