using System.Numerics;
using Engine.Scenes;

namespace Engine.Rendering;

// What has changed since the last picture. Where the processor draws, only that is drawn anew.
internal sealed partial class Shot
{
    private const int MostParts = 8;

    /// <summary>Of the shades that lag behind, so much is put right in a frame.</summary>
    private const int PixelsToCatchUp = 30_000;

    /// <summary>Around something high the ground is darker; farther off nobody could tell.</summary>
    private const float ReachOfGroundShade = 0.55f;

    private readonly DrawnThings things = new();
    private readonly List<Area> parts = [];

    /// <summary>All that counts for every pixel: the eye, the lights, the measure.</summary>
    private int rest;
    private int? restDrawn;
    private Area lagging, catchingUp;

    /// <summary>Where the shades of what moves have still to be put right.</summary>
    public Area Lagging => lagging.Union(catchingUp);

    /// <summary>
    /// Where the picture will differ from the one drawn before, with the shades of what moved; null when that may be
    /// everywhere.
    /// </summary>
    /// <param name="goesOn">Things have moved for a while: their far shades may lag a little behind.</param>
    public List<Area>? Differences(bool goesOn)
    {
        if (rest != restDrawn || clear != ClearKind.Background) return null;
        parts.Clear();
        See();
        foreach (var thing in things.Compare()) Add(Area.Of(view, thing.Box, thing.Edge + 1));
        if (features.HasFlag(ShaderFeatures.Shadows)) FollowShades(goesOn);
        if (features.HasFlag(ShaderFeatures.Grounded))
            foreach (var (_, box, _) in heights!.Changes())
                lagging = lagging.Union(Area.Of(view, new(new(box.Min.X - ReachOfGroundShade, Lowest, box.Min.Z - ReachOfGroundShade), box.Max + new Vector3(ReachOfGroundShade, 0, ReachOfGroundShade))));
        if (parts.Count > 0) CatchUp();
        TakeOutlinesWhole();
        return parts;
    }

    /// <summary>The picture has been drawn as it was gathered.</summary>
    /// <param name="whole">All of it, and not only where it differed.</param>
    public void Keep(bool whole)
    {
        See();
        things.Keep();
        restDrawn = rest;
        if (whole) lagging = catchingUp = default;
    }

    /// <summary>The picture holds more than what this camera sees.</summary>
    public void Forget() => restDrawn = null;

    private void See()
    {
        things.See(list, list.Count);
        foreach (var outline in Outline.Drawn)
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

    private void FollowShades(bool goesOn)
    {
        var lowest = Lowest;
        var toSun = new Vector3(data.SunDirection.X, data.SunDirection.Y, data.SunDirection.Z);
        var soft = new Vector3(shadows!.PixelSize * 6);
        foreach (var thing in shadows.Limit())
        {
            var box = new Bounds(thing.Box.Min - soft, thing.Box.Max + soft);
            var way = MathF.Max(box.Max.Y - lowest, 0) / MathF.Max(toSun.Y, 0.01f);
            // The shade close by goes with the thing.
            var near = goesOn ? MathF.Min(way, MathF.Max(0.1f, thing.Box.Size.Length())) : way;
            Add(Area.Of(view, box, 1, toSun * -near));
            if (near < way) lagging = lagging.Union(Area.Of(view, box, 1, toSun * -way));
        }
    }

    /// <summary>Strip by strip, so that no frame takes long.</summary>
    private void CatchUp()
    {
        if (catchingUp.IsEmpty) (catchingUp, lagging) = (lagging, default);
        if (catchingUp.IsEmpty) return;
        var rows = Math.Min(catchingUp.Height, Math.Max(8, PixelsToCatchUp / catchingUp.Width));
        Add(catchingUp with { Height = rows });
        catchingUp = catchingUp with { Y = catchingUp.Y + rows, Height = catchingUp.Height - rows };
    }

    /// <summary>A line looks at what lies around each of its pixels: none can be drawn from a part of that.</summary>
    private void TakeOutlinesWhole()
    {
        for (var goesOn = true; goesOn;)
        {
            goesOn = false;
            foreach (var outline in Outline.Drawn)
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
        if (parts.Count == MostParts)
        {
            area = area.Union(parts[^1]);
            parts.RemoveAt(parts.Count - 1);
        }
        parts.Add(area);
    }
}
