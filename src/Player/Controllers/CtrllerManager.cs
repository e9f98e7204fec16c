using System.Diagnostics.CodeAnalysis;
using System.Xml;
using Engine.Animation;
using Engine.Content;
using Engine.Devices.OpenXr;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;

namespace Player.Controllers;

/// <summary>
/// Gives the scene the rig that its hardware needs, and runs it before everything else of a frame. Through it objects
/// in a scene open resources without knowing who shows them.
/// </summary>
[OneInProgram]
[RunOrder(-100)]
public sealed partial class CtrllerManager : Component
{
    public static CtrllerManager? instance => World.Latest<CtrllerManager>();

    /// <summary>The hardware of this scene; never changed while it runs.</summary>
    public InteractiveType interactiveType;

    /// <summary>What is different on that hardware.</summary>
    public Device Device => Devices.Of(interactiveType);

    /// <summary>Where headsets show the interface.</summary>
    public UIShowType vrUIShowTypeAtFirst = UIShowType.AheadOfView;

    // Kept with the scenes that set them; nothing acts on them.
    public HandMessageType handMessageType = HandMessageType.CallInterface;
    public bool handIsMouse = true;

    // What the hardware means for the picture, worked out when the manager wakes.
    public UIShowType globalUIShowType { get; private set; }
    public ScreenType screenType { get; private set; }
    public int horScreenCnt { get; private set; } = 1;
    public bool isQuadStereo { get; private set; }

    private bool shortcutHeld;

    public List<CanvasShowCtrl> allCanvasShowCtrllers { get; } = [];

    /// <summary>The running rig; none if this hardware has none.</summary>
    public Ctrller? myCtrller { get; private set; }

    /// <summary>Opens a platform resource: its address, name and id, the screen rectangle it grows from, and whom to tell when it closes.</summary>
    [NotAuthored] public Action<string, string, string, Rect?, Action?>? LoadSourceActionByUrlName;

    /// <summary>The same for a resource described by an XML element.</summary>
    [NotAuthored] public Action<XmlElement, Rect?, Action?>? LoadSourceActionByXmlNode;

    /// <summary>Shows one piece of extra media.</summary>
    [NotAuthored] public Action<ExtMedia, Action?>? LoadExtSourceAction;

    private SceneObject? notice;
    private bool mouseHelps;

    /// <summary>The running rig, if there is one.</summary>
    public static bool TryGetRig([NotNullWhen(true)] out Ctrller? rig) =>
        (rig = instance != null ? instance.myCtrller : null) != null;

    /// <summary>The view of the running rig, if there is one.</summary>
    public static bool TryGetHead([NotNullWhen(true)] out Head? head) =>
        (head = TryGetRig(out var rig) ? rig.head : null) != null;

    protected override void OnWake()
    {
        AnimationClip.BringBack = Hand.GiveBackTo;
        if (Enum.TryParse<InteractiveType>(Launch.Current.Rig, out var asked)) interactiveType = asked;
        Launch.Current.Controls = Device;
        ReadHardware();
        // Before the rig wakes: what is not there by then is played with mouse and keys.
        if (Device.IsHeadset && Headset.Connect()) ShowNotices();
        var root = Device.Template is { } template ? Store.Create(template, Owner)
            : Device.Kind == DeviceKind.Station ? Owner.Find("VoxelCtrller") : null;
        // The station's rig waits in the scene for its hardware.
        if (root != null) root.Active = true;
        if (root != null) myCtrller = root.GetBelow<Ctrller>(inactiveToo: true);
        if (myCtrller == null) return;
        // In space the rig's own hands point: a click would count twice.
        LetMouseRest(!Device.IsFlat);
        myCtrller.Initialize();
        InitializeCanvasesMode();
        if (Device.IsHeadset && vrUIShowTypeAtFirst == UIShowType.AheadOfView) Window.Opened += opened.Add;
    }

    protected override void OnUpdate()
    {
        if (myCtrller == null) return;
        // One that is switched on after the program is taken as well.
        if (notice == null && Headset.State != HeadsetState.Missing) ShowNotices();
        // Without it nobody points, and whoever wants to leave is asked about his work.
        if (Headset.State == HeadsetState.Lost != mouseHelps) LetMouseRest(!(mouseHelps = !mouseHelps));
        myCtrller.UpdateCtrller();
        WatchShortcut();
    }

    private void ShowNotices()
    {
        notice = Store.Create("HeadsetNotice", Owner);
        // Whoever wears it does not see the window.
        Store.Create("HeadsetNotice", Owner)!.Get<HeadsetNotice>()!.inHeadset = true;
    }

    /// <summary>Ctrl+Shift+W, counted when W goes up, whichever of the three is let go first.</summary>
    private void WatchShortcut()
    {
        if (Keyboard.Ctrl && Keyboard.Shift && (Keyboard.Held(Key.W) || Keyboard.Released(Key.W))) shortcutHeld = true;
        if (Keyboard.Held(Key.W)) return;
        if (shortcutHeld && Keyboard.Released(Key.W)) Switch1stOr3rdPerson();
        shortcutHeld = false;
    }

    protected override void OnLateUpdate()
    {
        ShowNewCanvases();
        // When the view stands still for this frame, or what floats before it would trail behind.
        if (myCtrller != null) PlaceCanvases(myCtrller);
    }

    protected override void OnDestroy()
    {
        Window.Opened -= opened.Add;
        if (instance != null) return;
        CanvasShowCtrl.Reset();
        LetMouseRest(false);
    }

    private static void LetMouseRest(bool rests) => (Mouse.CursorVisible, Pointers.MouseRests) = (!rests, rests);

    /// <summary>Lets the learner step into the scene, or look at it from outside again. In a panorama there is nothing to step into.</summary>
    public void Switch1stOr3rdPerson()
    {
        if (myCtrller != null && (myCtrller.head == null || !myCtrller.head.LockTranslating)) myCtrller.SwitchPersonType();
    }

    private void ReadHardware()
    {
        (globalUIShowType, screenType, horScreenCnt, isQuadStereo) = (Device.Windows ?? vrUIShowTypeAtFirst, Device.Screen, Device.Screens, Device.QuadStereo);
        var near = screenType is ScreenType.VRHeadSet or ScreenType.VRPNScreen;
        CanvasShowCtrl.scaleFactor = Device.SmallWindows || near && vrUIShowTypeAtFirst == UIShowType.AheadOfView ? 0.6f : 0.9f;
    }
}
