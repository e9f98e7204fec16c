using Engine.Scenes;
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
}
