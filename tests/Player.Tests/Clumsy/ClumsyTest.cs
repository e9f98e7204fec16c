using System.Globalization;
using Engine.Animation.Tweens;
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

    /// <summary>The main scene is packed with the program, and not here.</summary>
    private IEnumerable<string> Faults => Errors.Where(static error => !error.Contains("laboratory[cuss]"));

    private static int Kept => Disk.Names(Path.Combine(Folders.Persistent, "Unsent")).Length;

    /// <summary>Opens a sample lesson as one that counts.</summary>
    private QVSrcCell OpenSample(string folder)
    {
        Installation.Current.CourseRoot = Installation.Current.StaticRoot = StationTest.ContentFolder;
        StationTest.WorkAsAuthor();
        var entry = Entry($"""<src id="7-{folder}" name="{folder[..folder.IndexOf('[')]}" url="[VLVR]/{folder}"/>""");
        Show(entry);
        Seconds(1);
        if (MsgWinManager.Instance!.isOpen) Answer("运行程序");
        Seconds(0.5);
        return entry;
    }

    protected void WorkMission(string folder, int number)
    {
        manner = Manner.Of(number);
        var home = Around();
        var entry = OpenSample(folder);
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
            if (done++ == half) DoSomethingElse(window);
            Work(step);
        }
        Seconds(2);
        if (manner.Ending == Ending.HandsIn) Assert.True(mission.FinishedAll);
        else points = mission.Score;
        Assert.Equal(points, mission.Score, 0.06f);
        End(entry, window.actions, () => window.OpenReportWindow(), points, () => window.realtimeScoreText.Text);
        // Whom the end of the session or the machine sends away does not come home.
        if (manner.Ending < Ending.SessionEnds) Assert.Equal(home, Around());
        Assert.False(Faults.Any(), string.Join('\n', Faults));
    }

    /// <summary>Takes what is not its turn yet.</summary>
    /// <returns>What that costs.</returns>
    private float Err(CommonMissionSrc mission)
    {
        if (mission.stepsList.OfType<CommonStep>().LastOrDefault(static step => !step.IsActiveStep && step.stepTrigger is CommonClickableStepTrigger) is not { } later) return 0;
        Click(later.stepTrigger!);
        Assert.Contains("当前步骤不应该做此操作", Tip);
        return later.fullScoreOfStep * Scoring.OutOfTurn;
    }

    /// <summary>In the middle of his work.</summary>
    private void DoSomethingElse(CommonStepsViewer window)
    {
        if (manner.ReadsReport)
        {
            window.OpenReportWindow();
            Seconds(1);
            window.CloseWindow(false);
            Seconds(1);
        }
        if (manner.ReadsEnglish)
            for (var i = 0; i < 2; i++)
            {
                window.OpenWindow(0);
                Seconds(0.5);
                Click(window.languageToggle);
                Seconds(0.5);
                window.CloseWindow(false);
                Seconds(0.5);
            }
        if (!manner.OpensBeside) return;
        Show(Text("说明"));
        GoBack();
        Seconds(1);
    }

    /// <summary>A test is handed in, asked about, or kept, whatever ends it; and all say the same of it.</summary>
    private void End(QVSrcCell entry, ReportActions actions, Action openReport, float points, Func<string> shown)
    {
        switch (manner.Ending)
        {
            case Ending.HandsIn:
                openReport();
                Seconds(1);
                HandIn(actions, entry);
                break;
            case Ending.GoesBack:
            case Ending.OpensAnother:
                if (manner.Ending == Ending.OpensAnother)
                {
                    Show(Text("说明"));
                    GoBack();
                }
                GoBack();
                Assert.True(MsgWinManager.Instance!.isOpen, "nobody asks about the test");
                Answer("去提交");
                Seconds(1);
                HandIn(actions, entry);
                break;
            case Ending.SignsOut:
                var left = false;
                Hub.AskAndLeave(() => left = true);
                Seconds(0.6);
                Assert.True(MsgWinManager.Instance!.isOpen && !left, "nobody asks about the test");
                Answer("去提交");
                Seconds(1);
                HandIn(actions, entry);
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
        var record = Taken.Single();
        Assert.Equal(MathF.Round(points), float.Parse($"{record["score"]}", CultureInfo.InvariantCulture), 1f);
        Assert.Equal(float.Parse(shown(), CultureInfo.InvariantCulture), points, 0.06f);
        GoBack();
        Seconds(1);
        Assert.False(MsgWinManager.Instance!.isOpen, MsgWinManager.Instance.tipsText.Text);
        Assert.Empty(Open);
    }

    private void HandIn(ReportActions actions, QVSrcCell entry)
    {
        var gate = new TaskCompletionSource();
        switch (manner.Line)
        {
            case Line.Silent: Server.On(HandInPath).Times(1).After(gate.Task); break;
            case Line.Refused: Server.On(HandInPath).Times(1).Answer(200, """{"code":17}"""); break;
            case Line.Away: Server.On(HandInPath).Times(1).Refuse(); break;
        }
        Submit();
        if (manner.Line == Line.Silent)
        {
            Seconds(3);
            gate.SetResult();
        }
        Until(() => actions.submitDataBtn.IsInteractable);
        if (manner.Line is Line.Refused or Line.Away)
        {
            Assert.False(entry.haveSubmitOpDataToVLVRServer);
            Assert.Equal(1, Kept);
            Submit();
            Until(() => actions.submitDataBtn.IsInteractable);
        }
        Assert.True(entry.haveSubmitOpDataToVLVRServer, Tip);
        Assert.Equal(0, Kept);

        void Submit()
        {
            Click(actions.submitDataBtn);
            Frames(2);
            // Not all is done.
            if (MsgWinManager.Instance!.isOpen) Answer("现在提交");
        }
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
