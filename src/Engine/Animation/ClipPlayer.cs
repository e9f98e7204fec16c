using Engine.Base;
using Engine.Scenes;

namespace Engine.Animation;

/// <summary>Plays clips on this object and what lies below it, one at a time. At its end a clip holds its last pose.</summary>
public sealed class ClipPlayer : Component
{
    private readonly Dictionary<AnimationClip, ClipState> states = [];
    private ClipState? playing;

    /// <summary>The clip that plays when no name is given.</summary>
    public AnimationClip? clip;

    /// <summary>Further clips, called by their names.</summary>
    public List<AnimationClip> clips = [];

    /// <summary>Begins again at the end.</summary>
    public bool loop;

    /// <summary>Plays the default clip as soon as the object is there.</summary>
    public bool playOnStart;

    public bool IsPlaying => playing is not null;

    /// <summary>Each clip's speed and place; the default one first.</summary>
    public IEnumerable<ClipState> States => clips.Prepend(Default).OfType<AnimationClip>().Distinct().Select(StateOf);

    /// <summary>The speed and place of the clip of a name; none when no clip has it.</summary>
    public ClipState? State(string name) => clip?.Name == name ? StateOf(clip) : clips.Find(known => known.Name == name) is { } found ? StateOf(found) : null;

    /// <summary>Plays the default clip from its start.</summary>
    public void Play() => Play(Default is { } first ? StateOf(first) : null);

    /// <summary>Plays the clip of a name from its start; a name that no clip has is logged.</summary>
    public void Play(string name)
    {
        if (State(name) is { } found) Play(found);
        else Log.Warn($"There is no clip {name}", this);
    }

    /// <summary>Takes back what the clip of a name did: everything is as at its start, and nothing plays.</summary>
    public void Rewind(string name)
    {
        Play(name);
        Sample();
        playing = null;
    }

    /// <summary>Shows the pose of the playing clip at once.</summary>
    public void Sample() => playing?.Bound.Apply(playing.Time);

    /// <summary>Ends the playing clip; everything stays where it is.</summary>
    public void Stop() => playing = null;

    internal bool IsOn(ClipState state) => playing == state;

    internal void Turn(ClipState state, bool on)
    {
        if (on) playing = state;
        else if (playing == state) playing = null;
    }

    private AnimationClip? Default => clip ?? clips.FirstOrDefault();

    private ClipState StateOf(AnimationClip of) => states.TryGetValue(of, out var state) ? state : states[of] = new(this, of);

    private void Play(ClipState? next)
    {
        if (next is null) return;
        // Whoever hurries on finds everything where the clip before would have left it, not halfway. One that is held has its place.
        if (!loop && playing is { Speed: > 0 } other && other != next) other.Bound.Apply(other.Length);
        playing = next;
        next.Time = 0;
    }

    protected internal override void OnStart()
    {
        if (playOnStart && !IsPlaying) Play();
    }

    protected internal override void OnUpdate()
    {
        if (playing is not { } now) return;
        Sample();
        var length = now.Length;
        if (!loop && (now.Speed >= 0 ? now.Time >= length : now.Time <= 0))
        {
            playing = null;
            return;
        }
        var time = now.Time + Time.Delta * now.Speed;
        // One that is held at its end stays there, also when it loops.
        if (now.Speed != 0) now.Time = !loop || length <= 0 ? Math.Clamp(time, 0, length) : time - MathF.Floor(time / length) * length;
    }
}

/// <summary>How a player plays one of its clips.</summary>
public sealed class ClipState
{
    private readonly ClipPlayer player;

    internal ClipState(ClipPlayer player, AnimationClip clip) => (this.player, Clip) = (player, clip);

    public AnimationClip Clip { get; }

    /// <summary>1 as it was made, 0 stands still, below 0 backwards.</summary>
    public float Speed { get; set; } = 1;

    /// <summary>In seconds; seen with the next frame or by <see cref="ClipPlayer.Sample"/>.</summary>
    public float Time { get; set; }

    public float Length => Clip.Length;

    /// <summary>Whether it is the clip that moves things now; switched on, it goes on from its time.</summary>
    public bool Enabled { get => player.IsOn(this); set => player.Turn(this, value); }

    /// <summary>Tied to its objects when it is first shown.</summary>
    internal BoundClip Bound => field ??= new(Clip, player.Owner);
}
