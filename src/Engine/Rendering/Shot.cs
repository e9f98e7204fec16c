using System.Numerics;
using System.Runtime.InteropServices;
using Engine.Base;
using Engine.Scenes;
using Silk.NET.OpenGL;

namespace Engine.Rendering;

/// <summary>
/// One camera's picture in the making. Everything is gathered first, so that it is drawn only when it differs from the
/// picture before: a learner who reads leaves the machine idle.
/// </summary>
internal sealed class Shot
{
    private readonly DrawList list = new();
    private CameraView view;
    private FrameData data;
    private ShaderFeatures features;
    private Texture? lightMask;
    private ShadowMap? shadows;
    private HeightMap? heights;
    private int thrown, standing;

    private readonly DrawnThings things = new(), throwers = new(), standers = new();
    private readonly List<Bounds> changed = [];
    private int rest, restDrawn, standingDrawn, waited;
    private readonly List<Bounds> all = [];
    private const int FramesOfLag = 12;

    /// <summary>Where shades will have to be put right.</summary>
    private Area later;
    public Area Later => later;

    public void PutRight() => later = default;

    /// <summary>Who gathered the things and their shades: the other eye, if that was drawn before.</summary>
    private Shot gathered;

    private float scale;
    private Color background;
    private ClearKind clear;
    private int layers;

    public Shot() => gathered = this;

    public bool IsEmpty => list.Count == 0;

    /// <summary>Gathers what the camera sees; the number tells whether two pictures are alike.</summary>
    /// <param name="eye">-1 for the left eye, 1 for the right one, 0 for the only one.</param>
    /// <param name="otherEye">What the other eye of the same camera sees, which stands in the same shades.</param>
    public int Prepare(Camera camera, int eye, float scale, Shot? otherEye = null)
    {
        gathered = otherEye ?? this;
        this.scale = scale;
        view = camera.MakeView(eye, scale);
        (layers, background, clear) = (camera.Mask.Bits, camera.Background, camera.Clear);

        var hash = new HashCode();
        hash.Add((camera.Viewport, background, clear));
        features = ShaderFeatures.None;
        var around = Surroundings.Present;
        data = new()
        {
            WorldToClip = view.WorldToClip,
            Eye = new(view.Eye, 0),
            SkyColor = (around.Above.ToLinear() * around.Intensity) with { W = around.Lamps * around.Intensity },
            HorizonColor = around.Around.ToLinear() * around.Intensity,
            GroundColor = (around.Below.ToLinear() * around.Intensity) with { W = around.Exposure },
        };
        // The maps are large, and the sign-in has nothing that could throw a shadow.
        var isFurnished = Renderer.Shown.Count > 0;
        var sun = Light.Sun;
        if (sun != null)
        {
            data.SunDirection = new(-sun.Owner.Forward, sun.ShadowStrength);
            data.SunColor = sun.Color.ToLinear() * sun.Intensity;
            if (sun.ShadowStrength > 0 && camera.Quality is not { Shadows: false })
            {
                if (gathered == this)
                {
                    if (shadows is not { IsCurrent: true }) shadows = isFurnished ? new(2048) : null;
                    thrown = shadows?.Prepare(view, layers, sun.Owner, Graphics.ShadowDistance) ?? 0;
                }
                if (gathered.thrown != 0)
                {
                    hash.Add(gathered.thrown);
                    (data.SunColor.W, data.WorldToShadow) = (gathered.shadows!.PixelSize, gathered.shadows.WorldToShadow);
                    features |= ShaderFeatures.Shadows;
                }
            }
        }
        if (gathered == this)
        {
            if (heights is not { IsCurrent: true }) heights = isFurnished ? new() : null;
            standing = heights?.Prepare(view, layers, Graphics.ShadowDistance) ?? 0;
        }
        if (gathered.standing != 0)
        {
            hash.Add(gathered.standing);
            (data.HeightPlace, data.HeightLook) = (gathered.heights!.Place, new(gathered.heights.Low, 0, 0, 0));
            features |= ShaderFeatures.Grounded;
        }
        lightMask = Light.Collect(ref data, view.Eye, sun);
        if (lightMask is not null)
        {
            features |= ShaderFeatures.LightMask;
            hash.Add(lightMask.Version);
        }
        if (data.LightCount > 0) features |= ShaderFeatures.MoreLights;
        hash.AddBytes(MemoryMarshal.AsBytes(new ReadOnlySpan<FrameData>(in data)));

        if (Card.IsSoftware)
        {
            var same = new HashCode();
            same.Add((camera.Viewport, background, clear, features, scale, lightMask?.Version, view.Width, view.Height));
            same.AddBytes(MemoryMarshal.AsBytes(new ReadOnlySpan<FrameData>(in data)));
            rest = same.ToHashCode();
        }
        if (gathered != this) return hash.ToHashCode();
        var right = eye < 0 ? camera.MakeView(1, scale) : view;
        list.Begin(view);
        foreach (var renderer in Renderer.Shown)
            if ((renderer.Owner.LayerMask & layers) != 0 && (view.Sees(renderer.Bounds) || eye < 0 && right.Sees(renderer.Bounds))) renderer.Collect(list, view);
        QuadBatch.Collect(list, view, right, layers);
        list.Sort();
        hash.Add(list.Hash(list.Count));
        foreach (var outline in Outline.Drawn) hash.Add((outline.FrontColor, outline.HiddenColor, outline.Width, outline.Renderers.Count, outline));
        return hash.ToHashCode();
    }

