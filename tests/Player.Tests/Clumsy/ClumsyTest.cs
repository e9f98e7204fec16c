using System.Globalization;
using Engine.Audio;
using Engine.Base;
using Engine.Files;
using Engine.Hosting;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tests;
using Player.Core;
using Player.CourseModel;
using Player.CourseModel.Records;
using Player.Judging;
using Player.Missions;
using Player.Tests.Hub;

namespace Player.Tests.Clumsy;

/// <summary>
/// A learner who knows the work and is never careful, signed in at the sample platform. Whatever he does: who does all right has
/// all points, a mistake costs once and is told, and what the window, the report and the record say arrives at the server.
/// </summary>
public abstract partial class ClumsyTest : ReportTest
{
    private const string HandInPath = "/user/submitSrcOpData";

    private Manner manner = Manner.Of(0);

    protected ClumsyTest() => Screen.Resize(1366, 749);

    /// <summary>The main scene is packed with the program, and not here; nor are the services of a talk.</summary>
    private IEnumerable<string> Faults => Errors.Where(static error => !error.Contains("laboratory[cuss]") && !error.Contains("(127.0.0.1:9802)"));

    private static int Kept => Disk.Names(Path.Combine(Folders.Persistent, "Unsent")).Length;

    /// <summary>Opens a sample lesson as its course lists it.</summary>
    protected QVSrcCell OpenSample(string address, string id = "7-score")
    {
        Installation.Current.CourseRoot = Installation.Current.StaticRoot = address.EndsWith(".pano") ? PackTour(address) : StationTest.ContentFolder;
        StationTest.WorkAsAuthor();
        // Some sit before an old screen, which is hardly wider than high. Who has turned there has to turn back.
        if (manner is { LooksRound: false } && manner.Number % 3 == 2) Screen.Resize(1280, 1005);
        var entry = Entry($"""<src id="{id}" name="练习" url="[VLVR]/{address}"/>""");
        Show(entry);
        Seconds(1);
        if (MsgWinManager.Instance!.isOpen) Answer("运行程序");
        Seconds(0.5);
        return entry;
    }

    protected void WorkMission(string address, int number)
    {
        manner = Manner.Of(number);
        var home = Around();
        var entry = OpenSample(address);
        var mission = World.First<CommonMissionSrc>()!;
        var window = mission.myCommonStepViewer!;
        if (manner.LooksRound) LookRound();
        Click(window.isExamToggle);
        Click(window.missionStartBtn);
        Seconds(1);
        var (points, done, half) = (100f, 0, mission.stepsList.Count / 2);
        if (manner.ErrsFirst) points -= Err(mission);
        while (mission.stepsList.Find(static step => step.IsActiveStep && !step.IsFinished) is { } step && (manner.Ending == Ending.HandsIn || done < half))
        {
            Seconds(2);
            if (manner.LooksRound) LookRound(mission.stepsList.OfType<CommonStep>().LastOrDefault(other => other != step && !other.IsActiveStep)?.stepTrigger);
            if (done++ == half) DoSomethingElse(() => window.OpenReportWindow(), window.languageToggle.Owner, () => window.OpenWindow(0), () => window.CloseWindow(false));
            if (IsInTour) GoTo(step);
            if (!step.IsFinished) Work(step);
            if (manner.TakesBack && TakeBack(mission, step)) Work(step);
        }
        Seconds(2);
        if (manner.Ending == Ending.HandsIn) Assert.True(mission.FinishedAll);
        else points = manner.ErrsFirst ? mission.Score : mission.stepsList.Where(static step => step.IsFinished).Sum(static step => step.fullScoreOfStep);
        Assert.Equal(points, mission.Score, 0.06f);
        End(entry, window.actions, () => window.OpenReportWindow(), points, window.realtimeScoreText, window.sheet.scoreText!);
        if (manner is { PractisesAfterwards: true, Ending: < Ending.SignsOut }) Practise(address);
        ComeHome(home);
    }

