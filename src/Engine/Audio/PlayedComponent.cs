using Engine.Scenes;

namespace Engine.Audio;

/// <summary>
/// Something that plays: a sound, or a film with its sound. It ends when its object is hidden or it is switched off; when the
/// object was only put aside, it waits and goes on where it was.
/// </summary>
public abstract class PlayedComponent : Component
{
    /// <summary>It played when its object was put aside.</summary>
    private bool wasPlaying;

    /// <summary>Plays as soon as it is there.</summary>
    [Authored] public bool PlayOnStart { get; set; }

    public abstract bool IsPlaying { get; }

    public abstract void Play();

    public abstract void Pause();

    public abstract void Stop();

    protected internal override void OnStart()
    {
        if (PlayOnStart && !IsPlaying) Play();
    }

    protected internal override void OnDisable()
    {
        // What the learner has paused stays where it is, too.
        if (!Owner.IsHeld) Stop();
        else if (wasPlaying = IsPlaying) Pause();
    }

    /// <summary>Where it was put aside it was only held.</summary>
    protected internal override void OnDestroy() => Stop();

    protected internal override void OnEnable()
    {
        if (wasPlaying) Play();
        wasPlaying = false;
    }
}
