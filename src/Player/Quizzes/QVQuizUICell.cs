using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using Player.CourseModel.Records;
using Player.Hub;

namespace Player.Quizzes;

/// <summary>An open quiz in the row. All quizzes share one window, each with a sheet of its own.</summary>
public sealed class QVQuizUICell : BaseSourceUICell
{
    private QuizSheet? sheet;

    public override void LoadSrcUI(QVSrcCell entry, Action? exitAction)
    {
        base.LoadSrcUI(entry, exitAction);
        sheet = QuizManager.Instance!.LoadExamination(entry.Url, entry.Para, null, Leave, entry.Name);
        entry.Visit.Show(new SceneObject("Run", Owner));
        entry.MyMainBody!.Add<QuizRun>().sheet = sheet;
        // The record was made when it went out. If no server takes it, the next one has what is answered by then.
        sheet.Lock = () => SrcOpDataContainer.Of(entry.Visit) is var run && run == null ? "" : run.IsHandedIn ? "已经提交，不能再改"
            : run.opData is not null && GeneralSrcOpDataManager.Instance is var manager && manager != null && manager.IsSubmittingSrcOpData ? "正在提交，请稍候" : "";
        sheet.Chosen = mode => entry.IsPractice = mode == Mode.PracticeMode;
        sheet.CanBeSent = () => ClosingQuestion.Of(entry, isOnly: true) is { Then: Leaving.Submit };
        sheet.Hindrance = () => ClosingQuestion.WouldBeTaken(entry) ? "" : entry is not { IsScoreSource: true, ID.Length: > 0 } ? "该试题不计分，不能提交"
            : Launch.Current.Standalone ? "没有连接平台服务器，不能提交" : SignedInUser.Current.Account.Account.Length == 0 ? "登录后可以提交" : "不能提交";
    }

    public override void SwitchUIViewer() => ShowSrc();

    public override void ShowSrc() => QuizManager.Instance!.Show(sheet!);

    public override void DestroyMyself()
    {
        if (QuizManager.Instance is var quizzes && quizzes != null && quizzes.Sheet == sheet) quizzes.Hide();
        base.DestroyMyself();
    }

    /// <summary>The hub may ask first; until it has its answer the sheet stays.</summary>
    private void Leave()
    {
        var (hub, entry) = (ActiveSrcListManager.Instance!, mySrcCell!);
        if (hub.CurActiveSrcCell != entry) return;
        hub.RemoveCurFocusSrcCell();
        if (hub.activeSrcCellList.Contains(entry)) ShowSrc();
    }
}

/// <summary>What the hub holds of an open quiz: it is hidden with it, and has its record.</summary>
public sealed class QuizRun : SrcOpDataContainer
{
    public QuizSheet? sheet;

    /// <summary>Whoever has only looked at the questions would put a 0 in the place of his earlier score.</summary>
    public override bool HasBegun => Judged is not null;

    public override bool IsOver => sheet is { HandedIn: true };

    public override bool IsTest => sheet is { HasBegun: true, List.Count: > 0, Mode: Mode.ExaminationMode, HandedIn: false };

    public override bool IsForSchool => true;

    public override long StartTimeStamp { get => sheet is null ? 0 : sheet.Clock.Begun; set { } }

    internal override object? Judged => sheet is not null && (sheet.HandedIn || sheet.Unanswered < sheet.List.Count) ? string.Join('|', sheet.List.Select(static quiz => quiz.Selection)) + sheet.HandedIn : null;

    public override SrcOpData? GetSrcOpData() => opData = sheet is null ? null : QuizOpDataContainer.RecordOf(sheet, GoesOn);

    public override string GetReportText() => sheet is null ? "" : QuizOpDataContainer.ReportOf(sheet);

    protected override void OnDisable()
    {
        if (QuizManager.Instance is var quizzes && quizzes != null && quizzes.Sheet == sheet) quizzes.Hide();
    }
}
