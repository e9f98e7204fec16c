using System.Numerics;
using System.Runtime.InteropServices;

namespace Engine.Rendering;

// Where the interface differs from the last finished picture, so that it is put together anew only there.
public sealed partial class QuadBatch
{
    /// <summary>What the last finished picture held.</summary>
    private static readonly List<QuadBatch> Seen = [];
    private static int number;

    /// <summary>As what, where and in which of the finished pictures this one was seen last.</summary>
    private (int Look, Area Place, int Order, int Number) seen;
    private readonly List<int> versions = [];

    /// <summary>In the last finished picture neither it nor anything below it faded, or only a little did.</summary>
    private bool rested;

    /// <summary>Of the screen: what lies over something so small is drawn anew there alone, and not all of it.</summary>
    private const float LittleFades = 0.1f;

    /// <summary>Where something fades, if that is little; all else rests then.</summary>
    internal static Area Fading { get; private set; }

    /// <summary>Where what lies over the scene differs from the last finished picture. Asked once for each.</summary>
    /// <param name="ofResting">Given the same for what lies below all that fades.</param>
    internal static Area TakeChanges(Mosaic ofResting, Area screen)
    {
        Arrange();
        number++;
        Fading = default;
        foreach (var batch in Shown) if (batch is { InWorld: false, Alpha: > 0, Fade: not null }) Fading = Fading.Union(batch.PlaceOnScreen);
        if (Fading.Pixels > screen.Pixels * LittleFades) Fading = default;
        var (all, rests) = (default(Area), true);
        int order = 0, highest = -1;
        foreach (var batch in Shown)
        {
            if (batch is not { InWorld: false, Alpha: > 0 }) continue;
            var before = batch.seen.Place;
            var change = batch.TakeChange(order++, ref highest);
            all = all.Union(change);
            rests = batch.Fade is null && (rests || !Fading.IsEmpty);
            if (batch.rested != rests) change = before.Union(batch.seen.Place);
            if (batch.rested || rests) ofResting.Add(change);
            batch.rested = rests;
        }
        foreach (var batch in Seen)
        {
            if (batch.seen.Number == number) continue;
            all = all.Union(batch.seen.Place);
            if (batch.rested) ofResting.Add(batch.seen.Place);
        }
        Seen.Clear();
        foreach (var batch in Shown) if (batch.seen.Number == number) Seen.Add(batch);
        return all;
    }

    private Area TakeChange(int order, ref int highest)
    {
        var before = seen;
        seen = (Look(), PlaceOnScreen, order, number);
        var replaced = TakeReplaced();
        if (before.Number != number - 1) return seen.Place;
        // Whoever changed places with a neighbour is seen otherwise, too.
        var isInOrder = before.Order > highest;
        highest = Math.Max(highest, before.Order);
        return isInOrder && before.Look == seen.Look && replaced is { } part ? part.Cut(seen.Place) : seen.Place.Union(before.Place);
    }

    private Area PlaceOnScreen
    {
        get
        {
            var all = default(Area);
            foreach (ref readonly var quad in CollectionsMarshal.AsSpan(quads)) all = all.Union(OnScreen(quad.Area, quad.Turn));
            return all;
        }
    }

    /// <summary>Where its pictures hold something else than when this was asked last; null where nobody knows.</summary>
    private Area? TakeReplaced()
    {
        Area? all = versions.Count == quads.Count ? default(Area) : null;
        for (var i = 0; i < quads.Count && all is not null; i++)
        {
            var (quad, picture) = (quads[i], quads[i].Texture);
            if (versions[i] == picture.Version) continue;
            if (picture.Smaller || picture.ReplacedSince(versions[i]) is not { } part)
            {
                all = null;
                break;
            }
            // Source is (left, top, right, bottom) from 0 to 1, the area (left, bottom, right, top). A stretched picture
            // mixes each pixel with its neighbours.
            var size = new Vector2(picture.Width, picture.Height);
            Vector2 first = new(quad.Source.X, quad.Source.Y), whole = new Vector2(quad.Source.Z, quad.Source.W) - first;
            var from = (new Vector2(part.X - 1, part.Y - 1) / size - first) / whole;
            var to = (new Vector2(part.X + part.Width + 1, part.Y + part.Height + 1) / size - first) / whole;
            var (width, height) = (quad.Area.Z - quad.Area.X, quad.Area.W - quad.Area.Y);
            all = all.Value.Union(OnScreen(new(quad.Area.X + from.X * width, quad.Area.W - to.Y * height, quad.Area.X + to.X * width, quad.Area.W - from.Y * height), quad.Turn));
        }
        versions.Clear();
        foreach (ref readonly var quad in CollectionsMarshal.AsSpan(quads)) versions.Add(quad.Texture.Version);
        return all;
    }

    private Area OnScreen(Vector4 area, Matrix3x2 turn)
    {
        Vector2 min = new(float.MaxValue), max = new(float.MinValue);
        for (var i = 0; i < 4; i++)
        {
            var corner = Vector2.Transform(new((i & 1) == 0 ? area.X : area.Z, (i & 2) == 0 ? area.Y : area.W), turn);
            var at = Vector3.Transform(new Vector3(corner, 0), Place);
            (min, max) = (Vector2.Min(min, new(at.X, at.Y)), Vector2.Max(max, new(at.X, at.Y)));
        }
        return Area.Around(min, max);
    }
}