    /// <summary>
    /// Where the picture will differ from the one drawn before, with the shades of what moved; null when that may be
    /// everywhere. Asked once before each drawing.
    /// </summary>
    /// <param name="goesOn">Things have moved for a while: their far shades may lag a little behind.</param>
    public List<Area>? Differences(bool goesOn)
    {
        changed.Clear();
        things.Begin();
        list.Tell(things, list.Count);
        foreach (var outline in Outline.Drawn)
        {
            var box = default(Bounds);
            foreach (var renderer in outline.Renderers) if (renderer != null) box = box.Union(renderer.Bounds);
            if (!box.IsEmpty) things.Add(HashCode.Combine(outline.FrontColor, outline.HiddenColor, outline.Width, box), box);
        }
        things.Compare(changed);
        var areas = new List<Area>();
        var edge = 2f;
        foreach (var outline in Outline.Drawn) edge = MathF.Max(edge, outline.Width * scale * 2 + 3);
        if (Outline.Drawn.Count == 0) edge = 8;
        foreach (var box in changed) Add(box, edge);
        all.Clear();
        all.AddRange(changed);
        var low = features.HasFlag(ShaderFeatures.Grounded) ? data.HeightLook.X : float.NaN;
        throwers.Begin();
        if (features.HasFlag(ShaderFeatures.Shadows))
        {
            changed.Clear();
            gathered.shadows!.Tell(throwers);
            throwers.Compare(changed);
            gathered.shadows!.Limit(changed);
            var toSun = new Vector3(data.SunDirection.X, data.SunDirection.Y, data.SunDirection.Z);
            foreach (var box in changed)
            {
                // The shade close by goes with the thing, what falls farther off follows now and then.
                var way = MathF.Min((box.Max.Y - (float.IsNaN(low) ? box.Min.Y - 2 : low)) / MathF.Max(toSun.Y, 0.1f), 4);
                var near = goesOn ? MathF.Min(way, MathF.Max(0.1f, box.Size.Length())) : way;
                Add(box.Union(new(box.Min - toSun * near, box.Max - toSun * near)), 3);
                if (way <= near) continue;
                later = later.Union(Area.Of(view, new Bounds(box.Min - toSun * near, box.Max - toSun * near).Union(new(box.Min - toSun * way, box.Max - toSun * way)), 3));
            }
        }
        if (standing != standingDrawn)
        {
            standers.Begin();
            changed.Clear();
            if (features.HasFlag(ShaderFeatures.Grounded)) gathered.heights!.Tell(standers);
            standers.Compare(changed);
            foreach (var box in changed)
            {
                var shaded = new Bounds(new(box.Min.X - 0.4f, low, box.Min.Z - 0.4f), box.Max + new Vector3(0.4f, 0, 0.4f));
                if (Time.Driven) Add(shaded, 1);
                else later = later.Union(Area.Of(view, shaded));
            }
        }
        if (areas.Count > 0 && ++waited >= FramesOfLag && !later.IsEmpty)
        {
            areas.Clear();
            areas.Add(later);
            foreach (var box in all) Add(box, edge);
            (later, waited) = (default, 0);
        }
        return rest == restDrawn && clear == ClearKind.Background ? areas : null;

        void Add(in Bounds box, float edge)
        {
            if (box.IsEmpty || !view.Sees(box)) return;
            var area = Area.Of(view, box, edge);
            if (area.IsEmpty) return;
            for (var i = areas.Count - 1; i >= 0; i--)
            {
                // What lies in two of them is only drawn twice.
                if (area.Union(areas[i]) is var both && both.Pixels > areas[i].Pixels + area.Pixels) continue;
                area = both;
                areas.RemoveAt(i);
                i = areas.Count;
            }
            if (areas.Count == 8)
            {
                area = area.Union(areas[7]);
                areas.RemoveAt(7);
            }
            areas.Add(area);
        }
    }

