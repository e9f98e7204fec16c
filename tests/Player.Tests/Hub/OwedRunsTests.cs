using System.Globalization;
using System.Text.RegularExpressions;
using Engine.Base;
using Engine.Files;
using Engine.Hosting;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using Player.CourseModel.Records;
using Player.Hub;
using Player.Missions;
using Player.Quizzes;
using Player.Shell;
using Player.TaskFlow;

namespace Player.Tests.Hub;

/// <summary>
/// Two learners take turns at one machine, whose tests of every kind go to the school and to two national platforms, in any order
/// of what can happen to them: each server that is owed a run gets it once from the account that it knows, or it waits for that
/// learner alone, a better result never gives way, and what he reads of it is true.
/// </summary>
public sealed partial class OwedRunsTests : PlayerTest
{
    private const string School = "vlvr", Experiments = "ilabx", Smart = "smartedu", NotArrived = "没有提交成功";

    private sealed record Learner(string Account, string Outside);

    private static readonly Learner[] Learners = [new("student", "2024001"), new("anna", "2024002")];

    /// <summary>Of each kind that is scored, and by their addresses; platforms know all but the quiz, which has no report for them.</summary>
    private static readonly Dictionary<string, string> Addresses = new() { ["one"] = "one[iani]", ["two"] = "two[iani]", ["flow"] = "flow[gtf]", ["tour"] = "tour.pano", ["quiz"] = "quiz.qzx" };
    private static readonly string[] Lessons = [.. Addresses.Keys];

    /// <summary>Whose run has begun at a time, and of what.</summary>
    private readonly Dictionary<long, (Learner Learner, string Lesson)> runs = [];

    /// <summary>What each server was asked to take, or is to be asked, with its points; by the second in which the run began.</summary>
    private readonly Dictionary<(string Server, long Begun), int> owed = [];

    /// <summary>Tests that their learner has said he will hand in.</summary>
    private readonly Dictionary<long, (string Server, int Points)> promised = [];

    /// <summary>Tests that their learner has handed in himself: also one that is worse than what is there.</summary>
    private readonly HashSet<long> wanted = [];
    private readonly List<string> story = [];
    private Random chance = new(0);
    private Learner learner = Learners[0];

    /// <summary>The platform that has sent the learner here, and for which lesson; else he is signed in at the school.</summary>
    private string sentBy = "", asked = "";

    /// <summary>What there is to do: few things, so that he does them again.</summary>
    private string[] course = [];

    /// <summary>The last tip.</summary>
    private string read = "";

    public static IEnumerable<TheoryDataRow<int>> Numbers => Games.Rows(2);

    private static ActiveSrcListManager Hub => ActiveSrcListManager.Instance!;
    private static MsgWinManager Box => MsgWinManager.Instance!;
    private static StringInputWinManager Form => StringInputWinManager.Instance!;

    [Theory]
    [MemberData(nameof(Numbers))]
    public void EachServerGetsWhatItIsOwedFromItsOwnLearner(int number)
    {
        chance = new(number);
        course = [Lessons[chance.Next(4)], Lessons[chance.Next(5)]];
        // Half of them have trouble from the start.
        foreach (var server in moods.Keys) moods[server] = (Mood)Math.Max(0, chance.Next(8) - 3);
        try
        {
            Start();
            for (var i = 15 + chance.Next(25); i > 0; i--)
            {
                Act();
                Check();
            }
            Settle();
        }
        catch (Exception e) { Assert.Fail($"{number}: {string.Join("; ", story)}\n{e.Message}\n{string.Join('\n', e.StackTrace!.Split('\n').Where(static line => line.Contains(nameof(OwedRunsTests))))}"); }
    }

    private void Tell(string what) => story.Add(what);

    // The program, from its start to its end.

    private void Start()
    {
        learner = Learners[chance.Next(2)];
        sentBy = chance.Next(4) switch { 0 => Experiments, 1 => Smart, _ => "" };
        asked = course[0];
        Begin();
    }

