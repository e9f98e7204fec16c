using Engine.Files;
using Engine.Scenes;
using Player.Missions;

namespace Player.Tests.Missions;

public sealed class OverrideTests : MissionTest
{
    private static void Override(CommonMissionSrc mission, string content) =>
        mission.OverrideSrcInfo(Xml.Parse($"<commonMissionSrc nameOfMission=\"考核\">{content}</commonMissionSrc>").DocumentElement!);

    [Fact]
    public void ASideFileRenamesAndGivesOtherPoints()
    {
        var mission = Mission(strict: true, ["a", "b"], ["it's c"]);
        Override(mission, """
            <stepGroup tranPath="StepGroupContent/Group1" groupName="准备">
              <step tranPath="StepGroupContent/Group1/a" stepName="检漏" fullScoreOfStep="50" expectTime="soon" tipsContent="看" />
              <step tranPath="StepGroupContent/Group1/b" fullScoreOfStep="20" />
              <step tranPath="StepGroupContent/Group2/it's c" stepName="elsewhere" />
            </stepGroup>
            <stepGroup tranPath="StepGroupContent/Group2" groupName="滴定"><step tranPath="StepGroupContent/Group2/it's c" stepName="终点" fullScoreOfStep="30" /></stepGroup>
            <stepTrigger tranPath="Cube a" actorName="活塞" />
            <stepTrigger tranPath="Nowhere" actorName="?" />
            """);
        Assert.Equal(("考核", "准备 滴定"), (mission.nameOfMission, string.Join(' ', mission.StepGroupList.Select(group => group.groupName))));
        Assert.Equal(["检漏 50 0 看", "b 20 0 ", "终点 30 0 "], mission.stepsList.Select(step => $"{step.stepName} {step.fullScoreOfStep} {step.expectTime} {step.tipsContent}"));
        Assert.Equal("活塞", Step(mission, "检漏").stepTrigger!.actorName);
        // The one bad number is told, and the rest was read all the same.
        Assert.Contains("expectTime=\"soon\"", Assert.Single(Errors));
    }

    /// <summary>The answers are the new ones in every language, so the question must be, too.</summary>
    /// <param name="words">The English of the whole lesson.</param>
    [Theory]
    [InlineData("", "新题 / 甲 / 丁")]
    [InlineData("新题 = New one\n丁 = D", "New one / A / D")]
    public void WhatASchoolHasChangedIsNotShownInItsOldEnglish(string words, string asked)
    {
        var root = new SceneObject("Mission") { Active = false };
        var group = new SceneObject("Group1", root);
        group.Add<CommonStepGroup>();
        // Its turn has not come: it is switched off until then.
        var place = new SceneObject("ask", new SceneObject("Later", group) { Active = false });
        var step = place.Add<Common2DChoosingStep>(made =>
        {
            (made.stepName, made.tipsContent, made.titleStr, made.analysisStr) = ("选择", "旧提示", "旧题", "旧解析");
            made.tipsAudioClip = new("hint", new float[9], 1, 9);
            made.choosable2DTriggerOptionInfos = [new() { optionText = "甲", isAnswer = true }, new() { optionText = "乙" }];
        });
        place.Add<CommonLangPack>(pack =>
        {
            pack.words = words;
            foreach (var (path, english) in new[] { ("stepName", "Choose"), ("titleStr", "Old one"), ("choosable2DTriggerOptionInfos[0].optionText", "A"), ("choosable2DTriggerOptionInfos[1].optionText", "B"), ("tipsContent", "Old hint") })
                pack.entries.Add(new() { target = step, fieldPath = path, text = english });
            pack.entries.Add(new() { target = step, fieldPath = "tipsAudioClip", audio = new("English hint", new float[9], 1, 9) });
        });
        // Another one is awake from the start.
        root.Add<CommonLangPack>(pack => pack.entries.Add(new() { target = group.Get<CommonStepGroup>(), fieldPath = "groupName", text = "Group" }));
        var mission = root.Add<CommonMissionSrc>();
        root.Active = true;
        (step.titleStr, step.choosable2DTriggerOptionInfos[1].optionText, step.tipsContent) = ("新题", "丁", "新提示");
        mission.OverrideSrcInfo(null);
        mission.SetDisplayLanguage(MissionLanguage.En);
        Assert.Equal(asked, string.Join(" / ", Shown("titleStr", step.titleStr), Shown("choosable2DTriggerOptionInfos[0].optionText", "甲"), Shown("choosable2DTriggerOptionInfos[1].optionText", "丁")));
        Assert.Equal(("Choose", "新提示", null), (Shown("stepName", step.stepName), Shown("tipsContent", step.tipsContent), CommonLang.Clip(step, "tipsAudioClip", step.tipsAudioClip)));

        string Shown(string path, string text) => CommonLang.Text(step, path, text);
    }

