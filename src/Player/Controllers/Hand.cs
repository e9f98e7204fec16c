using System.Numerics;
using Engine.Base;
using Engine.Interface;
using Engine.Physics;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>
/// A pointing device of any kind: it casts one ray into the scene each frame, reads its buttons, and tells the object
/// under the ray. The rig first lets all hands read (<see cref="ParseHandInfo"/>), then act (<see cref="ExecuteAction"/>).
/// </summary>
public abstract partial class Hand : Component
{
    /// <summary>Where the ray begins; what the hand holds hangs here. The hand's own object if not set.</summary>
    public SceneObject? myRayRootTran;
    public SceneObject? myTransform;

    public HandRayLaserType myHandRayLaserType;
    public float laserLength = 1;
    public float laserWidth = 0.002f;
    public bool handRayLaserVisible = true;

    /// <summary>Shows the name of what the hand points at, where the device has such a text.</summary>
    public SceneObject? hitInfoTextTran;

    public float grabbingLocalScale = 0.02f;
    public Vector3 grabbingLocalPos = new(0, 0, 0.02f);

    public Ctrller? MyCtrller { get; private set; }

    /// <summary>The device; made by each kind of hand in <see cref="Initialize"/>.</summary>
    public GeneralInput? HandInput { get; set; }

    /// <summary>Made by <see cref="Initialize"/>.</summary>
    public HandRay? handRay { get; private set; }

    public Vector3 handPos { get; protected set; }

    // Where the device points, in its own measure (the mouse: pixels), and how far that moved since the frame before.
    public Vector3 actPoint { get; protected set; }
    public Vector3 preActPoint { get; protected set; }
    public Vector3 handDelta { get; protected set; }

    /// <summary>Whether the ray met something in this frame; <see cref="HitInfo"/> says what and where.</summary>
    public bool hittingObj { get; protected set; }
    public RayHit HitInfo { get; set; }

    /// <summary>What the device reports under its ray, set each frame by <see cref="ParseHandInfo"/>.</summary>
    protected SceneObject? gameObjectByHitting { get; set; }

    /// <summary>Whether the pointer is over the interface, so that the scene below must not react.</summary>
    public bool overUI { get; protected set; }

    /// <summary>Works canvases in the world. Hands without one leave that to the mouse and the fingers.</summary>
    private SpaceRaycaster? raycaster;

    /// <summary>How the window that the ray meets is turned, if it meets one: the mark there lies flat on it.</summary>
    internal Quaternion? MetWindow => overUI && raycaster != null && raycaster.Pointer.Target is var met && met != null ? met.Rotation : null;

    public virtual void Initialize(Ctrller rig)
    {
        MyCtrller = rig;
        if (myRayRootTran == null) myRayRootTran = Owner;
        handRay = new(this, laserWidth);
        raycaster = myRayRootTran.GetBelow<SpaceRaycaster>();
        if (raycaster != null) raycaster.myHand = this;
    }

    /// <summary>The hand's ray as it is now.</summary>
    public virtual Ray CreateRay()
    {
        if (raycaster != null) return raycaster.Ray;
        var root = myRayRootTran == null ? Owner : myRayRootTran;
        return new(root.Position, Maths.Normalize(root.Forward));
    }

    /// <summary>Whether the device is there and in sight.</summary>
    public virtual bool IsPresent => true;

    /// <summary>Brings the ray root to where the device points now, for hands that no tracking system moves.</summary>
    protected internal virtual void LayRay() { }

    /// <summary>Reads the device and looks what lies under the ray.</summary>
    public virtual void ParseHandInfo()
    {
        HandInput?.Read();
        LayRay();
        if (handRay is null) Log.Error("handRay不存在，请检查", this);
        // Of a window and an object only the nearer one is met.
        var panel = raycaster != null && raycaster.Pointer.IsOverInterface ? raycaster.Pointer : null;
        if (panel is not null) handRay?.LimitLaserDistance(panel.Distance);
        if (panel is { CoversScene: true }) handRay?.EndAt(panel.Distance);
        hittingObj = handRay is not null && panel is not { CoversScene: true } && handRay.JudgeRayCast();
        if (myRayRootTran != null) handPos = myRayRootTran.Position;
        overUI = raycaster == null ? IsCursorOnUI(-1) : panel is not null && !hittingObj;
        ExitHoverWhenOverUI();
    }

    public virtual void ExitHoverWhenOverUI() { }

    /// <summary>The point so far along the ray.</summary>
    public virtual Vector3 GetPoint(float distance) => handRay is not null ? handRay.MyRay.At(distance)
        : (myRayRootTran == null ? Owner : myRayRootTran).PointToWorld(new(0, 0, distance));

    /// <summary>Keeps an object in the hand, called every frame while it is held there.</summary>
    public abstract void Grabing(SceneObject target, float scale, float biasY, float biasZ);

    public bool IsFuncButtonDown() => HandInput is { funcBtnDown: true };
    public bool IsFuncButtonHold() => HandInput is { funcBtn: true };
    public bool IsFuncButtonUp() => HandInput is { funcBtnUp: true };
    public bool IsMenuButtonDown() => HandInput is { menuBtnDown: true };
    public bool IsMenuButtonHold() => HandInput is { menuBtn: true };
    public bool IsMenuButtonUp() => HandInput is { menuBtnUp: true };

    /// <summary>Whether a pointer is over the interface: -1 for the mouse, 0 and above for the fingers.</summary>
    public static bool IsCursorOnUI(int inputID) => Pointers.IsOverInterface(inputID);
}
