using System.Xml.Linq;
using Engine.Content;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Hub;
using Player.Missions;
using Player.TaskFlow;

namespace Player.Tests.Missions;

public sealed class EnglishLessonTests : MissionTest
{
    [Theory]
    [InlineData("titration[iani]")]
    [InlineData("gearbox-assembly[iani]")]
    [InlineData("pump-dismantling[iani]")]
    public void WhatIsPointedAtHasAnEnglishName(string folder)
    {
        Store.Create("SceneWindows");
        using var bundle = Bundle.OpenFolder(Path.Combine(ContentFolder, folder))!;
        var laboratory = bundle.Load<SceneObject>(bundle.AssetNames[0])!.Copy();
        ResourceHost.Show(laboratory);
        Seconds(0.5);
        var named = laboratory.GetAllBelow<Actor>(inactiveToo: true).Where(actor => actor.actorName.Any(IsChinese)).ToList();
        Assert.NotEmpty(named);
        laboratory.GetBelow<CommonMissionSrc>()!.SetDisplayLanguage(MissionLanguage.En);
        Assert.DoesNotContain(named, actor => actor.ShownName.Any(IsChinese));
        Assert.DoesNotContain(named, actor => CommonUiLang.Text(actor, $"操作该触发器，需要先拾取工具【{actor.actorName}】").Any(IsChinese));
        Assert.DoesNotContain(named, actor => Wording.Of($"操作该触发器，需要先拾取工具({actor.actorName})，扣除该步骤内1.5分，该步骤共6分；在要求时间内完成本步。").Any(IsChinese));
    }

    /// <summary>Whatever an author has written in Chinese, but for the names of objects, is there in English as well.</summary>
    [Theory]
    [InlineData("titration[iani]")]
    [InlineData("gearbox-assembly[iani]")]
    [InlineData("pump-dismantling[iani]")]
    [InlineData("consultation-patient[iani]")]
    [InlineData("consultation-safety[iani]")]
    [InlineData("robot-power-up[gtf]")]
    [InlineData("boiler-start[gtf]")]
    [InlineData("gearbox-check[qvw]")]
    [InlineData("boiler[iani]")]
    [InlineData("microscope[iani]")]
    [InlineData("microscope[sani]")]
    [InlineData("gearbox-run[sani]")]
    [InlineData("gearbox[struct]")]
    [InlineData("pump[struct]")]
    [InlineData("microscope[struct]")]
    [InlineData("microscope-use[cuso]")]
    public void EveryTextHasAnEnglishOne(string folder)
    {
        using var bundle = Bundle.OpenFolder(Path.Combine(ContentFolder, folder))!;
        SceneObject lesson;
        if (bundle.AssetNames is [var asset, ..]) lesson = bundle.Load<SceneObject>(asset)!.Copy();
        else
        {
            var load = bundle.LoadScene(bundle.ScenePaths[0]);
            Until(() => load.IsDone);
            lesson = World.First<Flow>(inactiveToo: true)!.Owner;
        }
        if (lesson.GetBelow<CommonMissionSrc>(inactiveToo: true) is { } mission)
        {
            mission.InitializeLanguage();
            mission.SetDisplayLanguage(MissionLanguage.En);
        }
        else lesson.GetOrAdd<LessonLanguage>().SetDisplayLanguage(MissionLanguage.En);
        var written = from file in Directory.GetFiles(Path.Combine(ContentFolder, folder), "*.xml")
                      where Path.GetFileName(file) != "bundle.xml"
                      from element in XDocument.Load(file).Descendants()
                      from attribute in element.Attributes()
                      where attribute.Name != "name" && attribute.Name != "path" && attribute.Name != "standardAnswers" && attribute.Value.Any(IsChinese)
                      // It may be a list of texts.
                      from text in Wording.Of(attribute.Value) == attribute.Value ? attribute.Value.Split("; ") : []
                      select text.Trim();
        var missing = written.Distinct().Where(text => Wording.Of(text).Any(IsChinese)).ToList();
        Assert.True(missing.Count == 0, string.Join('\n', missing));
    }

    private static bool IsChinese(char letter) => letter >= '\u2E80';
}
