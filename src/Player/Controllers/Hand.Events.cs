using System.Numerics;
using Engine.Base;
using Engine.Scenes;

namespace Player.Controllers;

// What the buttons and the ray mean for the object under it. An object is told in three ways, always all three: the
// nearest actor, the components on it and above it that want to know, and by the name of the event.
public abstract partial class Hand
{
    /// <summary>What is under the ray now, and in the frame before.</summary>
    public SceneObject? hitTran { get; protected set; }
    public SceneObject? preHitTran { get; protected set; }

    private SceneObject? tranByFuncBtnDown, tranByMenuBtnDown;

    /// <summary>The press under way began in the scene, on an object or on nothing, and not on the interface.</summary>
    private bool pressedScene;

    /// <summary>The actor that was pressed, until the release: it is told of that wherever the pointer is.</summary>
    public Actor? curHoldActor { get; private set; }

    public Actor? curSelectedActor { get; private set; }

    /// <summary>
    /// While an actor is told of a release: whether the pointer is still on what was pressed. Clicks count only then;
    /// what is dragged ends its drag in any case.
    /// </summary>
    public bool ReleasedOnPressed { get; private set; }

    /// <summary>Whether the press turned or moved the view, or was meant to: whoever looks round by dragging a thing does not click it.</summary>
    protected bool HasDraggedView { get; set; }

    /// <summary>The press was meant for a thing that is moved: until the release the view stays, or the learner would lose sight of it.</summary>
    public bool PressSparesView { get; private set; }

    /// <summary>Whether the pointer is on or close beside a thing that waits to be dragged.</summary>
    protected virtual bool IsAtDraggable => NearestActor(hitTran) is { WaitsForDrag: true };

    private Vector3 pressPoint, pressAim;

    /// <summary>The press began where the one before it did.</summary>
    private bool isInPlace;

    /// <summary>A metre ahead of what is held in space, and how far that slips between two clicks on one thing. Who only turns it points elsewhere, too.</summary>
    protected virtual Vector3 Aim => default;
    private const float Slip = 0.05f;

    /// <summary>How much further a click may move where the view is held: nothing shows that the pointer has moved.</summary>
    private const float HeldTolerance = 3;

    /// <summary>For devices that also turn the view: a press that moves further than this clicks nothing.</summary>
    protected void NoticeDrag(Vector3 at, float tolerance)
    {
        if (HandInput is not { } input) return;
        // A second button during a drag does not make a new one of it.
        var begins = input.funcBtnDown && !input.menuBtn || input.menuBtnDown && !input.funcBtn || input.funcBtnDown && input.menuBtnDown;
        var way = Vector3.Distance(pressPoint, at);
        if (begins) (pressPoint, pressAim, HasDraggedView, isInPlace) = (at, Aim, false, way <= tolerance && Vector3.Distance(Aim, pressAim) <= Slip);
        else if (input.funcBtn || input.menuBtn)
        {
            var isHeld = MyCtrller == null || MyCtrller.head == null || !MyCtrller.head.IsEffective && !PressSparesView;
            HasDraggedView |= way > tolerance * (isHeld ? HeldTolerance : 1);
        }
    }

    /// <summary>The second half of a double click on a thing: who double-clicks everything pays for one mistake. What is right counts all the same, or whoever clicks on and on would never get through.</summary>
    public bool ClicksAgain(Actor thing) => IsSecondHalf && curSelectedActor == thing;

    /// <summary>Seconds between two clicks in which nobody has read what the first one cost. Systems call that a double click, too.</summary>
    private const float SlowDoubleClick = 0.5f;

    private bool pressedAgain;

    private bool IsSecondHalf => HandInput is { doubleClick: true } || pressedAgain;

    /// <summary>Seconds before anybody sees that something else is in his hand or under his pointer.</summary>
    private const float Reaction = 0.25f;

    private double pressedAt = double.PositiveInfinity;

    /// <summary>Whether the learner had aimed before his tool went back or the view went on by itself, as they do when a step ends.</summary>
    private bool AimedBefore => pressedAt - emptiedAt < Reaction || MyCtrller != null && MyCtrller.head != null && pressedAt - MyCtrller.head.MovedAt < Reaction;

    /// <summary>Whether a click on a wrong thing was not meant for it: the learner wanted to look round, could not know better yet, or it is the second half of a double click, whose first half may have brought the thing there.</summary>
    public bool ClicksByChance(Actor thing) => HasDraggedView || AimedBefore || ClicksAgain(thing) || IsSecondHalf && isInPlace || JustMisses(thing);

