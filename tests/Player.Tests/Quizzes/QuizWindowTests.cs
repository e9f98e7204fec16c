using System.IO.Compression;
using Engine.Files;
using Engine.Input;
using Engine.Interface;
using Engine.Net;
using Engine.Physics;
using Engine.Scenes;
using LocalServer;
using Player.Core;
using Player.CourseModel;
using Player.CourseModel.Records;
using Player.Hub;
using Player.Quizzes;
using Player.Tests.Hub;

namespace Player.Tests.Quizzes;

public sealed class QuizWindowTests : HubTest
{
    private const string Three = """
        <Quiz>
          <Page correctAnswer="A" tip="因为一"> <question>一</question> <select>对</select> <select>错</select> </Page>
          <Page correctAnswer="AB" tip="因为二"> <question>二</question> <select>对</select> <select>也对</select> <select>错</select> </Page>
          <Page correctAnswer="B" tip="因为三"> <question>三</question> <select>甲.png</select> <select>乙.png</select> </Page>
        </Quiz>
        """;

    private static QuizManager Window => QuizManager.Instance!;

    private static QVSrcCell Quiz(string name, string questions = Three)
    {
        var place = Path.Combine(Folders.Persistent, name + ".qzlib");
        QuizListTests.Write(place, (name + ".qzx", questions), ("甲.png", ""), ("乙.png", ""));
        var entry = Entry($"<src id='{name}-score' name='{name}' url='{place}'/>");
        Show(entry);
        Until(() => Window.Sheet.IsRead);
        return entry;
    }

    /// <summary>Below one another pictures would have no width, and the sheet could not be drawn any more: the next question would be answered under the words of this one.</summary>
    [Fact]
    public void TextsAndPicturesStandOnOnePage()
    {
        var place = Path.Combine(Folders.Persistent, "混合.qzlib");
        QuizListTests.Write(place, ("混合.qzx", """<Quiz> <Page correctAnswer="B"> <question>一</question> <select>以上都不是</select> <select>甲.png</select> </Page> </Quiz>"""));
        using (var archive = ZipFile.Open(place, ZipArchiveMode.Update)) archive.CreateEntryFromFile(Path.Combine(StationTest.ContentFolder, "courses/pictures/gear-wear.png"), "甲.png");
        Show(Entry($"<src id='1-score' name='混合' url='{place}'/>"));
        Until(() => Window.Sheet.IsRead);
        Window.examinationBtn.Submit();
        Seconds(1);
        Assert.NotEqual(0, Window.answerManager.Owner.Child(1).Get<Rect>()!.Size.X);
        Assert.Empty(Errors);
    }

    private static void Tick(int option) => Window.answerManager.Owner.Child(option).Get<Toggle>()!.Submit();

    private static string Ticked => string.Concat(Window.answerManager.Owner.GetAllBelow<Toggle>().Where(option => option.IsOn).Select(option => option.Owner.Name));

    /// <summary>Hands the sheet in, whatever is open on it.</summary>
    private static void HandIn()
    {
        Window.submitBtn.Submit();
        if (Window.tipManager.Owner.Active) Window.tipManager.enterBtn.Submit();
        Frames(2);
    }

    private static string Shown => $"{Window.questionManager.description.Text} {Window.scoreText.Text}{(Window.analysisArea.ActiveInHierarchy ? " " + Window.analysisText.Text : "")}".Trim();

