using System.Numerics;
using Engine.Input;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>All pointers: the mouse, and fingers and hands while they are there.</summary>
public static class Pointers
{
    private static readonly List<Pointer> All = [];

    public static Pointer Mouse { get; private set; } = new(-1);

    public static IReadOnlyList<Pointer> List => All;

    /// <summary>The finger that touches the screen, if one does.</summary>
    internal static Pointer? Finger
    {
        get
        {
            foreach (var pointer in All)
                if (pointer is { IsFinger: true, Present: true }) return pointer;
            return null;
        }
    }

    internal static LastClick LastTap { get; private set; } = new();

    /// <summary>The mouse moves a hand in space, or plays one, and touches nothing by itself.</summary>
    public static bool MouseRests { get; set; }

    /// <summary>Tells by its changes that somebody points elsewhere, with the mouse or with a hand in space.</summary>
    public static Vector2 Pointing => All.Aggregate(Input.Mouse.Position, static (sum, hand) => hand is { Present: true, Ray: not null } ? sum + hand.Position : sum);

    /// <summary>The pointer of a number, made when it is first asked for.</summary>
    public static Pointer Get(int id)
    {
        foreach (var pointer in All)
            if (pointer.Id == id) return pointer;
        var made = new Pointer(id);
        All.Add(made);
        return made;
    }

    /// <summary>
    /// Whether a pointer is over the interface, so that nothing below it may react. A finger counts as the mouse too.
    /// </summary>
    public static bool IsOverInterface(int id = -1)
    {
        foreach (var pointer in All)
            if ((pointer.Id == id || id == -1 && pointer.Id >= 0) && pointer.IsOverInterface) return true;
        return false;
    }

    /// <summary>Whether a pointer was pressed in this frame beside a pop-up and what opens it: then the pop-up closes.</summary>
    public static bool PressedBeside(SceneObject popUp, SceneObject opener)
    {
        foreach (var pointer in All)
            if (pointer.Pressed && (pointer.Target == null || !pointer.Target.IsAtOrBelow(popUp) && !pointer.Target.IsAtOrBelow(opener))) return true;
        return false;
    }

    /// <summary>Whether another pointer than this one holds something down.</summary>
    internal static bool AnyOtherHolds(Pointer than, SceneObject pressed)
    {
        foreach (var pointer in All)
            if (pointer != than && pointer.Holds(pressed)) return true;
        return false;
    }

    /// <summary>Points with the mouse and the fingers as they are in this frame.</summary>
    internal static void TakeInput()
    {
        (Mouse.Present, Mouse.Position) = (Input.Mouse.Present && !MouseRests, Input.Mouse.Position);
        Mouse.Way = Input.Mouse.Way;
        for (var button = 0; button < 3; button++) Mouse.Buttons[button] = Input.Mouse.Held(button);
        Mouse.Scroll = MouseRests ? default : Input.Mouse.Wheel;

        for (var i = 0; i < All.Count; i++)
            if (All[i].Id >= 0) All[i].Present = false;
        for (var i = 0; i < Touches.Count; i++)
        {
            var touch = Touches.All[i];
            var finger = Get((int)(touch.Id & 0xFFFF));
            (finger.Position, finger.Way) = (touch.Position, touch.Way);
            finger.Buttons[0] = touch.Phase is not (TouchPhase.Ended or TouchPhase.Cancelled);
            finger.Present = touch.Phase != TouchPhase.Cancelled;
        }
    }

    internal static void Update()
    {
        LastTap.LetGo();
        for (var i = 0; i < All.Count; i++)
        {
            All[i].LetGo();
            All[i].Update();
        }
        // A finger that has gone was told to everyone it had been over.
        All.RemoveAll(static pointer => pointer.Id >= 0 && !pointer.Present);
    }

    internal static void Reset()
    {
        All.Clear();
        LastTap = new();
        MouseRests = false;
        All.Add(Mouse = new(-1));
        Focus.Reset();
    }
}
