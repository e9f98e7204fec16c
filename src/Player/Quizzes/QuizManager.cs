using System.Globalization;
using Engine.Base;
using Engine.Files;
using Engine.Interface;
using Engine.Net;
using Engine.Rendering;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;

namespace Player.Quizzes;

/// <summary>
/// The window in which a quiz is taken, a question a page. Practice tells at once what a pick was worth and, once the sheet is
/// handed in, why; an examination tells neither.
/// </summary>
[OneInProgram]
public sealed partial class QuizManager : Component
{
    public static QuizManager? Instance => World.Latest<QuizManager>();

    [Part] public AnswerManager answerManager = null!;
    [Part] public QuestionManager questionManager = null!;
    [Part("Pages/Viewport/Content")] public PageManager pageManager = null!;
    [Part] public TipManager tipManager = null!;

    /// <summary>The questions with all that belongs to them; only the choice of the mode is seen before.</summary>
    [Part] public SceneObject QAModel = null!;
    [Part] public SceneObject StartPanel = null!;
    [Part("StartPanel/PracticeMode/Choice")] public Button practiceBtn = null!;
    [Part("StartPanel/ExaminationMode/Choice")] public Button examinationBtn = null!;
    [Part("StartPanel/PracticeMode/Note")] public Label practiceNote = null!;
    [Part("PreviousPage")] public Button previousPageOBJ = null!;
    [Part("NextPage")] public Button nextPageOBJ = null!;
    [Part] public Label title = null!, modeText = null!, scoreText = null!, resultText = null!, answeredText = null!, aboutText = null!, wayText = null!, noPages = null!;
    [Part("Pages")] public ScrollView scrollRect = null!;
    [Part] public Rect Frame = null!;
    [Part] public Button submitBtn = null!, closeBtn = null!;
    [Part] public SceneObject analysisArea = null!;
    [Part("analysisArea/Image/Text")] public Label analysisText = null!;

    /// <summary>What the pages have shown so far, by its place.</summary>
    internal Dictionary<string, Texture> Pictures { get; } = [];

    /// <summary>What is taken now, or was taken last.</summary>
    public QuizSheet Sheet { get; private set; } = new();

    public List<Quiz> QuizList => Sheet.List;
    public string QuizLibPath => Sheet.Address;
    public string QuizLibName => Sheet.Name;
    public bool HaveSubmitted => Sheet.HandedIn;
    public int CurrentPage { get => Sheet.Page; set => Sheet.Page = Math.Clamp(value, 0, Math.Max(0, QuizList.Count - 1)); }

    private const float WidthAside = 720;

    private string wayToHandIn = "";

    /// <summary>The page that a pick has brought.</summary>
    private ShownAnswer brought;

    /// <summary>The first page: nobody picks for good what lies where the button that began the test was.</summary>
    private ShownAnswer begun;

    /// <summary>What is clicked now is the second half of a slow double click on the page before.</summary>
    internal bool IsUnread => !brought.WasRead;

    /// <summary>The sheet is on its way to a server, or there already. The learner is told: he would take what he answers now for a part of it.</summary>
    internal bool IsLocked()
    {
        var reason = Sheet.Lock?.Invoke() ?? "";
        if (reason.Length > 0) TipsWinManager.Tell(reason);
        return reason.Length > 0;
    }

    private Window Window => Owner.Get<Window>()!;

    protected override void OnStart()
    {
        wayToHandIn = wayText.Text;
        GeneralSourceViewAPI.Instance.openQuizAction = (address, para, scored, left) => LoadExamination(address, para, scored, left);
        // Escape presses it, too: the second time it takes the question back.
        closeBtn.onClick.Add(() =>
        {
            if (tipManager.IsAsking) tipManager.Hide();
            else tipManager.Show("确定退出吗？退出后试题内容将清空。请点击确定退出本窗口，或仅仅关闭本提示。", false, Exit);
        });
        previousPageOBJ.onClick.Add(PreviousPage);
        // Whoever presses it after a pick, as after any other answer, is there already.
        nextPageOBJ.onClick.Add(() => { if (brought.StoodLong) NextPage(); });
        submitBtn.onClick.Add(Submit);
        practiceBtn.onClick.Add(() => Begin(Mode.PracticeMode));
        examinationBtn.onClick.Add(() => Begin(Mode.ExaminationMode));
        Window.onClosed.Add(Clear);
    }

