using System.Numerics;
using Engine.Base;
using Engine.Content;
using Engine.Input;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Judging;

namespace Player.Missions;

/// <summary>What becomes of a tool when the trigger that needed it is done.</summary>
public enum CommonToolStatus { OriPose, Destroy, InHand }

/// <summary>
/// Something that the learner picks up and carries until it has been used. A copy travels with the pointer, so that the
/// tool itself keeps its place.
/// </summary>
public sealed class CommonTool : HoverActor
{
    /// <summary>Beside a pointer.</summary>
    private const float SizeInHand = 0.03f, SizeOfWand = 0.08f;

    /// <summary>Half the height that a view of 60 degrees sees at a distance of one.</summary>
    private const float UsualOpening = 0.57735f;

    /// <summary>A touch screen has no buttons.</summary>
    private static string HowToRelease => Touches.Count > 0 ? "两指同时轻点屏幕可释放." : "鼠标右键或手柄抓握键（中、无名指附近的键）可释放.";

    private static SceneObject? toolGrabWand;
    private static bool showedUnattachTips;

    /// <summary>Clicks on tools, whether they were taken or not.</summary>
    private static int clicks;

    public SceneEvent pickedEvent = new();

    /// <summary>Is copied for the hand, if the tool's own object is only its handle.</summary>
    public SceneObject? attachingBodyGameObject;
    public Vector3 attachingTranRotation;
    public bool hideOriToolGameObjectAfterGrabbing;
    public CommonToolStatus statusAfterUsing;
    public bool hideTool3DIconWhenWorking;

    /// <summary>Cannot be carried together with another tool.</summary>
    public bool isExclusive;

    /// <summary>Where the view may go after the tool was picked up, and which of them is next; -1 for none.</summary>
    public Camera?[] preCams = [];
    public int willGetPreCamaraNumAfterGrabbing = -1;

    private readonly CarryClicks carrying = new();
    private SceneObject? attachingTran;
    private float scaleRatioInHand = 1, scaleRatioOfWand = 1;
    private Routine? getPreCamRoutine;

    /// <summary>It has done its work, and leaves the hand by itself when the scene has answered.</summary>
    private bool isSpent;

    public Hand? curHand { get; private set; }

    /// <summary>How often somebody has picked it up.</summary>
    internal int TimesTaken { get; private set; }

    private int refusedAt = -1;

    /// <summary>Somebody has dragged it, and read that tools are clicked.</summary>
    private bool wasDragged;

    /// <summary>The learner has chosen it last, and could not take it with what he had in his hand.</summary>
    internal bool IsWanted => refusedAt == clicks;

    /// <summary>Nobody pays for taking one.</summary>
    public override bool WaitsForClick => curHand == null;

    protected override void OnWake()
    {
        base.OnWake();
        if (toolGrabWand != null) return;
        toolGrabWand = Store.Create("CommonToolWand");
        ShowWand(false);
    }

    protected override void OnUpdate()
    {
        base.OnUpdate();
        if (curHand == null) return;
        if (carrying.Follow(curHand).Dropped) UnattachHand(curHand);
        else Carry(curHand);
    }

    /// <summary>Whoever leaves the lesson leaves its tools there.</summary>
    protected override void OnDisable()
    {
        base.OnDisable();
        if (Owner.IsHeld) UnattachHand(curHand);
    }

    protected override void OnDestroy() => UnattachHand(curHand);

    /// <summary>
    /// Whoever has taken no tool here yet may drag it to where it is needed: he would see only his view turn. So may somebody later
    /// who comes with an empty hand to one that looks like a part; once he has read how it is done, he means his view.
    /// </summary>
    public override void DoWnFuncBtnDn(Hand hand)
    {
        base.DoWnFuncBtnDn(hand);
        var tools = World.All<CommonTool>();
        pausingMouseRotViewWhenHolding = Owner.GetAbove<CommonMissionSrc>() is not { IsEarly: true }
            && (tools.TrueForAll(static tool => tool.TimesTaken == 0) || TimesTaken == 0 && hand.curGrabActor == null && !tools.Exists(static tool => tool.wasDragged));
    }

    public override void DoWnFuncBtnUp(Hand hand)
    {
        base.DoWnFuncBtnUp(hand);
        if (!hand.ReleasedOnPressed)
        {
            if (!pausingMouseRotViewWhenHolding || hand.HandInput is { funcBtnCancelled: true }) return;
            wasDragged = true;
            TipsWinManager.Tell(CommonUiLang.Text(this, "点击工具就能拿起，不用拖动"));
            return;
        }
        // Whoever is quick already takes the next one.
        if (hand.curGrabActor is CommonTool { isSpent: true } last) last.UngrabTool();
        if (!IsExclusivenessRight(hand))
        {
            refusedAt = ++clicks;
            TellToPutDown();
        }
        else
        {
            AttachHand(hand);
            if (!showedUnattachTips) TipsWinManager.Tell("已抓取。" + HowToRelease);
            showedUnattachTips = true;
        }
        if (willGetPreCamaraNumAfterGrabbing >= 0 && willGetPreCamaraNumAfterGrabbing < preCams.Length && preCams[willGetPreCamaraNumAfterGrabbing] is var camera && camera != null)
            getPreCamRoutine = StartRoutine(GoToPreCam(camera));
    }

    internal static void TellToPutDown() => TipsWinManager.Tell("请先放下手中既有的工具再抓取该工具。" + HowToRelease);

