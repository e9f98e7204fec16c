using System.Xml.Linq;
using Engine.Base;
using Engine.Content;
using Engine.Input;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Core;
using Player.Hub;
using Player.TaskFlow;
using Player.Viewers;

namespace Player.Tests.TaskFlow;

/// <summary>
/// The task flows that the sample courses list, worked from beginning to end with the pointer. Whoever is examined knows the work, but looks
/// round before each step by dragging whatever is there, and double-clicks everything.
/// </summary>
public class SampleTests : StationTest
{
    [Theory]
    [InlineData("robot-power-up[gtf]", "250 mm/s")]
    [InlineData("boiler-start[gtf]", "全开")]
    public void ALearnerDoesItAllByHand(string folder, string howFar)
    {
        Screen.Resize(1366, 749);
        Store.Create("SceneWindows");
        using var bundle = Bundle.OpenFolder(Path.Combine(ContentFolder, folder))!;
        var scene = SceneLoad.Add(bundle.Source, bundle.ScenePaths[0])[0];
        var mission = scene.GetBelow<TaskFlowSrc>()!;
        // What the school says of a task takes the place of the lesson's own words.
        var side = new DirectoryInfo(Path.Combine(ContentFolder, folder, "side"));
        foreach (var about in side.Exists ? side.GetFiles().SelectMany(static file => XDocument.Load(file.FullName).Descendants("task")) : [])
            mission.taskList.Find(task => task.Owner.Name == (string?)about.Attribute("tranPath"))!.descriptOfTask = (string)about.Attribute("descriptOfTask")!;
        // The learner has eyes of his own.
        foreach (var camera in scene.GetAllBelow<Camera>(inactiveToo: true)) camera.Enabled = false;
        var viewer = Store.Create("TaskStepViewer", Store.Create("ResourceHost")!.GetBelow<ResourceHost>()!.Owner)!.Get<TaskStepViewer>()!;
        viewer.resource = mission;
        Seconds(1.1);
        // Hints cost points, and a test has no names of steps: how far a thing is to be moved stands at the task.
        Assert.Contains(mission.taskList, task => task.descriptOfTask.Contains(howFar));
        // Its program, if it has one, did not come with this installation.
        if (scene.GetBelow<HotFixInheritComponent>() != null) Answer("运行程序");
        Press(viewer.myMissionStatusWin.examToggle);
        DoubleClick(viewer.myMissionStatusWin.startBtn);
        while (mission.CurStep() is { IsFinished: false } step)
        {
            Seconds(2);
            foreach (var other in World.All<OperableTrigger>())
                if (!other.TargetSteps.Contains(step)) LookRound(other);
            // Water is fed by hand, as the knob has it, and comes from a pump; while the pressure rises, the fire is watched. The pendant is held by its switch when it is read, and its screen names what is done elsewhere.
            foreach (var name in step.Owner.Name switch { "FeedWater" => ["ModeKnob", "StartButton"], "RaisePressure" => ["FireWindow"], "SelfTest" or "Home" => ["PendantGrips"], "Reset" or "Speed" or "Enable" => ["PendantScreen"], _ => Array.Empty<string>() })
                Press(World.All<OperableTrigger>().Find(other => other.Owner.Name == name)!);
            Work(step);
            Seconds(0.5);
            if (step.MaySubmit)
            {
                // Who goes on instead pays for it, and in a test only the task's own text is there to say so.
                Assert.Contains(viewer.list.submitCurStepBtn.Label!.Text, step.MyTask()!.descriptOfTask);
                Press(viewer.list.submitCurStepBtn);
            }
            for (var i = 0; i < 20 && !step.IsFinished; i++) Seconds(0.5);
            Assert.True(step.IsFinished, $"{step.stepName}: {TipsWinManager.Instance!.tipsString} {string.Join(' ', mission.taskDatasList.Select(datum => datum.GetValueString()))}");
            Seconds(0.5);
        }
        Assert.Equal((true, 100f), (mission.FinishedAll, mission.Score));
        Assert.Empty(mission.taskDatasList.Where(datum => !datum.IsRight()).Select(datum => datum.showName));
        Assert.Empty(Errors);
    }

    private void Work(QVStep step)
    {
        if (step is QV2DChoosingStep question)
        {
            var window = World.First<Choosable2DTrigger>()!;
            var options = window.Owner.GetAllBelow<Toggle>();
            for (var i = 0; i < options.Count; i++)
                if (question.choosable2DTriggerOptionInfos[i].isAnswer) DoubleClick(options[i]);
            DoubleClick(window.confirmBtn);
            Seconds(0.5);
            DoubleClick(window.confirmBtn);
            return;
        }
        if (step is QVUIStep { myStepTrigger: UISliderTrigger control })
        {
            // In a test nothing else says how far.
            Assert.Contains(control.triggerDatum!.showName, step.MyTask()!.descriptOfTask);
            control.slider!.Value = 250;
            DoubleClick(control.confirmBtn);
            return;
        }
        var trigger = ((QVOperableTriggerStep)step).myStepTrigger!;
        if (!trigger.IsActive())
        {
            // The scene itself brings the step to where it can be handed in.
            for (var i = 0; i < 20 && !step.MaySubmit; i++) Seconds(0.5);
            return;
        }
        // Nothing else says in a test what comes next, and whoever takes another thing pays.
        string[] names = [step.stepName, trigger is DraggableTriggerForPosition slider ? slider.triggerDatumX!.showName : trigger.actorName];
        Assert.True(names.Any(step.MyTask()!.descriptOfTask.Contains), $"{step.MyTask()!.descriptOfTask} ({string.Join(" / ", names)})");
        DoubleClick(trigger);
        Seconds(0.5);
        if (trigger is not (DraggableTrigger or GrabbableTrigger)) return;
        // A click leaves a thing as it was, and who is asked goes on.
        if (MsgWinManager.Instance!.isOpen) Answer("取消");
        Seconds(0.5);
        Assert.True(Reach(trigger), $"{step.stepName}: {trigger.Owner.Name} cannot be reached");
        if (Handwork.RimOf(trigger, default).ToArray() is { Length: > 0 } rim) Assert.True(Array.Exists(rim, place => Meets(place, trigger)), "the rim cannot be reached");
        var touched = Aimed()!.Value.Point;
        ScriptedInput.Press();
        Frames(2);
        foreach (var place in Handwork.WayOf(trigger, touched)) Point(place);
        ScriptedInput.Release();
        Frames(2);
    }
}

public sealed class SampleByFingerTests : SampleTests
{
    protected override bool ByFinger => true;
}