    [Fact]
    public void AnExaminationExplainsNothingUntilItIsHandedInButAPickedPictureMovesTheScore()
    {
        var entry = Quiz("考试");
        Assert.True(Window.StartPanel.ActiveInHierarchy);
        Window.examinationBtn.Submit();
        Frames(2);
        Tick(0);
        Window.NextPage();
        Frames(2);
        Tick(1);
        Window.NextPage();
        Frames(2);
        Assert.Equal("三", Shown);
        // Before the sheet is judged, the line counts right picks.
        Tick(1);
        Assert.Equal("三 成绩：1", Shown);
        Assert.False(Window.tipManager.Owner.Active);
        var record = entry.MyMainBody!.Get<SrcOpDataContainer>()!.GetSrcOpData()!;
        Assert.Equal((2, 3, "得分：16.7|参考答案：AB；所选答案：B"), (record.status, record.steps.Length, record.steps[1].evaluation));

        Window.submitBtn.Submit();
        Frames(2);
        Assert.Equal("一 成绩：83", Shown);
        // What is handed in stays as it is.
        Tick(1);
        Window.Judge("A");
        Assert.Equal(("A", 83f), (Window.QuizList[0].Selection, Window.GetScore()));
        record = entry.MyMainBody!.Get<SrcOpDataContainer>()!.GetSrcOpData()!;
        Assert.Equal((1, 83, 33, 16, 33, "得分：16.7|参考答案：AB；所选答案：B"), (record.status, record.score, record.steps[0].score, record.steps[1].score, record.steps[2].score, record.steps[1].evaluation));
        Assert.Contains("【2】二\n【所选】B、也对\n【参考答案】【AB】对；也对\n————", record.report);
        Assert.Contains("【3】三\n【所选】B、（图片）\n【正确】", record.report);
    }

    [Fact]
    public void SeveralOptionsCanBeTickedWhereSeveralAreRightAndOnlyOneElsewhere()
    {
        Quiz("多选");
        Window.examinationBtn.Submit();
        foreach (var page in new[] { 0, 1, 0, 1 })
        {
            Window.JumpPage(page);
            Frames(2);
            Assert.Equal(Window.QuizList[page].Selection, Ticked);
            if (Ticked.Length > 0) continue;
            Tick(1);
            Tick(0);
        }
        Assert.Equal(("A", "AB"), (Window.QuizList[0].Selection, Window.QuizList[1].Selection));
        HandIn();
        Assert.Equal(67, Window.GetScore(), 0.5f);
    }

    [Fact]
    public void PracticeTellsWhatAPickWasWorthAndWhy()
    {
        Quiz("练习");
        Window.practiceBtn.Submit();
        Window.JumpPage(9);
        Frames(2);
        foreach (var (pick, told) in new[] { (0, "选择错误"), (0, "正确答案是:B"), (1, "正确，但是你已经做过了") })
        {
            Tick(pick);
            Assert.Equal((told, "三 成绩：0"), (Window.tipManager.text.Text, Shown));
        }
        Seconds(2);
        // The time of the tip before does not count for the question whether to leave.
        Window.closeBtn.Submit();
        Seconds(2);
        Assert.True(Window.tipManager.Owner.ActiveInHierarchy);
        Window.tipManager.closeBtn.Submit();
        Window.submitBtn.Submit();
        Assert.StartsWith("还有 2 题没有作答", Window.tipManager.text.Text);
        Assert.False(Window.HaveSubmitted);
        Window.tipManager.enterBtn.Submit();
        Frames(2);
        Assert.Equal("一 成绩：0 因为一", Shown);
    }