    /// <summary>The others share what is left; perfect work still brings 100.</summary>
    [Fact]
    public void PointsForOneStepAreTakenFromTheOthers()
    {
        var mission = Mission(strict: true, ["a", "b", "c"]);
        Override(mission, """<stepGroup tranPath="StepGroupContent/Group1" groupName="准备"><step tranPath="StepGroupContent/Group1/a" fullScoreOfStep="50" /></stepGroup>""");
        Assert.Equal([50, 25, 25], mission.stepsList.Select(step => step.fullScoreOfStep));
    }

    [Fact]
    public void AGroupWithoutANewNameKeepsItsSteps()
    {
        var mission = Mission(strict: true, ["a"]);
        Override(mission, """<stepGroup tranPath="StepGroupContent/Group1"><step tranPath="StepGroupContent/Group1/a" stepName="x" /></stepGroup>""");
        Assert.Equal("a", mission.stepsList[0].stepName);
    }

    /// <summary>The English of what was changed is the school's, in its words, or there is none; a question is asked in one language.</summary>
    [Theory]
    [InlineData("", "终点是什么颜色？|浅红|红")]
    [InlineData("终点是什么颜色？ = Which colour ends it?", "Which colour ends it?|pink|red")]
    public void OldEnglishDoesNotAnswerForNewTexts(string words, string asked)
    {
        var root = new SceneObject("Lesson") { Active = false };
        var group = new SceneObject("StepGroupContent", root);
        group = new("Group", group);
        group.Add<CommonStepGroup>();
        var question = new SceneObject("Ask", group).Add<Common2DChoosingStep>(made =>
        {
            (made.stepName, made.tipsContent, made.titleStr) = ("提问", "想一想", "用什么指示剂？");
            made.choosable2DTriggerOptionInfos = [new() { optionText = "浅红", isAnswer = true }, new() { optionText = "红" }];
        });
        LangEntry English(string path, string text) => new() { target = question, fieldPath = path, text = text };
        question.Owner.Add<CommonLangPack>(pack => (pack.words, pack.entries) = (words,
        [
            English("stepName", "Question"), English("titleStr", "Which indicator?"),
            English("choosable2DTriggerOptionInfos[0].optionText", "pink"), English("choosable2DTriggerOptionInfos[1].optionText", "red"),
        ]));
        var mission = root.Add<CommonMissionSrc>();
        root.Active = true;
        Override(mission, """<stepGroup tranPath="StepGroupContent/Group" groupName="g"><step tranPath="StepGroupContent/Group/Ask" titleStr="终点是什么颜色？" /></stepGroup>""");
        mission.SetDisplayLanguage(MissionLanguage.En);
        string Shown(string path, string text) => CommonLang.Text(question, path, text);
        Assert.Equal(asked, $"{Shown("titleStr", question.titleStr)}|{Shown("choosable2DTriggerOptionInfos[0].optionText", "浅红")}|{Shown("choosable2DTriggerOptionInfos[1].optionText", "红")}");
        Assert.Equal("Question", Shown("stepName", "提问"));
    }
}