    /// <summary>A server that does not answer takes longer than a tip stands, and he would look for the way to hand in again.</summary>
    protected override void OnUpdate()
    {
        if (wayText.Owner.Active) wayText.Text = Sheet.Lock?.Invoke() is { Length: > 0 } reason ? reason : wayToHandIn;
    }

    protected override void OnDestroy()
    {
        ForgetPictures();
        QuizUtils.LetGo();
    }

    /// <summary>The learner sees this page, so what is done in the scene is an answer to it.</summary>
    public bool Shows(int page) => Window.IsOpen && Sheet.HasBegun && page == CurrentPage;

    /// <summary>For buttons that know nothing but the address.</summary>
    public void OpenQuiz(string address) => LoadExamination(address, "", null, null);

    /// <summary>Opens a list of questions, or an archive of one with its media.</summary>
    /// <param name="scored">Told the score out of 100 when the learner leaves, if there was anything to answer.</param>
    /// <param name="exited">Called after that.</param>
    /// <param name="name">What the window is called; without one, as the parameters say ("name:…"), or else like the file.</param>
    public QuizSheet LoadExamination(string address, string para, Action<float>? scored, Action? exited, string name = "")
    {
        address = address.Replace('\\', '/');
        // The list inside a library has the library's name as people read it.
        var library = WebAddress.IsWeb(address) ? Uri.UnescapeDataString(Address.NameWithoutEnding(address)) : Address.NameWithoutEnding(address);
        if (name.Length == 0 && para.StartsWith("name:", StringComparison.Ordinal)) name = para[5..];
        var sheet = new QuizSheet { Address = address, Name = library, Title = name.Length > 0 ? name : library, Scored = scored, Left = exited };
        Show(sheet);
        StartRoutine(Load(sheet));
        return sheet;
    }

    /// <summary>Shows a sheet as it was left, after another quiz or resource was in front.</summary>
    public void Show(QuizSheet sheet)
    {
        if (Sheet != sheet || !Window.IsOpen)
        {
            Clear();
            Sheet = sheet;
            tipManager.Hide();
            if (sheet.Archive.Length > 0 && unpacked.GetValueOrDefault(sheet.Name) != sheet) StartRoutine(BringBack(sheet));
            ShowSheet();
        }
        Window.Open();
    }

    /// <summary>What is shown goes, the sheet stays.</summary>
    public void Hide()
    {
        questionManager.Silence();
        Window.Close();
    }

    /// <summary>Forgets a quiz with what was unpacked of it.</summary>
    public void UnloadQuiz()
    {
        if (QuizLibPath.EndsWith(".qzlib", StringComparison.OrdinalIgnoreCase)) QuizUtils.DeleteQuizLib(QuizLibName);
        unpacked.Remove(QuizLibName);
        Hide();
        Clear();
        Sheet = new();
        ShowSheet();
    }

    public void JumpPage(int page)
    {
        brought = begun = default;
        CurrentPage = page;
        ShowPage();
    }

    public void PreviousPage() => Turn(CurrentPage - 1);

    public void NextPage() => Turn(CurrentPage + 1);

    public void ShowCurrentPageNumber()
    {
        pageManager.ShowCurrentPage(CurrentPage);
        // Each keeps its place: whoever presses one again and again must not hit the other.
        previousPageOBJ.Owner.Active = nextPageOBJ.Owner.Active = Sheet.HasBegun && QuizList.Count > 0;
        previousPageOBJ.Interactable = CurrentPage > 0;
        nextPageOBJ.Interactable = CurrentPage < QuizList.Count - 1;
        ShowAnswered();
    }

    public void ShowAnswerPageNumber()
    {
        pageManager.ShowAnswerPage(CurrentPage);
        ShowAnswered();
    }