    /// <summary>The same once more, and not as a test: nobody asks about it, and what was handed in stays.</summary>
    private void Practise(string address)
    {
        OpenSample(address);
        var mission = World.First<CommonMissionSrc>()!;
        Assert.DoesNotContain(mission.stepsList, static step => step.IsFinished);
        Click(mission.myCommonStepViewer!.missionStartBtn);
        Seconds(3);
        var step = mission.stepsList.Find(static step => step.IsActiveStep)!;
        if (IsInTour) GoTo(step);
        Work(step);
        GoBack();
        Seconds(1);
        Assert.False(MsgWinManager.Instance!.isOpen, MsgWinManager.Instance.tipsText.Text);
        Assert.Equal((1, 0), (Taken.Count(), Kept));
    }

    /// <returns>Whether its author lets it be taken back, and the mission has not ended with it.</returns>
    private bool TakeBack(CommonMissionSrc mission, CommonStepBase step)
    {
        if (mission.FinishedAll) return false;
        var window = mission.myCommonStepViewer!;
        window.OpenWindow(1);
        Seconds(0.7);
        var undo = RowOf(mission, step).Find("StatusPanels/UndoBtn")!.Get<Button>()!;
        var may = undo.Interactable;
        if (may)
        {
            Click(undo);
            Answer("确定");
            Assert.True(step is { IsFinished: false, IsActiveStep: true }, $"{step.stepName} is not taken back");
        }
        else window.CloseWindow(false);
        Seconds(2);
        return may;
    }

    private static SceneObject RowOf(CommonMissionSrc mission, CommonStepBase step) =>
        mission.myCommonStepViewer!.stepGroupItemParent.GetAllBelow<StepRow>()[mission.stepsList.IndexOf(step)].Owner;

    /// <summary>Takes what is not its turn yet. Where there is no such thing, he has a step done for him.</summary>
    /// <returns>What that costs.</returns>
    private float Err(CommonMissionSrc mission)
    {
        // A finger may have meant what lies beside it.
        if (!manner.ByFinger && mission.stepsList.OfType<CommonStep>().LastOrDefault(static step => !step.IsActiveStep && step.stepTrigger is CommonClickableStepTrigger { Enabled: true, WaitsForClick: false }) is { } later)
        {
            Click(later.stepTrigger!);
            Assert.Contains("当前步骤不应该做此操作", Tip);
            return later.fullScoreOfStep * Scoring.OutOfTurn;
        }
        var (window, now) = (mission.myCommonStepViewer!, mission.stepsList.Find(static step => step.IsActiveStep)!);
        if (IsInTour) GoTo(now);
        window.OpenWindow(1);
        Seconds(0.7);
        Click(RowOf(mission, now).Find("StatusPanels/AutoBtn")!.Get<Button>());
        Answer("确定");
        for (var i = 0; i < 60 && !now.IsFinished; i++) Seconds(0.5);
        Assert.Contains(Scoring.DoneNote, now.srcOpStep.scoringModel);
        return now.fullScoreOfStep * Scoring.DoneForLearner;
    }

    /// <summary>In the middle of his work.</summary>
    /// <param name="openLanguage">Brings up the window in which he can switch it.</param>
    private void DoSomethingElse(Action openReport, SceneObject language, Action openLanguage, Action close)
    {
        if (manner.ReadsReport)
        {
            openReport();
            Seconds(1);
            close();
            Seconds(1);
        }
        if (manner.ReadsEnglish)
            for (var i = 0; i < 2; i++)
            {
                openLanguage();
                Seconds(0.5);
                Click(language.GetBelow<Toggle>());
                Seconds(0.5);
                close();
                Seconds(0.5);
            }
        if (manner.OpensBeside) OpenBeside();
    }

    /// <summary>Something to read, or a model that comes before the lesson; and back.</summary>
    private void OpenBeside()
    {
        Show(manner.Number % 2 == 0 ? Text("说明") : Authored("零件[cuso]", """<Object name="Part"> <CustomObjSrc /> <MeshRenderer mesh="box 1" material="steel" /> </Object>"""));
        GoBack();
        Seconds(1);
    }

