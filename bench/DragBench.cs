/*
 * Checks that holding a mission's trigger still allocates nothing, and that a path search does not
 * slow down with colliders that lie off the path. Holding builds a scene with one trigger of the
 * given type, grabs it with scripted input and counts bytes over later frames. Searching times
 * PathSearch.FindBehind with a chosen number of other colliders, and Run reports the crowded time
 * divided by the lone one. Each call works in an engine run of its own and passes its figure out
 * through a captured local.
 */
using System.Numerics;
using Engine.Content;
using Engine.Content.Shapes;
using Engine.Input;
using Engine.Physics;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.Judging;
using Player.Missions;

namespace Bench;

/// <summary>What it costs to hold things in a mission.</summary>
internal static class DragBench
{
    public static void Run()
    {
        Measure.Report("allocated by a frame of holding a knob still", Holding<CommonHoldableTriggerForAngle>((knob, plane) =>
            (knob.constraintQuadTransform, knob.limitAngleMinMaxAroundNormal, knob.limitDatumMinMax) = (plane, new(0, 90), new(0, 9))), 0, "bytes");
        Measure.Report("allocated by a frame of holding a slider still", Holding<CommonHoldableTriggerForPosition>((slider, plane) =>
            (slider.constraintQuadTransform, slider.limitXMinMaxOnConstraintPlane, slider.xDatumMinMax) = (plane, new(-1, 1), new(0, 9))), 0, "bytes");
        Measure.Report("allocated by a frame of holding a part still", Holding<CommonHoldableTriggerForTarget>((part, plane) => part.constraintQuadTransform = plane), 0, "bytes");
        Measure.Report("allocated by a frame of holding a button down", Holding<CommonHoldableTriggerForDuration>((_, _) => { }), 0, "bytes");

        var alone = Searching(0);
        Measure.Report("searching a path, 10,000 colliders beside it, times alone", Searching(10_000) / alone, 2, "");
    }

    /// <summary>
    /// The callback sets the limits that differ by trigger type, and gets a plane that lies at the
    /// thing and is turned like the eye.
    /// </summary>
    private static double Holding<T>(Action<T, SceneObject> set) where T : CommonHoldableTrigger, new()
    {
        var bytes = 0.0;
        Measure.InEngine(() =>
        {
            Store.Create("DesktopControls");
            CtrllerManager.TryGetHead(out var head);
            var eye = head!.myMainCam!.Owner;
            // Inactive until the trigger has its settings, so that it does not wake half set up.
            var thing = new SceneObject("Thing") { Active = false, Position = eye.Position + eye.Forward * 2 };
            thing.Add<MeshRenderer>(shown => shown.Mesh = Shape.Box(new(0.5f)));
            thing.Add<MeshCollider>();
            var plane = new SceneObject("Plane") { Position = thing.Position, Rotation = eye.Rotation };
            var trigger = thing.Add<T>(made => set(made, plane));
            thing.Active = true;
            // A little beside the middle of the screen, yet still on the box straight ahead.
            ScriptedInput.Move(Engine.Base.Screen.Width / 2 + 20, Engine.Base.Screen.Height / 2);
            for (var i = 0; i < 3; i++) Measure.Frame();
            ScriptedInput.Press();
            // Runs past the grab and whatever is allocated only at the beginning, so that the
            // count covers steady holding.
            for (var i = 0; i < 1000; i++) Measure.Frame();
            // Without this check a missed grab would pass as a hold that allocates nothing.
            if (trigger.curHand == null) throw new InvalidOperationException("nothing is held");
            bytes = Measure.Allocated(Measure.Frame, 200);
        });
        return bytes;
    }

    private static double Searching(int others)
    {
        var time = 0.0;
        Measure.InEngine(() =>
        {
            var path = new Collider?[20];
            // The pieces stand at x = 0 to 19 and z = 5, so the ray from the origin along z runs
            // through the centre of the first.
            for (var i = 0; i < path.Length; i++) path[i] = new SceneObject("Piece") { Position = new(i, 0, 5) }.Add<BoxCollider>();
            // A fixed seed puts the others in the same places each run. Their centres have y from
            // 3 to 23, well above the ray at y = 0.
            var random = new Random(1);
            for (var i = 0; i < others; i++)
                new SceneObject("Other") { Position = new(random.NextSingle() * 40 - 20, 3 + random.NextSingle() * 20, random.NextSingle() * 20) }.Add<BoxCollider>(box => box.Size = new(0.2f));
            // They count as standing still after a while.
            for (var i = 0; i < 5; i++) Measure.Frame();
            time = Measure.Time(() => PathSearch.FindBehind(path, new(Vector3.Zero, Vector3.UnitZ), out _), 20_000);
        });
        return time;
    }
}
