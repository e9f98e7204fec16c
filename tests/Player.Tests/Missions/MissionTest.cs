using Engine.Input;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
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

    /// <summary>Opens the window of a step and gives the right answers, as somebody who double-clicks everything and ends each field with Enter.</summary>
    protected void Answer(WindowStep step)
    {
        DoubleClick(step switch
        {
            Common2DChoosingStep question => question.actorForShowingTrigger!,
            CommonChatStep talk => talk.actorForShowingTrigger!,
            _ => (Actor)((CommonInputFieldStep)step).actorForShowingTrigger!,
        });
        Seconds(0.7);
        if (step is CommonInputFieldStep written)
        {
            foreach (var item in written.inputItemInfoList)
            {
                ScriptedInput.Type(item.standardAnswers[0]);
                Frames(2);
                ScriptedInput.Strike(Key.Enter);
                Frames(2);
            }
        }
        else if (step is Common2DChoosingStep asked)
        {
            var window = World.First<CommonChoosable2DTrigger>()!;
            var options = window.choosableTextTriggerOptionTranParent.Owner.GetAllBelow<Toggle>();
            for (var i = 0; i < options.Count; i++)
                if (asked.choosable2DTriggerOptionInfos[i].isAnswer) DoubleClick(options[i]);
            DoubleClick(window.confimBtn);
            Seconds(0.5);
            // An exam shows no answer to be read.
            if (!step.MyCommonMissionSrc()!.IsExamine) DoubleClick(window.confimBtn);
        }
        else
        {
            var (window, lines) = (World.First<CommonChatTrigger>()!, ((CommonChatStep)step).chatItemInfoList.Length);
            for (var tries = 0; tries < lines && window.curActiveItemNum < lines; tries++)
            {
                var answers = window.chatButtonItemsTranParent.GetAllBelow<Button>();
                DoubleClick(answers.Find(button => button.Owner.Name == "0") ?? answers[0]);
                Seconds(0.5);
            }
        }
        for (var i = 0; i < 20 && !step.IsFinished; i++) Seconds(0.5);
        Assert.True(step.IsFinished, step.stepName);
    }
}
