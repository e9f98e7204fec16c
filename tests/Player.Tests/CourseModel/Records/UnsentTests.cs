using System.Text.Json.Nodes;
using Engine.Files;
using Engine.Scenes;
using Engine.Tests;
using Player.Core;
using Player.CourseModel.Records;
using Player.Tests.Accounts;

namespace Player.Tests.CourseModel.Records;

/// <summary>Runs that were handed in and did not arrive.</summary>
public sealed class UnsentTests : AccountTest
{
    private const long Day = 1_700_000_000_000;

    private readonly GeneralSrcOpDataManager manager = new SceneObject("Settings").Add<GeneralSrcOpDataManager>();

    public UnsentTests()
    {
        Installation.Current.RequestRoot = Server.Root;
        Installation.Current.Start.MainSceneLoaded = true;
        manager.Owner.Send("InitializeDataServerAdapter", "VLVR");
        SignIn();
        Frames(3);
    }

    private static MsgWinManager Box => MsgWinManager.Instance!;

    private string Taken => string.Join(' ', Server.Accounts.Find("student")!.Records.Select(record => record["score"]));

    private string[] Kept => Disk.Names(Path.Combine(Folders.Persistent, "Unsent"));

    private SrcOpData Run(int score, string resource = "滴定", string id = "42")
    {
        var begun = Day + 1000 * score;
        var record = new SrcOpData { title = resource, score = score, report = @"一\n二", startTime = begun, endTime = begun + 500 };
        manager.FillSystemInfoToSrcOpData(record, id, "[VLVR]" + resource);
        return record;
    }

    private string HandIn(int score, string resource = "滴定")
    {
        manager.SubmitSrcOpData(Run(score, resource), () => Note("done"), Note);
        return Answered();
    }

    private void Lose(int score, string resource = "滴定")
    {
        Server.On("/user/submitSrcOpData").Refuse();
        Assert.NotEqual("done", HandIn(score, resource));
        Server.Mend();
    }

    /// <returns>What the learner is asked then; nothing if there is no question.</returns>
    private string SignInAgain(string account = "student")
    {
        WebRequestUtility.token = "";
        Frames(2);
        SignIn(account);
        Frames(5);
        Until(() => !manager.IsLooking);
        // In its first second nobody has read it, and no answer counts.
        Seconds(1.1);
        return Box.isOpen ? Box.tipsText.Text : "";
    }

    [Fact]
    public void ItsLearnerSaysWhatBecomesOfALostRun()
    {
        Lose(40);
        Assert.Equal("", SignInAgain("teacher"));
        var question = SignInAgain();
        Assert.Contains("2023年11月1", question);
        Assert.Contains("日的“滴定”", question);
        Assert.Contains("覆盖之前的成绩", question);
        Box.Cancel();
        Seconds(0.5);
        Assert.Equal(("", question), (Taken, SignInAgain()));

        // Refused, it stays.
        Server.On("/user/submitSrcOpData").Answer(200, """{"code":17}""");
        Box.btn1.Submit();
        Until(() => Tip == "正在提交“滴定”，请稍候");
        Until(() => Tip == "上次未交成的“滴定”仍未被接收：接口关闭");
        Seconds(0.5);
        Assert.False(Box.isOpen);
        Server.Mend();
        Assert.Equal(question, SignInAgain());
        Box.btn1.Submit();
        Until(() => Tip == "上次未交成的“滴定”现已提交");
        Assert.Equal("一\r\n二", (string)Server.Accounts.Find("student")!.Records.Single()["report"]!);
        Assert.Equal("一\r\n二", GeneralSrcOpDataManager.dicFromSrcPathToReport["[VLVR]滴定"]);
        Assert.Equal("", SignInAgain());

        Lose(50);
        // A platform that never says what it has holds the question up, and no more.
        Server.On("/user/getCourseClassesList").Answer(context => Task.Delay(-1, context.RequestAborted));
        Assert.Contains("（50 分）", SignInAgain());
        Box.btn2.Submit();
        Assert.Equal(("", "40"), (SignInAgain(), Taken));
        Assert.Empty(Kept);
    }

