using Engine.Base;
using Engine.Hosting;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using Player.CourseModel.Records;
using Player.Media;
using Player.Missions;

namespace Player.Hub;

// What the learner is asked before a resource closes, or the program with all that is open.
public sealed partial class ActiveSrcListManager
{
    private const double SecondsBetweenCopies = 5;
    private const string OnItsWay = "正在提交，请稍候";

    private double nextCopy;

    /// <summary>The learner goes back by one thing: what a lesson shows in a window lies before the lesson, which may lose all that he has done.</summary>
    public void GoBack()
    {
        var panel = MultiMediaWindowController.instance;
        var shown = curActiveSrcCell is { } front && OpenResources.RoleOf(front) != SceneRole.None && panel != null ? panel.Owner.GetAllBelow<QVWindow>().FindLast(static window => window.isOpen) : null;
        if (shown != null) shown.closeSelfWithCallBack();
        else RemoveCurFocusSrcCell();
    }

    /// <summary>Closes the resource in front, and asks first if that would lose a run or end the program's only purpose.</summary>
    public void RemoveCurFocusSrcCell() => LeaveFront(byPageKey: false);

    /// <summary>The same by a key that is meant for slides: whoever is in the middle of something may have wanted to turn a page.</summary>
    public void LeaveByPageKey() => LeaveFront(byPageKey: true);

    private void LeaveFront(bool byPageKey)
    {
        if (curActiveSrcCell is not { } front) return;
        var question = ClosingQuestion.Of(front, activeSrcCellList.Count == 1) ?? (byPageKey ? ClosingQuestion.OfPageKey(front) : null);
        // Where the home screen is behind it, nobody has to start the program anew for the next course.
        if (question is { Then: Leaving.Quit, Second: "" } && !IsForOneResource) question = question with { Second = "回到桌面", Otherwise = Leaving.Close };
        if (question is not null) Ask(front, question, then: null);
        else ActionOfRemovingCurFocusSrcCell();
    }

    /// <summary>Leaves all that is open, the program or the main scene, when the learner has said what becomes of his runs and of what he has not saved.</summary>
    public void AskAndLeave(Action leave)
    {
        if (!AskAboutLosses(Leave)) Leave();

        void Leave()
        {
            RecordWhatIsOpen();
            leave();
        }
    }

    /// <summary>The server has ended the session. Runs wait on this machine for the next one; what else was not saved is asked about.</summary>
    public void LeaveEndedSession(Action leave)
    {
        // What a full disk does not take is kept as well, until the program ends: he has to know that he can sign in here for it.
        if (KeepRuns() || GeneralSrcOpDataManager.Instance is var manager && manager != null && manager.KeepsSomeForLearner) Launch.Current.WordAtStart = (GeneralSrcOpDataManager.KeptHere, TipsKind.Warning);
        RecordWhatIsOpen();
        if (!AskAboutLosses(leave, runsToo: false)) leave();
    }

    /// <returns>Whether there was a run to keep.</returns>
    private bool KeepRuns() => Installation.Current.Receiver.AsUsual(KeepAll);

    private bool KeepAll()
    {
        if (GeneralSrcOpDataManager.Instance is var manager && manager == null) return false;
        var kept = false;
        foreach (var entry in activeSrcCellList)
        {
            var isKept = IsKept(entry);
            if (!IsOwed(entry) || HandingIn.ContainerOf(entry) is not { } run || run.GetDataToKeep() is not { } record) continue;
            // Where nothing was judged yet, an empty record would be offered in the place of an earlier score.
            if (run.Judged is not null || record.score > 0)
            {
                // On a full disk, an earlier copy is better than none.
                run.Copy.IsLast = !isKept && !manager.KeepForLater(record, entry.ID, entry.OriUrl ?? "");
                kept |= !run.Copy.IsLast;
            }
            // Something else may not be saved yet: whoever stays for that works on.
            run.Release();
        }
        return kept;
    }

    /// <summary>The learner would be asked to hand it in.</summary>
    private static bool IsOwed(QVSrcCell entry) => ClosingQuestion.Of(entry, isOnly: true) is { Then: Leaving.Submit };

