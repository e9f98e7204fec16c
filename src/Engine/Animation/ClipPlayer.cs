using Engine.Base;
using Engine.Scenes;

namespace Engine.Animation;

/// <summary>Plays clips on this object and what lies below it, one at a time. At its end a clip holds its last pose.</summary>
public sealed class ClipPlayer : Component
{
    private readonly Dictionary<AnimationClip, BoundClip> bound = [];
    private BoundClip? playing;
    private float time;

    /// <summary>The clip that plays when no name is given.</summary>
    public AnimationClip? clip;

    /// <summary>Further clips, called by their names.</summary>
    public List<AnimationClip> clips = [];

    /// <summary>Begins again at the end.</summary>
    public bool loop;

    /// <summary>Plays the default clip as soon as the object is there.</summary>
    public bool playOnStart;

    public bool IsPlaying => playing is not null;

    /// <summary>Plays the default clip from its start.</summary>
    public void Play() => Play(clip ?? clips.FirstOrDefault());

    /// <summary>Plays the clip of a name from its start; a name that no clip has is logged.</summary>
    public void Play(string name)
    {
        if (clip?.Name == name) Play(clip);
        else if (clips.Find(known => known.Name == name) is { } found) Play(found);
        else Log.Warn($"There is no clip {name}", this);
    }

    /// <summary>Takes back what the clip of a name did: everything is as at its start, and nothing plays.</summary>
    public void Rewind(string name)
    {
        Play(name);
        playing?.Apply(0);
        playing = null;
    }

    /// <summary>Ends the playing clip; everything stays where it is.</summary>
    public void Stop() => playing = null;

    private void Play(AnimationClip? next)
    {
        if (next is null) return;
        if (!bound.TryGetValue(next, out playing)) bound[next] = playing = new(next, Owner);
        time = 0;
    }

    protected internal override void OnStart()
    {
        if (playOnStart && !IsPlaying) Play();
    }

    protected internal override void OnUpdate()
    {
        if (playing is not { } now) return;
        now.Apply(time);
        if (time >= now.Length && !loop)
        {
            playing = null;
            return;
        }
        time += Time.Delta;
        if (loop && now.Length > 0) time %= now.Length;
        else time = Math.Min(time, now.Length);
    }
}
