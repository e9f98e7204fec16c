using System.Runtime.InteropServices;
using Engine.Base;
using Silk.NET.OpenGL;

namespace Engine.Rendering;

/// <summary>
/// One camera's picture in the making. Everything is gathered first, so that it is drawn only when it differs from the
/// picture before: a learner who reads leaves the machine idle.
/// </summary>
internal sealed partial class Shot
{
    private readonly DrawList list = new();
    private CameraView view;
    private FrameData data;
    private ShaderFeatures features;
    private Texture? lightMask;
    private ShadowMap? shadows;
    private HeightMap? heights;
    private int thrown, standing;

    /// <summary>Around what there are lines. A picture that takes several frames has them all as they were when it was begun.</summary>
    private readonly List<Outline> outlines = [];
    private readonly List<OutlineDrawer.Shapes> outlined = [];

    /// <summary>Who gathered the things and their shades: the other eye, if that was drawn before.</summary>
    private Shot gathered;

    private float scale;
    private Color background;
    private ClearKind clear;
    private int layers;

    public Shot() => gathered = this;

    /// <summary>How many pictures there have been since a frame in which the sun's map alone was drawn.</summary>
    private int picturesSince;

    /// <summary>The next pictures use the sun's map as it is.</summary>
    private bool lags;

    public bool IsEmpty => list.Count == 0;

    /// <summary>Gathers what the camera sees; the number tells whether two pictures are alike.</summary>
    /// <param name="eye">-1 for the left eye, 1 for the right one, 0 for the only one.</param>
    /// <param name="otherEye">What the other eye of the same camera sees, which stands in the same shades.</param>
    public int Prepare(Camera camera, int eye, float scale, Shot? otherEye = null) =>
        Prepare(camera, camera.MakeView(eye, scale), eye < 0 ? camera.MakeView(1, scale) : null, scale, otherEye);

    /// <summary>What was gathered is drawn in another size from now on.</summary>
    public void Resize(in CameraView larger, float scale) => (view, this.scale) = (larger, scale);

    /// <summary>The same from a place that is not the camera's own.</summary>
    /// <param name="second">From where the other eye will see what this one gathers.</param>
    public int Prepare(Camera camera, in CameraView from, CameraView? second, float scale, Shot? otherEye)
    {
        gathered = otherEye ?? this;
        outlines.Clear();
        outlines.AddRange(Outline.Drawn);
        // Beside a second camera nobody takes shades in turn.
        lags = false;
        this.scale = scale;
        view = from;
        (layers, background, clear) = (camera.Mask.Bits, camera.Background, camera.Clear);
        OutlineDrawer.Gather(outlines, view, layers, outlined);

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

        rest = HashCode.Combine(hash.ToHashCode(), features);
        // The maps tell themselves where they differ.
        if (features.HasFlag(ShaderFeatures.Shadows)) hash.Add(gathered.thrown);
        if (features.HasFlag(ShaderFeatures.Grounded)) hash.Add(gathered.standing);
        if (gathered != this) return hash.ToHashCode();
        var right = second ?? view;
        list.Begin(view);
        foreach (var renderer in Renderer.Shown)
            if ((renderer.Owner.LayerMask & layers) != 0 && (view.Sees(renderer.Bounds) || second is not null && right.Sees(renderer.Bounds))) renderer.Collect(list, view);
        QuadBatch.Collect(list, view, right, layers, inPicture: camera.DrawsInto is not null);
        list.Sort();
        rest = HashCode.Combine(rest, list.HasFront);
        hash.Add(list.Hash(list.Count));
        foreach (var outline in outlines) hash.Add((outline.FrontColor, outline.HiddenColor, outline.Width, outline.Renderers.Count, outline));
        return hash.ToHashCode();
    }

    /// <param name="fine">Takes more looks at soft shades, which costs the processor much.</param>
    /// <param name="only">The part to draw anew; the rest stays.</param>
    /// <param name="within">Where that part differs at all.</param>
    public void Draw(Target target, bool fine, Area? only = null, Mosaic? within = null)
    {
        data.HeightLook.Y = fine ? 1 : features.HasFlag(ShaderFeatures.Shadows) && gathered.shadows!.IsFinerThan(view) ? -1 : 0;
        DrawShades();
        var list = gathered.list;
        view = view with { First = list.HasFront ? ItemDrawer.Front : 0 };
        var place = new Area(view.X, view.Y, view.Width, view.Height);
        if (only is { } part) only = place = place.Cut(part);
        if (place.IsEmpty) return;
        Begin(target);
        var isMarked = within is not null || IsMarked(target);
        if (isMarked) target.Open(within, place, background);
        else DrawBackground(onScreen: false, only);
        var way = WayInto(target, isMarked);
        var noted = IsNoted(target) ? list.NotedCount : 0;
        if (noted > 0)
        {
            target.Notes.Use();
            Card.Limit(place);
            ItemDrawer.Draw(list, 0, noted, ShaderFeatures.Noted, way, view: view, only: only);
            target.Notes.Light(view, features, way, place);
        }
        Card.Limit(only);
        ItemDrawer.Draw(list, noted, list.CoveredCount, features, way, view: view, only: only);
        if (outlines.Count > 0)
        {
            if (isMarked) Card.Gl.Disable(EnableCap.StencilTest);
            if (OutlineDrawer.Draw(outlined, view, target, scale, place)) ItemDrawer.Send(list);
            if (isMarked) target.StayWithin();
        }
        Card.Limit(only);
        ItemDrawer.Draw(list, list.CoveredCount, list.Count, features, way, view: view, only: only);
        Card.Limit(null);
        if (isMarked) Card.Gl.Disable(EnableCap.StencilTest);
        // The card draws this picture while it is told the next one, such as that of the other eye.
        Card.Gl.Flush();
    }

