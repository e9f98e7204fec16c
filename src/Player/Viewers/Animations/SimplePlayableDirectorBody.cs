using System.Globalization;
using Engine.Animation;
using Engine.Base;
using Engine.Scenes;

namespace Player.Viewers;

/// <summary>Plays a timeline: all of it, or a stretch for each section.</summary>
public sealed class SimplePlayableDirectorBody : SimpleAniBody
{
    public TimelinePlayer? playableDirector;

    protected override (Component? Component, string Name) Driven => (playableDirector, nameof(playableDirector));

    protected override void OnUpdate()
    {
        base.OnUpdate();
        // A section ends in the middle of the timeline, which must stand still there.
        if (playableDirector != null) Run(isPlaying);
    }

    protected override void PlayAll() => Play(0, playableDirector!.Duration);

    protected override bool CanPlay(string name)
    {
        if (name.Split('-').Length == 2) return true;
        Log.Warn("动画分段的aniStateName格式有误", this);
        return false;
    }

    protected override void Play(string name)
    {
        var ends = name.Split('-');
        Play(Seconds(ends[0]), Seconds(ends[1]));
    }

    protected override void Run(bool on) => playableDirector!.Speed = on ? 1 : 0;

    private void Play(float start, float end)
    {
        var timeline = playableDirector!;
        timeline.Hold = true;
        timeline.InitialTime = timeline.CurrentTime = start;
        timeline.Evaluate();
        timeline.Play();
        Run(true);
        duaration = end - start;
    }

    /// <summary>What is no number counts as 0.</summary>
    private static float Seconds(string text) =>
        float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out var seconds) && float.IsFinite(seconds) ? seconds : 0;
}
