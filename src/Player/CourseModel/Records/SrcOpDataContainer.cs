using Engine.Scenes;

namespace Player.CourseModel.Records;

/// <summary>Keeps the record of a running resource, on its root. Every kind of scored resource has its own.</summary>
public abstract class SrcOpDataContainer : Component, ISrcOpData
{
    /// <summary>The record that was made last; none before the first was asked for.</summary>
    public SrcOpData? opData { get; protected set; }

    /// <summary>Something was done that a record could tell of.</summary>
    public virtual bool HasBegun => true;

    public virtual long StartTimeStamp { get; set; }

    public abstract SrcOpData? GetSrcOpData();

    public abstract string GetReportText();

    /// <summary>Nobody took the record: the next one tells of the run as it is by then.</summary>
    public virtual void Release() => opData = null;
}
