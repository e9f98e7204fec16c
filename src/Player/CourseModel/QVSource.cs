using System.Xml;

namespace Player.CourseModel;

/// <summary>A resource: an entry that is opened as one thing.</summary>
public class QVSource : QVSrcCell
{
    /// <summary>The systems that bundles are made for unless their author says otherwise.</summary>
    private const string BundleSystems = "1110000";

    public Action? nextStepAction, preStepAction;

    public QVSource() { }

    public QVSource(string address) : base(address) { }

    public QVSource(XmlElement element) : base(element) { }

    public int StepNum { get; set; }
    public int StepCount { get; set; }
    public bool IsStart => StepNum <= 0;
    public bool IsEnd => StepNum >= StepCount - 1;

    /// <summary>The learner may scale it and bring it before the view.</summary>
    public bool CanShowAheadOfView { get; protected set; }
    public System.Numerics.Vector3 OriLocalScaleAheadOfView { get; set; }

    public void NextStep() => nextStepAction?.Invoke();

    public void PreStep() => preStepAction?.Invoke();

    public override void SetUrlPrefix(string prefix)
    {
        base.SetUrlPrefix(prefix);
        if (!Url.Contains(':')) Url = Join(prefix, Url);
    }

    protected void RunsWhereBundlesDo()
    {
        if (!configTargetOS) TargetOS = BundleSystems;
    }
}
