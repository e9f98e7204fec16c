using System.Collections.Concurrent;
using Silk.NET.OpenGL;

namespace Engine.Rendering;

/// <summary>
/// The graphics card: its functions, and the account of everything that lies on it. Without a window there is none,
/// and everything else goes on without pictures.
/// </summary>
internal static class Card
{
    private static readonly ConcurrentQueue<CardObject> Abandoned = new();
    private static readonly HashSet<(CardObjectKind Kind, uint Id)> Live = [];
    private static CardObject? emptyArray;

    public static GL Gl { get; private set; } = null!;
    public static bool IsOpen { get; private set; }

    /// <summary>Goes up with every opening: what was made for an earlier context is worthless.</summary>
    public static int Generation { get; private set; }

    /// <summary>Whether the processor does the card's work, so that every pixel counts.</summary>
    public static bool IsSoftware { get; private set; }

    public static int MaxTextureSize { get; private set; }

    /// <summary>How often a texture that is seen at a slant is looked at, so that it stays sharp; 1 where cards cannot.</summary>
    public static float Slant { get; private set; }

    /// <summary>For maps of depths seen from straight above or from the sun, where a fraction of a millimetre is enough; a processor has to empty every byte of them.</summary>
    public static InternalFormat PlainDepth => IsSoftware ? InternalFormat.DepthComponent16 : InternalFormat.DepthComponent24;

    /// <summary>Tells the programs that its driver makes for this player from those of other drivers and players.</summary>
    public static string Programs => $"{Gl.GetStringS(StringName.Renderer)} {Gl.GetStringS(StringName.Version)} {ShaderProgram.Sources}";

    public static int Count(CardObjectKind kind)
    {
        var count = 0;
        foreach (var item in Live) if (item.Kind == kind) count++;
        return count;
    }

    public static void Open(GL gl)
    {
        Gl = gl;
        IsOpen = true;
        Generation++;
        IsSoftware = gl.GetStringS(StringName.Renderer) is { } name &&
            (name.Contains("llvmpipe") || name.Contains("softpipe") || name.Contains("SwiftShader") || name.Contains("Basic Render"));
        MaxTextureSize = gl.GetInteger(GetPName.MaxTextureSize);
        // Newer software drivers leave black dots and stripes where they look more than once.
        Slant = !IsSoftware && (gl.IsExtensionPresent("GL_EXT_texture_filter_anisotropic") || gl.IsExtensionPresent("GL_ARB_texture_filter_anisotropic"))
            ? MathF.Min(gl.GetFloat(GLEnum.MaxTextureMaxAnisotropy), 8) : 1;
    }

    public static void Close()
    {
        if (!IsOpen) return;
        foreach (var (kind, id) in Live) Delete(kind, id);
        Live.Clear();
        Abandoned.Clear();
        IsOpen = false;
        Gl = null!;
    }

    /// <summary>For programs that work out their corners themselves: the card insists on an array, even an empty one.</summary>
    public static void BindEmptyArray()
    {
        if (emptyArray is not { IsCurrent: true }) emptyArray = Create(CardObjectKind.VertexArray);
        Gl.BindVertexArray(emptyArray.Id);
    }

    /// <summary>All that is drawn or emptied from now on stays within a part of the picture; null ends that.</summary>
    public static void Limit(Area? part)
    {
        if (part is not { } area)
        {
            Gl.Disable(EnableCap.ScissorTest);
            return;
        }
        Gl.Enable(EnableCap.ScissorTest);
        Gl.Scissor(area.X, area.Y, (uint)Math.Max(0, area.Width), (uint)Math.Max(0, area.Height));
    }

    public static CardObject Create(CardObjectKind kind)
    {
        var id = kind switch
        {
            CardObjectKind.Texture => Gl.GenTexture(),
            CardObjectKind.Buffer => Gl.GenBuffer(),
            CardObjectKind.VertexArray => Gl.GenVertexArray(),
            CardObjectKind.Framebuffer => Gl.GenFramebuffer(),
            CardObjectKind.Renderbuffer => Gl.GenRenderbuffer(),
            _ => Gl.CreateProgram(),
        };
        Live.Add((kind, id));
        return new(kind, id, Generation);
    }

    /// <summary>Deletes what nobody holds any more. Once a frame, on the main thread.</summary>
    public static void Sweep()
    {
        while (Abandoned.TryDequeue(out var item)) Release(item);
    }

    /// <summary>For the finalizer, which runs on a thread that must not speak to the card.</summary>
    public static void Abandon(CardObject item) => Abandoned.Enqueue(item);

    public static void Release(CardObject item)
    {
        if (item.Generation == Generation && IsOpen && Live.Remove((item.Kind, item.Id))) Delete(item.Kind, item.Id);
    }

    private static void Delete(CardObjectKind kind, uint id)
    {
        switch (kind)
        {
            case CardObjectKind.Texture: Gl.DeleteTexture(id); break;
            case CardObjectKind.Buffer: Gl.DeleteBuffer(id); break;
            case CardObjectKind.VertexArray: Gl.DeleteVertexArray(id); break;
            case CardObjectKind.Framebuffer: Gl.DeleteFramebuffer(id); break;
            case CardObjectKind.Renderbuffer: Gl.DeleteRenderbuffer(id); break;
            default: Gl.DeleteProgram(id); break;
        }
    }
}

internal enum CardObjectKind { Texture, Buffer, VertexArray, Framebuffer, Renderbuffer, Program }

/// <summary>Something on the card, deleted when disposed or when nobody holds it any more.</summary>
internal sealed class CardObject(CardObjectKind kind, uint id, int generation) : IDisposable
{
    public CardObjectKind Kind { get; } = kind;
    public uint Id { get; } = id;
    public int Generation { get; } = generation;

    /// <summary>False once the window that it was made for is gone.</summary>
    public bool IsCurrent => Generation == Card.Generation && Card.IsOpen;

    public void Dispose()
    {
        Card.Release(this);
        GC.SuppressFinalize(this);
    }

    ~CardObject() => Card.Abandon(this);
}