    /// <summary>A test is handed in, asked about, or kept, whatever ends it; and all say the same of it.</summary>
    /// <param name="openReport">None where nothing has to be looked through: whoever wants to hand in has done so.</param>
    private void End(QVSrcCell entry, ReportActions actions, Action? openReport, float points, params Label[] shown)
    {
        switch (manner.Ending)
        {
            case Ending.HandsIn:
                openReport?.Invoke();
                Seconds(1);
                HandIn(actions, entry);
                break;
            case Ending.GoesBack:
                Leave(GoBack);
                break;
            case Ending.OpensAnother:
                OpenBeside();
                Leave(GoBack);
                break;
            case Ending.SignsOut:
                var left = false;
                Leave(() =>
                {
                    Hub.AskAndLeave(() => left = true);
                    Assert.False(left, "nobody asks about the test");
                });
                Seconds(0.5);
                Assert.True(left, "he is not let go, and the test is handed in");
                break;
            case Ending.SessionEnds:
                Hub.LeaveEndedSession(static () => { });
                Assert.Equal(1, Kept);
                return;
            case Ending.MachineEnds:
                App.EndWithSystem();
                Assert.Equal(1, Kept);
                return;
        }
        Assert.Equal(points, float.Parse($"{Taken.Single()["score"]}", CultureInfo.InvariantCulture), 0.56f);
        foreach (var label in shown)
            if (label != null) Assert.Equal(points, float.Parse(label.Text, CultureInfo.InvariantCulture), 0.06f);
        GoBack();
        Seconds(1);
        Assert.False(MsgWinManager.Instance!.isOpen, MsgWinManager.Instance.tipsText.Text);
        Assert.Empty(Open);

        void Leave(Action leave)
        {
            if (openReport is null) HandIn(entry, Ask, static () => !GeneralSrcOpDataManager.Instance!.IsSubmittingSrcOpData);
            else
            {
                Ask();
                Seconds(1);
                HandIn(actions, entry);
            }

            void Ask()
            {
                leave();
                // He has answered it before, and his pointer is still there.
                Seconds(1.1);
                Assert.True(MsgWinManager.Instance!.isOpen, "nobody asks about the test");
                Answer("去提交");
            }
        }
    }

    private void HandIn(ReportActions actions, QVSrcCell entry) => HandIn(entry, () =>
    {
        Click(actions.submitDataBtn);
        Frames(2);
        // Not all is done.
        if (MsgWinManager.Instance!.isOpen) Answer("现在提交");
    }, () => actions.submitDataBtn.IsInteractable);

    /// <param name="isAnswered">He may try again, if he has to.</param>
    private void HandIn(QVSrcCell entry, Action submit, Func<bool> isAnswered)
    {
        var gate = new TaskCompletionSource();
        switch (manner.Line)
        {
            case Line.Silent: Server.On(HandInPath).Times(1).After(gate.Task); break;
            case Line.Refused: Server.On(HandInPath).Times(1).Answer(200, """{"code":17}"""); break;
            case Line.Away: Server.On(HandInPath).Times(1).Refuse(); break;
        }
        submit();
        if (manner.Line == Line.Silent)
        {
            Seconds(3);
            gate.SetResult();
        }
        Until(isAnswered);
        if (manner.Line is Line.Refused or Line.Away)
        {
            Assert.False(entry.haveSubmitOpDataToVLVRServer);
            Assert.Equal(1, Kept);
            submit();
            Until(isAnswered);
        }
        Assert.True(entry.haveSubmitOpDataToVLVRServer, Tip);
        Assert.Equal(0, Kept);
    }

    /// <summary>All is as it was before he came, and nothing has gone wrong meanwhile. Whom the end of the session or the machine sends away does not come home.</summary>
    private void ComeHome(string home)
    {
        if (manner.Ending < Ending.SessionEnds) Assert.Equal(home, Around());
        Assert.False(Faults.Any(), string.Join('\n', Faults));
    }

    /// <summary>What stands around the learner at home: scenes, windows, films and sounds.</summary>
    private static string Around()
    {
        Seconds(1);
        return string.Join('\n', World.Roots.ToArray().Where(static root => root.Active && !root.Survives).Select(static root => root.Name)
            .Concat(World.All<Engine.Interface.Window>().Where(static window => window.IsOpen && window.Owner.Name != "TipsWin").Select(static window => "window " + window.Owner.Name))
            .Concat(World.All<PlayedComponent>().Where(static played => played.IsPlaying).Select(static played => "playing " + played.Owner.Name)).Order(StringComparer.Ordinal));
    }
}
