using System.Numerics;
using Engine.Content;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Missions;

/// <summary>An option that floats before the learner: a small copy of something in the scene.</summary>
public sealed class Choosable3DTriggerOptionInfo : QuestionOption
{
    public SceneObject? optionGameObject;
    public Vector3 optionObjRotOffset;
}

/// <summary>A question whose answers are things.</summary>
public sealed class Common3DChoosingStep : DialogStep, IQuestion
{
    private const float HeadsetReach = 0.26795f;

    public CommonChoosable3DTriggerShowingActor? actorForShowingTrigger;
    [Localizable] public string titleStr = "";
    public Choosable3DTriggerOptionInfo[] choosableTriggerOptionInfos = [];
    [Localizable] public string analysisStr = "";

    /// <summary>Put right when the step is carried out.</summary>
    public CommonDatum? myDatum;

    /// <summary>Where the panel stands on stereo screens; everywhere if the author says so.</summary>
    public SceneObject? choosing3DStepViewerRefTran;
    public bool viewerWillBeInRefTranAllways;

    protected override IEnumerable<AuthorsMistake> FindMistakes() => QuestionJudge.FindMistakes(this, titleStr, choosableTriggerOptionInfos);

    string IQuestion.Title { get => titleStr; set => titleStr = value; }
    string IQuestion.Explanation { get => analysisStr; set => analysisStr = value; }
    IReadOnlyList<QuestionOption> IQuestion.Options => choosableTriggerOptionInfos;

    private static ScreenType Screen => CtrllerManager.instance == null ? ScreenType.Panel : CtrllerManager.instance.screenType;
    private static bool IsStereo => ThingsInDepth.IsNeeded;

    private ThingsInDepth inDepth = new();
    private float sizedFor;

    private bool IsPinned => choosing3DStepViewerRefTran != null && (viewerWillBeInRefTranAllways || IsStereo);

    protected override Actor? ShowingActor() => actorForShowingTrigger != null ? actorForShowingTrigger : null;

    public override void ShowTrigger()
    {
        CloseWhatIsDone();
        if (Shown != null)
        {
            Shown.Active = true;
            return;
        }
        EndHints();
        Shown = Store.Create("CommonChoose3DTriggerPrefab");
        if (Shown == null || Shown.Get<CommonChoosable3DTrigger>() is not { } panel) return;
        panel.InitializeTrigger(this);
        Place(Shown, first: true);
    }

    public override void ClearTrigger()
    {
        if (Shown != null) Shown.Destroy();
        base.ClearTrigger();
    }

    protected override void OnUpdate()
    {
        if (Shown != null) Place(Shown, first: false);
    }

    protected override void OnDestroy()
    {
        if (Shown != null) Shown.Destroy();
    }

    protected override void Bind() => actorForShowingTrigger!.targetStep = this;

    /// <summary>It follows the view. It takes its size when it comes, and again when the view gets wider or narrower, as in a window of another shape.</summary>
    private void Place(SceneObject panel, bool first)
    {
        var place = choosing3DStepViewerRefTran;
        if (OcuviaStepView.PlaceObject(panel, OcuviaStepView.Along, OcuviaStepView.ObjectShare, place != null && viewerWillBeInRefTranAllways ? place.LocalScale.X : 1)) return;
        if (IsPinned)
        {
            if (!first) return;
            panel.LocalScale = place!.LocalScale;
            panel.SetPose(place.Position, place.Rotation);
            return;
        }
        if (!CtrllerManager.TryGetHead(out var head)) return;
        if (place == null && IsStereo)
        {
            if (first) inDepth = new();
            inDepth.Place(panel, head);
            return;
        }
        var eye = head.Owner;
        var reach = Screen == ScreenType.VRHeadSet ? HeadsetReach : head.HalfHeight;
        if (first) panel.LocalScale = new(reach / 0.577f * 0.1f);
        else if (reach != sizedFor) panel.LocalScale *= reach / sizedFor;
        sizedFor = reach;
        panel.SetPose(eye.PointToWorld(new(0, Screen == ScreenType.VRHeadSet ? -0.15f : 0, 0.5f)), eye.Rotation);
    }
}

public sealed class CommonChoosable3DTriggerShowingActor : ShowingActor<Common3DChoosingStep>;