    public bool IsExclusivenessRight(Hand hand) => hand.curGrabActor is not CommonTool held || held == null || !held.isExclusive && !isExclusive;

    public void SetPreCamsNumAfterGrabbing(int num) => willGetPreCamaraNumAfterGrabbing = num;

    public void AttachHand(Hand hand)
    {
        if (curHand == hand)
        {
            TipsWinManager.Tell("工具已在手上，不必重复拾取。");
            return;
        }
        if (curHand != null) UnattachHand(curHand);
        (curHand, isSpent) = (hand, false);
        TimesTaken++;
        clicks++;
        hand.SetCurGrabActor(this);
        attachingTran = MakeCopy();
        ShowWand(true);
        if (hideOriToolGameObjectAfterGrabbing) SetBodyShown(false);
        attachingTran.Child(0).LocalEuler = attachingTranRotation;
        scaleRatioInHand = InHand.Hang(attachingTran, hand, SizeInHand).X;
        attachingTran.LocalEuler = default;
        if (toolGrabWand != null)
        {
            (toolGrabWand.Parent, toolGrabWand.LocalScale, toolGrabWand.LocalEuler) = (null, Vector3.One, default);
            scaleRatioOfWand = InHand.Hang(toolGrabWand, hand, SizeOfWand).X;
            toolGrabWand.LocalEuler = default;
        }
        // Small beside a pointer, neither is where it seems to be, and nor would its shade.
        foreach (var held in new[] { attachingTran, toolGrabWand })
            if (held != null && InHand.IsPointer(hand))
                foreach (var part in held.GetAllBelow<MeshRenderer>(inactiveToo: true)) part.CastsShadows = false;
        Carry(hand);
        pickedEvent.Invoke();
    }

    /// <summary>Puts the tool down: it lies where it was, and the hand is empty.</summary>
    public void UnattachHand(Hand? hand)
    {
        StopRoutine(getPreCamRoutine);
        if (curHand == null) return;
        curHand.UnsetCurGrabActor(this);
        curHand = null;
        if (hideOriToolGameObjectAfterGrabbing) SetBodyShown(true);
        if (attachingTran != null) attachingTran.Destroy();
        attachingTran = null;
        ShowWand(false);
    }

    public void UngrabTool() => UnattachHand(curHand);

    public void DestroyTool()
    {
        UnattachHand(curHand);
        (attachingBodyGameObject != null ? attachingBodyGameObject : Owner).Destroy();
    }

    /// <summary>A trigger that needs the tool has fired.</summary>
    public void Work()
    {
        Log.Info(actorName + "工具工作中", this);
        if (hideTool3DIconWhenWorking) ShowWand(false);
    }

    /// <summary>The scene answers what was done with the tool, and the trigger will be done with it.</summary>
    internal void Spend() => isSpent = statusAfterUsing != CommonToolStatus.InHand;

    /// <summary>The trigger is done with the tool.</summary>
    public void Finish()
    {
        if (statusAfterUsing == CommonToolStatus.OriPose) UngrabTool();
        else if (statusAfterUsing == CommonToolStatus.Destroy) DestroyTool();
    }

    /// <summary>Only what can be seen of it, and what follows the scene: nothing begins a second time. It hangs in an object that gives it its size.</summary>
    private SceneObject MakeCopy()
    {
        var body = attachingBodyGameObject != null ? attachingBodyGameObject : Owner;
        var held = new SceneObject("Held") { Active = false };
        var copy = body.Copy(held);
        (copy.LocalScale, copy.LocalPosition, copy.Active) = (body.WorldScale, default, true);
        foreach (var part in copy.GetAllBelow<Component>(inactiveToo: true))
            if (part is not (Renderer or SceneText or Light or DatumDrive or GeneralUpdateLogicActivesBehaviourGroup) && part.GetType().Namespace != typeof(Widget).Namespace) part.Destroy();
        held.Active = true;
        return held;
    }

    private void SetBodyShown(bool shown)
    {
        if (attachingBodyGameObject != null) attachingBodyGameObject.Active = shown;
        else if (Owner == null) return;
        else if (shown) ShowBody();
        else HideBody();
    }

    /// <summary>Beside a pointer, copy and icon keep their size on the screen however far the view is, and however narrow.</summary>
    private void Carry(Hand hand)
    {
        var farther = InHand.Farther(hand);
        var size = farther;
        if (InHand.IsPointer(hand) && CtrllerManager.TryGetHead(out var head) && head.myMainCam != null) size *= head.myMainCam.HalfHeight / UsualOpening;
        if (attachingTran != null) hand.Grabing(attachingTran, size * scaleRatioInHand, size * 0.04f, farther * 0.2f);
        if (toolGrabWand != null) hand.Grabing(toolGrabWand, size * scaleRatioOfWand, 0, farther * 0.2f);
    }

    private IEnumerator<IWait?> GoToPreCam(Camera camera)
    {
        yield return Wait.Seconds(0.5f);
        willGetPreCamaraNumAfterGrabbing = -1;
        if (camera == null || !CtrllerManager.TryGetHead(out var head)) yield break;
        var target = CtrllerUtility.ParsePreCamTarget(camera, Vector3.Distance(head.Carrier.Position, Owner.Position));
        head.AlignHeadToPreCam(camera, target, null, false, false);
    }

    private static void ShowWand(bool shown)
    {
        if (toolGrabWand == null) return;
        if (!shown) toolGrabWand.Parent = null;
        toolGrabWand.Active = shown;
    }
}