    [Fact]
    public void ChangingAPickedPictureAnswersNoOtherQuestion()
    {
        const string page = "<Page correctAnswer='A'> <question>哪个？</question> <select>甲.png</select> <select>乙.png</select> <select>字</select> </Page>";
        Quiz("标志", $"<Quiz> {page} {page} {page} </Quiz>");
        Window.examinationBtn.Submit();
        Seconds(0.8);
        // A slow double click began the test.
        Tick(1);
        Assert.Equal((0, "", 3), (Window.CurrentPage, Ticked, Window.Sheet.Unanswered));
        Seconds(0.3);
        Tick(0);
        // The second half of a slow double click, on a picture or a text.
        Seconds(0.5);
        Tick(0);
        Tick(2);
        Frames(2);
        Window.PreviousPage();
        Frames(2);
        Tick(1);
        Frames(2);
        // The first pick counts, and he reads that before and after.
        Assert.Equal((0, "A", "A", "", 2), (Window.CurrentPage, Ticked, Window.QuizList[0].Selection, Window.QuizList[1].Selection, Window.Sheet.Unanswered));
        Assert.Equal(("第 1 题 · 单选 · 图片题以第一次选择为准", "图片题以第一次选择为准"), (Window.questionManager.number.Text, Window.tipManager.text.Text));
        Window.NextPage();
        Frames(2);
        Tick(1);
        Frames(2);
        Window.PreviousPage();
        Frames(2);
        // A text in the picture's place stays on its page, and is all that is marked.
        Tick(2);
        Assert.Equal((1, "C"), (Window.CurrentPage, Window.QuizList[1].Selection));
        Window.JumpPage(1);
        Frames(2);
        Assert.Equal("C", Ticked);
    }

    [Fact]
    public void WhoKnowsTheTestByHeartIsNotTooFast()
    {
        const string page = "<Page correctAnswer='A'> <question>哪个？</question> <select>甲.png</select> <select>乙.png</select> <select>字</select> </Page>";
        Quiz("标志", $"<Quiz> {page} {page} {page} </Quiz>");
        Window.examinationBtn.Submit();
        Frames(2);
        foreach (var (place, option) in new[] { (200, 0), (500, 1), (800, 2) })
        {
            ScriptedInput.Move(place, 300);
            Frames(2);
            Tick(option);
            Seconds(0.3);
        }
        Assert.Equal("ABC", string.Concat(Window.QuizList.Select(static quiz => quiz.Selection)));
    }

    /// <summary>A picked picture brings the next question by itself.</summary>
    [Fact]
    public void WhoPressesNextAfterAPickLeavesNoQuestionOut()
    {
        const string page = "<Page correctAnswer='A'> <question>哪个？</question> <select>甲.png</select> <select>乙.png</select> <select>字</select> </Page>";
        Quiz("标志", $"<Quiz> {page} {page} {page} {page} {page} </Quiz>");
        Window.examinationBtn.Submit();
        Seconds(1.1);
        Tick(0);
        Seconds(0.7);
        Window.nextPageOBJ.Submit();
        Assert.Equal(1, Window.CurrentPage);
        // Who has seen it may leave it open, and who has answered it goes on as fast as he likes.
        Seconds(0.5);
        Window.nextPageOBJ.Submit();
        Assert.Equal(2, Window.CurrentPage);
        Frames(2);
        Tick(0);
        ScriptedInput.Move(800, 300);
        Frames(2);
        Tick(2);
        Window.nextPageOBJ.Submit();
        Assert.Equal(4, Window.CurrentPage);
    }

    /// <summary>Whoever double-clicks everything answers every question.</summary>
    [Fact]
    public void ADoubleClickOnTheNextPageLeavesNoQuestionOut()
    {
        Quiz("连点");
        Window.examinationBtn.Submit();
        Seconds(0.5);
        foreach (var (button, page) in new[] { (Window.nextPageOBJ, 1), (Window.nextPageOBJ, 2), (Window.previousPageOBJ, 1) })
        {
            var (lower, _, upper, _) = button.Owner.Get<Rect>()!.WorldCorners;
            ScriptedInput.Move((lower.X + upper.X) / 2, (lower.Y + upper.Y) / 2);
            Frames(2);
            for (var i = 0; i < 2; i++)
            {
                ScriptedInput.Press();
                Frames(2);
                ScriptedInput.Release();
                Frames(2);
            }
            Assert.Equal(page, Window.CurrentPage);
            Seconds(1);
        }
    }