    private void Begin()
    {
        Tell($"{learner.Account} comes{(sentBy.Length > 0 ? $" for {asked} from {sentBy}" : "")}");
        SystemSetting.Args = sentBy.Length == 0 ? "" : $"ext={sentBy}&src={asked}-score{(sentBy == Experiments ? "&ticket=" + experiments.HandOver(learner.Outside) : "")}";
        BuiltInScenes.Load(0);
        Enter();
    }

    private void Enter()
    {
        Until(static () => SystemSetting.netSystemSettingLoaded && WebRequestUtility.hostUrl != "");
        if (sentBy.Length == 0) SignIn();
        else Until(() => ActiveSrcListManager.Instance != null && Hub.CurActiveSrcCell is { Loaded: true });
        Pass(10);
    }

    private void SignIn()
    {
        Seconds(1);
        (LoginManagerUI.Instance!.acountIF.Text, LoginManagerUI.Instance.passwordIF.Text) = (learner.Account, "sample");
        LoginManagerUI.Instance.enterBtn.Submit();
        Until(static () => Installation.Current.Start.MainSceneLoaded && ActiveSrcListManager.Instance != null);
        Pass(10);
    }

    /// <summary>The program begins anew on the same machine, some time later.</summary>
    /// <param name="cut">Nothing was written at its end.</param>
    private void Restart(bool cut = false, int days = 0)
    {
        var place = Path.Combine(Folders.Persistent, "Unsent");
        var left = !cut ? [] : FilesIn(place).ToDictionary(static file => file, File.ReadAllBytes);
        var now = Time.UtcMilliseconds;
        HearNoMore();
        App.Stop();
        while (cut && Directory.Exists(place))
        {
            // Those that are gone may still be clearing up.
            try { Directory.Delete(place, recursive: true); }
            catch (IOException) { Thread.Sleep(1); }
        }
        App.Start(Options with { LearnerFolder = LearnerFolder });
        // Those that held them are gone; here, they may still be clearing up.
        foreach (var (file, content) in left) Disk.Write(Path.GetDirectoryName(file) == place ? file : file.Replace(Path.GetFileNameWithoutExtension(file), Guid.NewGuid().ToString("N")), content);
        Launch.Current.AuthorsFolder = Path.Combine(StationTest.ContentFolder, "own");
        Launcher.Opener = static _ => { };
        App.Frame(Math.Max(0, now - Time.UtcMilliseconds) / 1000.0 + 2 + days * 86400);
    }

    /// <summary>Soon nobody is there any more to whom a server could say that it has taken a run.</summary>
    /// <param name="surely">He may just be handing something in.</param>
    private void HearNoMore(bool surely = false)
    {
        if (!surely && GeneralSrcOpDataManager.Instance is var manager && (manager == null || !manager.IsSubmittingSrcOpData)) return;
        lock (owed)
            foreach (var run in from server in moods.Keys from begun in runs.Keys select (server, begun)) unsaid[run] = unsaid.GetValueOrDefault(run) + 1;
    }

    /// <summary>Frames in which every test that counts is noted.</summary>
    private void Pass(int frames)
    {
        for (var i = 0; i < frames && !App.QuitRequested; i++)
        {
            Frames();
            foreach (var (entry, run) in Going()) runs[run.StartTimeStamp / 1000] = (learner, entry.Name);
            Read();
        }
    }

    /// <summary>What the learner is told of a run is true when he reads it.</summary>
    private void Read()
    {
        if (TipsWinManager.Instance is var tips && tips == null || tips.tipsString == read) return;
        read = tips.tipsString;
        var named = Array.Find(Lessons, lesson => read.Contains($"“{lesson}”", StringComparison.Ordinal));
        var there = Taken().Select(static run => run.Begun).Where(IsMeant);
        if (read.Contains("现已提交") || read.Contains("均已提交") || read.StartsWith("已提交", StringComparison.Ordinal)) Assert.True(there.Any(), "it is not there: " + read);
        // It may still have arrived.
        else if (read.Contains("已保存在这台电脑上") || read.Contains("仍未被接收")) Assert.True(there.Concat(Kept().Select(static run => run.Begun).Where(IsMeant)).Any(), "it is lost: " + read);

        // Where none is named, the next learner may be there already.
        bool IsMeant(long begun) => named is null || runs[begun] == (learner, named);
    }

