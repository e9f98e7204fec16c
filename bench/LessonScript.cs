/*
 * Plays a whole lesson through scripted mouse input, with the caller supplying the frame and
 * wrapping each named stage. Work opens the folder, waits for it to arrive, sweeps the pointer,
 * does the mission if there is one and turns the view last. All input ends in Move or Press, which
 * run frames so that the hand can respond before the next decision. Work must set view and hand
 * first, because the pointing methods read them.
 */
using System.Numerics;
using Engine.Base;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Hub;
using Player.Missions;
using Player.Tests;
using RARadiz;

namespace Bench;

/// <summary>Works a sample lesson with the mouse as a learner does: opens it, points at things, does each step, turns the view.</summary>
/// <param name="frame">Runs a frame.</param>
/// <param name="does">Told what he does next, and how.</param>
internal sealed class LessonScript(Action frame, Action<string, Action> does)
{
    /// <summary>
    /// Counted in frames, not in time.
    /// </summary>
    private const int Pause = 100;

    private Simple3ndPSHeadByMouse view = null!;
    private Hand hand = null!;

    /// <summary>The sample lessons that come with a scene, or those with one of these words in their names.</summary>
    public static IEnumerable<string> Folders(string[] words)
    {
        // Sorted, so that the lessons come in the same order on each machine. With no words given,
        // each folder that has a bundle.xml and none of the three endings is taken.
        foreach (var folder in Directory.GetDirectories(Path.Combine(BundleBench.Root(), "content")).Order())
            if (File.Exists(Path.Combine(folder, "bundle.xml")) && Path.GetFileName(folder) is var name && !name.EndsWith("[gtf]") && !name.EndsWith("[cms]") && !name.EndsWith("[qvw]")
                && (words.Length == 0 || words.Any(name.Contains))) yield return folder;
    }

    public void Work(string folder)
    {
        Launch.Current.IsBoundLocally = true;
        Launch.Current.AuthorsFolder = folder;
        BuiltInScenes.AddMain();
        // A lesson is opened on the home screen: pages are nothing new by then.
        World.All<Player.Shell.Desktop>(inactiveToo: true).First().ShowDesktop();
        Frames(60);
        CtrllerManager.TryGetRig(out var rig);
        (view, hand) = ((Simple3ndPSHeadByMouse)rig!.head!, rig.mainHand!);
        does("it arrives", () =>
        {
            ActiveSrcListManager.Instance!.LoadSrcByUrlName(folder, "lesson", "", null, null);
            // Runs a frame before the first check, so that the loading has a chance to begin.
            do Frames(1); while (ActiveSrcListManager.Instance.IsArriving);
            Frames(Pause);
        });
        does("things are pointed at", () =>
        {
            for (var i = 0; i < Pause; i++) Move(Screen.Width * (0.5f + 0.3f * MathF.Cos(i * 0.07f)), Screen.Height * (0.5f + 0.3f * MathF.Sin(i * 0.12f)));
        });
        if (World.First<CommonMissionSrc>() is var mission && mission != null && mission.stepsList.Count > 0) Do(mission);
        LookAround();
    }

    /// <summary>
    /// A press on an actor would take hold of it instead of turning the view. So up to 40 places
    /// are tried, in 5 rows of 8, until the pointer is over neither the interface nor an actor.
    /// </summary>
    private void LookAround()
    {
        // From where nothing is taken hold of.
        for (var i = 0; i < 40 && (hand.overUI || hand.hitTran != null && hand.hitTran.GetAbove<Actor>() != null); i++)
            Move(Screen.Width * (0.2f + i % 8 * 0.08f), Screen.Height * (0.85f - i / 8 * 0.1f));
        var from = Mouse.Position;
        does("the view turns", () =>
        {
            ScriptedInput.Press();
            // Counted from the starting point, not from the last place: 180 pixels across and 30
            // in height at the end.
            for (var i = 1; i <= 60; i++) Move(from.X + i * 3, from.Y - i * 0.5f);
        });
        does("the view stops", () =>
        {
            ScriptedInput.Release();
            Frames(Pause);
        });
    }

