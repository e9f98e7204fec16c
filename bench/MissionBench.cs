/*
 * Measures the mission window and a question window in four engines, one after another. The first
 * compares frames with and without the open mission window, the second opens a question and times
 * the comparison of two long texts, the third fills the window repeatedly and counts what idle
 * frames allocate, and the fourth watches the memory over fifty openings. Laboratory builds the
 * large scene for all but the second, which makes a small one of its own.
 */
using System.Diagnostics;
using System.Numerics;
using Engine.Content.Shapes;
using Engine.Rendering;
using Engine.Scenes;
using Player.Hub;
using Player.Missions;
using Window = Engine.Hosting.Window;

namespace Bench;

/// <summary>A large laboratory: 300 steps in 30 groups and 200 values that the scene shows.</summary>
internal static class MissionBench
{
    /// <summary>
    /// 30 times 10 makes the 300 steps named in the reports; those names are written out, so they
    /// do not follow a change here.
    /// </summary>
    private const int Groups = 30, StepsInAGroup = 10, Values = 200;

    public static void Run()
    {
        using var window = Window.Open("bench", 1280, 720);
        Measure.InEngine(() =>
        {
            var camera = new SceneObject("Camera") { Position = new(3, 1, -3) };
            camera.Add<Camera>();
            var laboratory = Laboratory();
            var host = ResourceHost.Show(laboratory)!;
            var viewer = laboratory.Get<CommonMissionSrc>()!.myCommonStepViewer!;
            viewer.StartOrContinueMission();
            // By turns, so that whatever else the machine does falls on both.
            double with = double.MaxValue, without = double.MaxValue, drawn = double.MaxValue;
            // The least of six rounds counts, since disturbances only add time; each round is
            // itself the median of three runs of 30 frames.
            for (var i = 0; i < 6; i++)
            {
                viewer.CloseWindow(true);
                without = Math.Min(without, Measure.Time(Measure.Frame, 30));
                drawn = Math.Min(drawn, Measure.Time(LookAbout, 30));
                viewer.OpenWindow(1);
                with = Math.Min(with, Measure.Time(Measure.Frame, 30));
            }
            // What the window adds is set against a frame that really draws: 1.3 ms with it, 1.0
            // without and 5 ms drawn give 6 %.
            Measure.Report("the open mission window's share of a frame, 300 steps", (with - without) / drawn * 100, 10, "%");
            host.Close();

            // A view at rest is not drawn again, and any share of next to nothing is large.
            void LookAbout()
            {
                camera.Position += new Vector3(0.0001f, 0, 0);
                Measure.Frame();
            }
        }, window);

        Measure.InEngine(() =>
        {
            // Inactive until the group, the step and the mission are in place, so that nothing
            // becomes active in a half-built tree.
            var laboratory = new SceneObject("Lesson") { Active = false };
            Common2DChoosingStep? question = null;
            new SceneObject("Group", laboratory).Add<CommonStepGroup>();
            new SceneObject("Question", laboratory.Children[0]).Add<Common2DChoosingStep>(step => (question = step).choosable2DTriggerOptionInfos = [new() { optionText = "半滴", isAnswer = true }, new() { optionText = "一滴" }]);
            laboratory.Add<CommonMissionSrc>();
            laboratory.Active = true;
            ResourceHost.Show(laboratory);
            laboratory.Get<CommonMissionSrc>()!.myCommonStepViewer!.StartOrContinueMission();
            Measure.Frame();
            // Timed once and by hand, because Measure.Time would open it beforehand to warm up,
            // and then it would no longer be the first time.
            var begun = Stopwatch.GetTimestamp();
            question!.ShowTrigger();
            Measure.Frame();
            Measure.Report("the window of a question opens for the first time", Stopwatch.GetElapsedTime(begun).TotalMilliseconds, 100, "ms");
            // A window that never came would otherwise pass as a very quick one.
            if (World.First<CommonChoosable2DTrigger>() == null) throw new InvalidOperationException("No question has opened.");
            var (said, wanted) = (string.Concat(Enumerable.Repeat("溶液变成浅红色。半", 250))[..2000], string.Concat(Enumerable.Repeat("溶液由无色变成红色", 250))[..2000]);
            Measure.Report("2,000 spoken characters compared with an answer", Measure.Time(() => CommonVoiceJudgeStep.LevenshteinDistance(said, wanted), 5), 20, "ms");
        });

        Measure.InEngine(() =>
        {
            var laboratory = Laboratory();
            Measure.Frame();
            ResourceHost? host = null;
            Measure.Report("filling the mission window with 300 steps", Measure.Time(() =>
            {
                // The previous host goes first, so that one window is filled at a time. Its
                // removal is part of the time of each call but the very first, which belongs to
                // the warm-up.
                if (host != null) host.Owner.Root.Destroy();
                host = ResourceHost.Show(laboratory);
                laboratory.Get<CommonMissionSrc>()!.myCommonStepViewer!.ShowViewer(1);
                Measure.Frame();
            }, 3), 500, "ms");
            // What filling the window still sets off gets 200 frames to settle, because with a
            // bound of 0 a single allocated byte is over.
            for (var i = 0; i < 200; i++) Measure.Frame();
            Measure.Report("allocated by an idle frame with the open window", Measure.Allocated(Measure.Frame, 100), 0, "bytes");
        });

        Measure.InEngine(() =>
        {
            long second = 0;
            for (var i = 1; i <= 50; i++)
            {
                var host = ResourceHost.Show(Laboratory())!;
                for (var j = 0; j < 5; j++) Measure.Frame();
                host.Close();
                Measure.Frame();
                // The first opening also loads what stays for good, so the second is the base: 100
                // MB then and 108 MB after the fiftieth are 8 %.
                if (i == 2) second = GC.GetTotalMemory(true);
            }
            Measure.Report("memory after 50 openings, seen from the second", (GC.GetTotalMemory(true) / (double)second - 1) * 100, 10, "%");
        });
    }

