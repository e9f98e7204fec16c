using System.Globalization;
using System.Xml;
using Engine.Base;
using Engine.Files;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;

namespace Player.Quizzes;

/// <summary>
/// The window in which a quiz is taken, a question a page. Practice tells at once what a pick was worth and, once the sheet is
/// handed in, why; an examination tells neither.
/// </summary>
[OneInProgram]
public sealed class QuizManager : Component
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
    [Part("PreviousPage")] public Button previousPageOBJ = null!;
    [Part("NextPage")] public Button nextPageOBJ = null!;
    [Part] public Label title = null!, modeText = null!, scoreText = null!, noPages = null!;
    [Part("Pages")] public ScrollView scrollRect = null!;
    [Part] public Button submitBtn = null!, closeBtn = null!;
    [Part] public SceneObject analysisArea = null!;
    [Part("analysisArea/Image/Text")] public Label analysisText = null!;

    private Routine? loading, showing;

    /// <summary>What is taken now, or was taken last.</summary>
    public QuizSheet Sheet { get; private set; } = new();

    public List<Quiz> QuizList => Sheet.List;
    public string QuizLibPath => Sheet.Address;
    public string QuizLibName => Sheet.Name;
    public bool HaveSubmitted => Sheet.HandedIn;
    public int CurrentPage { get => Sheet.Page; set => Sheet.Page = Math.Clamp(value, 0, Math.Max(0, QuizList.Count - 1)); }

    private Window Window => Owner.Get<Window>()!;

    protected override void OnStart()
    {
        GeneralSourceViewAPI.Instance.openQuizAction = (address, para, scored, left) => LoadExamination(address, para, scored, left);
        closeBtn.onClick.Add(() => tipManager.Show("确定退出吗？退出后试题内容将清空。请点击确定退出本窗口，或仅仅关闭本提示。", false, Exit));
        previousPageOBJ.onClick.Add(PreviousPage);
        nextPageOBJ.onClick.Add(NextPage);
        submitBtn.onClick.Add(Submit);
        practiceBtn.onClick.Add(() => Begin(Mode.PracticeMode));
        examinationBtn.onClick.Add(() => Begin(Mode.ExaminationMode));
    }

    /// <summary>For buttons that know nothing but the address.</summary>
    public void OpenQuiz(string address) => LoadExamination(address, "", null, null);

    /// <summary>Opens a list of questions, or an archive of one with its media.</summary>
    /// <param name="scored">Told the score out of 100 when the learner leaves.</param>
    /// <param name="exited">Called after that.</param>
    /// <param name="name">What the window is called; without one, like the file.</param>
    public QuizSheet LoadExamination(string address, string para, Action<float>? scored, Action? exited, string name = "")
    {
        address = address.Replace('\\', '/');
        var library = Address.NameWithoutEnding(address);
        var sheet = new QuizSheet { Address = address, Name = library, Title = name.Length > 0 ? name : library, Began = Time.UtcMilliseconds, Scored = scored, Left = exited };
        Show(sheet);
        loading = StartRoutine(Load(sheet));
        return sheet;
    }

    /// <summary>Shows a sheet as it was left, after another quiz or resource was in front.</summary>
    public void Show(QuizSheet sheet)
    {
        if (Sheet != sheet)
        {
            StopRoutine(loading);
            Clear();
            Sheet = sheet;
            tipManager.Hide();
            title.Text = sheet.Title;
            pageManager.Show(QuizList.Count, scrollRect);
            Refresh();
            if (QuizList.Count > 0) ShowPage();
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
        StopRoutine(loading);
        Hide();
        Clear();
        Sheet = new();
        Refresh();
    }

    public void JumpPage(int page)
    {
        CurrentPage = page;
        ShowPage();
    }

    public void PreviousPage() => Turn(CurrentPage - 1);

    public void NextPage() => Turn(CurrentPage + 1);

    public void ShowCurrentPageNumber()
    {
        pageManager.ShowCurrentPage(CurrentPage);
        previousPageOBJ.Owner.Active = Sheet.HasBegun && CurrentPage > 0;
        nextPageOBJ.Owner.Active = Sheet.HasBegun && (CurrentPage == 0 || CurrentPage < QuizList.Count - 1);
    }

    public void ShowAnswerPageNumber() => pageManager.ShowAnswerPage(CurrentPage);

    /// <summary>Ticks an option of the page. Nothing is judged before the sheet is handed in.</summary>
    public void ChooseAnswer(int num, bool value)
    {
        if (CurrentPage >= QuizList.Count || HaveSubmitted) return;
        QuizList[CurrentPage].ChooseAnswer(num, value);
        ShowAnswerPageNumber();
    }

    /// <summary>A picture, a model or a thing in the scene was picked.</summary>
    public void Judge(string letter)
    {
        if (CurrentPage >= QuizList.Count || HaveSubmitted) return;
        var quiz = QuizList[CurrentPage];
        var (isFirst, isRight) = (!Sheet.PageScore.ContainsKey(CurrentPage), letter.Length > 0 && quiz.correctAnswer == letter);
        if (isFirst) quiz.Picked = letter;
        if (Sheet.Mode == Mode.ExaminationMode)
        {
            if (isFirst) Sheet.PageScore[CurrentPage] = isRight ? 1 : 0;
            NextPage();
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
        for (var page = 0; page < QuizList.Count; page++) Sheet.PageScore[page] = QuizList[page].Score = QuizList[page].Judge() * Sheet.Share;
        ShowAnswerPageNumber();
        ShowScore();
    }

    public float GetScore() => Sheet.Score;

    public void SwitchMode(bool examination) => Sheet.Mode = examination ? Mode.ExaminationMode : Mode.PracticeMode;

    private void Begin(Mode mode)
    {
        (Sheet.Mode, Sheet.HasBegun) = (mode, true);
        Refresh();
    }

    private void Submit()
    {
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
        sheet.Scored?.Invoke(sheet.Score);
        sheet.Left?.Invoke();
    }

    private void Turn(int page)
    {
        JumpPage(page);
        pageManager.ScrollPage(CurrentPage);
    }

    private void Clear()
    {
        StopRoutine(showing);
        questionManager.Clear();
        answerManager.Clear();
    }

    /// <summary>What stands around the questions: it depends on how far the sheet has come.</summary>
    private void Refresh()
    {
        StartPanel.Active = !Sheet.HasBegun;
        QAModel.Active = Sheet.HasBegun;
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
    }

    private void ShowAnalysis()
    {
        analysisArea.Active = HaveSubmitted && Sheet.Mode == Mode.PracticeMode && CurrentPage < QuizList.Count;
        analysisText.Text = analysisArea.Active ? QuizList[CurrentPage].tip : "";
    }

    private IEnumerator<IWait?> Load(QuizSheet sheet)
    {
        (noPages.Owner.Active, noPages.Text) = (true, "正在读取试题…");
        var place = sheet.Address;
        var isThere = true;
        if (place.EndsWith(".qzlib", StringComparison.OrdinalIgnoreCase))
        {
            // Films and sounds take their time.
            var unpacking = Task.Run(() => QuizUtils.ExtractQuizLib(place));
            yield return Wait.For(unpacking);
            isThere = unpacking is { IsCompletedSuccessfully: true, Result: true };
            GameData.Forget(sheet.Name);
            place = $"{QuizUtils.Folder}/{sheet.Name}/{sheet.Name}.qzx";
        }
        if (isThere)
        {
            Log.Info("加载试题：" + place);
            using var load = ResManager.Instance.LoadText(place);
            yield return load;
            if (load.Take() is { } text) Read(sheet, text);
            else Log.Error($"The questions of {place} cannot be read: {load.Reason}");
        }
        (noPages.Owner.Active, noPages.Text) = (QuizList.Count == 0, "没有读到试题");
        pageManager.Show(QuizList.Count, scrollRect);
        Refresh();
        if (QuizList.Count > 0) ShowPage();
    }

    private static void Read(QuizSheet sheet, string text)
    {
        try { sheet.List = QuizUtils.ParseQuizListInLibFromXml(text); }
        catch (XmlException e) { Log.Error($"The questions of {sheet.Address} are no usable XML", e); }
    }

    /// <summary>A page turned meanwhile ends the loading of the last one, or its media would come late.</summary>
    private void ShowPage()
    {
        StopRoutine(showing);
        if (CurrentPage < QuizList.Count) showing = StartRoutine(ShowCurrentPage());
    }

    private IEnumerator<IWait?> ShowCurrentPage()
    {
        var quiz = QuizList[CurrentPage];
        ShowCurrentPageNumber();
        answerManager.Show(quiz, CurrentPage);
        questionManager.Show(quiz, CurrentPage);
        ShowAnalysis();
        yield break;
    }
}
