using Engine.Scenes;

namespace Player.CourseModel.Records;

/// <summary>Keeps the record of a running resource, on its root. Every kind of scored resource has its own.</summary>
public abstract class SrcOpDataContainer : Component, ISrcOpData
{
    /// <summary>The record that was made last; none before the first was asked for.</summary>
    public SrcOpData? opData { get; protected set; }

    /// <summary>Something was done that a record could tell of.</summary>
    public virtual bool HasBegun => true;

    /// <summary>There is nothing left to do.</summary>
    public virtual bool IsOver => false;

    /// <summary>A test is going on: it has begun, and its report is not there yet.</summary>
    public virtual bool IsTest => false;

    /// <summary>National platforms have no place for such records.</summary>
    public virtual bool IsForSchool => false;

    public virtual long StartTimeStamp { get; set; }

    public abstract SrcOpData? GetSrcOpData();

    /// <summary>The same of a run that ends unasked, and that nobody can go on with.</summary>
    public virtual SrcOpData? GetDataToKeep() => GetSrcOpData();

    /// <summary>Another value after everything that is judged; none before the first.</summary>
    internal virtual object? Judged => null;

    /// <summary>What a power cut would leave of the run.</summary>
    internal WorkingCopy Copy { get; } = new();

    /// <summary>A record is made in between, and nobody hands it in.</summary>
    protected bool GoesOn { get; private set; }

    /// <summary>The run as it stands, which changes nothing about what is told of it later.</summary>
    internal SrcOpData? GetDataSoFar()
    {
        GoesOn = true;
        try { return GetDataToKeep(); }
        finally
        {
            Release();
            GoesOn = false;
        }
    }

    public abstract string GetReportText();

    /// <summary>The report as its learner may read it now.</summary>
    public virtual string GetReportToSave() => GetReportText();

    /// <summary>A server has the record: the run stays as it was handed in, for all others too.</summary>
    public bool IsHandedIn
    {
        get;
        set
        {
            field = value;
            if (value) Copy.Remove();
        }
    }

    /// <summary>Nobody took the record: the next one tells of the run as it is by then.</summary>
    public void Release()
    {
        if (!IsHandedIn) Forget();
    }

    protected virtual void Forget() => opData = null;

    /// <summary>It was kept, handed in or given up before, if that was possible.</summary>
    protected override void OnDestroy() => Copy.End();

    /// <summary>That of an open resource; none if it keeps no record.</summary>
    public static SrcOpDataContainer? Of(Visit visit) => visit.MainBody is var body && body != null ? body.GetBelow<SrcOpDataContainer>(inactiveToo: true) : null;
}
