using Engine.Base;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.Hub;
using Player.Judging;
using Player.Missions;

namespace Player.Tests.Missions;

/// <summary>Steps that are done in windows: questions, talks, readings, and what a device says.</summary>
public sealed class DialogTests : StationTest
{
    private CommonMissionSrc mission = null!;

    private void Begin(string station, bool exam = false, string english = "")
    {
        Screen.Resize(1600, 900);
        mission = Open("missions/" + station, made =>
        {
            made.defaultIsPracticeMode = !exam;
            if (english.Length > 0) (made.missionLanguage, made.Owner.Add<CommonLangPack>().words) = (MissionLanguage.En, english);
        });
        ResourceHost.Show(mission.Owner);
        Seconds(0.5);
        Press(mission.myCommonStepViewer!.missionStartBtn);
        mission.myCommonStepViewer.CloseWindow(true);
        Frames(2);
    }

    private static T Window<T>() where T : StepWindow => World.First<T>()!;

    private string Judged(int step) => $"{mission.stepsList[step].minusScoreOfStep / mission.stepsList[step].fullScoreOfStep:0.##} {mission.stepsList[step].IsFinished}";

    [Theory]
    // In practice the answer is shown before it goes on; an exam says nothing and goes on at once.
    [InlineData(false, "1", "0 False", "0 True")]
    [InlineData(false, "0", "1 False", "1 True")]
    [InlineData(false, "", "1 False", "1 True")]
    [InlineData(true, "0", "1 True", "1 True")]
    [InlineData(true, "1", "0 True", "0 True")]
    [InlineData(true, "", "1 True", "1 True")]
    public void AQuestionWithOneAnswer(bool exam, string chosen, string judged, string done)
    {
        Begin("QuestionStation", exam);
        Click("Ask");
        Seconds(0.7);
        var window = Window<CommonChoosable2DTrigger>();
        var options = window.choosableTextTriggerOptionTranParent.Owner.GetAllBelow<Toggle>();
        Assert.Equal(("【单选】", 3), (window.typeText!.Text, options.Count));
        // The last choice takes the earlier one back.
        if (chosen.Length > 0) options[2].IsOn = true;
        foreach (var letter in chosen) options[letter - '0'].IsOn = true;
        Press(window.confimBtn);
        if (chosen.Length == 0) Answer("确定");
        if (exam) Seconds(1);
        Assert.Equal(judged, Judged(0));
        Assert.Equal(!exam, window != null && window.resultTran.Active);
        if (chosen == "0") Assert.Equal(!exam, mission.stepsList[0].srcOpStep.scoringModel.Contains("这样会过量；"));
        if (exam && chosen.Length == 0) Assert.StartsWith("未作答；", mission.stepsList[0].srcOpStep.scoringModel);
        Seconds(0.5);
        if (!exam) Press(window!.confimBtn);
        Seconds(1);
        Assert.Equal(done, Judged(0));
        // One that was never right puts the value right, or the mission could not go on.
        Assert.True(mission.commonDatumsList[0].IsRight());
        Assert.Equal(1, mission.stepsList[0].repeatCount);
        Assert.Empty(Errors);
    }

    [Fact]
    public void OfTwoOpenedWindowsOneIsSeenAndAClickBringsTheOtherBack()
    {
        Begin("QuestionStation");
        Click("Ask");
        Seconds(0.7);
        var first = Window<CommonChoosable2DTrigger>();
        ((WindowStep)mission.stepsList[1]).ShowTrigger();
        Assert.False(first.Owner.Active);
        Click("Ask");
        Assert.Equal([first], World.All<StepWindow>());
        // Without a thing to click it would be lost, or cost the price of a hint.
        World.All<CommonChoosable2DTriggerShowingActor>().Find(opener => opener.targetStep == mission.stepsList[0])!.targetStep = null;
        ((WindowStep)mission.stepsList[1]).ShowTrigger();
        Assert.True(first.Owner.Active);
    }

