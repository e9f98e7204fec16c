namespace Engine.Rendering;

/// <summary>Lets go of the pixels of pictures that nobody sees, the longest unseen first, when all together grow too large.</summary>
internal static class TextureRoom
{
    // What was seen a moment ago is often seen again in the next.
    private const int FramesOfGrace = 30;

    private static readonly Lock Gate = new();
    private static readonly List<WeakReference<Texture>> Known = [];

    /// <summary>What pictures made from files may hold, in bytes: three panoramas, or sixty pages.</summary>
    public static long Bytes = 512 << 20;

    public static int Frame { get; private set; }

    public static void Add(Texture texture)
    {
        lock (Gate) Known.Add(new(texture));
    }

    /// <summary>Once a frame, on the main thread.</summary>
    public static void Sweep()
    {
        Frame++;
        lock (Gate)
        {
            while (true)
            {
                var held = 0L;
                Texture? longest = null;
                for (var i = Known.Count - 1; i >= 0; i--)
                {
                    if (!Known[i].TryGetTarget(out var texture) || texture.IsDisposed)
                    {
                        Known.RemoveAt(i);
                        continue;
                    }
                    held += texture.Spare;
                    if (texture.Spare > 0 && Frame - texture.LastSeen > FramesOfGrace && !(longest?.LastSeen <= texture.LastSeen)) longest = texture;
                }
                if (held <= Bytes || longest is null) return;
                longest.LetGo();
            }
        }
    }
}
