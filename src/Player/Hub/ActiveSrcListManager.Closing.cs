using Engine.Base;
using Engine.Hosting;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;

namespace Player.Hub;

// What the learner is asked before a resource closes, or the program with all that is open.
public sealed partial class ActiveSrcListManager
{
    /// <summary>Closes the resource in front, and asks first if that would lose a run or end the program's only purpose.</summary>
    public void RemoveCurFocusSrcCell()
    {
        if (curActiveSrcCell is not { } front) return;
        if (ClosingQuestion.Of(front, activeSrcCellList.Count == 1) is { } question) Ask(front, question, then: null);
        else ActionOfRemovingCurFocusSrcCell();
    }

    /// <summary>The learner closes the program's window.</summary>
    /// <returns>False if there is something to ask first.</returns>
    private bool MayQuit()
    {
        var left = new Queue<QVSrcCell>(activeSrcCellList.Where(HasRun).Reverse());
        return MsgWinManager.Instance == null || !AskNext();

        bool AskNext()
        {
            while (left.TryDequeue(out var entry))
            {
                if (!activeSrcCellList.Contains(entry) || ClosingQuestion.Of(entry, isOnly: true) is not { } question) continue;
                Ask(entry, question, () => { if (!AskNext()) App.Quit(); });
                return true;
            }
            return false;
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
        if (question.Second.Length == 0) box.ShowMsg(question.Text, question.Answer, () => Leave(question.Then));
        else box.ShowMsg(question.Text, question.Answer, question.Second, () => Leave(question.Then), () => Leave(question.Otherwise));

        void Leave(Leaving way)
        {
            if (way == Leaving.Submit)
            {
                if (!visit.IsOver) ShowReportOrSubmit(entry);
            }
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

    private void ShowReportOrSubmit(QVSrcCell entry)
    {
        if (entry != curActiveSrcCell) OpenSrcCell(entry);
        // Its windows hang from its cell; on some devices they stand in its scene.
        if (!OpenReportBelow(entry.MySrcUICell == null ? null : entry.MySrcUICell.Owner) && !OpenReportBelow(entry.MyMainBody)) SubmitSrcOpData(null, () => Close(entry), null);

        static bool OpenReportBelow(SceneObject? place)
        {
            if (place == null || place.GetBelow<IReportContentScrollViewer>(inactiveToo: true) is not { } report) return false;
            report.OpenReportWindow();
            return true;
        }
    }

    private static void GoHome()
    {
        Launch.Current.IsBoundLocally = false;
        BuiltInScenes.StartAgain();
    }
}