    private void Do(CommonMissionSrc mission)
    {
        Press(mission.myCommonStepViewer!.missionStartBtn!);
        for (var i = 0; i < mission.stepsList.Count; i++)
        {
            var step = mission.stepsList[i];
            // The view goes there first.
            does($"step {i + 1} is read", () => Frames(Pause));
            does($"step {i + 1} is done", () =>
            {
                if (step is CommonStep { stepTrigger: CommonHoldableTrigger trigger }) Do(trigger);
                // The step gets 100 frames to finish after the handwork. If it has not, it is
                // carried out automatically and gets up to 600 more, so a step the mouse cannot do
                // does not stop the lesson.
                for (var wait = 0; wait < Pause && !step.IsFinished; wait++) Frames(1);
                if (!step.IsFinished) step.AutoExecuteStep();
                for (var wait = 0; wait < 6 * Pause && !step.IsFinished; wait++) Frames(1);
            });
        }
    }

    private void Do(CommonHoldableTrigger trigger)
    {
        // Tools the trigger depends on are clicked first; one that cannot be reached is passed
        // over.
        foreach (var tool in trigger.conditionTools)
            if (Reach(tool!)) Press();
        if (!Reach(trigger)) return;
        // Only the movement matters here, so the result is dropped: Any stops at the first place
        // that hits the trigger and leaves the pointer there.
        _ = Handwork.RimOf(trigger, hand.HitInfo.Point).Any(place => Meets(place, trigger));
        var touched = hand.HitInfo.Point;
        // The button stays down through all the moves below, until the release at the end.
        ScriptedInput.Press();
        Frames(2);
        if (trigger is CommonHoldableTriggerForTarget part)
        {
            // A part is dragged to the middle of its first target in 60 even steps, as a jump
            // would skip the frames between. Reach then looks for a place where the target itself
            // is hit.
            var (from, to) = (Mouse.Position, Seen(GeneralUtility.GetBounds(part.targetPlaces[0]!.Owner).Center));
            for (var i = 1; i <= 60; i++) Move(from.X + (to.X - from.X) * i / 60, from.Y + (to.Y - from.Y) * i / 60);
            Reach(part.targetPlaces[0]!);
        }
        foreach (var place in Handwork.WayOf(trigger, touched)) Point(place);
        Frames(2);
        ScriptedInput.Release();
    }

    /// <summary>Moves the pointer onto something; false if no place of it can be hit.</summary>
    private bool Reach(Actor actor) => Handwork.PlacesOf(actor).Any(place => Meets(place, actor));

    /// <summary>
    /// Point runs a frame, so the hand's hit belongs to the new place when it is read. The nearest
    /// actor above the hit object must be this one, and anything of the interface in front counts
    /// as a miss.
    /// </summary>
    private bool Meets(Vector3 place, Actor actor)
    {
        Point(place);
        return !hand.overUI && hand.hitTran != null && hand.hitTran.GetAbove<Actor>() == actor;
    }

    private Vector3 Seen(Vector3 place) => view.myMainCam!.WorldToScreen(place);

    private void Point(Vector3 place) => Move(Seen(place).X, Seen(place).Y);

    private void Move(float x, float y)
    {
        ScriptedInput.Move(x, y);
        Frames(1);
    }

    /// <summary>
    /// The first and third corners lie opposite each other, so their mean is the middle: (100, 200)
    /// and (300, 260) give (200, 230).
    /// </summary>
    private void Press(Component element)
    {
        var (lower, _, upper, _) = element.Owner.Get<Rect>()!.WorldCorners;
        Move((lower.X + upper.X) / 2, (lower.Y + upper.Y) / 2);
        Press();
    }

    /// <summary>
    /// Frames follow both the press and the release, so that each is seen as a change of its own.
    /// </summary>
    private void Press()
    {
        ScriptedInput.Press();
        Frames(2);
        ScriptedInput.Release();
        Frames(2);
    }

    private void Frames(int count)
    {
        for (var i = 0; i < count; i++) frame();
    }
}