    /// <summary>The picture is drawn as it was asked about.</summary>
    public void Keep()
    {
        things.Keep();
        throwers.Keep();
        if (standing != standingDrawn) standers.Keep();
        (restDrawn, standingDrawn) = (rest, standing);
    }

    /// <param name="fine">Takes more looks at soft shades, which costs the processor much.</param>
    /// <param name="only">The part to draw anew; the rest stays.</param>
    public void Draw(Target target, bool fine, Area? only = null)
    {
        var gl = Card.Gl;
        data.HeightLook.Y = fine ? 1 : 0;
        if (features.HasFlag(ShaderFeatures.Shadows))
        {
            gathered.shadows!.Draw();
            gathered.shadows.Bind();
        }
        if (features.HasFlag(ShaderFeatures.Grounded))
        {
            gathered.heights!.Draw();
            gathered.heights.Bind();
        }
        var list = gathered.list;
        target.Use();
        gl.Viewport(view.X, view.Y, (uint)view.Width, (uint)view.Height);
        if (only is { } part)
        {
            gl.Enable(EnableCap.ScissorTest);
            gl.Scissor(part.X, part.Y, (uint)part.Width, (uint)part.Height);
            gl.DepthMask(true);
            gl.ClearColor(background.R, background.G, background.B, 1);
            gl.Clear(ClearBufferMask.ColorBufferBit | ClearBufferMask.DepthBufferBit);
        }
        else DrawBackground(1);
        lightMask?.Bind(ShaderProgram.MaskSlot);
        data.Use();
        ItemDrawer.Send(list);
        ItemDrawer.Draw(list, 0, list.CoveredCount, features, view: view, only: only);
        if (Outline.Drawn.Count > 0)
        {
            if (OutlineDrawer.Draw(view, target, layers, scale, only)) ItemDrawer.Send(list);
            if (only is not null)
            {
                gl.Enable(EnableCap.ScissorTest);
                gl.Scissor(only.Value.X, only.Value.Y, (uint)only.Value.Width, (uint)only.Value.Height);
            }
        }
        ItemDrawer.Draw(list, list.CoveredCount, list.Count, features, view: view, only: only);
        gl.Disable(EnableCap.ScissorTest);
        // The card draws this picture while it is told the next one, such as that of the other eye.
        gl.Flush();
    }

    /// <summary>Fills its place in the present target, which has so many pixels for each of the scene's.</summary>
    public void DrawBackground(float size, Area? only = null)
    {
        if (clear == ClearKind.Nothing) return;
        var gl = Card.Gl;
        var place = new Area((int)(view.X * size), (int)(view.Y * size), (int)MathF.Ceiling(view.Width * size), (int)MathF.Ceiling(view.Height * size));
        if (only is { } part) place = place.Cut(part);
        if (place.IsEmpty) return;
        gl.Enable(EnableCap.ScissorTest);
        gl.Scissor(place.X, place.Y, (uint)place.Width, (uint)place.Height);
        gl.DepthMask(true);
        gl.ClearColor(background.R, background.G, background.B, 1);
        gl.Clear(clear == ClearKind.Background ? ClearBufferMask.ColorBufferBit | ClearBufferMask.DepthBufferBit : ClearBufferMask.DepthBufferBit);
        gl.Disable(EnableCap.ScissorTest);
    }
}
