using System.Numerics;
using Engine.Scenes;

namespace Engine.Rendering;

// What has changed since the last picture. Where the processor draws, only that is drawn anew.
internal sealed partial class Shot
{
    private const int MostParts = 8, ManyParts = 50;

    /// <summary>The most boxes that follow a shade on its way.</summary>
    private const int MostSteps = 16;

    /// <summary>Another part takes as long as so many pixels, and more where there are many triangles: what stands in two of them is worked out twice.</summary>
    private const int PixelsOfPart = 10_000;

    /// <summary>Shades that fall far off lag behind where more than this would have to be drawn anew; of those, so much is put right in a frame.</summary>
    private const int PixelsAtOnce = 100_000, PixelsToCatchUp = 30_000;

    /// <summary>Around something high the ground is darker; farther off nobody could tell.</summary>
    private const float ReachOfGroundShade = 0.55f;

    /// <summary>What lies flat on a table, and its edge.</summary>
    private const float HeightOfGround = 0.05f;

    private readonly DrawnThings things = new();
    private readonly List<Area> parts = [];
    private readonly List<(Bounds Box, Vector3 Way)> far = [];

    /// <summary>Where the picture differs now, and where its shades have still to be put right.</summary>
    private readonly Mosaic changed = new(), lagging = new();

    /// <summary>Where a finer picture will show something that nobody misses till then.</summary>
    public List<Area> Unsettled { get; } = [];

    /// <summary>All that counts for every pixel: the eye, the lights, the measure.</summary>
    private int rest;
    private int? restDrawn;

    /// <summary>Where the shades of what moves have still to be put right.</summary>
    public List<Area> Lagging => lagging.Areas();

    public bool IsLagging => !lagging.IsEmpty;

    /// <summary>Where the picture differs, which the parts hold with much that does not.</summary>
    public Mosaic Changed => changed;

    /// <summary>
    /// Where the picture will differ from the one drawn before, with the shades of what moved; null when that may be
    /// everywhere.
    /// </summary>
    /// <param name="goesOn">Things have moved for a while: their far shades may lag a little behind.</param>
    public List<Area>? Differences(bool goesOn)
    {
        if (rest != restDrawn || clear != ClearKind.Background) return null;
        changed.Clear(new(view.X, view.Y, view.Width, view.Height));
        far.Clear();
        Unsettled.Clear();
        See();
        foreach (var thing in things.Compare()) changed.Add(view, thing.Box, thing.Edge + 1);
        if (features.HasFlag(ShaderFeatures.Shadows)) FollowShades();
        if (features.HasFlag(ShaderFeatures.Grounded)) FollowGroundShades();
        foreach (var (box, way) in far) (goesOn && changed.Pixels > PixelsAtOnce ? lagging : changed).Add(view, box, 1, way);
        lagging.MoveTo(changed, changed.IsEmpty ? PixelsAtOnce : PixelsToCatchUp);
        MakeParts();
        foreach (var part in parts) lagging.MoveTo(changed, part);
        return parts;
    }

    /// <summary>So many pixels at the seam of two pieces are drawn twice: a line around something tells by those on the other side what is hidden.</summary>
    public int Seam
    {
        get
        {
            var widest = 0f;
            foreach (var outline in outlines) widest = MathF.Max(widest, ReachOf(outline));
            return (int)MathF.Ceiling(widest);
        }
    }

    /// <summary>What has to be drawn so that some areas are right.</summary>
    public List<Area> PartsFor(List<Area> areas)
    {
        changed.Clear(new(view.X, view.Y, view.Width, view.Height));
        foreach (var area in areas) changed.Add(area);
        MakeParts();
        return parts;
    }

    /// <summary>The picture has been drawn with all things as they were looked at last.</summary>
    /// <param name="whole">All of it, and not only where it differed.</param>
    public void Keep(bool whole)
    {
        things.Keep();
        restDrawn = rest;
        if (whole) lagging.Clear(new(view.X, view.Y, view.Width, view.Height));
    }

    /// <summary>Whether all that was gathered can still be drawn: a picture may have gone meanwhile.</summary>
    public bool IsIntact
    {
        get
        {
            for (var i = 0; i < list.Count; i++)
                if (list[i].Quads is null)
                    foreach (var texture in list[i].State.Textures) if (texture is { IsDisposed: true }) return false;
            return true;
        }
    }

    /// <summary>The picture holds more than what this camera sees.</summary>
    public void Forget() => restDrawn = null;

    /// <summary>Looks at what the picture will show. One that takes several frames is begun with this: a line or a text may change meanwhile.</summary>
    public void See()
    {
        things.See(list, list.Count);
        foreach (var outline in outlines)
            if (outline.Box is { IsEmpty: false } box) things.Add(HashCode.Combine(outline.FrontColor, outline.HiddenColor, outline.Width, box), box, ReachOf(outline));
    }

    /// <summary>How far from a shape the pixels lie that its line looks at.</summary>
    private float ReachOf(Outline outline) => outline.Width * scale * 2 + 3;

    /// <summary>Below this nothing is seen.</summary>
    private float Lowest
    {
        get
        {
            var lowest = float.MaxValue;
            for (var i = 0; i < list.Count; i++) lowest = MathF.Min(lowest, list[i].Box.Min.Y);
            return lowest;
        }
    }

