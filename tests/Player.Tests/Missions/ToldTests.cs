using System.Text.RegularExpressions;
using Engine.Content;
using Engine.Scenes;
using Player.Hub;
using Player.Missions;

namespace Player.Tests.Missions;

/// <summary>Hints cost points and are not shown in a test: there the mission's text and the names of its steps have to say what is asked for.</summary>
public sealed class ToldTests : MissionTest
{
    [Theory]
    [InlineData("gearbox-assembly[iani]")]
    [InlineData("pump-dismantling[iani]")]
    [InlineData("titration[iani]")]
    public void WhoeverIsExaminedReadsWhichToolAndHowFar(string folder)
    {
        Store.Create("SceneWindows");
        using var bundle = Bundle.OpenFolder(Path.Combine(ContentFolder, folder))!;
        var laboratory = bundle.Load<SceneObject>(bundle.AssetNames[0])!.Copy();
        var mission = laboratory.GetBelow<CommonMissionSrc>()!;
        ResourceHost.Show(laboratory);
        Seconds(0.5);
        foreach (var (language, toTheEnd) in new[] { (MissionLanguage.Zh, "到头"), (MissionLanguage.En, "as far as") })
        {
            mission.SetDisplayLanguage(language);
            var told = CommonLang.Text(mission, "missionDescription", mission.missionDescription);
            // Whoever comes with another tool, or with none, pays a quarter of the step.
            var unnamed = from step in mission.stepsList.OfType<CommonStep>()
                          let read = told + CommonLang.Text(step, "stepName", step.stepName)
                          from tool in step.stepTrigger!.conditionTools
                          where !read.Contains(tool!.ShownName, StringComparison.OrdinalIgnoreCase)
                          select $"{step.stepName}: {tool.ShownName}";
            Assert.Empty(unnamed);
            // Whoever confirms what he has not turned, drawn or filled far enough pays all of it.
            foreach (var trigger in laboratory.GetAllBelow<JudgedHoldableTrigger>(inactiveToo: true))
            {
                var (datum, ends) = trigger switch
                {
                    CommonHoldableTriggerForAngle turned => (turned.triggerDatum, turned.limitDatumMinMax),
                    CommonHoldableTriggerForPosition drawn when drawn.triggerDatumX != null => (drawn.triggerDatumX, drawn.xDatumMinMax),
                    CommonHoldableTriggerForPosition drawn => (drawn.triggerDatumY, drawn.yDatumMinMax),
                    CommonHoldableTriggerForDuration held => (held.triggerDatum, held.datumMinMax),
                    _ => default,
                };
                var (from, to, end) = datum switch
                {
                    CommonIntDatum whole => (whole.rightInterval.X, whole.rightInterval.Y, MathF.Max(ends.X, ends.Y)),
                    CommonFloatDatum number => (number.rightInterval.X, number.rightInterval.Y, MathF.Max(ends.X, ends.Y)),
                    _ => default,
                };
                if (to == 0) continue;
                if (end <= to) Assert.Contains(toTheEnd, told);
                else Assert.Contains(Regex.Matches(told, @"\d+"), number => float.Parse(number.Value) >= from && float.Parse(number.Value) <= to);
            }
        }
    }
}