    [Fact]
    public void WhatWasDoneForTheLearnerClosesBeforeTheNextWindowComes()
    {
        Begin("QuestionStation");
        mission.stepsList[0].AutoExecuteStep();
        Seconds(0.7);
        var first = Window<CommonChoosable2DTrigger>();
        Assert.False(mission.commonDatumsList[0].IsRight());
        mission.stepsList[1].AutoExecuteStep();
        Assert.True(mission.commonDatumsList[0].IsRight());
        Seconds(1);
        var second = Assert.Single(World.All<StepWindow>());
        Assert.True(second != first && second.Owner.Get<Window>()!.IsOpen && mission.trigger2DViewer!.Owner.Get<Window>()!.IsOpen);

        // For scenes that take a question back.
        ((DialogStep)mission.stepsList[1]).ClearTrigger();
        Seconds(0.5);
        Assert.Equal((null, false), (World.First<StepWindow>(), mission.trigger2DViewer!.Owner.Get<Window>()!.IsOpen));
        Assert.Empty(Errors);
    }

    [Fact]
    public void AQuestionWithPicturesCostsHalfForOneThatWasMissed()
    {
        Begin("QuestionStation");
        // Nothing opens out of its turn.
        Assert.False(mission.stepsList[1].TrigerIsActive);
        mission.stepsList[0].FinishSelf();
        Click("AskAgain");
        Seconds(0.7);
        var window = Window<CommonChoosable2DTrigger>();
        Assert.Equal("【多选】", window.typeText!.Text);
        var options = window.choosableImageTriggerOptionTranParent.Owner.GetAllBelow<Toggle>();
        Press(options[0].Owner.Find("Image")!.Get<Button>());
        Assert.True(window.imgViewer!.Active);
        window.HidePicture();
        options[0].IsOn = true;
        window.Confirm();
        // A double click neither takes the marks away unread, nor deducts or finishes twice.
        window.Confirm();
        Assert.False(mission.stepsList[1].IsFinished);
        Seconds(0.5);
        window.Confirm();
        window.Confirm();
        Seconds(1);
        Assert.Equal(("0.5 True", 1), (Judged(1), mission.stepsList[1].repeatCount));
    }

    /// <summary>Whoever reads why he was right presses what goes on by itself, too.</summary>
    [Fact]
    public void AnAnswerThatIsJudgedLosesNothingToHelp()
    {
        Screen.Resize(1366, 768);
        Begin("QuestionStation");
        var step = (Common2DChoosingStep)mission.stepsList[0];
        step.analysisStr = string.Concat(Enumerable.Repeat("先看刻度，再读数。", 200));
        Click("Ask");
        Seconds(0.7);
        var window = Window<CommonChoosable2DTrigger>();
        window.choosableTextTriggerOptionTranParent.Owner.GetAllBelow<Toggle>()[1].IsOn = true;
        Press(window.confimBtn);
        Seconds(0.5);
        // However long the explanation is, the learner can go on.
        Assert.InRange(window.confimBtn.Owner.Get<Rect>()!.WorldCorners.LowerLeft.Y, 0, Screen.Height);
        step.ShowStepTips();
        step.AutoExecuteStep();
        Seconds(1);
        Assert.Equal(("0 True", 1), (Judged(0), step.repeatCount));
    }

    /// <summary>Whether it was opened before the window or beside it.</summary>
    [Theory]
    [InlineData("QuestionStation", "Ask", true)]
    [InlineData("QuestionStation", "Ask", false)]
    [InlineData("TalkStation", "Talk", true)]
    [InlineData("TalkStation", "Talk", false)]
    public void APaidHintStandsBesideTheWindowThatItHelpsWith(string station, string opener, bool before)
    {
        Begin(station);
        Screen.Resize(1366, 768);
        var step = mission.stepsList[0];
        step.tipsContent = "先看刻度，再读数。";
        if (before) step.ShowStepTips();
        Click(opener);
        Seconds(1);
        if (!before) step.ShowStepTips();
        Seconds(2);
        var (hint, window) = (Area<CommonStepHint>(), Area<StepWindow>());
        Assert.True(hint.Min.X >= window.Max.X || hint.Max.X <= window.Min.X || hint.Min.Y >= window.Max.Y || hint.Max.Y <= window.Min.Y, $"{hint} {window}");
        step.FinishSelf();
        Seconds(1);
        Assert.Null(World.First<CommonStepHint>());

        static FreeArea Area<T>() where T : Component
        {
            var (low, _, high, _) = World.First<T>()!.Owner.Get<Rect>()!.WorldCorners;
            return new(new(low.X, low.Y), new(high.X, high.Y));
        }
    }

