using System.Numerics;
using Engine.Base;
using Engine.Scenes;
using Silk.NET.OpenGL;

namespace Engine.Rendering;

/// <summary>
/// How high things reach, seen from above. Surfaces beside and below something higher get less light from all around,
/// so that things stand on their table instead of floating over it.
/// </summary>
internal sealed class HeightMap
{
    private const int Size = 1024;

    /// <summary>Ceilings and lamps hang higher and must not count.</summary>
    private const float Reach = 2;

    /// <summary>A thing that has moved less leaves no shade behind.</summary>
    private const float FarEnough = 0.05f;

    private readonly List<Vector3> places = [];

    private CardObject? sharp;
    private CardObject sharpBuffer = null!, depth = null!, soft = null!, softBuffer = null!;
    private readonly DrawList list = new();
    private readonly DrawnThings things = new();
    private readonly HeadStart start = new();
    private CameraView above;
    private Bounds held;
    private int wanted, drawn, age, softSize = Size;
    private Vector2 versions;
    private Matrix4x4 drawnFrom;

    /// <summary>From a place (x, z) in the world to one in the map: scale, then offset.</summary>
    public Vector4 Place { get; private set; }

    /// <summary>The height that counts as 0.</summary>
    public float Low { get; private set; }

    public bool IsCurrent => sharp is not { IsCurrent: false };