    /// <summary>Exact points are kept beside the steps, by their places.</summary>
    [Theory]
    [InlineData("{}", "[5,10]", "7.5")]
    [InlineData("null", "[5,10]", "0")]
    [InlineData("{}", "[5]", "0")]
    public void ADamagedRunGivesNoStepThePointsOfAnother(string first, string fullPoints, string last)
    {
        Lose(40);
        var file = Path.Combine(Folders.Persistent, "Unsent", Kept.Single(static name => name.EndsWith(".json")));
        Disk.Write(file, Disk.ReadText(file).Replace("\"steps\":[]", $$"""
            "steps":[{{first}},{"seq":1,"title":"b"}]
            """).Replace("\"points\":[],\"fullPoints\":[]", $"\"points\":[4.5,7.5],\"fullPoints\":{fullPoints}"));
        SignInAgain();
        Box.btn1.Submit();
        Until(() => Taken == "40");
        Assert.Equal(last, $"{Server.Accounts.Find("student")!.Records.Single()["steps"]!.AsArray()[^1]!["score"]}");
    }

    [Fact]
    public void AnOldRunNeverTakesThePlaceOfANewerOne()
    {
        Lose(40);
        Lose(60, "蒸馏");
        Assert.Equal("done", HandIn(95));
        Assert.Contains("“蒸馏”", SignInAgain());
        Box.btn1.Submit();
        Until(() => Taken == "95 60");
        Assert.Equal("", SignInAgain());
    }

    /// <summary>Only the answer was lost, or he has gone on at another machine: there he may have done better since.</summary>
    [Theory]
    [InlineData(40, 0, false)]
    [InlineData(95, 1000, false)]
    [InlineData(30, 1000, true)]
    [InlineData(95, -1000, true)]
    // The class counts what he did in another course.
    [InlineData(95, 1000, true, "42-score")]
    public void WhatThePlatformHasFromElsewhereIsNotReplacedByAnOlderRun(int score, int later, bool isAsked, string appid = "42")
    {
        Lose(40);
        Server.Accounts.Find("student")!.Records = [new JsonObject { ["username"] = "student", ["appid"] = appid, ["originId"] = "[VLVR]滴定", ["startTime"] = Day + 40_000 + later, ["score"] = score, ["steps"] = new JsonArray() }];
        var question = SignInAgain();
        Assert.Equal((isAsked, isAsked), (question.Length > 0, question.Contains($"（40 分），已有 {score} 分")));
        Assert.Equal(isAsked, Kept.Length > 0);
    }

    /// <summary>The whole class signs in, and each answer takes ten seconds.</summary>
    [Fact]
    public void ABusyPlatformSaysInTheOpenQuestionWhatWouldBeReplaced()
    {
        Assert.Equal("done", HandIn(95));
        Lose(99);
        var gate = new TaskCompletionSource();
        Server.On("/user/getCourseClassesList").After(gate.Task);
        Assert.Contains("（99 分）\n", SignInAgain());
        gate.SetResult();
        Until(() => Box.tipsText.Text.Contains("（99 分），已有 95 分"));
        // Who was just about to answer has not read it.
        Box.btn1.Submit();
        Assert.True(Box.isOpen);
        Seconds(1.1);
        Box.btn2.Submit();
        Seconds(0.5);
        Assert.Equal((false, 0), (Box.isOpen, Kept.Length));
    }

    /// <summary>After a term without a server a hundred may wait, and a whole class signs in at once.</summary>
    [Fact]
    public void ThePlatformIsAskedOnceAboutAllRuns()
    {
        foreach (var score in new[] { 60, 50, 40 }) Lose(score);
        Lose(70, "蒸馏");
        Assert.Equal(4, Kept.Length);
        var question = SignInAgain();
        Assert.True(question.Contains("（60 分）") && question.Contains("（70 分）"), question);
        Assert.Single(Server.Calls, static call => call.Path == "/user/getCourseClassesList");
    }

