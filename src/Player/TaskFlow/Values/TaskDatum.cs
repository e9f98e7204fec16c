using Player.Missions;

namespace Player.TaskFlow;

public enum TaskDatumType { BoolDatum, IntDatum, FloatDatum, StringDatum }

/// <summary>A value that the learner sets while working in a task flow.</summary>
public abstract class TaskDatum : Datum
{
    public abstract TaskDatumType datumType { get; }

    /// <summary>Whether the value makes sense at all.</summary>
    public virtual bool IsRational() => true;

    /// <summary>All of several values, each with its unit.</summary>
    protected string Either<T>(IEnumerable<T> values, Func<T, string> write) => string.Join(" 或 ", values.Select(value => write(value) + unit));
}