    /// <summary>In a task flow a quiz counts however it is taken, and cannot be taken again.</summary>
    [Fact]
    public void WhoChoosesPracticeReadsBeforeWhetherItCounts()
    {
        Quiz("练一练");
        Assert.Equal("提交后可以看到解析，不计成绩", Window.practiceNote.Text);
        Window.LoadExamination(Window.QuizLibPath, "", static _ => { }, null);
        Until(() => Window.Sheet.IsRead);
        Assert.Equal("提交后可以看到解析，成绩计入任务", Window.practiceNote.Text);
    }

    [Theory]
    [InlineData("", "\n考试成绩：登录后可以提交")]
    [InlineData("anna", "")]
    public void AGuestLearnsBeforeAnExaminationThatNobodyTakesIt(string account, string note)
    {
        SystemSetting.userAcount = account;
        Quiz("考前");
        Assert.Equal("共 3 题，满分 100，60 分及格" + note, Window.aboutText.Text);
    }

    [Fact]
    public void ASheetThatWasLeftCountsByItsAnswersButPracticeIsNotHandedIn()
    {
        var entry = Quiz("离开");
        Window.examinationBtn.Submit();
        Frames(2);
        Tick(0);
        // Enter is for whoever has read what the button does.
        Window.JumpPage(2);
        ScriptedInput.Strike(Key.Enter);
        Frames(2);
        Assert.False(Window.HaveSubmitted || Window.tipManager.Owner.Active);
        var record = entry.MyMainBody!.Get<SrcOpDataContainer>()!.GetSrcOpData()!;
        Assert.Equal((2, 33, 33, ""), (record.status, record.score, record.steps[0].score, Window.scoreText.Text));
        Assert.NotNull(ClosingQuestion.OfRun(entry));
        Assert.False(entry.IsPractice);

        entry = Quiz("练习");
        Window.practiceBtn.Submit();
        Frames(2);
        Tick(0);
        Assert.Null(ClosingQuestion.OfRun(entry));
    }

    [Fact]
    public void WhoHasOnlyKeysAnswersTheQuestionInFrontAndHandsIn()
    {
        Quiz("键盘");
        Window.practiceBtn.Submit();
        Frames(2);
        Focus.Set(Window.submitBtn);
        // Who strikes Enter twice takes the question back.
        foreach (var (keys, handedIn) in new (Key[], bool)[] { ([Key.Enter, Key.Enter], false), ([Key.Enter, Key.Tab, Key.Enter], true) })
        {
            foreach (var key in keys)
            {
                ScriptedInput.Strike(key);
                Seconds(0.6);
            }
            Assert.Equal((handedIn, false), (Window.HaveSubmitted, Window.tipManager.IsAsking));
        }
    }

    [Fact]
    public void AThingInTheSceneIsAnOptionWhileItsPageIsShown()
    {
        var valve = new SceneObject("Valve").Add<TriggerEvent>();
        var head = new SceneObject("Head").Add<SphereCollider>();
        Quiz("阀", "<Quiz> <Page correctAnswer='A'> <question>开哪个阀？</question> <select>model:Valve</select> <select>model:None</select> </Page> <Page /> </Quiz>");
        Window.practiceBtn.Submit();
        Frames(2);
        // Beside the page there is room to walk.
        ScriptedInput.Move(700, 500);
        Frames(2);
        Assert.False(Pointers.IsOverInterface());
        Window.JumpPage(1);
        Frames(2);
        Assert.True(Pointers.IsOverInterface());
        valve.OnVolumeEnter(head);
        Assert.Empty(Window.Sheet.PageScore);
        Window.JumpPage(0);
        // Something else lies over the quiz.
        Window.Hide();
        valve.OnVolumeEnter(head);
        Assert.Empty(Window.Sheet.PageScore);
        Window.Show(Window.Sheet);
        // What the quiz has not asked for, and a head that came with a stranger's room, answer nothing.
        new SceneObject("Other").Add<TriggerEvent>(other => (other.TriggerName, other.page) = ("A", 0)).OnVolumeEnter(head);
        valve.OnVolumeEnter(Bring(Authored("gift[cuss]", "<Object name=\"Head\"> <SphereCollider /> </Object>").Url).Get<SphereCollider>()!);
        Assert.Empty(Window.Sheet.PageScore);
        valve.OnVolumeEnter(head);
        Assert.Equal(("A", 50f), (Window.QuizList[0].Selection, Window.GetScore()));
        Window.UnloadQuiz();
        valve.OnVolumeEnter(head);
        Assert.Empty(Window.Sheet.PageScore);
        Assert.Empty(Errors);
    }

