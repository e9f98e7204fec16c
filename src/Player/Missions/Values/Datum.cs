using Engine.Base;
using Engine.Scenes;
using Player.Bridge;

namespace Player.Missions;

/// <summary>A value of the experiment: a switch, a reading, an answer; with what counts as right, and all that was done to it.</summary>
public abstract class Datum : Component
{
    /// <summary>Its key in the mission; the object's name if not set.</summary>
    public string id = "";
    public string showName = "", unit = "";

    /// <summary>Triggers that put a value right say so.</summary>
    public bool showTipsAfterSettingRightValue = true;

    private bool isLearnersWork;

    /// <summary>How long the record was before what a device has told last, and when it first said so; none if something else was noted since.</summary>
    private (int Length, double At)? told;

    /// <summary>Seconds: a value that has stood still for longer was meant, and the next one is another operation.</summary>
    private const double Pause = 2;

    public string OperationRecord { get; private set; } = "";
    public bool ValueBeSet { get; private set; }

    /// <summary>The same for the report's page: each value that was set, and whether the learner set it.</summary>
    internal List<(string Value, bool ByLearner)> History { get; } = [];

    /// <summary>Counts changes, so that what shows the value need not look at it every frame.</summary>
    internal int Version { get; set; }

    /// <summary>The value on a scale from min to max.</summary>
    internal abstract float On(float min, float max);

    /// <summary>The mission wakes first and may ask before this has.</summary>
    internal string Key => id.Length > 0 ? id : Owner.Name;

    protected override void OnWake() => id = Key;

    /// <summary>Takes a value as the learner's doing.</summary>
    public void SetValue(string text)
    {
        Take(text);
        Note(text);
        ValueBeSet = true;
    }

    /// <summary>Takes a value, and notes it only if asked to: while a part is dragged, not every frame counts.</summary>
    public void SetValue(string text, bool recordOperation)
    {
        Take(text);
        if (recordOperation) Note(text);
    }

    /// <summary>The system puts the value right.</summary>
    public virtual void SetRightValue()
    {
        TakeRight();
        told = null;
        History.Add((GetValueString(), isLearnersWork));
        OperationRecord += $"被系统自动设置为：{GetRightValueString()} {unit}；";
        ValueBeSet = true;
    }

    /// <summary>The learner's own work has led to the right value.</summary>
    internal void BeRight()
    {
        isLearnersWork = true;
        try { SetRightValue(); }
        finally { isLearnersWork = false; }
    }

    public abstract bool IsRight();

    /// <summary>The value with its unit.</summary>
    public abstract string GetValueString();

    /// <summary>Somebody has said what counts as right.</summary>
    internal virtual bool HasRightValue => true;

    /// <summary>What counts as right, with its unit.</summary>
    public abstract string GetRightValueString();

    /// <summary>Whether a thing that is set to this would be right; none if it sets no numbers.</summary>
    internal virtual bool? IsRightAt(float number) => null;

    /// <summary>A value that is not right costs the whole step: whoever works the lesson cannot help it if none is, and only its author can know.</summary>
    /// <param name="settings">All that the thing can set it to.</param>
    internal string? FindProblem(string thing, string step, IEnumerable<float> settings)
    {
        if (IsRightAt(0) is null) return null;
        var name = showName.Length > 0 ? showName : Owner.Name;
        if (!HasRightValue) return $"nothing says which {name} is right, so whatever is not 0 costs the step {step}; write rightValues or the ends of an interval";
        var all = settings.ToList();
        if (all.Exists(value => IsRightAt(value) == true)) return null;
        var some = string.Join(", ", all.Take(3).Select(static value => Culture.Text(Culture.Round(value, 2))));
        return $"{thing} sets {name} to {some} … {Culture.Text(all[^1])}, and none of that is right ({GetRightValueString()}), which costs the step {step}";
    }

    protected abstract void Take(string text);

    protected abstract void TakeRight();

    protected void Note(string text)
    {
        // A device tells its value ten times a second: in the report that is one operation, until it has stood still for a while.
        if (ValueHop.IsOn && told is { } last)
        {
            if (OperationRecord[last.Length..] == Noted(text)) return;
            if (Time.Now - last.At < Pause)
            {
                OperationRecord = OperationRecord[..last.Length];
                History.RemoveAt(History.Count - 1);
            }
        }
        told = ValueHop.IsOn ? (OperationRecord.Length, Time.Now) : null;
        History.Add((text + unit, true));
        OperationRecord += Noted(text);
    }

    private string Noted(string text) => $"{showName}被操作为：{text} {unit}；";
}

/// <summary>The values of a mission by their ids; of two with the same id the later one counts, and reports show both.</summary>
internal sealed class DatumRegistry<T>(Component mission) where T : Datum
{
    private readonly Dictionary<string, T> byId = [];

    /// <summary>In the order in which reports show them.</summary>
    public List<T> All { get; } = [];

    public void Add(T datum)
    {
        All.Add(datum);
        if (byId.ContainsKey(datum.Key)) Log.Info($"字典中已经包含id为{datum.Key}的物体", mission);
        byId[datum.Key] = datum;
    }

    public T? Find(string id)
    {
        if (byId.TryGetValue(id, out var datum)) return datum;
        Log.Info($"任务中不包含该项数据{id};", mission);
        return null;
    }
}