    private static IEnumerable<(QVSrcCell Entry, SrcOpDataContainer Run)> Going()
    {
        if (ActiveSrcListManager.Instance == null) yield break;
        foreach (var entry in Hub.activeSrcCellList)
            if (ClosingQuestion.IsScored(entry) && !entry.Loading && SrcOpDataContainer.Of(entry.Visit) is { HasBegun: true } run) yield return (entry, run);
    }

    // What the learner does, and what happens to him.

    private void Act()
    {
        // The main scene goes when the start scene stands.
        if (!App.QuitRequested && Consent.Current.Rests && ActiveSrcListManager.Instance != null)
        {
            HearNoMore();
            Until(static () => ActiveSrcListManager.Instance == null);
        }
        if (App.QuitRequested) Leave();
        else if (ActiveSrcListManager.Instance == null) ComeNext();
        else if (Form.isOpen) Type(mayGiveUp: true);
        else if (Box.isOpen) Answer();
        else if (Hub.activeSrcCellList.Count == 0) Open(course[chance.Next(2)]);
        else switch (chance.Next(22))
            {
                case 0: Open(course[chance.Next(2)]); break;
                case < 8: Work(); break;
                case < 14: HandIn(chance.Next(3)); break;
                case 14: Go("back", static () => { if (Hub.backBtn.Interactable) Hub.backBtn.Submit(); }, all: false); break;
                case 15: Go("close", App.AskToQuit, all: true); break;
                case 16: Go("sign out", static () => TaskTurnOff.Instance!.BackIndexFunc(), all: true); break;
                case < 20:
                    var server = moods.Keys.ElementAt(chance.Next(3));
                    moods[server] = (Mood)chance.Next(5);
                    Tell($"{server} {moods[server]}");
                    break;
                default: EndUnasked(chance.Next(sentBy.Length > 0 ? 1 : 0, 3)); break;
            }
        Pass(chance.Next(3) switch { 0 => 1 + chance.Next(5), 1 => 30, _ => 100 });
        // Mostly he waits for an answer.
        if (chance.Next(4) > 0 && !moods.ContainsValue(Mood.IsSilent)) Until(static () => GeneralSrcOpDataManager.Instance is var manager && (manager == null || !manager.IsSubmittingSrcOpData));
    }

    private void Leave()
    {
        Tell("the program ends");
        Restart();
        Start();
    }

    /// <summary>Somebody has signed out, and the program goes on.</summary>
    private void ComeNext()
    {
        learner = Learners[chance.Next(2)];
        Tell($"{learner.Account} comes next");
        Enter();
    }

    private void Open(string lesson)
    {
        if (sentBy.Length > 0 || Hub.activeSrcCellList.Exists(entry => entry.Name == lesson)) return;
        Tell("open " + lesson);
        var entry = CourseSrcUtility.MakeSrcCell(Xml.Parse($"<src id='{lesson}-score' name='{lesson}' url='[VLVR]/{Addresses[lesson]}'/>").DocumentElement!, "");
        foreach (var info in ExtDataServerInfo.ReadAll(Json.Parse(InfosOf(lesson)))) entry.SetExtDataServerInfo(info);
        Hub.OpenSrcCell(entry);
        Until(() => entry.Loaded || Box.isOpen);
        Pass(80);
    }

    private static T? Part<T>(QVSrcCell entry) where T : Component => entry.MyMainBody is var body && body != null ? body.GetBelow<T>(inactiveToo: true) : null;

    /// <summary>As its learner sees them.</summary>
    private static int PointsOf(QVSrcCell entry) => (int)MathF.Round(
        Part<QuizRun>(entry) is var quiz && quiz != null ? quiz.sheet!.Worth : Part<TaskFlowSrc>(entry) is var flow && flow != null ? flow.Score : Part<CommonMissionSrc>(entry)!.Score);

