/*
 * Lays an author's side file over the mission's texts, times, points and answers, and checks such
 * a file for mistakes. OverrideSrcInfo writes into the scene's components: elements are matched by
 * their tranPath, and attributes that are absent leave the field alone. It needs StepGroupList and
 * stepsList filled beforehand. FindMistakes changes nothing in the scene; it walks the same
 * elements and yields each problem with the element it belongs to.
 */
using System.Globalization;
using System.Xml;
using System.Xml.Linq;
using Engine.Base;
using Engine.Content;
using Engine.Files;
using Engine.Scenes;
using Player.Judging;

namespace Player.Missions;

// What an author changed in the side file, without building the resource anew.
public sealed partial class CommonMissionSrc
{
    /// <summary>Stands before the names of groups, wherever they are in the scene.</summary>
    private const string Groups = "StepGroupContent/";

    public void OverrideSrcInfo(XmlElement? element)
    {
        if (element is null) Log.Info("无外部复写信息。", this);
        else
        {
            // English of what changes now counts no more: it is found by what stood there before.
            translation.Packs.ForEach(static pack => pack.CaptureOriginals());
            Take(element, "nameOfMission", ref nameOfMission);
            Take(element, "missionDescription", ref missionDescription);
            foreach (var group in StepGroupList) Override(group, element);
            foreach (var (about, trigger) in Named<CommonStepTrigger>(element, "stepTrigger"))
            {
                Take(about, "actorName", ref trigger.actorName);
                // The exact type is compared, so a trigger of a derived class gets its actorName
                // but none of its options.
                if (trigger.GetType() == typeof(CommonSelectableStepTrigger))
                    foreach (var (each, option) in Named<CommonSelectableStepTriggerWrongOption>(about, "wrongOption")) Take(each, "actorName", ref option.actorName);
                else if (trigger.GetType() == typeof(CommonSetParaStepTrigger))
                    foreach (var (each, option) in Named<CommonSetParaStepTriggerOption>(about, "paraOption")) Take(each, "actorName", ref option.actorName);
            }
            foreach (var (about, tool) in Named<CommonTool>(element, "tool")) Take(about, "actorName", ref tool.actorName);
            foreach (var (about, datum) in Named<CommonDatum>(element, "datum")) Take(about, "showName", ref datum.showName);
            // Only after the groups, since points set in the file must be in the steps before they
            // are shared out.
            InitializeStepScore();
        }
        // Runs without a side file too, and last, so that the packs are applied over texts that
        // are already changed.
        InitializeLanguage();
    }

    private void Override(CommonStepGroup group, XmlElement block)
    {
        // A group object "A" with a step object "B" is sought as "StepGroupContent/A", and the
        // step inside that element as "StepGroupContent/A/B".
        var path = Groups + group.Owner.Name;
        // A group that is not named anew keeps its steps as they are.
        if (First(block, "stepGroup", path) is not { } about || !about.HasAttribute("groupName")) return;
        Take(about, "groupName", ref group.groupName);
        foreach (var step in group.steps)
        {
            if (First(about, "step", $"{path}/{step.Owner.Name}") is not { } each) continue;
            Take(each, "stepName", ref step.stepName);
            var hint = step.tipsContent;
            Take(each, "tipsContent", ref step.tipsContent);
            // It reads out what stood there before.
            if (step.tipsContent != hint) step.tipsAudioClip = null;
            // Whole seconds only: "90" is taken, while "1.5" is logged and the old time stays.
            // Points on the next line may have decimals.
            if (Number(each, "expectTime", NumberStyles.AllowLeadingSign) is { } seconds) step.expectTime = (int)seconds;
            if (Number(each, "fullScoreOfStep", NumberStyles.Float) is { } points) step.fullScoreOfStep = (float)points;
            if (step is IQuestion question) Override(question, each);
        }
    }

    private static void Override(IQuestion question, XmlElement about)
    {
        if (about.HasAttribute("titleStr")) question.Title = about.GetAttribute("titleStr");
        if (about.HasAttribute("analysisStr")) question.Explanation = about.GetAttribute("analysisStr");
        var options = about.All("option").ToList();
        // Options that were added or left out since no longer fit.
        if (options.Count != question.Options.Count) return;
        // Options carry no path here and are matched by their place, so their order in the file
        // must be that of the scene.
        for (var i = 0; i < options.Count; i++)
        {
            // A school may only reword them.
            Take(options[i], "optionText", ref question.Options[i].optionText);
            // Anything but "true", in whatever case, makes the option a wrong one, "1" included;
            // without the attribute the scene's answer stays.
            if (options[i].HasAttribute("isAnswer")) question.Options[i].isAnswer = options[i].GetAttribute("isAnswer").Equals("true", StringComparison.OrdinalIgnoreCase);
        }
    }

