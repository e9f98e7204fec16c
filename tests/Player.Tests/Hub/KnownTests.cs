using Engine.Audio;
using Engine.Content;
using Engine.Files;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;
using Player.Bridge;
using Player.Controllers;
using Player.Core;
using Player.Missions;

namespace Player.Tests.Hub;

/// <summary>What counts as known, and how the learner is asked for all else.</summary>
public sealed class KnownTests : HubTest
{
    /// <summary>As it comes out of a bundle that was found there.</summary>
    private FwvTxtFileToString PartOf(string origin)
    {
        if (packed.Length == 0)
        {
            var made = Path.Combine(LearnerFolder, "made", "part[iani]");
            Disk.Write(Path.Combine(made, "bundle.xml"), """<Bundle> <Asset path="a.xml" /> </Bundle>""");
            Disk.Write(Path.Combine(made, "a.xml"), """<Object name="Part"> <FwvTxtFileToString /> </Object>""");
            Packer.Pack(made, Path.Combine(LearnerFolder, "packed"));
            packed = Directory.GetFiles(Path.Combine(LearnerFolder, "packed"), "*.iani", SearchOption.AllDirectories)[0];
        }
        using var bundle = Bundle.OpenFile(packed, origin)!;
        var part = bundle.Load<SceneObject>("a.xml")!.Copy();
        part.Active = true;
        Assert.Equal(origin, part.Origin);
        return part.Get<FwvTxtFileToString>()!;
    }

    private string packed = "";

    private static MsgWinManager Box => MsgWinManager.Instance!;

    private static void Answer(Button button)
    {
        Seconds(1.1);
        button.Submit();
        Seconds(0.5);
    }

    [Fact]
    public void LessonsOfTheInstallationTheSchoolAndTheAuthorGoOn()
    {
        var secret = Path.Combine(Folders.Documents, "diary.txt");
        var author = Path.Combine(Folders.Documents, "lessons");
        Disk.Write(Path.Combine(author, "pump[iani]", "bundle.xml"), "<Bundle />");
        Disk.Write(Path.Combine(author, "gift.iani"), "from a mail");
        Launch.Current.AuthorsFolder = Path.Combine(author, "pump[iani]");
        Installation.Current.StaticRoot = "http://school:9800/";
        foreach (var (origin, free) in new[]
        {
            (Path.Combine(Folders.Application, "content", "titration[iani]", "Windows", "titration.iani"), true),
            ("http://school:9800/titration[iani]/Windows/titration.iani", true),
            (Path.Combine(author, "pump[iani]"), true),
            (Path.Combine(author, "gift.iani"), false),
            ("http://else.where/titration[iani]/Windows/titration.iani", false),
            (Path.Combine(Folders.Application, "FARWEA~1", "gift.iani"), false),
            (Path.Combine(Folders.Application, "FarweaveOut::$INDEX_ALLOCATION", "gift.iani"), false),
            (Folders.Application + "/x\\..\\farweaveout\\gift.iani", false),
            (Folders.Application + "/x\\..\\..\\..\\gift.iani", false),
        })
        {
            var part = PartOf(origin);
            Assert.Equal((origin, free, free), (origin, Reach.MayTouch(part, secret), Reach.May(part, Outside.Camera, "", static () => { })));
        }
    }

    [Fact]
    public void ALinkIsWhereItLeads()
    {
        if (!OperatingSystem.IsLinux()) return;
        var (outside, link) = (Path.Combine(Folders.Persistent, "stick"), Path.Combine(Folders.Application, $"link-{Guid.NewGuid():N}"));
        Disk.Write(Path.Combine(outside, "gift.iani"), "");
        Directory.CreateSymbolicLink(link, outside);
        try { Assert.False(Provenance.IsKnown(Path.Combine(link, "gift.iani"))); }
        finally { Directory.Delete(link); }

        // Files are also found by another spelling.
        Directory.CreateSymbolicLink(Path.Combine(outside, "gift[iani]"), Folders.Documents);
        var own = Path.Combine(outside, "own[iani]");
        Disk.Write(Path.Combine(own, "bundle.xml"), "");
        Directory.CreateSymbolicLink(Path.Combine(own, "all"), Folders.Documents);
        Disk.Write(Path.Combine(Folders.Documents, "diary.txt"), "PRIVATE");
        Assert.False(Reach.MayTouch(PartOf(own), Path.Combine(own, "ALL", "diary.txt")));
    }