    /// <summary>Whether it was meant for something right beside the thing, as far as the device can tell.</summary>
    protected virtual bool JustMisses(Actor thing) => false;

    /// <summary>Whether the learner is looking round at the moment.</summary>
    public bool IsDraggingView { get; private set; }

    /// <summary>Tells the scene what happened in this frame.</summary>
    public virtual void ExecuteAction()
    {
        hitTran = gameObjectByHitting;
        var dragged = IsDraggingView;
        IsDraggingView = HasDraggedView && HandInput is { funcBtn: true } or { menuBtn: true };
        if (dragged && !IsDraggingView && hitTran == preHitTran && NearestActor(hitTran) is { } underHand) underHand.ShowPointedAt();
        if (hitTran != preHitTran)
        {
            if (preHitTran != null) OnExitControl(preHitTran);
            if (hitTran != null) OnEnterControl(hitTran);
        }
        if (HandInput is { } input)
        {
            if (input.funcBtnDown && !overUI) OnDoWnFuncBtnDown();
            if (input.funcBtn) OnDoWnFuncBtn();
            if (input.funcBtnUp)
            {
                OnDoWnFuncBtnUp();
                // Only clicks make a double click.
                if (!ReleasedOnPressed) input.preClickTime = -1;
            }
            if (input.menuBtnDown && !overUI) OnDoWnMenuBtnDown();
            if (input.menuBtn && !overUI) OnDoWnMenuBtn();
            if (input.menuBtnUp)
            {
                if (!overUI && hitTran == tranByMenuBtnDown && !HasDraggedView && !input.funcBtnCancelled) OnDoWnMenuBtnUp();
                tranByMenuBtnDown = null;
            }
            if (input.doubleClick && ReleasedOnPressed) OnDoWnDoubleClick();
        }
        preHitTran = hitTran;
    }

    public void OnEnterControl(SceneObject target)
    {
        if (target.Layer == Layers.UI) return;
        Tell(NearestActor(target), static (actor, hand) => actor.DoWnHandEnter(hand));
        TellAll<IEnterExit>(target, static (receiver, hand) => receiver.OnHandEnter(hand));
        Send(target, "OnMouseEnter");
    }

    public void OnExitControl(SceneObject target)
    {
        if (target.Layer == Layers.UI) return;
        Tell(NearestActor(target), static (actor, hand) => actor.DoWnHandExit(hand));
        TellAll<IEnterExit>(target, static (receiver, hand) => receiver.OnHandExit(hand));
        Send(target, "OnMouseExit");
    }

    protected virtual void OnDoWnFuncBtnDown()
    {
        PressSparesView = IsAtDraggable;
        pressedAt = Time.Now;
        pressedAgain = HandInput is { preClickTime: >= 0 } input && pressedAt - input.preClickTime < SlowDoubleClick;
        if (TakePart(NearestActor(hitTran))) return;
        (tranByFuncBtnDown, pressedScene) = (hitTran, true);
        curHoldActor = NearestActor(hitTran);
        Tell(curHoldActor, static (actor, hand) => actor.DoWnFuncBtnDn(hand));
        TellAll<IFuncBtnDn>(hitTran, static (receiver, hand) => receiver.IActWnFuncBtnDn(hand));
        Send(hitTran, "OnMouseDown");
    }

    protected virtual void OnDoWnFuncBtn()
    {
        if (MovePart()) return;
        if (curHoldActor != null && curHoldActor.Enabled) Tell(curHoldActor, static (actor, hand) => actor.DoWnFuncBtnHold(hand));
        if (overUI || hitTran == null) return;
        if (tranByFuncBtnDown != null) TellAll<IFuncBtnHold>(hitTran, static (receiver, hand) => receiver.IActWnFuncBtnHold(hand));
        Send(hitTran, "OnMouseDrag");
    }