    /// <summary>Beside the report it would lie below the row of tools, with its last answer.</summary>
    [Fact]
    public void ATalkStandsAboveTheToolsAsLongAsTheReportIsOpen()
    {
        Begin("TalkStation");
        Screen.Resize(1366, 768);
        Click("Talk");
        Seconds(1);
        mission.myCommonStepViewer!.OpenReportWindow();
        Seconds(1);
        var (low, _, high, _) = Window<CommonChatTrigger>().Owner.Get<Rect>()!.WorldCorners;
        Assert.InRange(high.X, 400, 680);
        Assert.InRange(low.Y, 80, 200);
    }

    /// <summary>It may hold the words to be said.</summary>
    [Fact]
    public void WhoBeginsAWindowAnewReadsTheHintOfTheStepAgain()
    {
        Begin("QuestionStation");
        var step = (DialogStep)mission.stepsList[0];
        (step.autoShowTips, step.tipsContent, step.MyGroup()!.stepSortSeriously) = (true, "先看刻度，再读数。", true);
        Click("Ask");
        Seconds(1);
        Assert.Null(World.First<CommonStepHint>());
        step.ClearTrigger();
        Seconds(1);
        Assert.NotNull(World.First<CommonStepHint>());
    }

    [Theory]
    [InlineData(false, "褪色说明还没有到终点。")]
    // An exam explains nothing: what was right would help whoever sits beside.
    [InlineData(true, "")]
    public void ATalkIsWorthTheShareOfLinesAnsweredRight(bool exam, string why)
    {
        Begin("TalkStation", exam);
        Click("Talk");
        Seconds(0.7);
        var window = Window<CommonChatTrigger>();
        Button Answer(string text) => window.chatButtonItemsTranParent.GetAllBelow<Button>().Find(button => button.Label!.Text == text)!;
        void Say(string text)
        {
            Press(Answer(text));
            // Whoever reads what comes next does not double-click.
            Seconds(0.3);
        }
        Say("继续");
        // Nor does he mean what a slow double click meets, however slow.
        foreach (var _ in (int[])[1, 2])
        {
            Answer("倒掉溶液，重新开始").Submit();
            Assert.Equal(1, window.curActiveItemNum);
            Seconds(0.2);
        }
        var next = new SceneObject("Next", mission.Owner).Add<CommonActorStep>(step => (step.fullScoreOfStep, step.gameObjectDrivingStep) = (10, mission.Owner));
        next.ShowUnactiveError();
        TipsWinManager.Instance!.tipsString = "";
        // It may stand where he has clicked last.
        Seconds(0.5);
        Say("直接记录当前体积");
        Assert.Equal(why, TipsWinManager.Instance.tipsString);
        // What he is told for it stays until he can have read it.
        Answer("明白了").Submit();
        Assert.Equal(2, window.curActiveItemNum);
        Seconds(0.2);
        Say("明白了");
        Seconds(0.2);
        // Only a last word is left: it costs nothing to go back to work, but nothing would happen.
        next.ShowUnactiveError();
        Assert.Equal((2.5f, "请先看完打开的窗口"), (next.minusScoreOfStep, TipsWinManager.Instance.tipsString));
        Say("继续");
        Seconds(1);
        Assert.Equal("0.25 True", Judged(0));
        Assert.Empty(Errors);
    }