    [Fact]
    public void TheFirstQuestionShowsItsPictureAtOnceAndOnlyOneTickWhereOneIsRight()
    {
        var place = Path.Combine(Folders.Persistent, "图.qzlib");
        QuizListTests.Write(place, ("图.qzx", "<Quiz pass='90'> <Page correctAnswer='A'> <question>a.png&amp;&amp;图里是什么？</question> <select>一</select> <select>二</select> </Page> </Quiz>"));
        using (var zip = ZipFile.Open(place, ZipArchiveMode.Update))
        using (var picture = zip.CreateEntry("a.png").Open()) picture.Write(new Engine.Rendering.Picture(4, 4).EncodePng());
        Show(Entry($"<src id='图-score' name='图' url='{place}'/>"));
        Until(() => Window.QuizList.Count == 1);
        Window.practiceBtn.Submit();
        Until(() => Window.questionManager.image.Owner.Get<Image>() is { Texture: not null, Enabled: true });
        Tick(0);
        Tick(1);
        Assert.Equal("B", Window.QuizList[0].Selection);
        Tick(0);
        HandIn();
        Assert.Equal((100f, 90f), (Window.GetScore(), Window.Sheet.PassMark));
    }

    [Fact]
    public void WhatOnlySoundsLikeAFileOrAThingIsReadAsText()
    {
        var entry = Quiz("文字", "<Quiz> <Page correctAnswer='A'> <question>What is photo.jpg?</question> <select>无损的 .png</select> <select>Data model: relational</select> <select>model:None</select> </Page> <Page> <question>缺.png&amp;&amp;这是什么？</question> </Page> </Quiz>");
        Window.examinationBtn.Submit();
        Frames(2);
        Assert.Equal("What is photo.jpg?", Shown);
        Assert.Equal(["无损的 .png", "Data model: relational"], Window.answerManager.Owner.GetAllBelow<QuizOption>().Select(option => option.text!.Text));
        Tick(0);
        Assert.Contains("What is photo.jpg?\n【所选】A、无损的 .png\n【正确】", entry.MyMainBody!.Get<SrcOpDataContainer>()!.GetReportText());
        Window.NextPage();
        Assert.Equal(("这是什么？", false), (Shown, Window.questionManager.medium.Active));
    }

    [Fact]
    public void TwoLibrariesOfOneNameShowTheirOwnPictures()
    {
        string Library(string folder, int width)
        {
            var place = Path.Combine(Folders.Persistent, folder, "图.qzlib");
            QuizListTests.Write(place, ("图.qzx", $"<Quiz> <Page correctAnswer='A'> <question>a.png&amp;&amp;{folder}</question> <select>一</select> </Page> </Quiz>"));
            using var zip = ZipFile.Open(place, ZipArchiveMode.Update);
            using var picture = zip.CreateEntry("a.png").Open();
            picture.Write(new Engine.Rendering.Picture(width, 1).EncodePng());
            return place;
        }
        string Seen() => $"{Window.questionManager.description.Text} {Window.questionManager.image.Owner.Get<Image>()!.Texture?.Width}";
        QuizSheet Take(string place)
        {
            var sheet = Window.LoadExamination(place, "", null, null);
            Until(() => sheet.IsRead);
            Window.practiceBtn.Submit();
            return sheet;
        }
        var first = Take(Library("a", 3));
        Until(() => Seen() == "a 3");
        var second = Take(Library("b", 5));
        Until(() => Seen() == "b 5");
        Window.Show(first);
        Until(() => Seen() == "a 3");
        Window.Show(second);
        Until(() => Seen() == "b 5");
        Assert.Empty(Errors);
    }

