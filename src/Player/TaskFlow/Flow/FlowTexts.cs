using System.Xml;
using Engine.Files;

namespace Player.TaskFlow;

/// <summary>What the side file says of the names and texts of a mission, its groups, tasks and steps.</summary>
internal static class FlowTexts
{
    /// <param name="media">What it says of a task's media, which differ between the kinds of task flows.</param>
    public static void Apply(XmlElement file, Flow mission, Action<FlowTask, IEnumerable<XmlElement>> media)
    {
        if (file.HasAttribute("nameOfMission")) (mission.nameOfMission, mission.missionDescription) = (file.GetAttribute("nameOfMission"), file.GetAttribute("missionDescription"));
        foreach (var group in mission.Groups)
        {
            if (About(file, "taskGroup", "TaskGroupContent/" + group.Owner.Name) is not { } aboutGroup) continue;
            Take(aboutGroup, "nameOfTaskGroup", ref group.nameOfTaskGroup);
            foreach (var task in group.Tasks)
            {
                if (About(aboutGroup, "task", task.Owner.Name) is not { } aboutTask) continue;
                Take(aboutTask, "nameOfTask", ref task.nameOfTask);
                Take(aboutTask, "descriptOfTask", ref task.descriptOfTask);
                foreach (var step in task.Steps)
                {
                    if (About(aboutTask, "steps/step", step.Owner.Name) is not { } aboutStep) continue;
                    Take(aboutStep, "stepName", ref step.stepName);
                    Take(aboutStep, "tipsContent", ref step.tipsContent);
                }
                media(task, aboutTask.All("medias/*"));
            }
        }
    }

    private static XmlElement? About(XmlElement parent, string name, string path) =>
        parent.All(name).FirstOrDefault(child => child.GetAttribute("tranPath") == path);

    private static void Take(XmlElement element, string attribute, ref string field)
    {
        if (element.HasAttribute(attribute)) field = element.GetAttribute(attribute);
    }
}
