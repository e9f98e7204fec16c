using Engine.Base;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>The root of a rig: one view and one or two hands, stepped together, and what the learner is allowed to do with them.</summary>
public sealed partial class Ctrller : Component
{
    /// <summary>What the rig is made for; every template says its own.</summary>
    public InteractiveType mInteractiveType = InteractiveType.None;

    /// <summary>What is different on the rig's hardware.</summary>
    public Device Device => Devices.Of(mInteractiveType);

    /// <summary>The first one below if not set; so is the main hand.</summary>
    public Head? head;
    public Hand? mainHand;
    public Hand? secondHand;

    /// <summary>The size of canvases that float before the view, in their units; 0 takes the screen's.</summary>
    public int fixedUIWidth, fixedUIHeight;

    /// <summary>How far such canvases stand off the middle of the view.</summary>
    public float fixedUIXPosOffset, fixedUIYPosOffset;

    public bool canSwitchFirstAndGodView = true;

    /// <summary>Whether the learner stands in the scene or looks at it from outside.</summary>
    [Authored] public bool IsFirstPerson { get; private set; }

    /// <summary>Carries the view in first person.</summary>
    public SceneObject? firstPersonBody;

    /// <summary>What the view turns about in third person.</summary>
    public SceneObject? thirdPersonRoot;

    /// <summary>Called after every switch of the person.</summary>
    [NotAuthored] public Action<bool>? actionSwitchingPersonType;

    public bool haveTwoHands { get; private set; }

    /// <summary>Whether hands take parts and turn them; switching it off sends the part in each hand home.</summary>
    public bool AllowGrabActor
    {
        get;
        set
        {
            field = value;
            if (!value) EachHand(static hand => hand.ResetCurGrabPartActor());
        }
    }

    /// <summary>Whether hands take things apart; switching it off sends all parts home.</summary>
    public bool AllowDisasmActor
    {
        get;
        set
        {
            field = value;
            if (!value) EachHand(static hand => hand.ResetCurDisasmPartActorsList());
        }
    }

    /// <summary>Binds the parts together; called once by the manager.</summary>
    public void Initialize()
    {
        if (mInteractiveType == InteractiveType.None) Log.Warn("请为操作控制器设置交互类型", this);
        if (head == null) head = Owner.GetBelow<Head>(inactiveToo: true);
        if (head == null) Log.Error("Head == null", this);
        else
        {
            head.Initialize(this);
            ApplyPerson();
        }
        if (mainHand == null) mainHand = Owner.GetBelow<Hand>(inactiveToo: true);
        if (mainHand == null) Log.Error("没有为mainHand赋值。", this);
        else mainHand.Initialize(this);
        if (secondHand == null) Log.Info("没有为secondHand赋值。", this);
        else secondHand.Initialize(this);
        haveTwoHands = mainHand != null && secondHand != null;
    }

    /// <summary>One frame: both hands look, then both act, then the view follows.</summary>
    public void UpdateCtrller()
    {
        EachHand(static hand => hand.ParseHandInfo());
        EachHand(static hand => hand.ExecuteAction());
        if (head != null) head.UpdateHead();
    }

    private void EachHand(Action<Hand> action)
    {
        if (mainHand != null) action(mainHand);
        if (secondHand != null) action(secondHand);
    }
}
