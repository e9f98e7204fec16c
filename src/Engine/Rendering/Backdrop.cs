using System.Numerics;
using Engine.Scenes;
using Silk.NET.OpenGL;

namespace Engine.Rendering;

/// <summary>Keeps a part of the frame as it is before something is drawn over it.</summary>
internal static class Backdrop
{
    private static Texture? kept;

    /// <summary>Of the frame's size, and no longer needed. Where the processor draws, making a picture takes ten times as long as filling it.</summary>
    private static readonly Stack<Texture> spare = [];

    /// <summary>What fades takes three, and a scene that goes one.</summary>
    private const int MostSpare = 4;

    /// <summary>What the frame that is being drawn shows in an area now; none if that lies outside.</summary>
    public static Quad? Keep(in Bounds area, int width, int height) => Keep(ref kept, area, width, height);

    /// <summary>The same into a picture of one's own.</summary>
    public static Quad? Keep(ref Texture? kept, in Bounds area, int width, int height)
    {
        var (left, bottom) = (Math.Max(0, (int)MathF.Floor(area.Min.X)), Math.Max(0, (int)MathF.Floor(area.Min.Y)));
        var (right, top) = (Math.Min(width, (int)MathF.Ceiling(area.Max.X)), Math.Min(height, (int)MathF.Ceiling(area.Max.Y)));
        if (right <= left || top <= bottom) return null;
        if (kept is null || (kept.Width, kept.Height) != (width, height))
        {
            kept?.Dispose();
            kept = TakeSpare(width, height) ?? Make(width, height);
        }
        kept.Bind(0);
        Card.Gl.CopyTexSubImage2D(TextureTarget.Texture2D, 0, left, bottom, left, bottom, (uint)(right - left), (uint)(top - bottom));
        return Part(kept, new(left, bottom, right, top));
    }

    private static Texture Make(int width, int height)
    {
        var picture = new Texture(width, height) { Name = "Backdrop", Premultiplied = true, Smooth = false, Unset = true };
        picture.Bind(0);
        // The frame's own alpha means nothing.
        Card.Gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureSwizzleA, (int)GLEnum.One);
        return picture;
    }

    /// <summary>Makes one more for the next who needs it, as the first fade over a scene that moves does.</summary>
    /// <param name="most">How many there should be.</param>
    public static void MakeSpare(Target frame, int most = MostSpare)
    {
        if (spare.Count >= most) return;
        Texture? picture = Make(frame.Width, frame.Height);
        // Its memory comes only when something is written there.
        frame.Use();
        Card.Gl.CopyTexSubImage2D(TextureTarget.Texture2D, 0, 0, 0, 0, 0, (uint)frame.Width, (uint)frame.Height);
        Leave(ref picture);
    }

    private static Texture? TakeSpare(int width, int height)
    {
        while (spare.TryPop(out var picture))
        {
            if ((picture.Width, picture.Height) == (width, height)) return picture;
            picture.Dispose();
        }
        return null;
    }

    /// <summary>Who no longer needs his picture leaves it to the next one.</summary>
    public static void Leave(ref Texture? kept)
    {
        if (kept is null) return;
        if (Card.IsSoftware && spare.Count < MostSpare) spare.Push(kept);
        else kept.Dispose();
        kept = null;
    }

    /// <summary>What was kept of an area, in the place where it was.</summary>
    public static Quad Part(Texture kept, Vector4 area)
    {
        // The card reads the frame from the bottom up, pictures go from the top down.
        return new(kept, area) { Source = new(area.X / kept.Width, area.W / kept.Height, area.Z / kept.Width, area.Y / kept.Height) };
    }

    public static void Reset()
    {
        kept?.Dispose();
        kept = null;
        while (spare.TryPop(out var picture)) picture.Dispose();
    }
}
