/*
 * Drives a timeline in two ways: Show with a number freezes it at that second with speed 0, and
 * Show without one plays a piece at speed 1. Both go through Play; for a piece, OnLateUpdate then
 * watches the time and pauses at the end. The flag isSegmentPlaying separates the two, so whatever
 * leaves the piece must clear it.
 */
using Engine.Animation;

namespace Player.Bridge;

/// <summary>Holds a timeline at a second, or plays a piece of it.</summary>
public sealed class DispFloatToTimeline : DisplayBase
{
    public float valueRatio = 1;

    /// <summary>Without one that on the same object.</summary>
    public TimelinePlayer? playableDirector;

    /// <summary>The piece that <see cref="Show()"/> plays, in seconds.</summary>
    public float timeOfStarting, timeOfEnding;

    private float value, segmentEndTime;
    private bool isSegmentPlaying;

    public float TimeOfStarting { get => timeOfStarting; set => timeOfStarting = value; }
    public float TimeOfEnding { get => timeOfEnding; set => timeOfEnding = value; }

    public void SetTimeOfStarting(float seconds) => timeOfStarting = seconds;

    public void SetTimeOfEnding(float seconds) => timeOfEnding = seconds;

    protected override void OnWake() => FindDirector();

    public void Show()
    {
        OnStartShow();
        if (HasDirector())
        {
            value = 0;
            var (start, end) = (MathF.Max(timeOfStarting, 0), timeOfEnding);
            // After this, 0 <= start <= end holds: 5 and 2 become 2 to 5, and 5 and -1 become 0 to
            // 5.
            if (end < start)
            {
                Warn($" 终止时间小于起始时间，已交换: [{timeOfStarting}, {timeOfEnding}]");
                (start, end) = (MathF.Max(end, 0), start);
            }
            Play(start, speed: 1);
            (segmentEndTime, isSegmentPlaying) = (end, true);
        }
        // Fires as soon as the piece has started, not when it reaches its end.
        OnEndShow();
    }

    public void Show(float value)
    {
        OnStartShow();
        if (HasDirector())
        {
            // Left set, it would let OnLateUpdate pull a pose beyond the old piece's end back to
            // that end.
            isSegmentPlaying = false;
            this.value = value;
            // With a ratio of 0.5 and a length of 10, the value 30 gives 15 and is held at 10. A
            // length of zero sets no upper limit.
            var (time, length) = (MathF.Max(this.value * valueRatio, 0), playableDirector!.Duration);
            Play(length > 0 ? MathF.Min(time, length) : time, speed: 0);
        }
        OnEndShow();
    }

    public override void Reset()
    {
        isSegmentPlaying = false;
        if (playableDirector == null) return;
        playableDirector.InitialTime = playableDirector.CurrentTime = 0;
        playableDirector.Evaluate();
        playableDirector.Speed = 1;
        playableDirector.Stop();
    }

    // After the timeline itself, so that no frame shows what lies behind the end.
    protected override void OnLateUpdate()
    {
        if (!isSegmentPlaying || playableDirector == null || playableDirector.CurrentTime < segmentEndTime) return;
        // A frame can step past the end, so the time is set back to it and evaluated before
        // pausing.
        playableDirector.CurrentTime = segmentEndTime;
        playableDirector.Evaluate();
        playableDirector.Pause();
        isSegmentPlaying = false;
    }

    private void Play(float time, float speed)
    {
        playableDirector!.Hold = true;
        playableDirector.InitialTime = playableDirector.CurrentTime = time;
        playableDirector.Evaluate();
        playableDirector.Play();
        playableDirector.Speed = speed;
    }

    private void FindDirector()
    {
        if (playableDirector == null) playableDirector = Owner.Get<TimelinePlayer>();
    }

    private bool HasDirector()
    {
        // Searches again at each Show, so a player added after waking is found too. Only a true
        // result allows the callers' use of playableDirector without a null check.
        FindDirector();
        if (playableDirector != null) return true;
        Warn(" 没有可用的 playableDirector");
        return false;
    }
}
