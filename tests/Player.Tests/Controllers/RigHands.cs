using System.Numerics;
using Engine.Base;
using Engine.Hosting;
using Engine.Input;
using Engine.Interface;
using Engine.Physics;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Tests.Controllers;

/// <summary>Somebody who works at any rig, its devices played with mouse and keys, or with a finger.</summary>
internal sealed class RigHands(Ctrller rig, bool byFinger = false)
{
    private Vector2 finger;
    private bool isDown, isPressed;

    private bool IsTouched => byFinger || rig.mInteractiveType == InteractiveType.TouchCtrller3rdPSAtPad;

    /// <summary>Clicks a thing of the scene or an element of a window.</summary>
    public void Click(Component part)
    {
        Assert.True(Reach(part), $"{part.Owner.Name} cannot be pointed at");
        Press();
        Release();
    }

    /// <summary>Points at a thing or an element, wherever that can be met.</summary>
    public bool Reach(Component part)
    {
        if (part is Actor thing) return Handwork.PlacesOf(thing).Any(place => Reach(place, thing));
        // What has just opened may still move.
        for (var tries = 0; tries < 5; tries++)
        {
            var (lower, _, upper, _) = part.Owner.Get<Rect>()!.WorldCorners;
            var middle = (lower + upper) / 2;
            if ((part.Owner.GetAbove<Canvas>()!.InWorld ? Seen(middle) : [new(middle.X, middle.Y)]).Any(at => MeetsElement(at, part.Owner))) return true;
        }
        return false;
    }

    /// <summary>Points at a place, and says whether the thing is met there.</summary>
    public bool Reach(Vector3 place, Actor thing) => Seen(place).Any(at => Meets(at, thing));

    /// <summary>Points at a place of the scene; while something is pressed, that is dragged there.</summary>
    public void Point(Vector3 place) => Point(Seen(place).First());

    public void Press()
    {
        Button(isPressed = true);
        Frames(2);
    }

    public void Release()
    {
        Button(isPressed = isDown = false);
        Frames(2);
    }

    private bool Meets(Vector2 at, Actor thing)
    {
        // A finger that feels its way presses all it meets.
        if (IsTouched && (!Colliders.Raycast(rig.head!.myMainCam!.ScreenToRay(at), out var seen, 100, HandRay.Hittable) || seen.Object.GetAbove<Actor>() != thing)) return false;
        Point(at);
        var hand = rig.mainHand!;
        return !hand.overUI && hand.hitTran != null && hand.hitTran.GetAbove<Actor>() == thing;
    }

    private bool MeetsElement(Vector2 at, SceneObject element)
    {
        Point(at);
        return Pointers.List.Any(pointer => pointer.Target != null && pointer.Target.IsAtOrBelow(element));
    }

    private void Point(Vector2 at)
    {
        if (!IsTouched) ScriptedInput.Move(at.X, at.Y);
        else if (isPressed) ScriptedInput.Touch(TouchPhase.Moved, 1, at);
        else
        {
            if (isDown) ScriptedInput.Touch(TouchPhase.Cancelled, 1, finger);
            if (isDown) Frames(2);
            ScriptedInput.Touch(TouchPhase.Began, 1, at);
            isDown = true;
        }
        finger = at;
        // What a finger takes hold of goes along at once, and is under it no longer.
        Frames(isPressed || IsTouched ? 1 : 3);
    }

    /// <summary>Where on the screen a place of the scene is pointed at.</summary>
    private IEnumerable<Vector2> Seen(Vector3 place)
    {
        var head = rig.head!;
        if (rig.Device is not { HasCameras: true, QuadStereo: false })
        {
            foreach (var camera in head.mainCams.Length > 0 ? head.mainCams : [head.myMainCam!])
                if (camera.WorldToScreen(place) is { Z: > 0 } seen && seen.X >= 0 && seen.X < Screen.Width) yield return new(seen.X, seen.Y);
            yield break;
        }
        // There the ray goes from the middle of the head through what the left eye sees half a metre ahead.
        var way = place - head.Owner.Position;
        for (var i = 0; i < head.leftCams.Length; i++)
        {
            var eye = head.leftCams[i];
            var seen = eye.WorldToScreen(head.Owner.Position + way * (0.5f / Vector3.Dot(way, eye.Owner.Forward)));
            var share = (seen.X / Screen.Width - eye.Viewport.X) / eye.Viewport.Z;
            if (seen.Z > 0 && share is >= 0 and < 1) yield return new((i + share) / head.leftCams.Length * Screen.Width, seen.Y);
        }
    }

    private void Button(bool down)
    {
        if (IsTouched)
        {
            if (!down) ScriptedInput.Touch(TouchPhase.Ended, 1, finger);
        }
        else if (rig.Device.HasWand)
        {
            if (down) ScriptedInput.KeyDown(Key.F11);
            else ScriptedInput.KeyUp(Key.F11);
        }
        else if (down) ScriptedInput.Press();
        else ScriptedInput.Release();
    }

    private static void Frames(int count)
    {
        for (var i = 0; i < count; i++) App.Frame(1 / 60.0);
    }
}