    [Fact]
    public void ALineAnsweredWrongStaysWrongWhenTheTalkJumps()
    {
        Begin("TalkStation");
        Click("Talk");
        Seconds(0.7);
        var (window, lines) = (Window<CommonChatTrigger>(), ((CommonChatStep)mission.stepsList[0]).chatItemInfoList);
        (lines[0].answerContent, lines[0].answerRight) = ("对话1回答错误", false);
        Assert.True(window.SetCurActiveItemNum(3));
        Assert.Equal([false, true, true, false], lines.Select(line => line.answerRight));
        Assert.False(window.SetCurActiveItemNum(2));
    }

    /// <summary>Last words such as "go on titrating" ask nothing.</summary>
    [Theory]
    [InlineData(true, "0.75 True", "ContinueBtn")]
    [InlineData(false, "0 True", "ContinueBtn", "0")]
    [InlineData(false, "0.25 True", "ContinueBtn", "1")]
    public void WhoClosesATalkIsAskedAsLongAsHeHasToAnswer(bool asked, string judged, params string[] pressed)
    {
        Begin("TalkStation");
        Click("Talk");
        Seconds(0.7);
        var window = Window<CommonChatTrigger>();
        foreach (var button in pressed)
        {
            Press(window.chatButtonItemsTranParent.Find(button)!.Get<Button>()!);
            // The next one may stand where he has clicked last.
            Seconds(1.1);
        }
        // With nothing left to answer, nothing is left to be done for him either.
        if (asked) window.Close();
        else mission.stepsList[0].AutoExecuteStep();
        Assert.Equal(asked, MsgWinManager.Instance!.isOpen);
        if (asked)
        {
            Answer("取消");
            Assert.False(mission.stepsList[0].IsFinished);
            window.Close();
            Answer("确定");
        }
        // Whoever closes it at once has not read yet why his last answer was wrong.
        Assert.Equal(judged == "0.25 True", TipsWinManager.Instance!.tipsString.Contains("褪色说明还没有到终点。"));
        Seconds(1);
        Assert.Equal(judged, Judged(0));
    }

    /// <summary>Somebody may only tell something.</summary>
    [Theory]
    [InlineData(2, true)]
    [InlineData(3, false)]
    public void ATalkWithoutQuestionsIsDoneAtItsLastWord(int line, bool asked)
    {
        Begin("TalkStation");
        foreach (var item in ((CommonChatStep)mission.stepsList[0]).chatItemInfoList) item.answerOptions = [];
        Click("Talk");
        Seconds(0.7);
        var window = Window<CommonChatTrigger>();
        Assert.True(window.SetCurActiveItemNum(line));
        window.ShowCurActiveChat();
        if (asked) window.Close();
        else mission.stepsList[0].AutoExecuteStep();
        Seconds(1);
        Assert.Equal((asked, asked ? "0 False" : "0 True"), (MsgWinManager.Instance!.isOpen, Judged(0)));
    }

    /// <summary>What was answered before a step was taken back neither acts nor counts any more.</summary>
    [Fact]
    public void WhatIsTakenBackIsForgotten()
    {
        Begin("QuestionStation");
        var question = (Common2DChoosingStep)mission.stepsList[0];
        var heard = "";
        for (var i = 0; i < 3; i++)
        {
            var place = i;
            question.choosable2DTriggerOptionInfos[i].selectedEvent.Add(() => heard += place);
        }
        foreach (var option in (int[])[0, 1])
        {
            question.Undo();
            Click("Ask");
            Seconds(0.7);
            var window = Window<CommonChoosable2DTrigger>();
            window.choosableTextTriggerOptionTranParent.Owner.GetAllBelow<Toggle>()[option].IsOn = true;
            window.Confirm();
            Seconds(0.5);
            window.Confirm();
            Seconds(1);
        }
        Assert.Equal("01", heard);

        Begin("TalkStation");
        var talk = (CommonChatStep)mission.stepsList[0];
        foreach (var line in talk.chatItemInfoList) (line.answerContent, line.answerRight) = ("回答错误", false);
        Click("Talk");
        Seconds(0.7);
        Assert.All(talk.chatItemInfoList, line => Assert.Empty(line.answerContent));
    }