    private void Make()
    {
        var gl = Card.Gl;
        (sharp, sharpBuffer) = Make(InternalFormat.R16f, PixelFormat.Red, TextureMinFilter.LinearMipmapLinear);
        depth = Card.Create(CardObjectKind.Renderbuffer);
        gl.BindRenderbuffer(RenderbufferTarget.Renderbuffer, depth.Id);
        gl.RenderbufferStorage(RenderbufferTarget.Renderbuffer, Card.PlainDepth, Size, Size);
        gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, FramebufferAttachment.DepthAttachment, RenderbufferTarget.Renderbuffer, depth.Id);
        (soft, softBuffer) = Make(InternalFormat.RG16f, PixelFormat.RG, TextureMinFilter.Linear);
    }

    private static unsafe (CardObject Texture, CardObject Framebuffer) Make(InternalFormat format, PixelFormat pixels, TextureMinFilter filter)
    {
        var gl = Card.Gl;
        var texture = Card.Create(CardObjectKind.Texture);
        var framebuffer = Card.Create(CardObjectKind.Framebuffer);
        Bind(texture);
        var versions = filter == TextureMinFilter.Linear ? 1 : BitOperations.Log2(Size) + 1;
        for (var version = 0; version < versions; version++) gl.TexImage2D(TextureTarget.Texture2D, version, format, (uint)(Size >> version), (uint)(Size >> version), 0, pixels, PixelType.Float, null);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMinFilter, (int)filter);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureWrapS, (int)TextureWrapMode.ClampToEdge);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureWrapT, (int)TextureWrapMode.ClampToEdge);
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer.Id);
        gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0, TextureTarget.Texture2D, texture.Id, 0);
        return (texture, framebuffer);
    }

    public void Bind() => Bind(soft);

    private static void Bind(CardObject texture)
    {
        Card.Gl.ActiveTexture(TextureUnit.Texture0 + ShaderProgram.HeightSlot);
        Card.Gl.BindTexture(TextureTarget.Texture2D, texture.Id);
    }

    /// <summary>Gathers what stands around; the number tells whether two maps are alike, 0 that there is nothing.</summary>
    public int Prepare(in CameraView view, int layerMask, float reach)
    {
        // Nobody sees that this shade lags a little behind, unless it is that of another scene.
        if (drawn != 0 && wanted == drawn && !Graphics.IsSceneArriving && ++age < (Card.IsSoftware ? Graphics.IsBusy ? 8 : 20 : 4)) return drawn;
        age = 0;
        // A machine at work stays where it is.
        if (drawn != 0 && wanted == drawn && !Graphics.IsSceneArriving && Card.IsSoftware && Graphics.IsBusy && !HaveGone(layerMask)) return drawn;

        var all = ShadowMap.Hold(ref held, ShadowMap.BoundsOfThings(layerMask));
        // A map of what is gone must not be drawn: its list still names those things.
        if (all.IsEmpty) return wanted = drawn = 0;
        Vector3 center = all.Center, half = all.Size / 2 + new Vector3(0.2f);
        if (half.X > reach || half.Z > reach)
        {
            // In wide steps: who walks or turns has the map drawn anew now and then, not all the time.
            var pixel = reach / 4;
            var middle = view.Eye + view.Forward * (reach * 0.6f);
            center = new(MathF.Round(middle.X / pixel) * pixel, center.Y, MathF.Round(middle.Z / pixel) * pixel);
            half.X = half.Z = reach;
        }
        half.X = half.Z = MathF.Max(half.X, half.Z);
        var low = all.Min.Y;
        above = new(center with { Y = low + Reach }, Quaternion.CreateFromYawPitchRoll(0, MathF.PI / 2, 0), CameraView.Parallel(half.X * 2, half.Z * 2, 0, Reach + 0.1f), 0, 0, Size, Size);
        // Seen from above, up in the map is along z.
        Place = new(0.5f / half.X, 0.5f / half.Z, 0.5f - center.X * 0.5f / half.X, 0.5f - center.Z * 0.5f / half.Z);
        var size = half.X * 2 / Size;
        (Low, versions) = (low, new(MathF.Round(MathF.Max(MathF.Log2(0.03f / size), 0)), MathF.Round(MathF.Max(MathF.Log2(0.16f / size), 0))));

        list.Begin(above);
        foreach (var renderer in Renderer.Shown)
            if (renderer is MeshRenderer { CastsShadows: true } && (renderer.Owner.LayerMask & layerMask) != 0 && above.Sees(renderer.Bounds)) renderer.Collect(list, above);
        list.Sort();
        return wanted = HashCode.Combine(above.WorldToClip, list.Hash(list.Count, shape: true));
    }

    /// <summary>Whether anything stands elsewhere than when this was asked last and the answer was yes.</summary>
    private bool HaveGone(int layerMask)
    {
        var (gone, count) = (false, 0);
        foreach (var renderer in Renderer.Shown)
        {
            if (renderer is not MeshRenderer { CastsShadows: true } || (renderer.Owner.LayerMask & layerMask) == 0) continue;
            if (count == places.Count) places.Add(new(float.MaxValue));
            var place = renderer.Bounds.Center;
            if (Vector3.Distance(place, places[count]) > FarEnough) (places[count], gone) = (place, true);
            count++;
        }
        gone |= count < places.Count;
        places.RemoveRange(count, places.Count - count);
        return gone;
    }

    /// <summary>What has changed since the last drawing.</summary>
    public List<DrawnThing> Changes()
    {
        things.See(list, list.Count, shape: true);
        return things.Compare();
    }

    public bool IsDue => wanted != drawn;

    /// <summary>All of it is due, since it shows another place.</summary>
    public bool IsElsewhere => IsDue && above.WorldToClip != drawnFrom;

    public void Draw()
    {
        if (!IsDue) return;
        drawn = wanted;
        if (sharp is null) Make();
        Area? part = Card.IsSoftware && !start.HasBegun && above.WorldToClip == drawnFrom ? default(Area) : null;
        foreach (var thing in Changes()) part = part?.Union(Area.Of(above, thing.Box, 1));
        things.Keep();
        drawnFrom = above.WorldToClip;
        Fill(start.End(wanted), list.Count, part);
        Bind(sharp!);
        Halve(part);

        var (gl, smaller) = (Card.Gl, SizeSoft());
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, softBuffer.Id);
        gl.Viewport(0, 0, (uint)softSize, (uint)softSize);
        var program = ShaderProgram.Of("screen soften");
        program.Use();
        program.Set("look", new Vector4(versions, 1f / softSize, 0));
        // It mixes what lies up to two and a half pixels of the smallest version away.
        ShaderProgram.Fill(part is { IsEmpty: false } area ? Smaller(area.Grown(3 << (int)versions.Y), smaller) : part);
    }

    /// <summary>Gives the soft heights as many pixels as can be told apart: four for each that they are mixed of.</summary>
    /// <returns>How often it is halved.</returns>
    private unsafe int SizeSoft()
    {
        var smaller = Math.Max((int)versions.X - 2, 0);
        if (softSize == Size >> smaller) return smaller;
        softSize = Size >> smaller;
        Bind(soft);
        Card.Gl.TexImage2D(TextureTarget.Texture2D, 0, InternalFormat.RG16f, (uint)softSize, (uint)softSize, 0, PixelFormat.RG, PixelType.Float, null);
        Bind(sharp!);
        return smaller;
    }

    /// <summary>The same part of a version that is halved so often.</summary>
    private static Area Smaller(Area part, int times)
    {
        var (x, y, up) = (part.X >> times, part.Y >> times, (1 << times) - 1);
        return new(x, y, (part.X + part.Width + up >> times) - x, (part.Y + part.Height + up >> times) - y);
    }

    private void Fill(int from, int to, Area? part)
    {
        var gl = Card.Gl;
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, sharpBuffer.Id);
        gl.Viewport(0, 0, Size, Size);
        gl.DepthMask(true);
        Card.Limit(part);
        gl.ClearColor(0, 0, 0, 0);
        if (from == 0) gl.Clear(ClearBufferMask.ColorBufferBit | ClearBufferMask.DepthBufferBit);
        gl.Disable(EnableCap.Blend);
        new FrameData { WorldToClip = above.WorldToClip }.Use();
        ItemDrawer.Send(list);
        ItemDrawer.Draw(list, from, to, ShaderFeatures.Flat | ShaderFeatures.Height, flatColor: new(Low, 0, 0, 0), view: above, only: part);
    }

    /// <summary>The same as for the sun's map.</summary>
    public bool DrawAhead(FrameShare share)
    {
        if (wanted == drawn) return true;
        drawn = 0;
        if (sharp is null)
        {
            Make();
            if (share.IsOver) return false;
        }
        return start.Draw(wanted, list, list.Count, share, (from, to) => Fill(from, to, null));
    }

    /// <summary>Makes the smaller versions that are looked at. The driver's own way would have it compile a program at every start.</summary>
    private void Halve(Area? part)
    {
        var gl = Card.Gl;
        ShaderProgram.Of("screen halve").Use();
        for (var version = 1; version <= versions.Y; version++)
        {
            gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureBaseLevel, version - 1);
            gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMaxLevel, version - 1);
            gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0, TextureTarget.Texture2D, sharp!.Id, version);
            gl.Viewport(0, 0, (uint)(Size >> version), (uint)(Size >> version));
            if (part is { } larger) part = Smaller(larger, 1);
            ShaderProgram.Fill(part);
        }
        gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0, TextureTarget.Texture2D, sharp!.Id, 0);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureBaseLevel, 0);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMaxLevel, (int)versions.Y);
    }
}
