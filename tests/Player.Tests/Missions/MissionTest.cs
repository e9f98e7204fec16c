using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Hub;
using Player.Missions;

namespace Player.Tests.Missions;

/// <summary>Small missions, made as an author would lay them out: groups, steps, and a cube to click for each step.</summary>
public abstract class MissionTest : StationTest
{
    /// <param name="groups">The steps of each group, by name.</param>
    protected static CommonMissionSrc Mission(bool strict, params string[][] groups) => Mission(strict, null, groups);

    protected static CommonMissionSrc Mission(bool strict, Action<CommonStep>? change, params string[][] groups)
    {
        // Switched off until all is there, as a loaded resource is.
        var root = new SceneObject("Mission") { Active = false };
        var number = 0;
        foreach (var names in groups)
        {
            var group = new SceneObject($"Group{++number}", root);
            group.Add<CommonStepGroup>(made => (made.groupName, made.stepSortSeriously) = (group.Name, strict));
            foreach (var name in names)
            {
                var cube = Cube(parent: root);
                cube.Name = "Cube " + name;
                var trigger = cube.Add<CommonClickableStepTrigger>(made => made.responseBehaviourWhenTrigger = cube.Add<CommonResponseBehaviour>());
                new SceneObject(name, group).Add<CommonStep>(made =>
                {
                    (made.stepName, made.stepTrigger) = (name, trigger);
                    change?.Invoke(made);
                });
            }
        }
        var mission = root.Add<CommonMissionSrc>(made => (made.nameOfMission, made.groupSortSeriously) = ("滴定", strict));
        root.Active = true;
        Frames();
        return mission;
    }

    protected static CommonStep Step(CommonMissionSrc mission, string name) => (CommonStep)mission.stepsList.Find(step => step.stepName == name)!;

    /// <summary>Operates the step's cube and waits until the scene has answered.</summary>
    protected static void Do(CommonMissionSrc mission, string name)
    {
        Step(mission, name).stepTrigger!.ExecuteTrigger(null);
        Seconds(0.6);
    }

    protected static string Open(CommonMissionSrc mission) => string.Join(' ', mission.stepsList.Where(step => step.IsActiveStep).Select(step => step.stepName));

    /// <summary>Opens the window of a step and gives the right answers.</summary>
    protected void Answer(WindowStep step) => Answer(step, part =>
    {
        if (part is Actor thing) Press(thing);
        else Press(part);
    });

    /// <param name="press">Clicks a thing of the scene or an element of a window.</param>
    internal static void Answer(WindowStep step, Action<Component> press)
    {
        press(step switch
        {
            Common2DChoosingStep question => question.actorForShowingTrigger!,
            CommonChatStep talk => talk.actorForShowingTrigger!,
            _ => (Actor)((CommonInputFieldStep)step).actorForShowingTrigger!,
        });
        Seconds(0.7);
        if (step is CommonInputFieldStep written)
        {
            var window = World.First<CommonInputFieldTrigger>()!;
            var fields = window.inputFieldItemsTranParent.Owner.GetAllBelow<InputField>();
            for (var i = 0; i < fields.Count; i++) fields[i].Text = written.inputItemInfoList[i].standardAnswers[0];
            press(window.confimBtn!);
        }
        else if (step is Common2DChoosingStep asked)
        {
            var window = World.First<CommonChoosable2DTrigger>()!;
            var options = window.choosableTextTriggerOptionTranParent.Owner.GetAllBelow<Toggle>();
            for (var i = 0; i < options.Count; i++) options[i].IsOn = asked.choosable2DTriggerOptionInfos[i].isAnswer;
            press(window.confimBtn!);
            // Sooner, a second tap would be half of a double one.
            Seconds(0.5);
            press(window.confimBtn!);
        }
        else
        {
            var (window, lines) = (World.First<CommonChatTrigger>()!, ((CommonChatStep)step).chatItemInfoList.Length);
            for (var tries = 0; tries < lines && window.curActiveItemNum < lines; tries++)
            {
                var answers = window.chatButtonItemsTranParent.GetAllBelow<Button>();
                press(answers.Find(button => button.Owner.Name == "0") ?? answers[0]);
                // He reads the next one before he answers it.
                Seconds(1.1);
            }
        }
        for (var i = 0; i < 20 && !step.IsFinished; i++) Seconds(0.5);
        Assert.True(step.IsFinished, step.stepName);
    }

    /// <summary>Works the sample titration from its opening to its end, with whatever points, and finds all points.</summary>
    /// <param name="press">Clicks a thing of the scene or an element of a window.</param>
    /// <param name="before">Told of each step's number before it is done.</param>
    internal static void WorkTitration(Ctrller rig, Action<Component> press, Action<int>? before = null)
    {
        Store.Create("SceneWindows");
        using var bundle = Bundle.OpenFolder(Path.Combine(ContentFolder, "titration[iani]"))!;
        var laboratory = bundle.Load<SceneObject>(bundle.AssetNames[0])!.Copy();
        var mission = laboratory.GetBelow<CommonMissionSrc>()!;
        ResourceHost.Show(laboratory);
        var camera = CtrllerUtility.ParsePreCam(laboratory)!;
        rig.head!.AlignHeadToPreCam(camera, CtrllerUtility.ParsePreCamTarget(camera, 1.5f), null, false, false);
        Seconds(1.5);
        // Its program did not come with this installation.
        press(MsgWinManager.Instance!.btn1);
        Seconds(0.5);
        press(mission.myCommonStepViewer!.missionStartBtn!);
        Seconds(0.5);
        for (var number = 0; number < mission.stepsList.Count; number++)
        {
            var step = mission.stepsList[number];
            Seconds(0.8);
            before?.Invoke(number);
            if (step is WindowStep asked) Answer(asked, press);
            else
            {
                var trigger = ((CommonStep)step).stepTrigger!;
                foreach (var tool in trigger.conditionTools) press(tool!);
                press(trigger);
            }
            for (var i = 0; i < 60 && !step.IsFinished; i++) Seconds(0.5);
            Assert.True(step.IsFinished, step.stepName);
        }
        Assert.Equal((true, 100f), (mission.FinishedAll, mission.Score));
    }
}
