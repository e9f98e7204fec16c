using Engine.Content;
using Engine.Scenes;
using Player.Controllers;
using Player.Missions;

namespace Player.TaskFlow;

/// <summary>An option that floats before the learner: a small copy of something in the scene.</summary>
public sealed class Choosable3DTriggerOptionInfo : QuestionOption
{
    public SceneObject? optionObject;
}

/// <summary>A step that lets the learner choose among things that float before him.</summary>
public sealed class QV3DChoosingStep : QVChoosingStep
{
    private const float HeadsetReach = 0.4142f;

    public Choosable3DTriggerOptionInfo[] choosableTriggerOptionInfos = [];

    /// <summary>Put right when the learner goes on.</summary>
    public TaskDatum? myDatum;

    /// <summary>Where the panel stands, where it does not float before the learner.</summary>
    public SceneObject? choosing3DStepViewerRefTran;
    public bool viewerWillBeInRefTranAllways;

    /// <summary>The panel, while the question is there.</summary>
    [NotAuthored] public SceneObject? tran;

    private static ScreenType Screen => CtrllerManager.instance == null ? ScreenType.Panel : CtrllerManager.instance.screenType;
    private static bool IsStereo => ThingsInDepth.IsNeeded;

    private ThingsInDepth inDepth = new();
    private float sizedFor;

    protected override ChoosableTrigger? Ask()
    {
        tran = Store.Create("Choosable3DTrigger");
        if (tran == null || tran.Get<Choosable3DTrigger>() is not { } panel) return null;
        panel.InitializeTrigger(this);
        Place(tran);
        return panel;
    }

    protected override void OnUpdate()
    {
        if (tran == null) return;
        if (OcuviaStepView.Active()) Place(tran);
        else if (choosing3DStepViewerRefTran == null && IsStereo && CtrllerManager.TryGetHead(out var head)) inDepth.Place(tran, head);
        else if (choosing3DStepViewerRefTran == null) Follow(tran, 0);
        else if (!viewerWillBeInRefTranAllways && !IsStereo) Follow(tran, Below);
    }

    /// <summary>Before a headset things stand a little below the line of sight.</summary>
    private static float Below => Screen == ScreenType.VRHeadSet ? -0.15f : 0;

    private void Place(SceneObject panel)
    {
        var reference = choosing3DStepViewerRefTran;
        if (OcuviaStepView.Active()) OcuviaStepView.PlaceObject(panel, OcuviaStepView.Along, OcuviaStepView.ObjectShare, reference != null && viewerWillBeInRefTranAllways ? reference.LocalScale.X : 1);
        else if (reference != null && (viewerWillBeInRefTranAllways || IsStereo))
        {
            panel.LocalScale = reference.LocalScale;
            panel.SetPose(reference.Position, reference.Rotation);
        }
        else if (IsStereo && CtrllerManager.TryGetHead(out var eyes)) (inDepth = new()).Place(panel, eyes);
        else if (CtrllerManager.TryGetHead(out var head))
        {
            sizedFor = Reach(head);
            panel.LocalScale = new(sizedFor / 0.577f * 0.1f);
            Follow(panel, Below);
        }
    }

    private void Follow(SceneObject panel, float up)
    {
        if (!CtrllerManager.TryGetHead(out var head)) return;
        panel.SetPose(head.Owner.PointToWorld(new(0, up, 0.5f)), head.Owner.Rotation);
        // In a window that has got another shape the view is wider or narrower.
        var reach = Reach(head);
        if (reach != sizedFor && sizedFor > 0) panel.LocalScale *= reach / sizedFor;
        sizedFor = reach;
    }

    private static float Reach(Head head) =>
        Screen == ScreenType.VRHeadSet || head.myMainCam == null ? HeadsetReach : head.myMainCam.HalfHeight;
}
