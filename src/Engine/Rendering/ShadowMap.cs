using System.Numerics;
using Engine.Base;
using Engine.Scenes;
using Silk.NET.OpenGL;

namespace Engine.Rendering;

/// <summary>What the sun sees. Drawn again only when something in its sight has moved.</summary>
internal sealed class ShadowMap
{
    private (CardObject Texture, CardObject Framebuffer)? map;
    private readonly DrawList list = new();
    private readonly int size;
    private CameraView light;
    private int wanted, drawn;
    private readonly DrawnThings things = new();
    private Matrix4x4 drawnFrom;
    private Area? part;
    private Bounds held;
    private RestingMap? rest;
    private readonly HeadStart start = new();

    /// <summary>From which thing on it is still to be drawn where that takes several frames, and whether those move.</summary>
    private (int From, bool Moves)? left;

    public Matrix4x4 WorldToShadow { get; private set; }

    /// <summary>The size of one of its pixels in the world.</summary>
    public float PixelSize { get; private set; }

    public bool IsCurrent => map is not { Texture.IsCurrent: false };

    public ShadowMap(int size) => this.size = size;

    /// <summary>A map of depths that can be drawn into.</summary>
    public static unsafe (CardObject Texture, CardObject Framebuffer) Make(int size)
    {
        var gl = Card.Gl;
        var texture = Card.Create(CardObjectKind.Texture);
        var framebuffer = Card.Create(CardObjectKind.Framebuffer);
        Bind(texture);
        gl.TexImage2D(TextureTarget.Texture2D, 0, Card.PlainDepth, (uint)size, (uint)size, 0, PixelFormat.DepthComponent, PixelType.UnsignedInt, null);
        Set(TextureParameterName.TextureMinFilter, (int)TextureMinFilter.Linear);
        Set(TextureParameterName.TextureMagFilter, (int)TextureMagFilter.Linear);
        Set(TextureParameterName.TextureWrapS, (int)TextureWrapMode.ClampToEdge);
        Set(TextureParameterName.TextureWrapT, (int)TextureWrapMode.ClampToEdge);
        Set(TextureParameterName.TextureCompareMode, (int)TextureCompareMode.CompareRefToTexture);
        Set(TextureParameterName.TextureCompareFunc, (int)DepthFunction.Lequal);
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer.Id);
        gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.DepthAttachment, TextureTarget.Texture2D, texture.Id, 0);
        gl.DrawBuffer(DrawBufferMode.None);
        gl.ReadBuffer(ReadBufferMode.None);
        return (texture, framebuffer);

        void Set(TextureParameterName name, int value) => gl.TexParameter(TextureTarget.Texture2D, name, value);
    }

    public void Bind() => Bind(map!.Value.Texture);

    private static void Bind(CardObject map)
    {
        Card.Gl.ActiveTexture(TextureUnit.Texture0 + ShaderProgram.ShadowSlot);
        Card.Gl.BindTexture(TextureTarget.Texture2D, map.Id);
    }

    /// <summary>
    /// A box that stays as it is while things move within it: a turning shaft would have everything drawn anew. Who leaves
    /// it gets some room to go on.
    /// </summary>
    public static Bounds Hold(ref Bounds held, Bounds now)
    {
        if (now.IsEmpty || held.IsEmpty) return held = now;
        var room = new Vector3(now.Size.Length() * 0.05f);
        var wide = new Bounds(
            Vector3.ConditionalSelect(Vector3.LessThan(now.Min, held.Min), now.Min - room, held.Min),
            Vector3.ConditionalSelect(Vector3.GreaterThan(now.Max, held.Max), now.Max + room, held.Max));
        return held = wide.Size.Length() < 1.3f * now.Size.Length() ? wide : now;
    }

    /// <summary>The box around what can throw shadows.</summary>
    public static Bounds BoundsOfThings(int layerMask)
    {
        var all = default(Bounds);
        foreach (var renderer in Renderer.Shown)
            if (renderer is MeshRenderer { CastsShadows: true } && (renderer.Owner.LayerMask & layerMask) != 0 && !IsFloor(renderer.Bounds.Size))
                all = all.Union(renderer.Bounds);
        return all;

        // A wide floor shades nothing, and would leave few pixels to what stands on it.
        static bool IsFloor(Vector3 size) => size.Y < 0.02f * MathF.Max(size.X, size.Z);
    }

    /// <summary>Whether a picture shows its pixels smaller than its own.</summary>
    public bool IsFinerThan(in CameraView view)
    {
        var nearest = Vector4.Transform(new Vector4(Vector3.Clamp(view.Eye, held.Min, held.Max), 1), view.WorldToClip).W;
        return PixelSize * view.ViewToClip.M22 * view.Height / 2 < nearest;
    }

    /// <summary>Gathers what throws shadows into a view; the number tells whether two maps are alike, 0 that there is nothing.</summary>
    /// <param name="reach">How far from the eye there are shadows.</param>
    public int Prepare(in CameraView view, int layerMask, SceneObject sun, float reach)
    {
        // Who gathers anew has given up what was half drawn.
        left = null;
        var all = Hold(ref held, BoundsOfThings(layerMask));
        if (all.IsEmpty) return wanted = 0;

        // The whole scene if it is small enough, so that the map stays as it is while the camera moves; else what lies
        // before the eye, in whole pixels, or edges would crawl.
        var turn = sun.Rotation;
        var toSun = Matrix4x4.CreateFromQuaternion(Quaternion.Conjugate(turn));
        var seen = all.Transformed(toSun);
        Vector3 center = seen.Center, half = seen.Size / 2;
        if (half.X > reach || half.Y > reach)
        {
            var middle = Vector3.Transform(view.Eye + view.Forward * (reach * 0.6f), toSun);
            half = half with { X = MathF.Min(half.X, reach), Y = MathF.Min(half.Y, reach) };
            var pixel = reach * 2 / size;
            // To a processor it is dear: while the view turns it moves in wide steps.
            if (Card.IsSoftware) pixel *= size / 8;
            center = new(MathF.Round(middle.X / pixel) * pixel, MathF.Round(middle.Y / pixel) * pixel, center.Z);
            half.X = half.Y = reach;
        }
        half = Vector3.Max(half * 1.01f, new(0.01f));
        var eye = Vector3.Transform(center with { Z = center.Z - half.Z }, turn);
        light = new CameraView(eye, turn, CameraView.Parallel(half.X * 2, half.Y * 2, 0, half.Z * 2), 0, 0, size, size);
        WorldToShadow = light.WorldToClip * Matrix4x4.CreateScale(0.5f) * Matrix4x4.CreateTranslation(new(0.5f));
        PixelSize = MathF.Max(half.X, half.Y) * 2 / size;

        list.Begin(light);
        foreach (var renderer in Renderer.Shown)
        {
            if (renderer is not MeshRenderer { CastsShadows: true } mesh || (renderer.Owner.LayerMask & layerMask) == 0 || !light.Sees(mesh.Bounds)) continue;
            mesh.Collect(list, light);
        }
        list.Sort();
        return wanted = HashCode.Combine(light.WorldToClip, list.Hash(list.SolidCount, shape: true));
    }

    /// <summary>Tells what has changed in the sun's sight since the last drawing, and limits the next one to that.</summary>
    public List<DrawnThing> Limit()
    {
        things.See(list, list.SolidCount, shape: true);
        var changed = things.Compare();
        part = light.WorldToClip == drawnFrom ? default(Area) : null;
        foreach (var thing in changed) part = part?.Union(Area.Of(light, thing.Box, 2));
        return changed;
    }

    /// <summary>Does a part of a new map's work; <see cref="Draw"/> does the rest.</summary>
    /// <returns>Whether its turn has come. What moves is drawn in one go.</returns>
    public bool DrawAhead(FrameShare share)
    {
        if (wanted == drawn) return true;
        drawn = 0;
        // Its memory takes long, too.
        if (map is null)
        {
            map = Make(size);
            if (share.IsOver) return false;
        }
        if (!(rest ??= new(size)).GetReady() && share.IsOver) return false;
        return start.Draw(wanted, list, list.SolidCount, share, (from, to) =>
        {
            Card.Gl.BindFramebuffer(FramebufferTarget.Framebuffer, map.Value.Framebuffer.Id);
            Fill(from, to, null);
        });
    }

    public bool IsDue => wanted != drawn;

    /// <summary>Whether it can be used as it was drawn last, with what has moved since then still in its old place.</summary>
    public bool MayLag => drawn != 0 && light.WorldToClip == drawnFrom;

    /// <summary>Brings the map up to date, if anything in the sun's sight has moved.</summary>
    /// <returns>Whether it is; else the next call goes on.</returns>
    public bool Draw(FrameShare share)
    {
        if (wanted == drawn) return true;
        var framebuffer = (map ??= Make(size)).Framebuffer;
        left ??= Begin(framebuffer);
        var (from, moves) = left.Value;
        Card.Gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer.Id);
        while (true)
        {
            var before = share.Left;
            var to = double.IsPositiveInfinity(before) ? list.SolidCount : HeadStart.Next(list, from, list.SolidCount);
            Fill(from, to, part, moves);
            from = to;
            if (from == list.SolidCount) break;
            Card.Gl.Finish();
            // The next ones take about as long.
            if (share.Left is var after && after > before - after) continue;
            left = (from, moves);
            return false;
        }
        (drawn, drawnFrom, left) = (wanted, light.WorldToClip, null);
        things.Keep();
        return true;
    }

    /// <returns>From which thing on it has to be drawn, and whether those move.</returns>
    private (int From, bool Moves) Begin(CardObject framebuffer)
    {
        if (!Card.IsSoftware) return (0, false);
        var (there, moves) = (0, false);
        var changed = Limit();
        // Until it is whole it is like no other: should it be given up, all of it is drawn anew, also where everything is back in its place.
        (drawn, drawnFrom) = (0, default);
        if (start.HasBegun) part = null;
        if (part is { } area) moves = (there = (rest ??= new(size)).Take(list, changed, area, framebuffer, FillFirst)) > 0;
        else rest?.Forget();
        return (start.HasBegun ? start.End(wanted) : there, moves);
    }

    private void FillFirst(int to, bool anew) => Fill(0, to, null, isNew: anew);

    /// <summary>Draws some of what throws shadows into the map in use: the first anew, the others over what is there.</summary>
    /// <param name="moves">Parts of machines show the sun only their outsides. What rests may be a room, which has its surfaces inside.</param>
    private void Fill(int from, int to, Area? part, bool moves = false, bool? isNew = null)
    {
        var gl = Card.Gl;
        gl.Viewport(0, 0, (uint)size, (uint)size);
        gl.DepthMask(true);
        Card.Limit(part);
        if (isNew ?? from == 0) gl.Clear(ClearBufferMask.DepthBufferBit);
        new FrameData { WorldToClip = light.WorldToClip }.Use();
        gl.Enable(EnableCap.PolygonOffsetFill);
        gl.PolygonOffset(1.5f, 2);
        ItemDrawer.Send(list);
        ItemDrawer.Draw(list, from, to, ShaderFeatures.Flat, view: light, only: part, outside: moves);
        gl.Disable(EnableCap.PolygonOffsetFill);
        Card.Limit(null);
    }
}