    /// <summary>Begins, or does half of the work, or a quarter; in a quiz perhaps wrong.</summary>
    private void Work()
    {
        if (Hub.CurActiveSrcCell is not { Loaded: true } entry) return;
        if (Part<QuizRun>(entry) is var quiz && quiz != null)
        {
            var (window, answered) = (QuizManager.Instance!, quiz.sheet!.List.Count - quiz.sheet.Unanswered);
            if (!quiz.sheet.HasBegun) window.examinationBtn.Submit();
            else if (answered == 20) window.submitBtn.Submit();
            else for (var (page, right) = (answered, chance.Next(3) > 0); page < Math.Max(10, answered + 5); page++)
            {
                window.JumpPage(page);
                window.ChooseAnswer(right ? 0 : 1, true);
            }
        }
        else if (Part<TaskFlowSrc>(entry) is var flow && flow != null)
        {
            var task = flow.CurTaskNum;
            if (!flow.Started)
            {
                flow.myTaskStepViewer!.myMissionStatusWin.examToggle.IsOn = true;
                flow.myTaskStepViewer.myMissionStatusWin.startBtn.Submit();
            }
            // What he has just handed in may end the program.
            else while (!App.QuitRequested && flow != null && !flow.FinishedAll && flow.CurTaskNum == task)
            {
                if (flow.CurStep() is QVOperableTriggerStep { IsFinished: false } step) step.myStepTrigger!.ExecuteTrigger(null);
                Pass(1);
            }
        }
        else if (Part<CommonMissionSrc>(entry) is var mission && mission != null)
        {
            if (!mission.Started) mission.StartMission();
            else if (new[] { "First", "Second", "Third" }.Select(thing => mission.Owner.Find(thing)!).FirstOrDefault(static thing => !thing.Active) is { } next) next.Active = true;
        }
        else return;
        Pass(70);
        // A test that he has just handed in may let him go.
        if (ActiveSrcListManager.Instance != null && Hub.activeSrcCellList.Contains(entry)) Tell($"work {entry.Name} {PointsOf(entry)}");
    }

    private void HandIn(int to)
    {
        if (Hub.CurActiveSrcCell is not { Loaded: true } entry || !Going().Any(going => going.Entry == entry)) return;
        // That is handed in on the way out.
        if (Part<QuizRun>(entry) != null)
        {
            Go("back", static () => Hub.backBtn.Submit(), all: false);
            return;
        }
        var page = entry.MySrcUICell!.Owner.GetBelow<IReportContentScrollViewer>(inactiveToo: true)!;
        page.OpenReportWindow();
        Pass(3);
        var actions = ((Component)page).Owner.GetBelow<ReportActions>(inactiveToo: true)!;
        var button = to == 0 ? actions.submitDataBtn : to == 1 ? actions.submitToILabxBtn : actions.submitToSmartBtn;
        if (PointsOf(entry) < 1 || !button.IsInteractable) return;
        Tell($"hand in {PointsOf(entry)} to {moods.Keys.ElementAt(to)}");
        wanted.Add(SrcOpDataContainer.Of(entry.Visit)!.StartTimeStamp / 1000);
        button.Submit();
        Pass(2);
        if (Box.isOpen && Box.tipsText.Text.StartsWith("还没有全部完成", StringComparison.Ordinal)) Box.btn1.Submit();
    }

    private void Type(bool mayGiveUp)
    {
        if (mayGiveUp && chance.Next(5) == 0)
        {
            Tell("no account");
            Form.cancelBtn!.Submit();
            return;
        }
        Tell("type account");
        (Form.inputFields[0]!.Text, Form.inputFields[1]!.Text) = (learner.Outside, "sample");
        Form.enterBtn.Submit();
    }