    private static void Take(XmlElement element, string attribute, ref string field)
    {
        // An attribute that is there but empty counts, and empties the field.
        if (element.HasAttribute(attribute)) field = element.GetAttribute(attribute);
    }

    /// <summary>A number that cannot be read is told, and what the scene says stays.</summary>
    private double? Number(XmlElement element, string attribute, NumberStyles styles)
    {
        if (!element.HasAttribute(attribute)) return null;
        var text = element.GetAttribute(attribute).Trim();
        // The bound keeps the later cast to int in range: "3000000000" is refused. NaN fails the
        // comparison and is refused as well.
        if (double.TryParse(text, styles, CultureInfo.InvariantCulture, out var number) && Math.Abs(number) <= int.MaxValue) return number;
        Log.Error($"{element.GetAttribute("tranPath")}: {attribute}=\"{text}\" is no such number", source: this);
        return null;
    }

    /// <summary>
    /// Looks at direct children only and takes the first match; a second element with the same path
    /// is ignored.
    /// </summary>
    private static XmlElement? First(XmlElement parent, string name, string path) =>
        parent.ChildNodes.OfType<XmlElement>().FirstOrDefault(child => child.Name == name && child.GetAttribute("tranPath") == path);

    /// <summary>The elements of a name with what stands in the scene at their path; those that lead nowhere are left out.</summary>
    private IEnumerable<(XmlElement Element, T Target)> Named<T>(XmlElement parent, string name) where T : Component
    {
        // Paths start at the mission's own object, even for options nested in a trigger's element.
        foreach (var element in parent.ChildNodes.OfType<XmlElement>())
            if (element.Name == name && element.GetAttribute("tranPath") is { Length: > 0 } path && Owner.Find(path) is { } at && at.Get<T>() is { } target) yield return (element, target);
    }

    IEnumerable<(XElement At, string Problem)> ISideFileCheck.FindMistakes(XElement sideFile)
    {
        if (sideFile.Element("commonMissionSrc") is not { } told) yield break;
        var groups = Owner.GetAllBelow<CommonStepGroup>(inactiveToo: true);
        // Starts from the points in the scene; those in the file replace them one by one, so that
        // the sum judged at the end covers steps the file leaves out.
        var points = Owner.GetAllBelow<CommonStepBase>(inactiveToo: true).ToDictionary(step => step, step => step.fullScoreOfStep);
        foreach (var about in told.Elements("stepGroup"))
        {
            if (groups.Find(known => Path(about) == Groups + known.Owner.Name) is not { } group)
            {
                yield return (about, $"there is no group {Path(about)}; they are called {string.Join(", ", groups.Select(known => Groups + known.Owner.Name))}");
                // Steps of an unknown group are not looked at, which spares a message for each of
                // them.
                continue;
            }
            // Mirrors Override, which passes over a group without this attribute. Its steps are
            // still checked below.
            if (about.Attribute("groupName") is null) yield return (about, $"without groupName nothing that stands in {Path(about)} is taken");
            var steps = group.Owner.GetAllBelow<CommonStepBase>(inactiveToo: true);
            foreach (var each in about.Elements("step"))
                if (steps.Find(known => Path(each) == $"{Path(about)}/{known.Owner.Name}") is not { } step) yield return (each, $"there is no step {Path(each)}; they are called {string.Join(", ", steps.Select(known => $"{Path(about)}/{known.Owner.Name}"))}");
                else if ((string?)each.Attribute("fullScoreOfStep") is { } text)
                    if (float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out var number)) points[step] = number;
                    else yield return (each, $"fullScoreOfStep=\"{text}\" is no number");
        }
        foreach (var about in told.Elements())
            if (about.Name.LocalName is "stepTrigger" or "tool" or "datum" && Owner.Find(Path(about)) is null) yield return (about, $"there is no object {Path(about)} in {Owner.Name}");
        // Judged once all replacements are in, as a problem may lie in the points together and not
        // in a single step.
        if (StepPoints.FindProblem([.. points.Values]) is { } problem) yield return (told, problem);

        // A missing tranPath becomes an empty path, which equals no group's or step's path and is
        // therefore reported.
        static string Path(XElement element) => (string?)element.Attribute("tranPath") ?? "";
    }
}
