using System.Numerics;
using Engine.Base;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Missions;

namespace Player.Tests.Clumsy;

public abstract partial class ClumsyTest
{
    private const long Finger = 7;

    private Vector2 at;

    protected static Hand Hand => CtrllerManager.TryGetRig(out var rig) ? rig.mainHand! : throw new InvalidOperationException();

    protected static Head Head => CtrllerManager.TryGetHead(out var head) ? head : throw new InvalidOperationException();

    /// <summary>Goes to a place of the screen; a finger that touches nothing is nowhere.</summary>
    private void Move(Vector2 to)
    {
        at = to;
        if (!manner.ByFinger) ScriptedInput.Move(to.X, to.Y);
        else if (isTouching) ScriptedInput.Touch(TouchPhase.Moved, Finger, to);
        Frames();
    }

    private bool isTouching;

    private void Down()
    {
        if (manner.ByFinger) ScriptedInput.Touch(TouchPhase.Began, Finger, at);
        else ScriptedInput.Press();
        isTouching = true;
        Frames(2);
    }

    private void Up()
    {
        if (manner.ByFinger) ScriptedInput.Touch(TouchPhase.Ended, Finger, at);
        else ScriptedInput.Release();
        isTouching = false;
        Frames(2);
    }

    private void Click()
    {
        Down();
        Up();
        if (!manner.DoubleClicks) return;
        Down();
        Up();
    }

    protected void Click(Component? element)
    {
        Assert.True(element != null && element.Owner.ActiveInHierarchy, "what is to be clicked is not there");
        var (lower, _, upper, _) = element.Owner.Get<Rect>()!.WorldCorners;
        var middle = (lower + upper) / 2;
        Move(new(middle.X, middle.Y));
        Frames();
        Click();
    }

    protected void Click(Actor actor)
    {
        Find(actor);
        Click();
    }

    /// <summary>Presses the button with a text in the box that asks.</summary>
    protected void Answer(string label) =>
        Click(MsgWinManager.Instance!.Owner.GetAllBelow<Button>().Find(each => each.Label != null && each.Label.Text == label));

    /// <summary>Goes to where the thing is seen.</summary>
    private void Find(Actor actor) => Assert.True(Reaches(actor), $"{actor.Owner.Name} cannot be reached");

    private bool Reaches(Actor actor) => Handwork.PlacesOf(actor).Any(place => Sees(place, actor));

    private bool Sees(Vector3 place, Actor actor)
    {
        var seen = Head.myMainCam!.WorldToScreen(place);
        if (seen.Z <= 0 || seen.X < 0 || seen.Y < 0 || seen.X > Screen.Width || seen.Y > Screen.Height) return false;
        // A finger cannot try without touching, so that the mouse looks for it.
        if (!isTouching) ScriptedInput.Move(seen.X, seen.Y);
        Move(new(seen.X, seen.Y));
        return !Hand.overUI && Hand.hitTran != null && Hand.hitTran.GetAbove<Actor>() is { } met && met != null && met.Owner == actor.Owner;
    }

    /// <summary>Takes hold of a thing where that is done, brings it to where its step wants it, and lets go.</summary>
    private void Pull(Actor thing)
    {
        Find(thing);
        if (Handwork.RimOf(thing, Hand.HitInfo.Point).ToArray() is { Length: > 0 } rim) Assert.True(Array.Exists(rim, place => Sees(place, thing)), "the rim cannot be reached");
        var touched = Hand.HitInfo.Point;
        Down();
        if (thing is CommonHoldableTriggerForTarget part) Find(part.targetPlaces[0]!);
        foreach (var place in Handwork.WayOf(thing, touched)) Point(place);
        Frames(2);
        Up();
    }

    private void Point(Vector3 place)
    {
        var seen = Head.myMainCam!.WorldToScreen(place);
        Move(new(seen.X, seen.Y));
    }

    /// <summary>Pulls the view aside and back, as whoever looks round, wherever he takes hold: also on what is not its turn.</summary>
    private void LookRound(Actor? thing = null)
    {
        var from = thing != null && thing.Owner.ActiveInHierarchy && Reaches(thing) ? at : new Vector2(Screen.Width * 0.3f, Screen.Height * 0.9f);
        Move(from);
        Down();
        for (var i = 1; i <= 10; i++) Move(from + new Vector2(i * 6, 0));
        for (var i = 10; i >= 0; i--) Move(from + new Vector2(i * 6, 0));
        Up();
    }
}
