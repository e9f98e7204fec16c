using Engine.Files;
using Engine.Hosting;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tests;
using Player.Core;
using Player.CourseModel.Records;
using Player.Quizzes;

namespace Player.Tests.Hub;

/// <summary>The session ends over a test, at the server or with the machine: nobody can be asked, and nothing may be lost.</summary>
public sealed class SessionEndTests : ReportTest
{
    private static int Kept => Disk.Names(Path.Combine(Folders.Persistent, "Unsent")).Length;

    private static string Copies => Path.Combine(Folders.Persistent, "Unsent", "Open");

    /// <summary>What a power cut would leave now.</summary>
    private static string[] Copied => Directory.Exists(Copies) ? [.. Directory.GetFiles(Copies, "*.json", SearchOption.AllDirectories).Where(static file => !Path.GetFileName(file).StartsWith('.'))] : [];

    private static void SignInAgain()
    {
        Installation.Current.Start.MainSceneLoaded = true;
        var token = WebRequestUtility.token;
        WebRequestUtility.token = "";
        Frames(2);
        WebRequestUtility.token = token;
        Seconds(1);
    }

    /// <summary>Something else is not saved, and holds him up.</summary>
    private sealed class Draft : Component, IUnsavedWork
    {
        public bool IsUnsaved => true;
        public void LeaveThen(Action next) { }
    }

    [Theory]
    [InlineData("server")]
    [InlineData("machine")]
    [InlineData("headset")]
    public void TheRunWaitsForTheNextSignInAndWhoStaysWorksOn(string ends)
    {
        var entry = Begin();
        entry.IsScoreSource = true;
        Do("Weight");
        new SceneObject("Draft").Add<Draft>();
        if (ends == "machine") App.EndWithSystem();
        else if (ends == "headset")
        {
            // Its program holds ours, and another thread keeps what there is.
            var keeper = new Thread(static () => StandStill.Keep!());
            keeper.Start();
            keeper.Join();
        }
        else Hub.LeaveEndedSession(() => { });
        Assert.Equal(1, Kept);
        Do("Pan");
        Assert.Equal(100, SrcOpDataContainer.Of(entry.Visit)!.GetSrcOpData()!.score);
    }

    /// <summary>An earlier score would be lost to whoever had only looked at the test.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void NothingIsKeptBeforeSomethingIsJudged(bool isQuiz)
    {
        if (!isQuiz) Begin().IsScoreSource = true;
        else
        {
            Disk.Write(Path.Combine(Folders.Persistent, "一.qzx"), "<Quiz> <Page correctAnswer=\"A\"> <question>问</question> <select>对</select> <select>错</select> </Page> </Quiz>");
            Show(Entry("<src id='1-score' name='一' url='[VLVR]/一.qzx'/>"));
            Until(() => QuizManager.Instance!.Sheet.IsRead);
            QuizManager.Instance!.examinationBtn.Submit();
            Frames(2);
        }
        App.EndWithSystem();
        Assert.Equal(0, Kept);
    }

    /// <summary>The power fails in the middle of a test. Another player that goes on keeps its run to itself.</summary>
    [Fact]
    public void WhatWasJudgedIsOfferedAfterAPowerCut()
    {
        Begin().IsScoreSource = true;
        Do("Weight");
        Until(() => Copied.Length == 1 && Disk.ReadText(Copied[0]).Contains("\"score\":50", StringComparison.Ordinal));
        var left = Disk.ReadText(Copied[0]);
        SignInAgain();
        Assert.Equal((0, 1), (Kept, Copied.Length));

        Hub.ActionOfRemovingCurFocusSrcCell();
        Until(() => Copied.Length == 0);
        Disk.Write(Path.Combine(Copies, "dead", "dead.json"), left);
        SignInAgain();
        Until(() => MsgWinManager.Instance!.tipsText.Text.Contains("（50 分，未完成）"));
        Seconds(1.2);
        MsgWinManager.Instance!.btn1.Submit();
        Until(() => Taken.Count == 1 && Kept + Copied.Length == 0);
    }

    /// <summary>The platform has refused it, and he has taken a step back since.</summary>
    [Fact]
    public void APowerCutPutsNoHalfTestInThePlaceOfTheRefusedOne()
    {
        Begin().IsScoreSource = true;
        Do("Weight");
        Until(() => Copied.Length == 1);
        var half = Disk.ReadText(Copied[0]);
        Do("Pan");
        Server.On("/user/submitSrcOpData").Times(1).Answer(200, """{"code":17}""");
        Hub.SubmitSrcOpData(null, null, null);
        Until(() => !GeneralSrcOpDataManager.Instance!.IsSubmittingSrcOpData);
        Hub.ActionOfRemovingCurFocusSrcCell();
        Disk.Write(Path.Combine(Copies, "dead", "dead.json"), System.Text.RegularExpressions.Regex.Replace(half, "\"endTime\": ?\\d+", "\"endTime\":9999999999999"));
        SignInAgain();
        Until(() => MsgWinManager.Instance!.tipsText.Text.Contains("（100 分）"));
    }

