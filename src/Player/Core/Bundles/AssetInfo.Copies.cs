using Engine.Rendering;
using Engine.Scenes;

namespace Player.Core;

// The template of a bundle stays when its last copy is closed, so that the next opening need not read it again, until
// the loader wants its room back.
public sealed partial class AssetInfo
{
    private readonly List<SceneObject> copies = [];
    private (string Path, long Length, DateTime Changed)? source;
    private bool isOlder;

    /// <summary>Whether its materials were made for older editors. The first copy's upgrade has changed them for all.</summary>
    internal bool IsOlder => isOlder;

    /// <summary>What the template holds in memory; 0 if there is none that can be read again.</summary>
    internal long Bytes { get; private set; }

    internal bool IsInUse
    {
        get
        {
            copies.RemoveAll(static copy => copy == null);
            return copies.Count > 0;
        }
    }

    internal void Count(SceneObject copy)
    {
        copies.Add(copy);
        if (Bytes == 0 && _Object != null) Bytes = Math.Max(1, Footprint.Of(_Object));
    }

    internal void LetGo() => (_Object, source, Bytes) = (null, null, 0);

    private bool HasTemplateOf(string path) => _Object != null && (!isDamaged || isRenewed) && source is { } known && VersionOf(path) == known;

    private static (string, long, DateTime)? VersionOf(string path) =>
        !Engine.Files.Shares.IsClosed(path) && new FileInfo(Engine.Files.Disk.Find(path) ?? path) is { Exists: true } file ? (path, file.Length, file.LastWriteTimeUtc) : null;
}