    /// <summary>Values are ended with Enter as in a table, by learners who look at their papers and not at the screen.</summary>
    [Fact]
    public void EnterGoesOnToTheNextFieldAndAgreesToNoLoss()
    {
        Begin("ReadingStation");
        Click("Write");
        Seconds(0.7);
        var fields = Window<CommonInputFieldTrigger>().inputFieldItemsTranParent.Owner.GetAllBelow<InputField>();
        foreach (var reading in (string[])["24.53", "", ""])
        {
            if (reading.Length > 0) ScriptedInput.Type(reading);
            Frames(2);
            ScriptedInput.Strike(Key.Enter);
            Seconds(0.4);
            if (reading.Length > 0) Assert.Equal(("24.53", fields[1]), (fields[0].Text, Focus.Current));
        }
        // The second one stays empty: that is asked, and Enter is no answer.
        Assert.Equal(("0 False", true), (Judged(0), MsgWinManager.Instance!.isOpen));
    }

    [Theory]
    [InlineData("ReadingStation")]
    [InlineData("QuestionStation")]
    [InlineData("ThingsStation")]
    public void NoPointsAreSaidToBeAtStakeOnceTheStepIsDoneForTheLearner(string station)
    {
        Begin(station);
        var step = mission.stepsList[0];
        step.AutoExecuteStep();
        Seconds(0.7);
        // After the last step the report lies before the things.
        mission.myCommonStepViewer!.CloseWindow(true);
        var price = step.minusScoreOfStep;
        if (World.First<CommonChoosable3DTrigger>() is { } panel) Press(panel.choosableTriggerConfirm);
        else Press(World.First<StepWindow>()!.Owner.GetAllBelow<Button>().Find(static button => button.Owner.Name == "Confirm")!);
        Assert.Equal((true, false, price), (World.First<CommonChoosable3DTrigger>() is { IsJudged: true } || World.First<StepWindow>() is { IsJudged: true }, MsgWinManager.Instance!.isOpen, step.minusScoreOfStep));
    }

