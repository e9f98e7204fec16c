using Engine.Base;
using Silk.NET.OpenGL;

namespace Engine.Rendering;

/// <summary>
/// What throws shadows and rests while other things go on moving, as in a machine at work, in a map of its own: where the
/// processor draws, copying that and adding what moves takes a fraction of the time.
/// </summary>
internal sealed class RestingMap(int size)
{
    /// <summary>Not for something that moves once.</summary>
    private const int FramesToWait = 3;

    /// <summary>Things that move now and then pause for a frame or two.</summary>
    private const int FramesOfPause = 3;

    /// <summary>Milliseconds of a frame for it while it is made: all at once would hold up the first picture in which something moves.</summary>
    private const double MillisecondsForIt = 8;

    private const int ThingsAtOnce = 30;

    private readonly HashSet<int> looks = [], changed = [], missing = [], next = [];
    private (CardObject Texture, CardObject Framebuffer)? map;
    private int moving;
    private long last;

    /// <summary>The sun sees from somewhere else.</summary>
    public void Forget()
    {
        looks.Clear();
        missing.Clear();
        moving = 0;
    }

    /// <summary>Makes the place for it; done before a scene is seen, since that takes as long as many things.</summary>
    /// <returns>Whether it was there already.</returns>
    public bool GetReady()
    {
        if (map is { Texture.IsCurrent: true }) return true;
        map = ShadowMap.Make(size);
        return false;
    }

    /// <summary>Puts what rests into a part of the sun's map.</summary>
    /// <param name="list">What throws shadows; those that rest come first afterwards.</param>
    /// <param name="fill">Draws so many of the first into the map in use; the first ones anew.</param>
    /// <returns>How many are there already; 0 when all have to be drawn.</returns>
    public int Take(DrawList list, List<DrawnThing> moved, Area part, CardObject into, Action<int, bool> fill)
    {
        moving = Time.Frame - last <= FramesOfPause ? moving + 1 : 0;
        last = Time.Frame;
        changed.Clear();
        foreach (var thing in moved) changed.Add(thing.Look);
        if (looks.Overlaps(changed)) Forget();
        if (looks.Count == 0 && moving >= FramesToWait) Begin(list);
        // Where much moves, drawing it is less than what it saves at once.
        if (looks.Count == 0 || !Draw(list, fill, new(part.Pixels > size * size / 4 ? double.PositiveInfinity : MillisecondsForIt))) return 0;
        if (part.IsEmpty) return list.PutFirst(looks);
        var gl = Card.Gl;
        gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, map!.Value.Framebuffer.Id);
        gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, into.Id);
        var (right, top) = (part.X + part.Width, part.Y + part.Height);
        gl.BlitFramebuffer(part.X, part.Y, right, top, part.X, part.Y, right, top, ClearBufferMask.DepthBufferBit, BlitFramebufferFilter.Nearest);
        return list.PutFirst(looks);
    }

    private void Begin(DrawList list)
    {
        list.TellLooks(looks);
        looks.ExceptWith(changed);
        missing.UnionWith(looks);
        GetReady();
    }

    /// <summary>Draws some of what it still lacks.</summary>
    /// <returns>Whether that was all.</returns>
    private bool Draw(DrawList list, Action<int, bool> fill, FrameShare share)
    {
        while (missing.Count > 0)
        {
            if (share.IsOver) return false;
            var isFirst = missing.Count == looks.Count;
            next.Clear();
            next.UnionWith(missing.Take(ThingsAtOnce));
            missing.ExceptWith(next);
            Card.Gl.BindFramebuffer(FramebufferTarget.Framebuffer, map!.Value.Framebuffer.Id);
            fill(list.PutFirst(next), isFirst);
            Card.Gl.Finish();
        }
        return true;
    }
}
