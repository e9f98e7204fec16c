using Engine.Base;

namespace Player.CourseModel.Records;

/// <summary>Keeps a run as it is when its record or its report is first asked for. Each kind of resource says what there is to tell.</summary>
public abstract class RunContainer : SrcOpDataContainer
{
    /// <summary>What people read of a step that was not done.</summary>
    public const string Undone = "未完成";

    private FrozenRun? run;
    private SteadyClock clock = new();
    private string written = "", readable = "";

    /// <summary>The resource is there.</summary>
    protected abstract bool HasResource { get; }

    /// <summary>Kept by the resource, since scenes may write a report of their own; empty before.</summary>
    protected abstract string ReportContent { get; set; }

    protected override void OnWake() => StartTimeStamp = (clock = new()).Begun;

    /// <summary>Title, status, score and number of steps.</summary>
    protected abstract SrcOpData Totals();

    /// <summary>One for each step, done or not.</summary>
    protected abstract IEnumerable<SrcOpStep> Steps();

    /// <summary>The lines of the report.</summary>
    /// <param name="right">With what would have been right.</param>
    protected abstract IEnumerable<string> Lines(bool right);

    /// <summary>Who is being examined must not read the right values before the end.</summary>
    protected virtual bool HidesRightValues => false;

    public sealed override bool IsTest => HasResource && HasBegun && !IsHandedIn && HidesRightValues;

    internal override object? Judged => Steps().Sum(static step => step.repeatCount) is > 0 and var times ? (times, Totals().score) : null;

    /// <summary>The steps have numbers of their own; otherwise their places count.</summary>
    protected virtual bool NumbersSteps => false;

    /// <summary>How the run has used artificial intelligence so far. One platform refuses records that do not say it.</summary>
    protected abstract ILabAIData TellOfAI();

    public override SrcOpData? GetSrcOpData()
    {
        if (HasResource) return opData = (run ??= Freeze()).ForChosenServer(TellOfAI);
        Log.Info("数据容器没有找到资源", this);
        return null;
    }

    /// <summary>Lines end with a backslash and an n: the report stands in JSON.</summary>
    public override string GetReportText()
    {
        if (!HasResource) return "";
        if (ReportContent.Length == 0)
        {
            (ReportContent, readable) = (string.Join(@"\n", Lines(right: true)), Readable());
            written = ReportContent;
            if (!GoesOn) Log.Info("reportStr:" + ReportContent, this);
        }
        return ReportContent;
    }

    public override string GetReportToSave()
    {
        if (!HasResource) return "";
        if (ReportContent.Length == 0) return Readable();
        return ReportContent == written ? readable : ReportContent;
    }

    private string Readable() => string.Join(@"\n", Lines(right: !HidesRightValues).Select(ForPeople));

    /// <summary>A line of a report as people read it. Those of steps end with a dash and the verdict, if there is one; a rule between two parts has nothing but dashes.</summary>
    public static string ForPeople(string line) => line.EndsWith("——", StringComparison.Ordinal) && line.TrimEnd('—') is { Length: > 0 } step ? $"{step}——{Undone}" : line;

    protected override void Forget()
    {
        base.Forget();
        run = null;
        if (HasResource && ReportContent == written) ReportContent = "";
    }

    private FrozenRun Freeze()
    {
        var totals = Totals();
        (totals.startTime, totals.endTime) = (StartTimeStamp, clock.Now);
        (totals.timeUsed, totals.report) = (FrozenRun.Seconds(totals.startTime, totals.endTime), GetReportText());
        if (!GoesOn) Log.Info("添加的总步骤数 ： " + totals.stepsCount, this);
        SrcOpStep[] steps = [.. Steps()];
        foreach (var undone in steps.Where(static step => step.seq < 0)) undone.startTime = undone.endTime = totals.endTime;
        return new(totals, steps, NumbersSteps);
    }
}