    /// <summary>An English word is right with any capitals; a formula is another substance.</summary>
    [Theory]
    [InlineData("CO", "Co", false)]
    [InlineData("酚酞", "Phenolphthalein.", true)]
    [InlineData("24.5/24.6", "24.5/24.6 mL", true)]
    [InlineData("0.20", ".20", true)]
    [InlineData("102/64", "102、64毫米汞柱", true, "血压（mmHg，收缩压/舒张压）")]
    [InlineData("102/64", "BP = 102/64 mmHg", true, "血压（mmHg，收缩压/舒张压）")]
    [InlineData("收缩压102/舒张压64", "收缩压102/舒张压64 mmHg", true, "血压（mmHg，收缩压/舒张压）")]
    [InlineData("104", "104 BPM", true, "脉搏（次/分）")]
    [InlineData("104", "脉搏 104 次/分", true, "脉搏（次/分）")]
    [InlineData("24.56", "体积24.56", true)]
    [InlineData("24.56", "V1 24.56 mL", true, "V₁（mL）")]
    [InlineData("24.56", "第1次 24.56", true, "第 1 次消耗体积（mL）")]
    [InlineData("24.56", "约24.56", false)]
    [InlineData("24.56 mL", "24.56毫升", true)]
    [InlineData("24.56 mL", "24.56 L", false)]
    [InlineData("46", "46个", true, "大齿轮有多少个齿？")]
    [InlineData("46", "46齿", true, "大齿轮有多少个齿？")]
    [InlineData("46", "46个齿", true, "大齿轮有多少个齿？")]
    [InlineData("46", "46 teeth", true, "How many teeth does the large gear have?")]
    [InlineData("24.56", "24.56mL", true, "滴定管的读数是多少毫升？")]
    [InlineData("24.56", "24.56 L", false, "滴定管的读数是多少毫升？")]
    [InlineData("0.60", "0.60兆帕", true, "压力是多少 MPa？")]
    [InlineData("102", "102 mmHg", true, "收缩压是多少毫米汞柱？")]
    [InlineData("12.5", "12.5 m³/h", true, "流量是多少立方米每小时？")]
    [InlineData("5", "5min", true, "要等几分钟？")]
    [InlineData("24.56", "24.56毫升", true, "用去多少mL氢氧化钠？")]
    [InlineData("24.56", "24.56 mL", true, "What is the volume in mL?")]
    [InlineData("5", "5 m/s", true, "流速是多少米/秒？")]
    [InlineData("5", "5米", false, "流速是多少米/秒？")]
    [InlineData("0.25", "0.25 mol/L", true, "浓度是多少摩尔/升？")]
    [InlineData("25", "25 N·m", true, "拧紧力矩是多少牛米？")]
    [InlineData("25", "25N", false, "拧紧力矩是多少牛米？")]
    [InlineData("3", "3 kW", false, "用电多少千瓦时？")]
    [InlineData("5", "5 m", true, "下降多少米时停止？")]
    [InlineData("7.9", "7.9 g/cm3", true, "密度是多少克/立方厘米？")]
    [InlineData("7.9", "7.9 g", false, "密度是多少克/立方厘米？")]
    [InlineData("8", "8 cm", false, "压力是多少厘米水柱？")]
    [InlineData("5", "5 h", false, "用了多少时间（min）？")]
    [InlineData("5", "5 g", false, "是多少克/百毫升？")]
    [InlineData("60", "60滴/分", true, "滴速是多少滴/分？")]
    [InlineData("5", "5 mg", true, "剂量是多少毫克/次？")]
    [InlineData("0.1", "0.1 mol/L", true, "浓度是多少mol/升？")]
    [InlineData("50", "50 cm³", true, "What is the volume in cm³?")]
    [InlineData("5", "5 L/min", true, "What is the flow in litres per minute?")]
    [InlineData("5", "5 L/min", true, "How many litres per minute flow?")]
    [InlineData("3", "3 times", true, "How many times per day?")]
    [InlineData("5", "5 m/s", true, "How many m/s is that?")]
    [InlineData("5", "5 m", false, "How many m/s is that?")]
    [InlineData("50", "50 cm", false, "How many cm³ are left?")]
    [InlineData("3", "转了3圈", true, "手轮转了几圈？")]
    [InlineData("3", "3次", true, "手轮转了几圈？")]
    [InlineData("9.80×10^-2", "9.80*10^-2 mol/L", true, "浓度（mol/L）", true)]
    [InlineData("1.0e3", "1.0×10^3 mL", true, "体积（mL）", true)]
    [InlineData("1.0e3", "1000 mL", false, "体积（mL）", true)]
    [InlineData("24.52", "24.62-0.10=24.52", true, "体积（mL）", true)]
    [InlineData("24.52", "24.52 mL", true, "滴定管的读数", true)]
    [InlineData("46", "46齿", true, "")]
    [InlineData("120/80", "120/80 mmHg", true, "血压")]
    public void WhatIsWrittenCountsAsItIsMeant(string right, string written, bool counts, string title = "消耗体积（mL）", bool goesIntoNumber = false)
    {
        Begin("ReadingStation", english: "酚酞 = phenolphthalein");
        var item = ((CommonInputFieldStep)mission.stepsList[0]).inputItemInfoList[0];
        (item.title, item.standardAnswers, item.inputType, item.targetDatum) = (title, [right], InputType.Text, goesIntoNumber ? item.targetDatum : null);
        if (goesIntoNumber) item.targetDatum!.unit = "";
        if (title.Length == 0) ((CommonInputFieldStep)mission.stepsList[0]).titleStr = "大齿轮有多少个齿？";
        Click("Write");
        Seconds(0.7);
        var window = Window<CommonInputFieldTrigger>();
        foreach (var field in window.inputFieldItemsTranParent.Owner.GetAllBelow<InputField>()) field.Text = written;
        window.ConfirmInput();
        Assert.Equal(counts, item.answerRight);
    }

