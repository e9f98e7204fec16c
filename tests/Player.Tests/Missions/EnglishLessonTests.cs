using Engine.Content;
using Engine.Scenes;
using Player.Controllers;
using Player.Hub;
using Player.Missions;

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
    }

    private static bool IsChinese(char letter) => letter >= '\u2E80';
}
