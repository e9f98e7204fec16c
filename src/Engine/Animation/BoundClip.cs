/*
 * Ties a clip's tracks to live objects once, so that playing it needs no further search by name.
 * The constructor resolves each track to a target and an accessor, and tracks that cannot be
 * resolved are logged and left out. Apply then evaluates the curves and writes the results, while
 * Remember and Restore keep and put back the values in the same track array. The length is read at
 * construction, so a later change to the clip's length does not show here.
 */
using System.Numerics;
using Engine.Base;
using Engine.Scenes;

namespace Engine.Animation;

/// <summary>A clip tied to the objects that it moves, looked up once.</summary>
internal sealed class BoundClip
{
    private readonly Track[] tracks;

    public BoundClip(AnimationClip clip, SceneObject player)
    {
        Clip = clip;
        Length = clip.Length;
        var found = new List<Track>();
        foreach (var track in clip.Tracks)
        {
            // Caught for each track, so one unknown member does not keep the others from being
            // bound.
            try
            {
                if ((Bind(track, player) ?? BindAgain(track, player)) is var (owner, value)) found.Add(new() { Target = owner, Value = value, Curve = track.Curve });
                else Log.Warn($"The clip {clip.Name} moves {track.Target}, which is not there", player);
            }
            catch (MissingMemberException e) { Log.Error($"The clip {clip.Name} cannot move all it should", e, player); }
        }
        tracks = [.. found];
    }

    public AnimationClip Clip { get; }

    public float Length { get; }

    /// <summary>Sets everything as it is at a time; with a weight below 1, only that much of the way from where it is.</summary>
    public void Apply(float time, float weight = 1)
    {
        // By reference, because Track is a struct: Failed set on a copy would be lost.
        foreach (ref var track in tracks.AsSpan())
        {
            if (track.Failed || !track.Target.IsAlive()) continue;
            try
            {
                var value = track.Curve.At(time);
                // A partial weight starts from the present value, so repeated calls add up: from 0
                // towards 8 at 0.25 gives 2, then 3.5.
                track.Value.Write(track.Target, weight >= 1 ? value : track.Value.Between(track.Value.Read(track.Target), value, weight));
            }
            catch (Exception e)
            {
                track.Failed = true; // once is enough for the log
                Log.Error($"The clip {Clip.Name} failed", e, track.Target);
            }
        }
    }

    /// <summary>Keeps how everything is now, for <see cref="Restore"/>.</summary>
    public void Remember()
    {
        foreach (ref var track in tracks.AsSpan())
            if (track.Target.IsAlive() && !track.Failed) track.Before = track.Value.Read(track.Target);
    }

    /// <summary>
    /// Needs Remember first, as Before holds zeros until then.
    /// </summary>
    public void Restore()
    {
        foreach (ref var track in tracks.AsSpan())
            if (track.Target.IsAlive() && !track.Failed) track.Value.Write(track.Target, track.Before);
    }

    /// <summary>What a track changes when this object plays it; none if that object is not there.</summary>
    public static (object Owner, AnimatedValue Value)? Bind(ClipTrack track, SceneObject player) =>
        (Follow(player, track.Way) is var part && part != null ? part : Find(player, track.Target)) is var target && target != null ? MemberValue.Find(target, track.Member) : null;

    private static (object Owner, AnimatedValue Value)? BindAgain(ClipTrack track, SceneObject player)
    {
        AnimationClip.BringBack?.Invoke(player);
        return Bind(track, player);
    }

    private static SceneObject? Follow(SceneObject player, (string Name, int Number)[]? way)
    {
        if (way is null) return null;
        var at = player;
        foreach (var (name, number) in way)
        {
            // Counts down over children of that name only: with number 1, the first match leaves 0
            // and the second is taken; after that it is negative, so no later one matches.
            var left = number;
            SceneObject? next = null;
            foreach (var child in at.Children)
                if (child.Name == name && left-- == 0) next = child;
            if (next == null) return null;
            at = next;
        }
        return at;
    }

    private static SceneObject? Find(SceneObject player, string path)
    {
        if (path.Length == 0) return player;
        var direct = player.Find(path);
        return direct != null ? direct : FindBelow(player, path);
    }

    private static SceneObject? FindBelow(SceneObject at, string name)
    {
        // Depth first: everything below one child is searched before its next sibling.
        foreach (var child in at.Children)
        {
            if (child.Name == name) return child;
            if (FindBelow(child, name) is var found && found != null) return found;
        }
        return null;
    }

    private struct Track
    {
        public object Target;
        public AnimatedValue Value;
        public Curve Curve;
        public Vector4 Before;
        public bool Failed;
    }
}