    /// <summary>Ticks an option of the page. Nothing is judged before the sheet is handed in.</summary>
    public void ChooseAnswer(int num, bool value)
    {
        if (CurrentPage >= QuizList.Count || HaveSubmitted) return;
        brought = default;
        QuizList[CurrentPage].ChooseAnswer(num, value);
        ShowAnswerPageNumber();
    }

    /// <summary>A picture, a model or a thing in the scene was picked.</summary>
    public void Judge(string letter)
    {
        if (CurrentPage >= QuizList.Count || HaveSubmitted) return;
        var quiz = QuizList[CurrentPage];
        if (IsUnread || !begun.WasRead || IsLocked())
        {
            answerManager.ShowPicked(quiz);
            return;
        }
        var (isFirst, isRight) = (!Sheet.PageScore.ContainsKey(CurrentPage), letter.Length > 0 && quiz.correctAnswer == letter);
        if (isFirst) quiz.Picked = letter;
        if (Sheet.Mode == Mode.ExaminationMode)
        {
            if (isFirst)
            {
                Sheet.PageScore[CurrentPage] = isRight ? 1 : 0;
                NextPage();
                brought.Show();
            }
            else
            {
                tipManager.Show(answerManager.Rule, true, null);
                answerManager.ShowPicked(quiz);
            }
        }
        else
        {
            if (isFirst) Sheet.PageScore[CurrentPage] = isRight ? Sheet.Share : 0;
            else if (!isRight) answerManager.ShowCorrectAnswer(quiz);
            tipManager.Show(isRight ? isFirst ? "答案正确" : "正确，但是你已经做过了" : isFirst ? "选择错误" : "正确答案是:" + quiz.correctAnswer, true, null);
            answerManager.ShowPicked(quiz);
        }
        ShowAnswerPageNumber();
        ShowScore();
    }

    /// <summary>Judges every page by what was answered, whatever was told of it before.</summary>
    public void JudgeTotalScore()
    {
        for (var page = 0; page < QuizList.Count; page++) Sheet.PageScore[page] = QuizList[page].Score = Sheet.PointsOf(QuizList[page]);
        ShowAnswerPageNumber();
        ShowScore();
    }

    public float GetScore() => Sheet.Score;

    public void SwitchMode(bool examination) => Sheet.Mode = examination ? Mode.ExaminationMode : Mode.PracticeMode;

    private void Begin(Mode mode)
    {
        (Sheet.Mode, Sheet.HasBegun) = (mode, true);
        Sheet.Chosen?.Invoke(mode);
        Refresh();
        ShowPage();
        begun.Show();
    }

    private void Submit()
    {
        if (IsLocked()) return;
        if (Sheet.Unanswered is > 0 and var open) tipManager.Show($"还有 {open} 题没有作答，提交后不能再改。确定提交吗？", false, HandIn, "提交答卷");
        else HandIn();
    }

    private void HandIn()
    {
        // He may have been asked about open questions when the sheet went out.
        if (IsLocked()) return;
        Log.Info("提交答卷");
        JudgeTotalScore();
        (Sheet.HandedIn, Sheet.Page) = (true, 0);
        Refresh();
        Turn(0);
    }

    private void Exit()
    {
        var sheet = Sheet;
        Hide();
        // Who has answered none may take it again; an empty sheet that was handed in is one all the same.
        if (sheet.HasBegun && sheet.List.Count > 0 && (sheet.HandedIn || sheet.Unanswered < sheet.List.Count)) sheet.Scored?.Invoke(sheet.Worth);
        sheet.Left?.Invoke();
    }

    private void Turn(int page)
    {
        JumpPage(page);
        pageManager.ScrollPage(CurrentPage);
    }

    private void Clear()
    {
        questionManager.Clear();
        answerManager.Clear();
        ForgetPictures();
    }

    private void ForgetPictures()
    {
        foreach (var picture in Pictures.Values) picture.Dispose();
        Pictures.Clear();
    }