    /// <summary>A power cut asks nobody: what is judged lies on the disk some seconds later.</summary>
    private void CopyRuns()
    {
        var now = Engine.Base.Time.Real;
        if (now < nextCopy || GeneralSrcOpDataManager.Instance is var manager && manager == null) return;
        nextCopy = now + SecondsBetweenCopies;
        foreach (var entry in activeSrcCellList)
        {
            if (HandingIn.ContainerOf(entry) is not { } run) continue;
            if (!IsOwed(entry)) run.Copy.Remove();
            // One that is on its way to a server lies on the disk already; one that a national platform has does not, and the school still waits for it.
            else if (run.opData is null || run.IsHandedIn) manager.KeepMeanwhile(run, entry.ID, entry.OriUrl ?? "");
        }
    }

    /// <summary>The learner closes the program's window.</summary>
    /// <returns>False if there is something to ask first.</returns>
    private bool MayQuit() => !AskAboutLosses(App.Quit);

    /// <summary>The learner logs off or shuts the machine down: "really quit?" is no reason to hold that up.</summary>
    private bool MayEnd() => !AskAboutLosses(App.Quit, lossesOnly: true);

    private bool AskAboutLosses(Action leave, bool runsToo = true, bool lossesOnly = false)
    {
        var left = new Queue<QVSrcCell>(runsToo ? activeSrcCellList.Where(HasRun).Reverse() : []);
        var unsaved = new Queue<IUnsavedWork>(World.All<IUnsavedWork>(inactiveToo: true));
        return MsgWinManager.Instance != null && AskNext();

        bool AskNext()
        {
            while (left.TryDequeue(out var entry))
            {
                if (!activeSrcCellList.Contains(entry) || ClosingQuestion.Of(entry, isOnly: true) is not { } question) continue;
                if (lossesOnly && question is { Second: "", Then: Leaving.Quit or Leaving.GoHome }) continue;
                Ask(entry, question, GoOn);
                return true;
            }
            while (unsaved.TryDequeue(out var work))
            {
                if (!work.IsAlive() || !work.IsUnsaved) continue;
                work.LeaveThen(GoOn);
                return true;
            }
            return false;
        }

        void GoOn()
        {
            if (!AskNext()) leave();
        }

        // Runs behind the one in front would be lost as well; whatever else is open loses nothing.
        static bool HasRun(QVSrcCell entry) => ClosingQuestion.IsScored(entry) || !entry.IsPractice && HandingIn.ContainerOf(entry) is not null;
    }

    /// <param name="then">Takes the place of closing, when the whole program is to end.</param>
    private void Ask(QVSrcCell entry, ClosingQuestion question, Action? then)
    {
        var box = MsgWinManager.Instance;
        if (box == null) return;
        // The answer is meant for this opening, whatever has come to the front meanwhile.
        var visit = entry.Visit;
        // A national platform may wait for what the school does not ask about.
        var isKept = IsKept(entry);
        var text = question.Text + (question.Then == Leaving.Submit && isKept ? GeneralSrcOpDataManager.AskedAgain : "");
        // The same question about the next one would seem to be the one that he has just answered.
        if (entry != curActiveSrcCell) text = $"“{Consent.Plain(entry.Name)}”：{Wording.Of(text)}";
        if (question.Second.Length == 0) box.ShowMsg(text, question.Answer, () => Leave(question.Then));
        else box.ShowMsg(text, question.Answer, question.Second, () => Leave(question.Then), () => Leave(question.Otherwise));
        // What has no report to look through goes in at once, and half a test would take the place of an earlier score.
        box.btn1.NeverByEnter = question.Then == Leaving.Submit && HandingIn.ContainerOf(entry) is GeneralSrcOpDataContainer { IsOver: false } or { IsTest: true } and not RunContainer;

        void Leave(Leaving way)
        {
            if (way == Leaving.Submit && visit.IsOver)
            {
                // It was on its way already, and has closed what it came from.
                if (visit.HandedIn || visit.HandedInTo.Count > 0) then?.Invoke();
                return;
            }
            // The server may have answered while he was asked. Then he only has to agree that the program ends, if it does.
            var isIn = way == Leaving.Submit && ClosingQuestion.IsSettled(entry);
            if (isIn && then is null && entry == curActiveSrcCell) RemoveCurFocusSrcCell();
            else if (way == Leaving.Submit && !isIn) ShowReportOrSubmit(entry, then);
            else if (then is not null) then();
            else if (way == Leaving.Quit) App.Quit();
            else if (way == Leaving.GoHome) GoHome();
            else if (!visit.IsOver)
            {
                Close(entry);
                Log.Info("退出但不提交资源的本次得分情况。");
            }
        }
    }