    /// <summary>Whoever reads that his result did not arrive may work the test again, and worse.</summary>
    [Theory]
    [InlineData(false, "40")]
    [InlineData(true, "7 40")]
    public void ABetterRunThatDidNotArriveIsOfferedAlsoAfterAnotherAttempt(bool arrives, string taken)
    {
        Lose(40);
        var again = Run(50);
        again.score = 7;
        if (!arrives) Server.On("/user/submitSrcOpData").Refuse();
        manager.SubmitSrcOpData(again, () => Note("done"), Note);
        Assert.Equal(arrives, Answered() == "done");
        Server.Mend();
        Assert.Contains("（40 分）", SignInAgain());
        Box.btn1.Submit();
        Until(() => Taken == taken);
        Assert.Equal("", SignInAgain());
        Assert.Empty(Kept);
    }

    /// <summary>A killed player has left a copy of a run that was handed in and did not arrive.</summary>
    [Theory]
    [InlineData(-1, "（40 分）")]
    [InlineData(1, "（45 分）")]
    public void OfTwoStatesOfARunTheLaterOneIsOffered(int later, string offered)
    {
        Lose(40);
        var end = Run(40).endTime;
        var copy = Disk.ReadText(Path.Combine(Folders.Persistent, "Unsent", Kept.Single())).Replace($"{end}", $"{end + later}").Replace("\"score\":40", "\"score\":45");
        Disk.Write(Path.Combine(Folders.Persistent, "Unsent", "Open", "dead", "dead.json"), copy);
        Assert.Contains(offered, SignInAgain());
        Assert.Single(Kept);
    }

    /// <summary>The power fails in a second attempt, when the first one has not arrived either.</summary>
    [Fact]
    public void ATestThatWasCutShortTakesNoPlaceOfABetterOne()
    {
        Lose(40);
        var lost = Disk.ReadText(Path.Combine(Folders.Persistent, "Unsent", Kept.Single()));
        void CutShort() => Disk.Write(Path.Combine(Folders.Persistent, "Unsent", "Open", "dead", "dead.json"),
            lost.Replace($"\"startTime\":{Run(40).startTime}", $"\"startTime\":{Run(50).startTime}").Replace($"{Run(40).endTime}", $"{Run(50).endTime}").Replace("\"score\":40", "\"score\":7"));
        CutShort();
        var question = SignInAgain();
        Assert.Contains("（40 分）", question);
        Assert.DoesNotContain("（7 分", question);
        Box.btn1.Submit();
        Until(() => Taken == "40");
        Assert.Equal("", SignInAgain());

        Lose(40);
        CutShort();
        SignInAgain();
        Box.btn2.Submit();
        Assert.Equal(("", "40"), (SignInAgain(), Taken));
        Assert.Empty(Kept);
    }

    /// <summary>The power fails in a second attempt, and another run is still on this machine: one answer for both would cost one of them.</summary>
    [Theory]
    [InlineData(true, false, "40 60")]
    [InlineData(false, true, "40 7")]
    public void ARunThatWasCutShortIsAskedAboutByItself(bool sendsWhole, bool sendsCutShort, string taken)
    {
        HandIn(40);
        var cutShort = Run(50);
        (cutShort.score, cutShort.status) = (7, 2);
        Assert.True(manager.KeepForLater(cutShort, "42", "[VLVR]滴定"));
        Lose(60, "蒸馏");
        Assert.DoesNotContain("未完成", SignInAgain());
        (sendsWhole ? Box.btn1 : Box.btn2).Submit();
        Until(() => Box.isOpen && Box.tipsText.Text.Contains("未完成"));
        Assert.DoesNotContain("蒸馏", Box.tipsText.Text);
        Seconds(1.1);
        (sendsCutShort ? Box.btn1 : Box.btn2).Submit();
        Until(() => Kept.All(name => name == "Open"));
        Assert.Equal(("", taken), (SignInAgain(), Taken));
    }