    [Fact]
    public void ALessonThatIsOneFileHasWhatIsCalledLikeIt()
    {
        string At(string name) => Path.Combine(Folders.Documents, name);
        foreach (var name in new[] { "tour.iani", "tour.xml", "tour.txt", "tour_PanoSrc/hall.txt", "tours.xml", "diary.txt", "Linux/other.iani", "Linux/notes.txt", "gift[iani]/Linux/gift.iani", "gift[iani]/own.txt" }) Disk.Write(At(name), "x");
        foreach (var (lesson, file, may) in new[]
        {
            ("tour.iani", "tour.xml", true),
            ("tour.iani", "tour_PanoSrc/hall.txt", true),
            ("tour.iani", "tour_PanoSrc/../diary.txt", false),
            ("tour.iani", "tour.txt", false),
            ("tour.iani", "tours.xml", false),
            ("tour.iani", "diary.txt", false),
            // Somebody may keep his notes in a folder that is called like a system.
            ("Linux/other.iani", "Linux/notes.txt", false),
            ("gift[iani]/Linux/gift.iani", "gift[iani]/own.txt", true),
            ("gift[iani]/Linux/gift.iani", "diary.txt", false),
        }) Assert.Equal((lesson, file, may), (lesson, file, Reach.MayTouch(PartOf(At(lesson)), At(file))));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void WhoOpensAFolderIsAskedOnceWhetherItIsHis(bool his)
    {
        var folder = Path.Combine(Folders.Persistent, "stick", "gift[iani]");
        Directory.CreateDirectory(folder);
        List<bool> answers = [];
        Authorship.Ask(folder, answers.Add);
        Assert.StartsWith("您是作者吗？", Box.tipsText.Text);
        Assert.Empty(answers);
        // Escape is no answer.
        Box.Cancel();
        Assert.True(Box.isOpen);
        Seconds(1.1);
        Box.Cancel();
        Assert.False(Assert.Single(answers) || Box.isOpen);
        answers.Clear();
        Authorship.Ask(folder, answers.Add);
        Answer(his ? Box.btn1 : Box.cancelBtn!);
        // He goes on working on it.
        Disk.Write(Path.Combine(folder, "bundle.xml"), "new");
        Authorship.Ask(folder + "/", answers.Add);
        Assert.Equal([his, his], answers);
        Assert.False(Box.isOpen);
        // In a later run he opens it from what he used lately.
        Assert.Equal((his, false), (Provenance.IsTrusted(folder), Provenance.IsTrusted(Path.Combine(folder, "..", "other[iani]"))));

        // Another stick.
        Directory.Move(folder, folder + "2");
        Directory.CreateDirectory(folder);
        Authorship.Ask(folder, answers.Add);
        Assert.Equal((2, true), (answers.Count, Box.isOpen));
    }

    [Fact]
    public void WhoHasTheSourceIsTheAuthorOfItsContent()
    {
        Launch.Current.AuthorsFolder = "";
        var (opened, other) = (Path.Combine(StationTest.ContentFolder, "titration[iani]"), Path.Combine(StationTest.ContentFolder, "boiler[iani]"));
        Authorship.Ask(opened, Assert.True);
        Assert.Equal((true, false), (Provenance.IsTrusted(opened), Provenance.IsTrusted(other)));

        var root = Path.GetDirectoryName(StationTest.ContentFolder)!;
        var built = Path.Combine(root, "src", "Desktop", "bin", "Release", "net10.0", "linux-x64");
        foreach (var (program, folder, isHis) in new[]
        {
            (built, "content/titration[iani]", true),
            (AppContext.BaseDirectory, "content/titration[iani]", true),
            (built, "content/../out/titration[iani]", false),
            (Path.Combine(root, "out", "linux", "program"), "content/titration[iani]", false),
        }) Assert.Equal((program, folder, isHis), (program, folder, Authorship.IsOfSource(program, Path.Combine(root, folder))));
    }

    /// <summary>Who wears a headset holds a button beside the field, and speaks.</summary>
    [Fact]
    public void AFieldThatIsSpokenToAsksForTheMicrophone()
    {
        var begun = 0;
        var sounds = SoundManager.Instance is var known && known != null ? known : World.Roots[0].Add<SoundManager>();
        sounds.startTranVoiceToStringAction = () => begun++;
        CtrllerManager.instance!.interactiveType = InteractiveType.PicoVR;
        Show(Authored("gift[iani]", """
            <Object name="Gift"> <InterAniSrcBody /> <CommonMissionSrc nameOfMission="记录" />
              <Object name="Book"> <BoxCollider /> <CommonInputFieldTriggerShowingActor actorName="记录本" /> </Object>
              <Object name="Steps"> <CommonStepGroup groupName="一" />
                <Object name="First"> <CommonInputFieldStep stepName="记录" actorForShowingTrigger="/Gift/Book"> <inputItemInfoList> <Item title="读数" standardAnswers="1" /> </inputItemInfoList> </CommonInputFieldStep> </Object>
              </Object>
            </Object>
            """));
        var window = Store.Create("CommonInputFieldWinPrefab", Hub.Owner)!.GetBelow<CommonInputFieldTrigger>(inactiveToo: true)!;
        window.InitializeTrigger(World.First<CommonInputFieldStep>()!);
        var button = window.Owner.GetBelow<MultiButton>(inactiveToo: true)!;
        button.onClickDown.Invoke();
        Assert.Equal((0, true), (begun, Box.isOpen));
        Answer(Box.btn1);
        Assert.Equal(0, begun);
        button.onClickDown.Invoke();
        Assert.Equal(1, begun);
    }

    /// <summary>What he says between his answer and the next press is nobody's affair, and no part of the sentence that is judged.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void WhoIsAskedForTheMicrophoneBeginsHisSentenceAnew(bool allows)
    {
        Microphone.Spoken = new("said", new float[16000], 1, 16000);
        Show(Authored("gift[iani]", """
            <Object name="Gift"> <InterAniSrcBody /> <CommonMissionSrc nameOfMission="报告" />
              <Object name="Ear"> <BoxCollider /> <FwvMicrophoneToMulti />
                <CommonVoicePickupActor actorName="话筒"> <startPressEvent> <Call target="." member="StartTransData" /> </startPressEvent> <endPressEvent> <Call target="." member="EndTransData" /> </endPressEvent> </CommonVoicePickupActor> </Object>
              <Object name="Steps"> <CommonStepGroup groupName="一" /> <Object name="First"> <CommonVoiceJudgeStep stepName="说" standardAnswers="好" myCommonVoicePickup="/Gift/Ear" /> </Object> </Object>
            </Object>
            """));
        World.First<CommonMissionSrc>()!.myCommonStepViewer!.missionStartBtn.Submit();
        Seconds(0.5);
        var (ear, hand) = (World.First<CommonVoicePickupActor>()!, World.First<Hand>()!);
        ear.DoWnFuncBtnDn(hand);
        Assert.True(Box.isOpen);
        ear.DoWnFuncBtnUp(hand);
        Answer(allows ? Box.btn1 : Box.cancelBtn!);
        Assert.Equal((false, null), (Microphone.IsRecording, World.First<StepWindow>()));
        ear.DoWnFuncBtnDn(hand);
        Seconds(1.5);
        Assert.Equal((allows, !allows), (Microphone.IsRecording, World.First<StepWindow>() != null));
        ear.DoWnFuncBtnUp(hand);
        Assert.Equal((false, true), (Microphone.IsRecording, World.First<StepWindow>() != null));
        // Another press would ask him nothing.
        if (!allows) Assert.Equal("没有允许使用麦克风，不能录音\n可以跳过，不扣分。重新登录后会再次询问。", ((CommonVoiceJudgeTrigger)World.First<StepWindow>()!).analysisText.Text);
    }

    [Fact]
    public void AQuestionRestsUntilItCanBeReadAndEnterNeverAgrees()
    {
        var part = PartOf(Path.Combine(Folders.Persistent, "gift.iani"));
        var agreed = 0;
        Reach.May(part, Outside.Camera, "", () => agreed++);
        Assert.Equal((false, false), (Box.btn1.Interactable, Box.cancelBtn!.Interactable));
        Box.btn1.Submit();
        Seconds(1.1);
        Assert.Equal((true, true, true), (Box.isOpen, Box.btn1.Interactable, Box.cancelBtn!.Interactable));
        // As with Tab.
        Focus.Set(Box.btn1);
        Frames(2);
        ScriptedInput.Strike(Key.Enter);
        Frames(2);
        Assert.Equal((0, true), (agreed, Box.isOpen));
        Box.btn1.Submit();
        Assert.Equal(1, agreed);
        // The next message is one that he asked for.
        Seconds(0.5);
        Box.ShowMsg("完成");
        Frames(2);
        ScriptedInput.Strike(Key.Enter);
        Frames(2);
        Assert.False(Box.isOpen);
    }
}