    private void Answer()
    {
        Pass(70);
        if (!Box.isOpen) return;
        var text = Box.tipsText.Text;
        if (text.Contains(NotArrived))
        {
            AnswerAboutLost(text, mayThrowAway: true);
            return;
        }
        var buttons = new[] { Box.btn1, Box.btn2, Box.cancelBtn }.Where(static button => button != null && button.Owner.Active).ToList();
        var button = buttons[chance.Next(buttons.Count)]!;
        var answer = button.Owner.GetBelow<Label>()!.Text;
        Tell($"{answer} to {text[..Math.Min(20, text.Length)]}");
        var open = Installation.Current.Receiver.AsUsual(() => Owing()).ConvertAll(static run => run.Begun);
        // He may go at once.
        if (answer != "取消") HearNoMore();
        button.Submit();
        if (answer is not ("去提交" or "不提交")) return;
        // Whoever wants to hand it in is not let go before it is there or kept, unless he thinks better of it.
        open.ForEach(begun => promised.Remove(begun));
        Pass(2);
        if (answer == "去提交" && !App.QuitRequested && !Consent.Current.Rests)
            foreach (var (begun, points) in Installation.Current.Receiver.AsUsual(() => Owing(all: false)))
            {
                promised[begun] = (Usual, points);
                wanted.Add(begun);
            }
    }

    [GeneratedRegex("“(.+?)”（([0-9]+) 分")]
    private static partial Regex Offer();

    /// <summary>He hands in what is better than what is there.</summary>
    private void AnswerAboutLost(string text, bool mayThrowAway)
    {
        var offers = Offer().Matches(text).Select(static match => (Lesson: match.Groups[1].Value, Points: int.Parse(match.Groups[2].Value, CultureInfo.InvariantCulture))).ToList();
        Tell($"asked about {string.Join(' ', offers)}");
        var kept = Kept().ToList();
        // Two of them may have kept the same.
        var servers = moods.Keys.Where(server => offers.TrueForAll(offer => kept.Exists(run => run.Server == server && run.Account == AccountAt(server, learner) && runs[run.Begun].Lesson == offer.Lesson && run.Points == offer.Points))).ToList();
        Assert.NotEmpty(servers);
        var better = offers.FindAll(offer => servers.TrueForAll(server => offer.Points >= There(server, learner, offer.Lesson)));
        if (mayThrowAway && chance.Next(4) == 0)
        {
            Tell("later");
            Box.Cancel();
        }
        else if (better.Count == offers.Count && !(mayThrowAway && chance.Next(4) == 0))
        {
            Tell("hand in");
            Box.btn1.Submit();
        }
        else
        {
            Tell(offers.Count > 1 ? "one by one" : "throw away");
            Box.btn2.Submit();
            Pass(2);
            foreach (var gone in kept.Except(Kept()))
            {
                Assert.Equal(learner, runs[gone.Begun].Learner);
                lock (owed) owed.Remove((gone.Server, gone.Begun));
            }
        }
        Pass(30);
    }

    private static bool AccessTo(string server) => GeneralSrcOpDataManager.Instance!.Owner.GetAll<OutsideAdapter>().Any(adapter => adapter.ServerId == server && adapter.haveLogined);

    private string Usual => sentBy.Length > 0 ? sentBy : School;

    /// <summary>The tests that are open and that the school, or the platform that has sent the learner, has not got yet.</summary>
    private List<(long Begun, int Points)> Owing(bool all = true) => [.. Going().Where(going => (all || going.Entry == Hub.CurActiveSrcCell) && !ClosingQuestion.IsHandedIn(going.Entry))
        // Whom one platform has sent, and who has handed in at the other one, is asked no more.
        .Where(going => sentBy.Length == 0 || going.Entry.haveSubmitOpDataToExtServerNames.Count == 0)
        .Select(static going => (going.Run.StartTimeStamp / 1000, going.Run.IsHandedIn ? going.Run.opData!.score : PointsOf(going.Entry)))
        .Where(static run => run.Item2 > 0)];

