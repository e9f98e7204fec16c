using System.Xml.Linq;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.CourseModel.Records;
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
    [InlineData("titration-exam[iani]")]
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
        var side = Path.Combine(ContentFolder, folder, "side");
        var written = from file in Directory.GetFiles(Path.Combine(ContentFolder, folder), "*.xml").Concat(Directory.Exists(side) ? Directory.GetFiles(side) : [])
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

    /// <summary>Two texts may be the same in English; and of two lessons the one speaks that the learner sees.</summary>
    [Fact]
    public void EachTextHasItsOwnChineseBackAndEachLessonItsOwnWords()
    {
        var (flow, plate, check) = Lesson("铭牌 = Name plate\n核对铭牌 = Name plate\n阀 = valve");
        flow.SetDisplayLanguage(MissionLanguage.En);
        Assert.Equal(("Name plate", "Name plate"), (plate.Text, check.Text));
        var (other, _, _) = Lesson("阀 = tap");
        Assert.Equal("阀", Wording.Of("阀"));
        other.SetDisplayLanguage(MissionLanguage.En);
        Assert.Equal("tap", Wording.Of("阀"));
        other.Owner.Aside = true;
        Assert.Equal("valve", Wording.Of("阀"));
        flow.SetDisplayLanguage(MissionLanguage.Zh);
        Assert.Equal(("铭牌", "核对铭牌", "阀"), (plate.Text, check.Text, Wording.Of("阀")));

        static (LessonLanguage, SceneText, SceneText) Lesson(string words)
        {
            var root = new SceneObject("lesson");
            root.Add<CommonLangPack>(pack => pack.words = words);
            var texts = (new SceneObject("plate", root).Add<SceneText>(), new SceneObject("check", root).Add<SceneText>());
            (texts.Item1.Text, texts.Item2.Text) = ("铭牌", "核对铭牌");
            var language = root.Add<LessonLanguage>();
            language.SetDisplayLanguage(MissionLanguage.Zh);
            return (language, texts.Item1, texts.Item2);
        }
    }

    /// <summary>What the record holds as one text: reasons with their marks, one after the other.</summary>
    [Theory]
    [InlineData("跳过评判，扣除本步骤的分数；", "Skipped: no points for this step.")]
    [InlineData("没有评判：麦克风没有声音。", "Not judged: The microphone is silent.")]
    [InlineData("没有评判：上传录音到云临时文件待识别出错。上传音频失败。", "Not judged: The recording could not be sent.")]
    [InlineData("数据提交失败。无法连接服务器。" + GeneralSrcOpDataManager.KeptHere, "Not submitted: The server cannot be reached. Your results are kept on this computer: sign in here again to submit them.")]
    [InlineData("数据提交失败。网络连接中断。" + GeneralSrcOpDataManager.KeptHere, "Not submitted: The connection was lost. Your results are kept on this computer: sign in here again to submit them.")]
    [InlineData("【注意】当前尚未提交资源操作数据，是否前去提交，若已有成绩这次提交会覆盖之前的成绩。" + GeneralSrcOpDataManager.AskedAgain, "Your results are not submitted yet. Do you want to submit them? They replace earlier ones. They are kept on this computer: if you do not submit them now, you are asked again when you sign in here.")]
    [InlineData("数据已经提交过国家智慧教育公共服务平台，不重复提交，是否退出程序", "Your results are submitted. Close the program?")]
    [InlineData("语音识别结果：the end；\n根据与参考答案之间存在的最小编辑距离评价得分：85.7%.", "Understood: the end\nThis agrees with the right answer by 85.7%.")]
    [InlineData("点击烧杯。【显示提示,扣1/4的分数】", "Click the beaker. (Hint: 1/4 of the score)")]
    [InlineData("该步骤的值已自动设置为5 mL", "The value has been set for you: 5 mL")]
    [InlineData("基础知识点得分为：\n1.9", "Points for what you know: 1.9")]
    [InlineData("正在提交，请稍候", "It is being submitted …")]
    [InlineData("步骤【由 c = n/V 计算浓度】将按当前的操作提交数据，是否确定", "The step \"Work out c = n/V\" ends with what you have done so far. Does it count?")]
    [InlineData("由 c = n/V 计算浓度", "Work out c = n/V")]
    public void ReasonsAreToldInEnglish(string chinese, string english)
    {
        var root = new SceneObject("lesson");
        root.Add<CommonLangPack>(pack => pack.words = "点击烧杯。 = Click the beaker.\n由 c = n/V 计算浓度 = Work out c = n/V");
        root.Add<LessonLanguage>().SetDisplayLanguage(MissionLanguage.En);
        Assert.Equal(english, Wording.Of(chinese));
    }

    private static bool IsChinese(char letter) => letter >= '\u2E80';
}
