using Engine.Animation;

namespace Player.Controllers;

/// <summary>A part of a timeline to be played.</summary>
public sealed class BehaviourTimeLineUnit
{
    public TimelinePlayer? playableDirector;
    public float startTime, stopTime;

    public void Play()
    {
        if (playableDirector == null) return;
        playableDirector.Hold = true;
        playableDirector.InitialTime = playableDirector.CurrentTime = startTime;
        playableDirector.Evaluate();
        playableDirector.Play();
    }

    public void Pause()
    {
        if (playableDirector != null) playableDirector.Pause();
    }

    public void Stop()
    {
        if (playableDirector != null) playableDirector.Stop();
    }
}