    /// <summary>He wants to leave, and is asked if that would lose something.</summary>
    /// <param name="all">All that is open.</param>
    private void Go(string how, Action go, bool all)
    {
        var owing = Installation.Current.Receiver.AsUsual(() => Owing(all));
        Tell(how);
        go();
        Assert.True(owing.Count == 0 || Box.isOpen || !all && !Hub.backBtn.Interactable, "nobody asks about the test");
    }

    /// <summary>Nobody can be asked: the school ends the session, the machine is shut down, or the power fails.</summary>
    private void EndUnasked(int how)
    {
        var usual = Usual;
        // What is judged lies on the disk some seconds later.
        if (how == 2) Pass(330);
        if (App.QuitRequested || ActiveSrcListManager.Instance == null) return;
        // What is on its way lies there for the one who gets it; for the others it is copied again afterwards.
        if (how == 2 && GeneralSrcOpDataManager.Instance!.IsSubmittingSrcOpData) return;
        var open = Installation.Current.Receiver.AsUsual(() => usual == School || AccessTo(usual) ? Owing() : []);
        Tell($"{(how == 0 ? "session ends" : how == 1 ? "machine ends" : "power fails")} over {string.Join(' ', open)}");
        if (how == 2) Until(() => open.TrueForAll(run => Kept().Any(kept => kept.Server == usual && kept.Begun == run.Begun && kept.Points == run.Points)));
        lock (owed)
            foreach (var (begun, points) in open) owed[(usual, begun)] = points;
        promised.Clear();
        HearNoMore(surely: how == 0);
        if (how == 0) Hub.LeaveEndedSession(static () => BuiltInScenes.StartAgain());
        else if (how == 1) App.EndWithSystem();
        else
        {
            Restart(cut: true);
            Start();
        }
    }

    private void Check()
    {
        arrived.UnionWith(Taken().Select(static run => (run.Server, run.Begun)));
        var wrong = string.Join(", ", Misplaced());
        Assert.True(wrong.Length == 0, wrong);
    }

    /// <summary>All servers work again, and everybody comes once more.</summary>
    private void Settle()
    {
        foreach (var server in moods.Keys) moods[server] = Mood.Takes;
        Tell("all is well");
        if (!App.QuitRequested && ActiveSrcListManager.Instance != null) EndUnasked(1);
        for (var round = 0; round < 4 && Kept().ToList() is { Count: > 0 } kept; round++)
            foreach (var (server, who, lesson) in kept.Select(run => (run.Server, runs[run.Begun].Learner, run.Server == School ? "" : runs[run.Begun].Lesson)).Distinct())
            {
                Restart(days: 1);
                (learner, sentBy, asked) = (who, server == School ? "" : server, lesson);
                Begin();
                if (sentBy.Length > 0) Until(() =>
                {
                    if (Form.isOpen) Type(mayGiveUp: false);
                    return AccessTo(sentBy);
                });
                for (var quiet = 0; quiet < 150; quiet++)
                {
                    Pass(1);
                    if (!Box.isOpen && !GeneralSrcOpDataManager.Instance!.IsSubmittingSrcOpData && !GeneralSrcOpDataManager.Instance.IsLooking) continue;
                    quiet = 0;
                    if (!Box.isOpen) Thread.Sleep(1);
                    else if (Box.btn1.Interactable) AnswerAboutLost(Box.tipsText.Text, mayThrowAway: false);
                }
                Check();
            }
        Assert.Empty(Kept());
        foreach (var (begun, (server, points)) in promised) owed.TryAdd((server, begun), points);
        foreach (var run in owed)
        {
            var (who, lesson) = runs[run.Key.Begun];
            // What had arrived he may have replaced himself.
            Assert.True(There(run.Key.Server, who, lesson) >= run.Value || arrived.Contains(run.Key) && wanted.Contains(Last(run.Key.Server, who, lesson).Begun), $"{who.Account}'s {run.Value} points in {lesson} are not at {run.Key.Server}, but {There(run.Key.Server, who, lesson)}");
        }
    }
}