    /// <summary>
    /// Gives back an active root that is not shown yet; the caller hands it to ResourceHost.Show.
    /// Things hang below the root and steps below their groups, joined only by stepTrigger.
    /// </summary>
    internal static SceneObject Laboratory()
    {
        var root = new SceneObject("Laboratory") { Active = false };
        var mesh = Shape.Box(new(0.1f));
        var values = new SceneObject("Values", root);
        for (var i = 0; i < Values; i++)
        {
            var datum = new SceneObject($"value{i}", values).Add<CommonFloatDatum>(made => (made.showName, made.unit) = ($"读数 {i}", "mL"));
            new SceneObject($"scale{i}", values).Add<CommonDatumDriveScale>(drive => (drive.myDatum, drive.datumMinMax, drive.targetMinMax) = (datum, new(0, 10), new(1, 2)));
        }
        for (var i = 0; i < Groups; i++)
        {
            var group = new SceneObject($"group{i}", root);
            group.Add<CommonStepGroup>(made => (made.groupName, made.stepSortSeriously) = ($"第 {i} 组", true));
            for (var j = 0; j < StepsInAGroup; j++)
            {
                var thing = new SceneObject($"thing{i}-{j}", root) { LocalPosition = new(i * 0.2f, 0, j * 0.2f) };
                thing.Add<MeshRenderer>(renderer => renderer.Mesh = mesh);
                var response = thing.Add<CommonResponseBehaviour>();
                var trigger = thing.Add<CommonClickableStepTrigger>(made => made.responseBehaviourWhenTrigger = response);
                new SceneObject($"step{j}", group).Add<CommonStep>(step => (step.stepName, step.stepTrigger) = ($"第 {j} 步：滴入酚酞指示剂 2 滴，摇匀", trigger));
            }
        }
        root.Add<CommonMissionSrc>(mission => (mission.nameOfMission, mission.groupSortSeriously) = ("滴定", true));
        root.Active = true;
        return root;
    }
}
