using System.Numerics;
using Engine.Base;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using RARadiz;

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

    private bool Reaches(Actor actor)
    {
        var bounds = GeneralUtility.GetBounds(actor.Owner);
        if (bounds.IsEmpty) bounds = new(actor.Owner.Position, actor.Owner.Position);
        for (var i = 0; i < 225; i++)
        {
            // From the middle outwards, where the first try usually hits.
            var place = Head.myMainCam!.WorldToScreen(bounds.Min + bounds.Size * new Vector3((i / 15 * 7 + 7) % 15 / 15f + 0.033f, (i % 15 * 7 + 7) % 15 / 15f + 0.033f, 0.5f));
            if (place.Z <= 0 || place.X < 0 || place.Y < 0 || place.X > Screen.Width || place.Y > Screen.Height) continue;
            if (Sees(new(place.X, place.Y), actor)) return true;
        }
        return false;
    }

    /// <summary>A finger cannot try without touching, so that the mouse looks for it.</summary>
    private bool Sees(Vector2 place, Actor actor)
    {
        ScriptedInput.Move(place.X, place.Y);
        at = place;
        Frames();
        return !Hand.overUI && Hand.hitTran != null && Hand.hitTran.GetAbove<Actor>() is { } met && met != null && met.Owner == actor.Owner;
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