    private void ShowSheet()
    {
        title.Text = Sheet.Title;
        pageManager.Show(QuizList.Count, scrollRect);
        StandAside(false);
        Refresh();
        ShowPage();
    }

    /// <summary>What stands around the questions: it depends on how far the sheet has come.</summary>
    private void Refresh()
    {
        var hasNone = Sheet.IsRead && QuizList.Count == 0;
        StartPanel.Active = !Sheet.HasBegun && !hasNone;
        QAModel.Active = Sheet.HasBegun || hasNone;
        noPages.Owner.Active = QuizList.Count == 0;
        aboutText.Text = QuizList.Count == 0 ? "" : $"共 {QuizList.Count} 题，满分 100，{Sheet.PassMark} 分及格";
        if (StartPanel.Active && aboutText.Text.Length > 0 && Sheet.Hindrance?.Invoke() is { Length: > 0 } why) aboutText.Text += "\n考试成绩：" + why;
        // Whoever asked for the score gets it in either case, and only once.
        practiceNote.Text = "提交后可以看到解析，" + (Sheet.Scored is null ? "不计成绩" : "成绩计入任务");
        noPages.Text = hasNone ? $"没有读到试题\n{Sheet.Trouble}".TrimEnd() : "正在读取试题…";
        submitBtn.Owner.Active = Sheet.HasBegun && !HaveSubmitted;
        submitBtn.Interactable = QuizList.Count > 0;
        ShowCurrentPageNumber();
        modeText.Owner.Parent!.Active = Sheet.HasBegun;
        modeText.Text = Sheet.Mode == Mode.ExaminationMode ? "考试模式" : "练习模式";
        ShowScore();
        ShowAnalysis();
    }

    private void ShowScore()
    {
        scoreText.Text = Sheet.PageScore.Count == 0 ? "" : "成绩：" + Sheet.Score.ToString(CultureInfo.InvariantCulture);
        if (scoreText.Text.Length > 0) Log.Info(scoreText.Text);
        resultText.Owner.Active = HaveSubmitted;
        wayText.Owner.Active = HaveSubmitted && Sheet.CanBeSent?.Invoke() is true;
        if (!HaveSubmitted) return;
        var passed = Sheet.Score >= Sheet.PassMark;
        resultText.Text = $"满分 100，答对 {QuizList.Count(quiz => quiz.Judge() == 1)} / {QuizList.Count} 题；{Sheet.PassMark} 分及格，{(passed ? "已通过" : "未通过")}";
        resultText.Color = Theme.ColorOf(passed ? "ok" : "err");
    }

    private void ShowAnswered() => answeredText.Text = Sheet.HasBegun && !HaveSubmitted && QuizList.Count > 0 ? $"已答 {QuizList.Count - Sheet.Unanswered} / {QuizList.Count}" : "";

    private void ShowAnalysis()
    {
        analysisArea.Active = HaveSubmitted && Sheet.Mode == Mode.PracticeMode && CurrentPage < QuizList.Count;
        analysisText.Text = analysisArea.Active ? QuizList[CurrentPage].tip : "";
    }

    private void ShowPage()
    {
        // Before the learner has begun nothing is seen or heard of the questions.
        if (!Sheet.HasBegun || !Sheet.IsRead || CurrentPage >= QuizList.Count) return;
        var quiz = QuizList[CurrentPage];
        ShowCurrentPageNumber();
        answerManager.Show(quiz, CurrentPage);
        questionManager.Show(quiz, CurrentPage);
        ShowAnalysis();
        StandAside(answerManager.HasThings && !HaveSubmitted);
    }

    /// <summary>Leaves view, pointer, keys and tools to the scene, where the learner walks to his answer.</summary>
    private void StandAside(bool aside)
    {
        Owner.Get<Box>()!.Enabled = Owner.Get<FocusScope>()!.Enabled = !aside;
        (Frame.Dock, Frame.Margin) = aside ? ("right", "0 124 24 24") : ("fill", "160 32");
        if (aside) Frame.SizeDelta = Frame.SizeDelta with { X = WidthAside };
    }
}