    [Theory]
    [InlineData("24.53", "24.54", "0 True", "")]
    [InlineData("24.52", "24.5", "1 False", "滴定管要估读到 0.01 mL，第 3 次消耗 24.54 mL。")]
    [InlineData(" 24。52　", "２４．５４", "0 True", "")]
    [InlineData("24.52 mL", "24.54ml", "0 True", "")]
    [InlineData("24.52毫升", "24.54 毫升", "0 True", "")]
    [InlineData("24.53", "24.54 L", "1 False", "滴定管要估读到 0.01 mL，第 3 次消耗 24.54 mL。")]
    public void ReadingsAreComparedAsTheyAreWritten(string second, string third, string judged, string why)
    {
        Begin("ReadingStation");
        Click("Write");
        Seconds(0.7);
        var window = Window<CommonInputFieldTrigger>();
        var fields = window.inputFieldItemsTranParent.Owner.GetAllBelow<InputField>();
        // The second press of a double click.
        Focus.Set(null);
        Click("Write");
        Assert.Equal(fields[0], Focus.Current);
        (fields[0].Text, fields[1].Text) = (second, third);
        // The remark is empty.
        Press(window.confimBtn);
        Answer("确定");
        Seconds(1);
        Assert.Equal(judged, Judged(0));
        if (why.Length > 0)
        {
            Assert.Equal(why, window.analysisText.Text);
            Press(window.confimBtn);
            Seconds(1);
        }
        Assert.True(mission.stepsList[0].IsFinished);
        Assert.StartsWith("24.5", mission.commonDatumsList[0].GetValueString());
    }

    [Theory]
    [InlineData(false, "02", "0 False", "0 True")]
    [InlineData(false, "0", "0.5 False", "0.5 True")]
    [InlineData(false, "021", "1 False", "1 True")]
    [InlineData(true, "1", "1 True", "1 True")]
    public void ThingsFloatBeforeTheLearnerToBeChosen(bool exam, string chosen, string judged, string done)
    {
        Begin("ThingsStation", exam);
        Click("Ask");
        Seconds(0.7);
        var panel = World.First<CommonChoosable3DTrigger>()!;
        foreach (var letter in chosen)
        {
            // A slow double click means its answer.
            Press(panel.choosable3DTriggerOptionsList[letter - '0']);
            Seconds(0.35);
            Press();
        }
        Press(panel.choosableTriggerConfirm);
        Seconds(1);
        Assert.Equal(judged, Judged(0));
        if (!exam) Assert.Equal(("继续", false), (panel.choosableTriggerConfirm.Owner.GetBelow<SceneText>()!.Text, panel.choosable3DTriggerClose.Owner.ActiveInHierarchy));
        if (!exam) Press(panel.choosableTriggerConfirm);
        Seconds(1);
        Assert.Equal((done, 1), (Judged(0), mission.stepsList[0].repeatCount));
        Assert.Empty(Errors);
    }

    /// <summary>A step that was taken back keeps its points, whatever goes wrong in it then.</summary>
    [Fact]
    public void WhoLosesNothingReadsOfNoLoss()
    {
        Begin("TalkStation", english: "甲 = A");
        var step = mission.stepsList[0];
        step.FinishSelf();
        step.Undo();
        string[] reasons =
        [
            "对话过程存在回答错误扣分(2.0；", "选错扣分；", "漏选扣分；", "回答错误扣分；", "自动完成步骤扣分；", "自动完成本步骤扣分；", "未录制音频，扣除本步骤的分数", "跳过评判，扣除本步骤的分数",
            "操作该触发器，需要先拾取工具(甲)，扣除该步骤内2.5分，该步骤共10分", "", Scoring.MissedNote, Scoring.HintNote, Scoring.DoneNote, Scoring.OffPathNote, Scoring.OffEndNote, Scoring.WrongChoiceNote,
        ];
        foreach (var reason in reasons)
        {
            TipsWinManager.Instance!.tipsString = "";
            step.MinusOperateScoreOfStepByRatio(0.2f, reason);
            Assert.Matches("^[A-Z]", TipsWinManager.Instance.tipsString);
            Assert.DoesNotMatch("[一-龥]|point|score|[0-9]", TipsWinManager.Instance.tipsString);
        }
        Assert.DoesNotMatch("[一-龥]|point|score|[0-9]", Wording.Of(step.srcOpStep.scoringModel));
        Assert.Equal(step.fullScoreOfStep, step.scoreOfStep);
    }