    /// <summary>The disk is full, or the file's place taken, when the session ends: what was copied earlier is all that is left.</summary>
    [Fact]
    public void TheCopyStaysOfARunThatCannotBeKept()
    {
        Begin().IsScoreSource = true;
        Do("Weight");
        Until(() => Copied.Length == 1);
        Hub.LeaveEndedSession(() => { });
        var place = Directory.GetFiles(Path.Combine(Folders.Persistent, "Unsent"), "*.json").Single();
        File.Delete(place);
        Directory.CreateDirectory(Path.Combine(place, "taken"));
        Launch.Current.WordAtStart = default;
        Hub.LeaveEndedSession(() => { });
        Assert.Equal(GeneralSrcOpDataManager.KeptHere, Launch.Current.WordAtStart.Text);
        Hub.ActionOfRemovingCurFocusSrcCell();
        Seconds(1);
        Directory.Delete(place, recursive: true);
        SignInAgain();
        Until(() => MsgWinManager.Instance!.tipsText.Text.Contains("（50 分，未完成）"));
    }

    /// <summary>What a power cut left beside it can neither be read nor removed; that is no reason to refuse the next run.</summary>
    [Fact]
    public void ARunIsHandedInThoughAnEarlierCopyResists()
    {
        Disk.Write(Path.Combine(Copies, "dead", "dead.json"), "{}");
        Directory.CreateDirectory(Path.Combine(Copies, "dead.held"));
        var entry = Begin();
        Do("Weight");
        Hub.SubmitSrcOpData(null, null, null);
        Until(() => entry.haveSubmitOpDataToVLVRServer);
        Assert.False(GeneralSrcOpDataManager.Instance!.IsSubmittingSrcOpData);
    }

    /// <summary>Nobody is asked about a run that a server has, or that its learner has turned into practice.</summary>
    [Theory]
    [InlineData("handed in")]
    [InlineData("practice")]
    public void NoCopyStaysOfARunThatIsNotOwed(string end)
    {
        var entry = Begin();
        entry.IsScoreSource = true;
        Do("Weight");
        Until(() => Copied.Length == 1);
        if (end == "practice") entry.IsPractice = true;
        else
        {
            Hub.SubmitSrcOpData(null, null, null);
            Until(() => entry.haveSubmitOpDataToVLVRServer);
            Assert.Empty(Copied);
        }
        Do("Pan");
        Seconds(6);
        Assert.Empty(Copied);
    }

    /// <summary>All quizzes share one window, which shows the last. What is kept is asked about at once, and never over a lesson.</summary>
    [Fact]
    public void EachOfTwoQuizzesIsKeptAndOfferedWhenNothingIsOpen()
    {
        foreach (var name in (string[])["一", "二"])
        {
            Disk.Write(Path.Combine(Folders.Persistent, name + ".qzx"), "<Quiz> <Page correctAnswer=\"A\"> <question>问</question> <select>对</select> <select>错</select> </Page> </Quiz>");
            Show(Entry($"<src id='{name}-score' name='测验{name}' url='[VLVR]/{name}.qzx'/>"));
            Until(() => QuizManager.Instance!.Sheet.IsRead);
            QuizManager.Instance!.examinationBtn.Submit();
            Frames(2);
            QuizManager.Instance.answerManager.Owner.Child(0).Get<Toggle>()!.Submit();
        }
        Hub.LeaveEndedSession(() => { });
        Assert.Equal(2, Kept);

        Hub.ActionOfRemovingCurFocusSrcCell();
        SignInAgain();
        var box = MsgWinManager.Instance!;
        Assert.False(box.isOpen);
        Hub.ActionOfRemovingCurFocusSrcCell();
        Seconds(1.2);
        // He may have a better result of one of them.
        foreach (var name in (string[])["一", "二"])
        {
            Until(() => box.isOpen && box.btn1.Interactable);
            Assert.Matches($"(?s)^[^“]*日的“测验{name}”（100 分，未完成）[^“]*“不提交”.*会被删除", box.tipsText.Text);
            box.btn1.Submit();
        }
        Until(() => Taken.Count == 2 && Kept == 0);
        // The platform knows them by their files.
        Assert.Equal(["一", "二"], Taken.Select(static record => $"{record["title"]}").Order());
        Seconds(1);
        Assert.False(box.isOpen);
    }

    /// <summary>Windows is held up only by what would be lost: "really quit?" is no reason.</summary>
    [Theory]
    [InlineData(true, true)]
    [InlineData(false, false)]
    public void TheMachineWaitsOnlyForARunThatIsNotHandedIn(bool handedIn, bool may)
    {
        Launch.Current.IsBound = true;
        var entry = Begin();
        entry.IsScoreSource = true;
        Do("Weight");
        entry.haveSubmitOpDataToVLVRServer = handedIn;
        Assert.Equal((may, false), (App.MayEnd!(), App.MayQuit!()));
    }
}