    /// <summary>Smooth edges, and what is drawn only where there is a mark, take programs of their own.</summary>
    private static int WayInto(Target target, bool isMarked) => (target.Samples > 1 ? 1 : 0) + (isMarked ? 2 : 0);

    /// <summary>Squares of a picture are marked before they are drawn. So is all of it, or the driver would have to make every program twice.</summary>
    private bool IsMarked(Target target) => Card.IsSoftware && target is { Samples: 1, IsDeep: true } && clear == ClearKind.Background;

    /// <summary>Brings the maps of the shades up to date.</summary>
    public void DrawShades() => DrawShades(new(double.PositiveInfinity));

    /// <summary>Of all things that a part of the picture shows something of.</summary>
    public int TrianglesIn(Area part)
    {
        var (list, count) = (gathered.list, 0);
        for (var i = 0; i < list.Count; i++)
            if (list[i].Quads is null && Area.Of(view, list[i].Box).Meets(part)) count += list[i].Count / 3;
        return count;
    }

    /// <summary>Milliseconds.</summary>
    private const double MuchBeforeHeights = 8;

    /// <returns>Whether they are; else the next call goes on.</returns>
    public bool DrawShades(FrameShare share)
    {
        var left = share.Left;
        if (features.HasFlag(ShaderFeatures.Shadows) && !lags && !gathered.shadows!.Draw(share)) return false;
        if (!features.HasFlag(ShaderFeatures.Grounded) || !gathered.heights!.IsDue) return true;
        // The heights are drawn in one go, and may take as long as the sun's map.
        if (left - share.Left > MuchBeforeHeights) return false;
        gathered.heights.Draw();
        return true;
    }

    /// <summary>
    /// While every pixel is drawn anew anyway, the sun's map has frames of its own, and may fall behind what moves: both at once
    /// take too long. So does the map of heights when it follows the eye.
    /// </summary>
    /// <returns>Whether this was one, without a picture.</returns>
    public bool TakeShadesInTurn(bool isMoving)
    {
        lags = false;
        var isElsewhere = features.HasFlag(ShaderFeatures.Grounded) && gathered.heights!.IsElsewhere;
        if (!isMoving || !features.HasFlag(ShaderFeatures.Shadows)) picturesSince = 0;
        else if (gathered.shadows!.IsDue || isElsewhere)
        {
            lags = !isElsewhere && gathered.shadows.MayLag && picturesSince < PicturesWithOldShades;
            if (!lags && picturesSince > 0)
            {
                picturesSince = 0;
                DrawShades();
                return true;
            }
        }
        picturesSince++;
        return false;
    }

    private const int PicturesWithOldShades = 3;

    /// <summary>In fewer pixels there is nothing to gain from notes.</summary>
    private const int FewPixels = 16_384;

    /// <summary>Whether surfaces are noted first and lit when all of them are there. With smooth edges there would be too much to note.</summary>
    private bool IsNoted(Target target) => Card.IsSoftware && target.Samples == 1 && clear != ClearKind.Nothing && view.Width * view.Height > FewPixels;

    /// <summary>Hands the card everything that surfaces look at while they are drawn.</summary>
    private void Begin(Target target)
    {
        target.Use();
        Card.Gl.Viewport(view.X, view.Y, (uint)view.Width, (uint)view.Height);
        if (features.HasFlag(ShaderFeatures.Shadows)) gathered.shadows!.Bind();
        if (features.HasFlag(ShaderFeatures.Grounded)) gathered.heights!.Bind();
        lightMask?.Bind(ShaderProgram.MaskSlot);
        data.Use();
        ItemDrawer.Send(gathered.list);
    }

    /// <summary>Fills its place in the present target.</summary>
    /// <param name="onScreen">The target has all pixels of the screen, however few the scene is drawn with.</param>
    public void DrawBackground(bool onScreen, Area? only = null)
    {
        if (clear == ClearKind.Nothing) return;
        var size = onScreen ? 1 / scale : 1;
        var gl = Card.Gl;
        var place = new Area((int)(view.X * size), (int)(view.Y * size), (int)MathF.Ceiling(view.Width * size), (int)MathF.Ceiling(view.Height * size));
        Card.Limit(only is { } part ? place.Cut(part) : place);
        gl.DepthMask(true);
        gl.ClearColor(background.R, background.G, background.B, 1);
        gl.Clear(clear == ClearKind.Background ? ClearBufferMask.ColorBufferBit | ClearBufferMask.DepthBufferBit : ClearBufferMask.DepthBufferBit);
        Card.Limit(null);
    }
}