    protected virtual void OnDoWnFuncBtnUp()
    {
        var (held, pressed, began) = (curHoldActor, tranByFuncBtnDown, pressedScene);
        // What was pressed is forgotten whatever follows, or a later press on a window would count for it.
        (curHoldActor, tranByFuncBtnDown, pressedScene, PressSparesView) = (null, null, false, false);
        ReleasedOnPressed = !ReleasePart() && began && !overUI && hitTran == pressed && !HasDraggedView && HandInput is not { funcBtnCancelled: true };
        var actor = NearestActor(hitTran);
        if (held != null && held.Enabled) Tell(held, static (actor, hand) => actor.DoWnFuncBtnUp(hand));
        else if (actor != null && ReleasedOnPressed) Tell(actor, static (actor, hand) => actor.DoWnFuncBtnUp(hand));
        else if (actor != null && began) Log.Info("未在同一个物体上完成按下抬起的连续事件，不算点击", this);
        if (!ReleasedOnPressed) return;
        TellAll<IFuncBtnUp>(hitTran, static (receiver, hand) => receiver.IActWnFuncBtnUp(hand));
        Send(hitTran, "OnMouseUp");
        // What was clicked is selected even if the click has switched it off.
        OnSelect(hitTran == null ? null : hitTran.GetAbove<Actor>());
    }

    protected virtual void OnDoWnMenuBtnDown()
    {
        tranByMenuBtnDown = hitTran;
        Tell(NearestActor(hitTran), static (actor, hand) => actor.DoWnMenuBtnDn(hand));
        TellAll<IMenuBtnDn>(hitTran, static (receiver, hand) => receiver.IActWnMenuBtnDn(hand));
        Send(hitTran, "OnMenuBtnDown");
    }

    protected virtual void OnDoWnMenuBtn()
    {
        Tell(NearestActor(hitTran), static (actor, hand) => actor.DoWnMenuBtnHold(hand));
        if (tranByMenuBtnDown != null) TellAll<IMenuBtnHold>(hitTran, static (receiver, hand) => receiver.IActWnMenuBtnHold(hand));
        Send(hitTran, "OnMenuBtnHold");
    }

    protected virtual void OnDoWnMenuBtnUp()
    {
        Tell(NearestActor(hitTran), static (actor, hand) => actor.DoWnMenuBtnUp(hand));
        TellAll<IMenuBtnUp>(hitTran, static (receiver, hand) => receiver.IActWnMenuBtnUp(hand));
        Send(hitTran, "OnMenuBtnUp");
    }

    protected virtual void OnDoWnDoubleClick()
    {
        Tell(NearestActor(hitTran), static (actor, hand) => actor.DoWnFuncBtnDoubleClick(hand));
        TellAll<IFuncBtnDoubleClick>(hitTran, static (receiver, hand) => receiver.IActWnFuncBtnDoubleClick(hand));
        if (hitTran != null) hitTran.SendUpwards("DoWnDoubleClick", this);
    }

    /// <summary>Selects an actor, or with none unselects the one that is.</summary>
    public void Select(Actor? actor) => OnSelect(actor);

    protected virtual void OnSelect(Actor? actor)
    {
        if (curSelectedActor != null && curSelectedActor != actor)
        {
            var before = curSelectedActor;
            curSelectedActor = null;
            Tell(before, static (old, hand) => old.Unselect(hand));
        }
        if (actor == null) return;
        curSelectedActor = actor;
        Tell(actor, static (selected, hand) => selected.Select(hand));
    }

    /// <summary>Takes the press back: neither hold nor release reach anything, and there will be no click.</summary>
    public void ClearCurHoldActor() => (curHoldActor, tranByFuncBtnDown, pressedScene) = (null, null, false);

    /// <summary>One that is switched off hands nothing on to what it belongs to: a closed door is not its wall. Another actor on the same thing may tell its name meanwhile.</summary>
    protected static Actor? NearestActor(SceneObject? target) => target == null || target.GetAbove<Actor>() is not { } nearest ? null
        : nearest.Enabled ? nearest : nearest.Owner.GetAll<Actor>().Find(static other => other.Enabled);

    private void Tell(Actor? actor, Action<Actor, Hand> call)
    {
        if (actor == null) return;
        try { call(actor, this); }
        catch (Exception e) { Log.Error("An actor failed on a hand", e, actor); }
    }

    private void TellAll<T>(SceneObject? target, Action<T, Hand> call) where T : class
    {
        // Mostly nobody is there, and while a button is held this is asked every frame.
        if (target == null || !target.GetAbove<T>().IsAlive()) return;
        foreach (var receiver in target.GetAllAbove<T>())
        {
            if (!receiver.IsAlive()) continue;
            try { call(receiver, this); }
            catch (Exception e) { Log.Error($"{receiver.GetType().Name} failed on a hand", e, receiver); }
        }
    }

    private void Send(SceneObject? target, string message)
    {
        if (target != null) target.Send(message, this);
    }
}
