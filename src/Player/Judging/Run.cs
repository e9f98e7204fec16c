using System.Globalization;
using Engine.Base;
using Player.Core;
using Player.CourseModel.Records;

namespace Player.Judging;

/// <summary>
/// One run of an exercise: it begins once, takes in the points of what is done, and ends. Each exercise owns one and says only
/// what is special to it.
/// </summary>
public sealed class Run
{
    /// <summary>A step that brought in less than this share of its points is marked in reports.</summary>
    public const float PassedShare = 0.6f;

    private float points;

    public RunClock Clock { get; } = new();
    public bool HasBegun => Clock.HasBegun;
    public bool IsOver { get; private set; }

    /// <summary>The step that was done last.</summary>
    public RunStep? Latest { get; private set; }

    /// <summary>How far the learner has come, from 0 to 1.</summary>
    public float Progress { get; private set; }

    /// <summary>Out of 100, however the steps are rounded.</summary>
    public float Points => Math.Clamp(points, 0, StepPoints.Whole);

    /// <summary>The points as they are shown and sent.</summary>
    public float Score => Culture.Round(Points, 1);

    /// <summary>The engine's time that the clock counts from; 0 until the run begins.</summary>
    public double BegunAt => HasBegun ? Time.Now - Clock.Elapsed : 0;

    /// <returns>Whether it had not begun before.</returns>
    public bool Begin()
    {
        if (HasBegun) return false;
        Clock.Begin();
        return true;
    }

    public void Add(float more) => points += more;

    public void Advance(int done, int all) => Progress = all == 0 ? 0 : (float)done / all;

    public void End()
    {
        (Progress, IsOver) = (1, true);
        Clock.End();
    }

    /// <summary>The step is done, and its points are taken. Done again it is not judged a second time.</summary>
    /// <param name="expectSeconds">More time than this costs points; 0 if time does not count.</param>
    /// <param name="eachTime">It is judged each time it is done, and the last time counts: so where the learner works freely, without steps.</param>
    /// <param name="comesIn">Its points count at once; otherwise its task adds them when that is done.</param>
    public void Finish(RunStep step, int expectSeconds = 0, bool eachTime = false, bool comesIn = true)
    {
        if (!step.IsFinished) SoundManager.TellDone();
        (step.IsFinished, Latest) = (true, step);
        if (step.Points.AreTaken && (!eachTime || IsOver)) return;
        var (late, before) = (Clock.Lateness(expectSeconds), step.Points.Taken);
        // Whoever comes back to a thing has not been slow with it.
        if (step.Points.AreTaken) late = Math.Min(late, step.Points.Late / Scoring.Late);
        if (step.Points.Unjudged.Length > 0) step.Record.scoringModel += $"没有评判：{step.Points.Unjudged.TrimEnd('。')}。";
        else if (step.Points.Lost < 1e-6f) step.Record.scoringModel = "本步操作合理。";
        if (expectSeconds > 0) step.Record.scoringModel += late > 0 ? "本步操作时间未在期望时段内，按偏离比例扣除部分分数。" : "在要求时间内完成本步。";
        step.Points.Take(late * Scoring.Late);
        if (comesIn) Add(step.Points.Taken - before);
    }

    /// <summary>The step is open again, and so is the run.</summary>
    /// <param name="judgeAnew">Its points go with it; otherwise they stay, and doing it again brings in no others.</param>
    public void Undo(RunStep step, bool judgeAnew)
    {
        if (judgeAnew)
        {
            Add(-step.Points.Taken);
            step.Points.Reset();
            step.Forget();
            // Nobody pays for the time in which he has read his report.
            Clock.BeginStep();
        }
        (step.IsFinished, IsOver) = (false, false);
        Clock.GoOn();
    }

    /// <summary>Writes down that a step was done. One that has no start yet began when the step before it ended.</summary>
    /// <param name="place">The step's place in the record.</param>
    /// <param name="eachTime">The record adds up how long each time took, and counts from the first time.</param>
    public void Write(RunStep step, int place, string name, string remarks, int expectSeconds = 0, bool eachTime = false)
    {
        var (record, full, taken, now) = (step.Record, step.Points.Full, step.Points.Taken, Clock.Moment);
        if (record.startTime == 0) record.startTime = eachTime ? now : Clock.StepOrigin;
        record.timeUsed = eachTime ? record.timeUsed + FrozenRun.Seconds(Clock.StepOrigin, now) : FrozenRun.Seconds(record.startTime, now);
        (record.seq, record.title, record.remarks, record.endTime) = (place, name, remarks, now);
        record.expectTime = expectSeconds > 0 ? expectSeconds : record.timeUsed;
        (record.maxScore, record.score) = ((int)full, (int)taken);
        (record.OriMaxScore, record.OriScore) = (full, taken);
        record.repeatCount++;
        record.evaluation = $"【{taken.ToString("F1", CultureInfo.InvariantCulture)}({step.Points.Grade})】";
    }
}