    /// <summary>What he tried out in the window of a step that was done for him is no answer when he takes that back.</summary>
    [Theory]
    [InlineData("QuestionStation")]
    [InlineData("ThingsStation")]
    public void AStepThatIsTakenBackAsksAnew(string station)
    {
        Begin(station);
        var step = (DialogStep)mission.stepsList[0];
        step.resetScoreAfterUndo = true;
        step.AutoExecuteStep();
        Seconds(0.7);
        if (World.First<CommonChoosable3DTrigger>() is { } panel) panel.ConfirmChoosedOption(isAuto: false);
        else Window<CommonChoosable2DTrigger>().ConfirmChoosedOption(isAuto: false);
        step.Undo();
        Frames(2);
        Assert.Equal((null, null), (World.First<StepWindow>(), World.First<CommonChoosable3DTrigger>()));
        step.ShowTrigger();
        Seconds(0.7);
        Assert.Equal((false, false), (step.IsFinished, World.First<StepWindow>() is { IsJudged: true } || World.First<CommonChoosable3DTrigger>() is { IsJudged: true }));
    }

    [Fact]
    public void AClosedPanelCanBeOpenedAgain()
    {
        Begin("ThingsStation");
        foreach (var _ in (int[])[1, 2])
        {
            Click("Ask");
            Seconds(0.7);
            var panel = World.First<CommonChoosable3DTrigger>()!;
            Assert.DoesNotContain(panel.choosable3DTriggerOptionsList, option => option.IsSelected);
            Press(panel.choosable3DTriggerOptionsList[0]);
            Press(panel.choosable3DTriggerClose);
            Frames(2);
        }
        Assert.Null(World.First<CommonChoosable3DTrigger>());
    }

    [Fact]
    public void ADeviceFinishesAStepAfterAQuestion()
    {
        Begin("DriveStation");
        Click("Score");
        Click("Drive");
        Answer("取消");
        Seconds(0.5);
        Click("Drive");
        // Another box takes the place of the question, which nobody can answer then.
        MsgWinManager.Instance!.ShowMsg("请保存");
        Answer("确定");
        Seconds(0.5);
        Click("Drive");
        ((CommonFarweaveStep)mission.stepsList[0]).DriveFinishStepByStringEvent("again");
        ((CommonFarweaveStep)mission.stepsList[0]).responseBehaviourWhenTrigger!.behaviourTime = 0.5f;
        Answer("确定");
        // Whoever goes on while the scene answers is only early.
        var next = new SceneObject("Next", mission.Owner).Add<CommonActorStep>(step => (step.fullScoreOfStep, step.gameObjectDrivingStep) = (10, mission.Owner));
        next.ShowUnactiveError();
        Assert.Equal(0, next.minusScoreOfStep);
        Seconds(1);
        Assert.Equal(("0.2 True", 1), (Judged(0), mission.stepsList[0].repeatCount));
    }

    /// <summary>A sensor goes on sending: its question would lie over the way out, and take the place of what is asked there.</summary>
    [Fact]
    public void WhoSaysNoToADeviceThatGoesOnSendingCanLeave()
    {
        Begin("DriveStation");
        var (device, box) = ((CommonFarweaveStep)mission.stepsList[0], MsgWinManager.Instance!);
        void Send(double seconds)
        {
            for (var until = Time.Now + seconds; Time.Now < until; Frames()) device.DriveFinishStepByFloatEvent(3);
        }
        Send(1);
        Answer("取消");
        Send(1);
        Assert.False(box.isOpen);
        box.ShowMsg("是否退出程序", "是", () => { });
        Send(5);
        Assert.Equal("是否退出程序", box.tipsText.Text);
        Answer("是");
        Send(4);
        Answer("确定");
        Send(4);
        Assert.Equal((true, false), (mission.stepsList[0].IsFinished, box.isOpen));
    }
}