    /// <summary>The second one is unpacked over the first before anybody has read that.</summary>
    [Fact]
    public void ALibraryThatIsOpenedWhileAnotherOfItsNameIsUnpackedTakesNoneOfItsQuestions()
    {
        QuizSheet Take(string folder)
        {
            var place = Path.Combine(Folders.Persistent, folder, "题.qzlib");
            QuizListTests.Write(place, ("题.qzx", $"<Quiz> <Page correctAnswer='A'> <question>{folder}</question> <select>一</select> </Page> </Quiz>"), (folder + ".txt", ""));
            return Window.LoadExamination(place, "", null, null);
        }
        var sheets = new[] { Take("a"), Take("b") };
        Assert.True(SpinWait.SpinUntil(static () => Disk.Names(Address.Join(Folders.Resources, QuizUtils.FolderOf("题"))).Length == 3, 30000));
        Until(() => sheets.All(static sheet => sheet.IsRead));
        Assert.Equal(["a", "b"], sheets.Select(static sheet => sheet.List.Single().question));
    }

    [Fact]
    public void AQuizOfAServerHealsAndSaysWhatItHasToBeCalled()
    {
        var served = Path.Combine(Folders.Persistent, "served");
        QuizListTests.Write(Path.Combine(served, "安全 测验.qzlib"), ("安全 测验.qzx", Three));
        using var server = new FileServer(served);
        var address = server.Root + Uri.EscapeDataString("安全 测验.qzlib");
        var kept = Path.Combine(SystemSetting.cacheDir, FileCache.NameOf(address));
        var damaged = File.ReadAllBytes(Path.Combine(served, "安全 测验.qzlib"));
        Array.Fill(damaged, (byte)7, 60, 100);
        Disk.Write(kept, damaged);
        var sheet = Window.LoadExamination(address, "", null, null);
        Until(() => sheet.IsRead);
        Assert.Equal(("安全 测验", 3, ""), (Window.title.Text, Window.QuizList.Count, sheet.Trouble));

        var renamed = Path.Combine(Folders.Persistent, "安全 测验 (1).qzlib");
        File.Copy(Path.Combine(served, "安全 测验.qzlib"), renamed);
        sheet = Window.LoadExamination(renamed, "", null, null);
        Until(() => sheet.IsRead);
        Assert.Equal("试题文件的名称应为“安全 测验.qzlib”", sheet.Trouble);

        // On the server, another one has taken the place of the first, and has kept its list's name.
        File.Delete(Path.Combine(served, "安全 测验.qzlib"));
        QuizListTests.Write(Path.Combine(served, "安全 测验.qzlib"), ("第二章.qzx", Three), ("第二章.txt", ""));
        sheet = Window.LoadExamination(address, "", null, null);
        Until(() => sheet.IsRead);
        Assert.Equal(("试题文件的名称应为“第二章.qzlib”", 0), (sheet.Trouble, sheet.List.Count));
    }

    [Fact]
    public void AQuizWithoutQuestionsGivesNoRecordThatCouldTakeAnEarlierScoresPlace()
    {
        var entry = Entry($"<src id='缺-score' name='缺' url='{Path.Combine(Folders.Persistent, "缺.qzlib")}'/>");
        Show(entry);
        Until(() => Window.noPages.Text.StartsWith("没有读到试题"));
        // He may have chosen how to take it before it turned out that there is nothing.
        Window.Sheet.HasBegun = true;
        var run = entry.MyMainBody!.Get<SrcOpDataContainer>()!;
        Assert.Equal((false, null), (run.HasBegun, run.GetSrcOpData()));
    }

