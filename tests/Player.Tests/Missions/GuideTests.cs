using System.Text.RegularExpressions;
using Engine.Base;
using Engine.Content;
using Engine.Scenes;
using Player.Hub;
using Player.Missions;

namespace Player.Tests.Missions;

/// <summary>What authors are told: the guide in `content`, and what they hear of a lesson that cannot be finished or judged.</summary>
public sealed class GuideTests : MissionTest
{
    private static readonly string Guide = File.ReadAllText(Path.Combine(ContentFolder, "README.md"));
    private static readonly string[] Files = [.. Regex.Matches(Guide, "```xml\n(.*?)```", RegexOptions.Singleline).Select(block => block.Groups[1].Value)];

    [Fact]
    public void ThePrintedLessonWorksAndEveryStationIsListed()
    {
        var folder = Write(Files[1]);
        Assert.Equal(0, Packer.Check(folder));
        using var bundle = Bundle.OpenFolder(folder)!;
        var lesson = bundle.Load<SceneObject>(bundle.AssetNames[0])!.Copy();
        ResourceHost.Show(lesson);
        Seconds(0.5);
        var mission = lesson.GetBelow<CommonMissionSrc>()!;
        Assert.Equal([40, 15, 15, 15, 15], mission.stepsList.Select(step => step.fullScoreOfStep));
        Press(mission.myCommonStepViewer!.missionStartBtn);
        Seconds(0.5);
        ((CommonStep)mission.stepsList[0]).stepTrigger!.ExecuteTrigger(null);
        Seconds(1);
        Assert.True(mission.stepsList[0].IsFinished && mission.stepsList[1].IsActiveStep);

        foreach (var station in Directory.GetFiles(Path.Combine(ContentFolder, "stations[cuss]/templates"), "*Station.xml", SearchOption.AllDirectories))
            Assert.Contains($"`{Path.GetFileNameWithoutExtension(station)}`", Guide);
    }

    [Theory]
    [InlineData(" stepTrigger=\"/Lesson/Pump/CouplingGuard\"", "", "<CommonStep ", "the step 检查护罩 has no stepTrigger, so it can never be done")]
    [InlineData("actorName=\"护罩\" responseBehaviourWhenTrigger=\".\"", "actorName=\"护罩\"", "护罩\"", "CouplingGuard has no responseBehaviourWhenTrigger")]
    [InlineData("<MeshColliders />", "", "CommonClickableStepTrigger", "CouplingGuard has no collider")]
    [InlineData(" isAnswer=\"true\"", "", "<Common2DChoosingStep", "the question 离心泵启动前为什么要灌水？ has no right answer")]
    [InlineData("fullScoreOfStep=\"40\"", "fullScoreOfStep=\"140\"", "<CommonMissionSrc", "the points of the steps come to 140, not to 100")]
    [InlineData("fieldPath=\"stepName\"", "fieldPath=\"stepNam\"", "stepNam\"", "CommonStep has no text stepNam to translate")]
    [InlineData("name=\"Notebook\"", "name=\"Card\"", "/Lesson/Card\"", "/Lesson/Card fits several objects called Card")]
    [InlineData("name=\"Read\"", "name=\"Read\" id=\"a\"><Object id=\"a\" /></Object><Object name=\"Other\"", "id=\"a\"", "another one has the id a already")]
    [InlineData("<MeshColliders />", "<MeshColliders /><ExtVideoContainer absoluteUrl=\"none.mp4\" />", "none.mp4", "there is no film none.mp4 in the folder side")]
    public void WhatCannotBeFinishedOrJudgedIsToldWithItsLine(string right, string wrong, string line, string expected)
    {
        var text = Files[1].Replace(right, wrong);
        var told = new List<string>();
        void Take(LogEntry entry) => told.Add(entry.Text);
        Log.Written += Take;
        try { Packer.Check(Write(text)); }
        finally { Log.Written -= Take; }
        var number = text.Split('\n').ToList().FindIndex(each => each.Contains(line)) + 1;
        Assert.Contains(told, each => each.StartsWith($"Lesson.xml({number}): {expected}"));
    }

    private static string Write(string lesson)
    {
        var folder = Path.Combine(Engine.Files.Folders.Persistent, "content", "pump-check[iani]");
        Directory.CreateDirectory(folder);
        var models = Directory.CreateDirectory(Path.Combine(folder, "../models")).FullName;
        File.Copy(Path.Combine(ContentFolder, "models/pump.glb"), Path.Combine(models, "pump.glb"), overwrite: true);
        File.WriteAllText(Path.Combine(folder, "bundle.xml"), Files[0]);
        File.WriteAllText(Path.Combine(folder, "Lesson.xml"), lesson);
        return folder;
    }
}