    private void FollowShades()
    {
        var lowest = Lowest;
        var toSun = new Vector3(data.SunDirection.X, data.SunDirection.Y, data.SunDirection.Z);
        var soft = new Vector3(shadows!.PixelSize * 6);
        foreach (var thing in shadows.Limit())
        {
            var box = new Bounds(thing.Box.Min - soft, thing.Box.Max + soft);
            var way = MathF.Max(box.Max.Y - lowest, 0) / MathF.Max(toSun.Y, 0.01f);
            // The shade close by goes with the thing.
            var near = MathF.Max(0.1f, thing.Box.Size.Length());
            // It runs aslant: several short boxes hold far less than one around all of it.
            var step = MathF.Max(way / MostSteps, box.Size.Length() / 4);
            for (var from = 0f; from < way; from += step)
            {
                var at = toSun * -from;
                var (shade, on) = (new Bounds(box.Min + at, box.Max + at), toSun * -MathF.Min(step, way - from));
                if (from < near) changed.Add(view, shade, 1, on);
                else far.Add((shade, on));
            }
        }
    }

    private void FollowGroundShades()
    {
        var lowest = Lowest;
        foreach (var (_, box, _) in heights!.Changes())
        {
            var reach = MathF.Min(0.1f + box.Size.Length(), ReachOfGroundShade);
            var ground = GroundUnder(box);
            // At once, or half of an old shade would stay beside what moves, cut off by a straight edge.
            changed.Add(view, Around(box, reach, ground, ground + HeightOfGround));
            lagging.Add(view, Around(box, reach, ground, box.Max.Y));
            Unsettled.Add(Area.Of(view, Around(box, ReachOfGroundShade, lowest, box.Max.Y)));
        }

        static Bounds Around(in Bounds box, float reach, float low, float high) => new(new(box.Min.X - reach, low, box.Min.Z - reach), new(box.Max.X + reach, high, box.Max.Z + reach));
    }

    /// <summary>The height of what a thing stands or hangs over: below that its shade is hardly seen.</summary>
    private float GroundUnder(in Bounds thing)
    {
        var ground = float.MinValue;
        for (var i = 0; i < list.SolidCount; i++)
        {
            var box = list[i].Box;
            if (box.Max.Y < thing.Min.Y + 0.02f && box.Max.Y > ground && box.Min.X < thing.Min.X && box.Min.Z < thing.Min.Z && box.Max.X > thing.Max.X && box.Max.Z > thing.Max.Z) ground = box.Max.Y;
        }
        return ground > float.MinValue ? ground - 0.02f : Lowest;
    }

    /// <summary>Few rectangles that hold all that has changed.</summary>
    private void MakeParts()
    {
        parts.Clear();
        parts.AddRange(changed.Areas());
        var triangles = 0L;
        for (var i = 0; i < list.Count; i++) triangles += list[i].Count / 3;
        // Without lines, only what differs is drawn within them.
        var pixelsOfPart = PixelsOfPart + triangles / (outlines.Count > 0 ? 3 : 1);
        // Of many, neighbours are taken together first, or the search below would take longer than drawing them.
        while (parts.Count > ManyParts)
        {
            for (var i = 0; i + 1 < parts.Count; i++)
            {
                parts[i] = parts[i].Union(parts[i + 1]);
                parts.RemoveAt(i + 1);
            }
        }
        while (parts.Count > 1)
        {
            // Two become one where that adds the least.
            var (first, second, least) = (0, 1, long.MaxValue);
            for (var i = 0; i < parts.Count; i++)
                for (var j = i + 1; j < parts.Count; j++)
                    if (parts[i].Union(parts[j]).Pixels - parts[i].Pixels - parts[j].Pixels is var more && more < least) (first, second, least) = (i, j, more);
            if (least > pixelsOfPart && parts.Count <= MostParts) break;
            parts[first] = parts[first].Union(parts[second]);
            parts.RemoveAt(second);
        }
        TakeOutlinesWhole();
    }

    /// <summary>How much of some parts lies in the boxes of what has a line around it.</summary>
    public float PixelsOfOutlines(List<Area> parts)
    {
        var pixels = 0f;
        foreach (var outline in outlines)
            if (outline.Box is { IsEmpty: false } box && Area.Of(view, box) is { IsEmpty: false } area)
                foreach (var part in parts) pixels += part.Cut(area).Pixels;
        return pixels;
    }

    /// <summary>A line looks at what lies around each of its pixels: none can be drawn from a part of that.</summary>
    private void TakeOutlinesWhole()
    {
        for (var goesOn = true; goesOn;)
        {
            goesOn = false;
            foreach (var outline in outlines)
            {
                if (outline.Box is not { IsEmpty: false } box || !view.Sees(box)) continue;
                var area = Area.Of(view, box, ReachOf(outline));
                if (!parts.Exists(part => part.Meets(area)) || parts.Exists(part => part.Holds(area))) continue;
                Add(area);
                goesOn = true;
            }
        }
    }

    private void Add(Area area)
    {
        if (area.IsEmpty) return;
        for (var i = parts.Count - 1; i >= 0; i--)
        {
            // What lies in two of them is only drawn twice.
            if (area.Union(parts[i]) is var both && both.Pixels > parts[i].Pixels + area.Pixels) continue;
            area = both;
            parts.RemoveAt(i);
            i = parts.Count;
        }
        parts.Add(area);
    }
}