    [Fact]
    public void TwoQuizzesShareTheWindowButNotTheirSheets()
    {
        var first = Quiz("甲");
        Window.examinationBtn.Submit();
        Frames(2);
        Tick(1);
        Quiz("乙", "<Quiz> <Page correctAnswer='A'> <question>另一题</question> <select>a</select> </Page> </Quiz>");
        Window.examinationBtn.Submit();
        Frames(2);
        Assert.Equal(("乙", "另一题"), (Window.title.Text, Shown));
        Hub.OpenSrcCell(first);
        Seconds(0.6);
        Assert.Equal(("甲", "一", "B"), (Window.title.Text, Shown, Window.QuizList[0].Selection));
        // Leaving asks what to do with the run, and the sheet stays until that is answered.
        Window.closeBtn.Submit();
        Window.tipManager.enterBtn.Submit();
        Seconds(0.6);
        Assert.Equal(["乙", "甲"], Open);
        Assert.True(Window.Owner.Get<Engine.Interface.Window>()!.IsOpen);
    }

    /// <summary>Asked whether to hand in, he would only have to press Enter to put a 0 in the place of his earlier score.</summary>
    [Fact]
    public void WhoHasOnlyLookedAtAnExaminationLeavesItUnasked()
    {
        Quiz("甲");
        Window.examinationBtn.Submit();
        Frames(2);
        Window.closeBtn.Submit();
        Window.tipManager.enterBtn.Submit();
        Seconds(0.6);
        Assert.Empty(Open);
    }

    /// <summary>It would go in at once, without a word about the questions that are open.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void EnterHandsInNoHalfOfAnExamination(bool isDone)
    {
        SignedInUser.Current.Account = new("student", "林知夏");
        Quiz("甲");
        Window.examinationBtn.Submit();
        Frames(2);
        Tick(0);
        if (isDone) HandIn();
        Window.closeBtn.Submit();
        Window.tipManager.enterBtn.Submit();
        Seconds(0.6);
        var box = MsgWinManager.Instance!;
        Assert.Contains("是否提交", box.tipsText.Text);
        ScriptedInput.Strike(Key.Enter);
        Frames(2);
        Assert.Equal(!isDone, box.isOpen);
    }

    [Fact]
    public void AQuizOfATaskTellsItsScoreWhenItIsLeft()
    {
        var told = new List<string>();
        var place = Path.Combine(Folders.Persistent, "单.qzx");
        Disk.Write(place, Three);
        GeneralSourceViewAPI.Instance.OpenQuiz(place, "", score => told.Add($"score {score}"), () => told.Add("left"));
        Until(() => Window.QuizList.Count == 3);
        Window.examinationBtn.Submit();
        Frames(2);
        Tick(0);
        HandIn();
        Window.closeBtn.Submit();
        Window.tipManager.enterBtn.Submit();
        Assert.Equal(["score 33", "left"], told);
        // What was answered counts without handing in; who was not asked anything has no score.
        foreach (var begins in new[] { true, false })
        {
            told.Clear();
            GeneralSourceViewAPI.Instance.OpenQuiz(place, "", score => told.Add($"score {score}"), () => told.Add("left"));
            Until(() => Window.QuizList.Count == 3);
            if (begins)
            {
                Window.examinationBtn.Submit();
                Frames(2);
                Tick(0);
            }
            Window.closeBtn.Submit();
            Window.tipManager.enterBtn.Submit();
            Assert.Equal(begins ? ["score 33", "left"] : ["left"], told);
        }

        // Nothing of the last quiz is left in one that cannot be read.
        Window.LoadExamination(Path.Combine(Folders.Persistent, "缺.qzlib"), "", null, null);
        Until(() => Window.noPages.Text.StartsWith("没有读到试题"));
        Assert.Empty(Window.QuizList);
    }
}