    /// <summary>He has done one of the tests again, and worse.</summary>
    [Fact]
    public void OfSeveralRunsHeHandsInThoseThatHeWants()
    {
        var first = Run(90);
        first.startTime = Day;
        manager.SubmitSrcOpData(first, () => Note("done"), Note);
        Answered();
        Lose(60);
        Lose(80, "蒸馏");
        var question = SignInAgain();
        Assert.True(question.Contains("（60 分）") && question.Contains("（80 分）"), question);
        Box.btn2.Submit();
        foreach (var (lesson, answer) in new[] { ("滴定", Box.btn2), ("蒸馏", Box.btn1) })
        {
            Until(() => Box.isOpen && Box.tipsText.Text.Contains("会被删除") && Box.tipsText.Text.Contains($"“{lesson}”"));
            Seconds(1.1);
            answer.Submit();
        }
        Until(() => Taken == "90 80");
        Assert.Equal("", SignInAgain());
        Assert.Empty(Kept);
    }

    /// <summary>The session has ended in his first attempt, and after his second.</summary>
    [Fact]
    public void OfTwoRunsWithAsManyPointsTheFinishedOneIsOffered()
    {
        foreach (var (run, status) in new[] { (Run(40), 2), (Run(50), 1) })
        {
            (run.score, run.status) = (40, status);
            Assert.True(manager.KeepForLater(run, "42", "[VLVR]滴定"));
        }
        Assert.Contains("（40 分）", SignInAgain());
    }

    /// <summary>Of the same test a whole run waits, and a better one that was cut short. Only what the learner has read of may go.</summary>
    [Theory]
    [InlineData(false, false, "40")]
    [InlineData(true, false, "50")]
    [InlineData(false, true, "40")]
    public void WhoDoesNotWantAnUnfinishedRunIsAskedAboutTheWholeOne(bool sendsCutShort, bool wasRefused, string taken)
    {
        Lose(40);
        var cutShort = Run(50);
        cutShort.status = 2;
        if (wasRefused)
        {
            Server.On("/user/submitSrcOpData").Refuse();
            manager.SubmitSrcOpData(cutShort, () => Note("done"), Note);
            Assert.NotEqual("done", Answered());
            Server.Mend();
        }
        else Assert.True(manager.KeepForLater(cutShort, "42", "[VLVR]滴定"));
        Assert.Contains("（50 分，未完成）", SignInAgain());
        (sendsCutShort ? Box.btn1 : Box.btn2).Submit();
        if (!sendsCutShort)
        {
            Until(() => Box.isOpen && Box.tipsText.Text.Contains("（40 分）"));
            Seconds(1.1);
            Box.btn1.Submit();
        }
        Until(() => Taken == taken && !manager.IsSubmittingSrcOpData);
        Assert.Equal("", SignInAgain());
        Assert.Empty(Kept);
    }

    /// <summary>Two courses may have the same quiz, each under an id of its own.</summary>
    [Fact]
    public void ARunOfAnotherCourseIsStillOwed()
    {
        Lose(40);
        manager.SubmitSrcOpData(Run(95, id: "43"), () => Note("done"), Note);
        Assert.Equal("done", Answered());
        Assert.Single(Kept);
    }

    /// <summary>It may be answered by a key or a click that was meant for something else.</summary>
    [Fact]
    public void AQuestionThatComesByItselfTakesNoAnswerBeforeItCanBeRead()
    {
        Lose(40);
        WebRequestUtility.token = "";
        Frames(2);
        SignIn();
        Until(() => Box.isOpen);
        Box.btn2.Submit();
        Box.Cancel();
        Assert.True(Box.isOpen);
        Assert.Single(Kept);
    }

    [Fact]
    public void ARunIsFoundWhenThePlatformHasMovedAndTheQuestionNamesTheOldAddress()
    {
        Installation.Current.RequestRoot = "http://127.0.0.1:9/";
        Assert.NotEqual("done", HandIn(40));
        Installation.Current.RequestRoot = Server.Root;
        Assert.Contains("http://127.0.0.1:9/", SignInAgain());
        Box.btn1.Submit();
        Until(() => Taken == "40");
    }

