using Engine.Base;
using Silk.NET.OpenGL;

namespace Engine.Rendering;

// What makes the first picture of a new scene slow is done before it, over several frames.
internal sealed partial class Shot
{
    /// <summary>Draws the maps of the shades, then something of each surface where nobody sees it: the driver compiles its programs only when they are used.</summary>
    /// <param name="done">What was done in the frames before. Where things move, the maps are drawn in each of them, and the rest has its turn all the same.</param>
    /// <returns>Whether all is done; else it goes on in the next frame.</returns>
    public bool GetReady(Target target, HashSet<int> done, FrameShare share)
    {
        // Where the shades of new things fall is not known any longer.
        Forget();
        if (features.HasFlag(ShaderFeatures.Shadows))
        {
            if (Card.IsSoftware && !gathered.shadows!.DrawAhead(share)) return false;
            gathered.shadows!.Draw(new(double.PositiveInfinity));
            if (done.Add(gathered.shadows.GetHashCode()) && IsOver(share)) return false;
        }
        if (features.HasFlag(ShaderFeatures.Grounded))
        {
            if (Card.IsSoftware && (!gathered.heights!.DrawAhead(share) || gathered.heights.IsDue && IsForNext(HashCode.Combine(gathered.heights), done, share))) return false;
            gathered.heights!.Draw();
            if (done.Add(gathered.heights.GetHashCode()) && IsOver(share)) return false;
        }
        return GetProgramsReady(target, done, share) && GetOutlineReady(target, done, share);
    }

    /// <summary>The same for what a picture takes besides its shades.</summary>
    public bool GetProgramsReady(Target target, HashSet<int> done, FrameShare share)
    {
        var list = gathered.list;
        if (list.NotedCount > 0 && IsNoted(target) && !Notes.MakeRoom() && IsOver(share)) return false;
        Begin(target);
        Card.Limit(default(Area));
        var (isNoted, isMarked) = (IsNoted(target), IsMarked(target));
        var way = WayInto(target, isMarked);
        for (var i = 0; i < list.Count; i++)
        {
            if (list[i].Quads is { } quads)
            {
                while (quads.BringNext())
                {
                    if (!IsOver(share)) continue;
                    Card.Limit(null);
                    return false;
                }
                continue;
            }
            var program = ProgramOf(list[i]);
            var noted = isNoted && i < list.NotedCount;
            for (var step = noted ? 0 : 2; step < (noted ? 2 : 3); step++)
            {
                // All that is noted is lit by one program.
                if (!done.Add(step == 1 ? HashCode.Combine(features, way, step) : HashCode.Combine(program, way, step))) continue;
                if (isMarked) target.StayWithin();
                if (step < 2) target.Notes.Use();
                if (step == 1) target.Notes.Light(view, features, way, default);
                else ItemDrawer.Draw(list, i, i + 1, step == 0 ? ShaderFeatures.Noted : features, way, view: view, most: 3);
                if (step == 0) target.Use();
                Card.Gl.Disable(EnableCap.StencilTest);
                Card.Limit(default(Area));
                if (!IsOver(share)) continue;
                Card.Limit(null);
                return false;
            }
        }
        Card.Limit(null);
        return true;
    }

    public bool GetOutlineReady(Target target, HashSet<int> done, FrameShare share)
    {
        if (gathered.list.Count == 0 || Renderer.Shown.Find(static renderer => renderer is MeshRenderer { Mesh: not null }) is not { } thing) return true;
        for (var step = 1; step <= OutlineDrawer.Steps; step++)
        {
            if (!done.Add(HashCode.Combine(target.Samples, step))) continue;
            OutlineDrawer.GetReady(view, target, thing, step);
            if (IsOver(share)) return false;
        }
        return true;
    }

    /// <summary>By what a driver tells its programs apart: not by values such as colours, which may change in each frame.</summary>
    private int ProgramOf(in DrawItem item)
    {
        var hash = new HashCode();
        hash.Add((features, item.State.Features, item.State.Way, item.Bones >= 0));
        foreach (var texture in item.State.Textures) hash.Add(texture);
        return hash.ToHashCode();
    }

    /// <summary>Whether a step that takes a whole share by itself waits for the next frame, once: where things move, no share is ever untouched.</summary>
    public static bool IsForNext(int step, HashSet<int> done, FrameShare share)
    {
        if (Card.IsSoftware) Card.Gl.Finish();
        return done.Add(step) && share.IsBegun;
    }

    /// <summary>A processor that draws is not done when it has been told what to draw.</summary>
    public static bool IsOver(FrameShare share)
    {
        if (Card.IsSoftware) Card.Gl.Finish();
        return share.IsOver;
    }
}