    /// <summary>
    /// Brings what was refused earlier up to date. If that was at the school, he has read that he should sign in here again, and
    /// the question stands in his way there. What a scene has turned into practice since does not count.
    /// </summary>
    private static bool IsKept(QVSrcCell entry) => !entry.IsPractice && HandingIn.ContainerOf(entry) is { } run && GeneralSrcOpDataManager.KeepsAll(run);

    /// <summary>Of two scenes or tours only one can be there: asks about the run that ends when the other one comes.</summary>
    /// <returns>Whether the learner is asked; he goes on when he has answered.</returns>
    private bool AsksBeforeReplacing(QVSrcCell next, Action goOn)
    {
        var role = OpenResources.RoleOf(next);
        if (role is not (SceneRole.Scene or SceneRole.Panorama) || MsgWinManager.Instance == null) return false;
        // It is there still. One that has made room for another comes anew, as if it had never been open.
        if (StandsAround(next) || next.MyMainBody is var body && body != null) return false;
        foreach (var entry in activeSrcCellList)
            if (OpenResources.RoleOf(entry) == role && ClosingQuestion.OfRun(entry) is { } question)
            {
                Ask(entry, question, goOn);
                return true;
            }
        return false;
    }

    /// <param name="then">What the learner was about to do; it follows when the run has been handed in.</param>
    private void ShowReportOrSubmit(QVSrcCell entry, Action? then)
    {
        // The server may answer when the learner has left, and has come back for another run.
        var visit = entry.Visit;
        if (entry != curActiveSrcCell) OpenSrcCell(entry);
        // Its windows hang from its cell; on some devices they stand in its scene.
        var report = FindReport(entry.MySrcUICell == null ? null : entry.MySrcUICell.Owner) is { } near ? near : FindReport(entry.MyMainBody);
        // Without steps there is nothing to look through first; only national platforms want the page itself.
        if (!report.IsAlive() || report is GeneralSrcInfoViewer && !Installation.Current.Receiver.Server.IsNational() && !ClosingQuestion.IsWithoutServer)
        {
            // No button shows that it is on its way, and a slow server takes its time.
            TipsWinManager.Tell(OnItsWay);
            SubmitSrcOpData(null, () =>
            {
                if (visit.IsOver) return;
                if (then is null) Close(entry);
                else then();
            }, null);
            return;
        }
        report.OpenReportWindow();
        // After the last step the report is open already: without a word, the answer seems to have handed it in.
        var isOnItsWay = GeneralSrcOpDataManager.Instance is var manager && manager != null && manager.IsSubmittingSrcOpData;
        TipsWinManager.Tell(isOnItsWay ? OnItsWay : $"还没有提交。请点击学习报告下方的“{ClosingQuestion.ButtonToSubmit}”");
        if (then is not null) StartRoutine(FollowReport(entry, report, then));

        static IReportContentScrollViewer? FindReport(SceneObject? place) => place == null ? null : place.GetBelow<IReportContentScrollViewer>(inactiveToo: true);
    }

    /// <summary>Whoever puts the report away wants to stay.</summary>
    private static IEnumerator<IWait?> FollowReport(QVSrcCell entry, IReportContentScrollViewer report, Action then)
    {
        var visit = entry.Visit;
        yield return null;
        while (!ClosingQuestion.IsSettled(entry))
        {
            if (visit.IsOver || !report.IsAlive() || report.GetReportScrollRect() is not { Owner: var page } || !page.ActiveInHierarchy || page.GetAbove<Engine.Interface.Window>() is { IsOpen: false }) yield break;
            yield return null;
        }
        then();
    }

    private void GoHome()
    {
        RecordWhatIsOpen();
        BuiltInScenes.StartAgain();
    }
}