    [Fact]
    public void AnotherQuestionComesFirstAndARunThatWasOnItsWayWhenTheProgramEndedIsFound()
    {
        Server.On("/user/submitSrcOpData").Answer(context => Task.Delay(-1, context.RequestAborted));
        manager.SubmitSrcOpData(Run(70), null, null);
        Until(() => Server.Calls.Any(static call => call.Path == "/user/submitSrcOpData"));
        manager.Owner.Destroy();
        Server.Mend();
        new SceneObject("Settings").Add<GeneralSrcOpDataManager>();
        Box.ShowMsg("别的问题");
        Assert.Equal("别的问题", SignInAgain());
        Box.btn1.Submit();
        Until(() => Box.tipsText.Text.Contains("70 分"));
        Seconds(1.1);
        Box.btn1.Submit();
        Until(() => Taken == "70");
    }

    [Fact]
    public void ATakenRunWhoseFileIsHeldIsNotSentAgain()
    {
        var gate = new TaskCompletionSource();
        Server.On("/user/submitSrcOpData").Times(1).After(gate.Task);
        manager.SubmitSrcOpData(Run(95), () => Note("done"), Note);
        Frames(3);
        // Something that cannot be deleted like a file stands for one that a scanner has open.
        var file = Path.Combine(Folders.Persistent, "Unsent", Assert.Single(Kept));
        File.Delete(file);
        Directory.CreateDirectory(file);
        gate.SetResult();
        Assert.Equal("done", Answered());
        Until(() => !Directory.Exists(file));

        Lose(40);
        Preferences.SetText("SentRuns", Assert.Single(Kept));
        Assert.Equal("", SignInAgain());
        Until(() => Kept.Length == 0 && Preferences.GetText("SentRuns") == "");
    }

    /// <summary>The disk took an earlier state of a run, and was full when the last one was handed in.</summary>
    [Fact]
    public void WhatTheServerHasIsGoneFromTheDiskAlsoWhereItsLastStateFoundNoRoom()
    {
        Lose(40);
        Assert.Single(Kept);
        var (folder, aside) = (Path.Combine(Folders.Persistent, "Unsent"), Path.Combine(Folders.Persistent, "aside"));
        Directory.Move(folder, aside);
        // A file in the folder's place stands for a full disk.
        File.WriteAllText(folder, "");
        manager.SubmitSrcOpData(Run(40), () => Note("done"), Note);
        File.Delete(folder);
        Directory.Move(aside, folder);
        Assert.Equal("done", Answered());
        Assert.Empty(Kept);
    }

    /// <summary>School machines are often full, and somebody else signs in with the same account elsewhere: the whole test was gone without a word.</summary>
    [Fact]
    public void OnAFullDiskARunWaitsAsLongAsTheProgramGoesOn()
    {
        // A file in the folder's place stands for a full disk: nothing can be written there.
        Disk.Write(Path.Combine(Folders.Persistent, "Unsent"), "");
        Lose(40);
        Assert.DoesNotContain(GeneralSrcOpDataManager.KeptHere, Tip);
        Assert.Equal(("done", ""), (HandIn(40), SignInAgain()));

        Lose(50);
        Assert.False(manager.KeepForLater(Run(60, "蒸馏"), "42", "[VLVR]蒸馏"));
        Assert.Equal("", SignInAgain("teacher"));
        var question = SignInAgain();
        Assert.True(question.Contains("（50 分）") && question.Contains("（60 分）"), question);
        Box.btn1.Submit();
        Until(() => Taken == "40 50 60");
        Assert.Equal("", SignInAgain());
    }

    /// <summary>He reads that the disk is full, makes room, and closes the program.</summary>
    [Fact]
    public void WhatAFullDiskDidNotTakeIsKeptWhereThereIsRoomAtTheEnd()
    {
        var folder = Path.Combine(Folders.Persistent, "Unsent");
        Disk.Write(folder, "");
        Lose(40);
        File.Delete(folder);
        Engine.Hosting.App.Stop();
        Assert.Single(Kept);
    }

    [Fact]
    public void WhoHasNoAccountLeavesNothingBehind()
    {
        SignedInUser.Current.SignOut();
        HandIn(40);
        Assert.DoesNotContain(GeneralSrcOpDataManager.KeptHere, Tip);
        Assert.False(manager.KeepForLater(Run(50), "42", "[VLVR]滴定"));
        Assert.Empty(Kept);
    }
}
