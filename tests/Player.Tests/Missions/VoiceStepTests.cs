using Engine.Audio;
using Engine.Base;
using Engine.Content;
using Engine.Files;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;
using LocalServer;
using Player.AI;
using Player.Bridge;
using Player.Core;
using Player.Hub;
using Player.Missions;

namespace Player.Tests.Missions;

/// <summary>A sentence that is spoken, written down by a service and judged.</summary>
public sealed class VoiceStepTests : StationTest
{
    private readonly ModelService service = new();
    private readonly string folder = Folders.Persistent;
    private FileServer? files;
    private CommonMissionSrc mission = null!;
    private CommonVoiceJudgeStep step = null!;

    private CommonVoiceJudgeTrigger Window => World.First<CommonVoiceJudgeTrigger>()!;

    /// <param name="said">What the microphone hears.</param>
    private void Begin(string said, MissionLanguage language = MissionLanguage.Zh)
    {
        Screen.Resize(1600, 900);
        mission = Open("missions/VoiceStation", made => made.missionLanguage = language);
        step = (CommonVoiceJudgeStep)mission.stepsList[0];
        step.Owner.Get<FwvAudioFileUrlToStringByAliSenseVoice>()!.SetAuthInfo($$"""{"url":"{{service.Root + ModelService.TranscriptionPath}}","apiKey":"{{ModelService.Key}}"}""");
        var sounds = World.First<SoundManager>() is { } known ? known : new SceneObject("Sounds").Add<SoundManager>();
        Frames();
        // In place of the platform's store, on a server of the school's that only has files.
        sounds.fwvManagerUploadAudioClipToServerAction = clip =>
        {
            var bytes = Voice.Bytes(clip.Data);
            var file = Path.Combine(folder, "said.wav");
            Disk.Write(file, [.. Voice.Header(clip.Rate, bytes.Length), .. bytes]);
            files = new(folder);
            Installation.Current.StaticRoot = files.Root;
            sounds.onUploadedAudioClipDataToServer!("/said.wav");
        };
        ResourceHost.Show(mission.Owner);
        Seconds(0.5);
        Press(mission.myCommonStepViewer!.missionStartBtn);
        mission.myCommonStepViewer.CloseWindow(true);
        Frames(2);
        Microphone.Spoken = new AudioClip("said", Tones.Speak(said, 16000), 1, 16000);
    }

    private void Speak(double seconds)
    {
        Assert.True(Reach(Part<CommonVoicePickupActor>("Speak")));
        ScriptedInput.Press();
        Seconds(seconds);
        ScriptedInput.Release();
        Seconds(0.7);
    }

    private void Judge()
    {
        Window.Confirm();
        Assert.False(Window.confimBtn.Interactable);
        Until(() => Window.confimBtn.Interactable);
    }

    [Theory]
    [InlineData("溶液变成浅红色", 0f, "100%.")]
    [InlineData("溶液变成深红色", 0.143f, "85.7%.")]
    public void WhatWasSaidIsComparedWithWhatIsRight(string said, float lost, string told)
    {
        Begin(said);
        Speak(3);
        Judge();
        Assert.EndsWith(told, Window.analysisText.Text);
        Assert.Equal(lost, step.minusScoreOfStep / step.fullScoreOfStep, 2);
        Window.Confirm();
        Seconds(1);
        Assert.True(step.IsFinished);
        Assert.Equal(said, mission.commonDatumsList[0].GetValueString());
    }

    /// <param name="answer">What the model says; none if the sentence is compared.</param>
    /// <param name="lost">The share of the step's points.</param>
    [Theory]
    [InlineData("溶液变成浅红色", null, 0f)]
    [InlineData("溶液变成深红色", null, 1f)]
    [InlineData("溶液变红", "得分：72%；解析：没有说是浅红色。", 0.28f)]
    [InlineData("溶液变红", "得分: 100\n解析: 都对。", 0f)]
    [InlineData("溶液变红", "**得分：** 72%\n**解析：** 没有说是浅红色。", 0.28f)]
    public void OnlyTheVeryWordsCountWhereTheyMustAndAModelSaysWhatWasRight(string said, string? answer, float lost)
    {
        Begin(said);
        Speak(3);
        service.RunningAnswers = 1000;
        step.sameAsTheLeastOne = answer is null;
        if (answer is not null) (step.standardAnswers, step.aiQAPromptCreator) = ([], new SceneObject("Prompt").Add<FwvParamListToString>());
        Window.Confirm();
        Seconds(0.5);
        step.ProcessRecognizedResultText_ByFwvAudioFileUrlToStringByAliSenseVoice(said);
        step.JudgeScoreBy_ByFwvQStringToAStringByAli(answer);
        Assert.Equal(lost, step.minusScoreOfStep / step.fullScoreOfStep, 3);
    }

    /// <summary>Whoever says his sentence again is judged by that alone; a hint stays paid.</summary>
    [Fact]
    public void ASentenceThatIsSaidAgainTakesThePlaceOfTheFirst()
    {
        Begin("溶液变成浅红色");
        step.MinusOperateScoreOfStepByRatio(0.25f, "显示提示；");
        service.RunningAnswers = 1000;
        foreach (var said in (string[])["溶液红", "溶液变成深红色"])
        {
            Speak(3);
            Window.Confirm();
            Seconds(0.5);
            step.ProcessRecognizedResultText_ByFwvAudioFileUrlToStringByAliSenseVoice(said);
            Frames(2);
            if (said.Length > 3) break;
            Window.RecordAgain();
            Answer("确定");
            Seconds(0.5);
        }
        Assert.Equal(0.25f + 1 / 7f, step.minusScoreOfStep / step.fullScoreOfStep, 2);
        Assert.Equal(2, step.srcOpStep.scoringModel.Count(letter => letter == '；'));
    }

    /// <summary>He reads that it costs nothing to go on.</summary>
    [Fact]
    public void WhoSaysItAgainAndIsNotJudgedLosesNothingOfTheFirstTime()
    {
        Begin("溶液变成浅红色");
        service.RunningAnswers = 1000;
        foreach (var heard in (string[])["溶液红", "failed.429"])
        {
            Speak(3);
            Window.Confirm();
            Seconds(0.5);
            step.ProcessRecognizedResultText_ByFwvAudioFileUrlToStringByAliSenseVoice(heard);
            Frames(2);
        }
        Window.Skip();
        Seconds(1);
        Assert.Equal((true, 0f, "没有评判：语音识别文本失败.429。"), (step.IsFinished, step.minusScoreOfStep, step.srcOpStep.scoringModel));
    }

    /// <summary>The service writes marks, blanks, capitals and numbers as it likes.</summary>
    [Theory]
    [InlineData("溶液变成浅红色", "溶液变成浅红色。", 1)]
    [InlineData("It turns pale pink.", "it turns pale pink", 1)]
    [InlineData("It turns pale pink.", "。", 0)]
    // These are said.
    [InlineData("3.5", "35", 0.667f)]
    [InlineData("-5℃", "5℃。", 0.667f)]
    [InlineData("1,000 mL", "1000 ml", 1)]
    [InlineData("冲洗十五分钟", "冲洗15分钟。", 1)]
    [InlineData("冲洗 15 分钟", "冲洗五十分钟", 0.667f)]
    [InlineData("拨打119", "拨打一一九", 1)]
    [InlineData("两千零五十转，百分之九十八点五", "2050转，98.5%", 1)]
    [InlineData("一万二千三百", "12300", 1)]
    [InlineData("一千五百转", "一千五转", 1)]
    [InlineData("十千伏", "10000伏", 1)]
    public void NobodySaysMarks(string right, string understood, float score) =>
        Assert.Equal(score, new SceneObject("Step").Add<CommonVoiceJudgeStep>(made => made.standardAnswers = [right]).JudgeScoreByStandardAnswer(understood), 3);

    [Fact]
    public void WhoReadsTheLessonInEnglishIsUnderstoodInEnglish()
    {
        Begin("it turns pink", MissionLanguage.En);
        Speak(3);
        step.standardAnswers = ["it turns pink"];
        Judge();
        Assert.Equal(("en", 0f), (step.Owner.Get<FwvAudioFileUrlToStringByAliSenseVoice>()!.languageCode, step.minusScoreOfStep));
        Assert.Equal("Understood: it turns pink\nThis agrees with the right answer by 100%.", Window.analysisText.Text);
    }

    /// <summary>Who is not understood because nobody here can understand him loses nothing.</summary>
    [Fact]
    public void AVoiceThatNoServiceUnderstandsCostsNothing()
    {
        Begin("溶液");
        // No tones that the service could read, as of any human voice.
        var voice = new float[16000 * 3];
        for (var i = 0; i < voice.Length; i++) voice[i] = 0.3f * MathF.Sin(i * 0.05f) * MathF.Sin(i * 0.0007f);
        Microphone.Spoken = new("said", voice, 1, 16000);
        Speak(3);
        Judge();
        Assert.StartsWith("本机的示例服务不能识别语音", Window.analysisText.Text[7..].TrimStart('.', '败'));
        Window.Skip();
        Seconds(1);
        Assert.Equal((true, 0f), (step.IsFinished, step.minusScoreOfStep));
    }

    /// <summary>A microphone that works hears at least the room.</summary>
    [Theory]
    [InlineData(0, 0f, "没有评判：麦克风没有声音。")]
    [InlineData(0.01f, 1f, "跳过评判，扣除本步骤的分数；")]
    public void ASilentMicrophoneCostsNothingAndTheRecordSaysWhy(float noise, float lost, string record)
    {
        Begin("溶液");
        var room = new float[16000 * 4];
        Array.Fill(room, noise);
        Microphone.Spoken = new("room", room, 1, 16000);
        Speak(3);
        service.RunningAnswers = 1000;
        Window.Confirm();
        Seconds(0.5);
        step.ProcessRecognizedResultText_ByFwvAudioFileUrlToStringByAliSenseVoice("");
        Window.Skip();
        // What costs points is asked first.
        Assert.Equal(noise > 0, MsgWinManager.Instance!.isOpen);
        if (noise > 0) Answer("确定");
        Seconds(1);
        Assert.Equal((true, lost, record), (step.IsFinished, step.minusScoreOfStep / step.fullScoreOfStep, step.srcOpStep.scoringModel));
    }

    /// <summary>It is listed, and another program has it.</summary>
    [Fact]
    public void AMicrophoneThatCannotBeOpenedCostsNothing()
    {
        Begin("溶液变成浅红色");
        foreach (var busy in (bool[])[true, false, true])
        {
            if (World.First<CommonVoiceJudgeTrigger>() != null)
            {
                Window.RecordAgain();
                Answer("确定");
                Seconds(0.5);
            }
            Microphone.SpokenIsBusy = busy;
            Speak(3);
            // Whoever has one after all is judged like everybody else.
            Assert.Equal(busy, Window.analysisTran.Active && Window.analysisText.Text.StartsWith("没有找到麦克风"));
        }
        Window.Confirm();
        Seconds(1);
        Assert.Equal((true, 0f, "没有评判：没有找到麦克风，不能录音。"), (step.IsFinished, step.minusScoreOfStep, step.srcOpStep.scoringModel));
    }

    [Fact]
    public void AModelThatFailsLetsTheLearnerGoOnForNothing()
    {
        Begin("溶液");
        Speak(3);
        var prompt = new SceneObject("Prompt").Add<FwvParamListToString>(made => (made.outStringForm, made.paramItemList) = ("{{said}}", [new() { paramID = "said" }]));
        var model = prompt.Owner.Add<FwvQStringToAStringByAli>();
        prompt.drivingEventByLastDatum.Wire(new(model, "StartTransData"));
        model.SetAuthInfo($$"""{"url":"{{service.Root + ModelService.ChatPath}}","apiKey":"wrong","model":"m"}""");
        (step.standardAnswers, step.aiQAPromptCreator) = ([], prompt);
        Judge();
        Assert.StartsWith("这次没有得到评分", Window.analysisText.Text);
        Window.Skip();
        Assert.Equal(0, step.minusScoreOfStep);
    }

    /// <summary>The service has taken the recording and works on others first.</summary>
    [Fact]
    public void WhoWaitsNoLongerForALateJudgementLosesNothing()
    {
        Begin("溶液变成浅红色");
        Speak(3);
        service.RunningAnswers = 1000;
        Window.Confirm();
        Seconds(25);
        Assert.Equal((true, false), (Window.analysisTran.Active, Window.confimBtn.Interactable));
        Window.Skip();
        Seconds(1);
        Assert.Equal((true, 0f, "没有评判：评判服务还没有回答。"), (step.IsFinished, step.minusScoreOfStep, step.srcOpStep.scoringModel));
    }

    /// <summary>The network may stand still for a minute, and nothing takes the window away that hides what is to be clicked next.</summary>
    [Theory]
    [InlineData("skips")]
    [InlineData("leaves")]
    public void ARecordingThatIsStillSentIsOutOfSightWhenTheLearner(string does)
    {
        Begin("溶液变成浅红色");
        Store.Create("ProgressWin", mission.myCommonStepViewer!.Owner.Parent);
        var shown = ProgressWin.Instance!;
        World.First<SoundManager>()!.fwvManagerUploadAudioClipToServerAction = static _ => { };
        Speak(3);
        Window.Confirm();
        var report = World.First<SoundManager>()!.onUploadingAudioClipDataToServerProgress!;
        report(0.4f);
        Frames(2);
        Assert.True(shown.isOpen);
        if (does == "skips")
        {
            Window.Skip();
            Answer("确定");
        }
        else mission.Owner.Destroy();
        report(0.4f);
        Frames(2);
        Assert.False(shown.isOpen);
        // What is loaded next has the window for itself.
        ProgressWin.Report(0.2f);
        report(0.5f);
        Assert.Equal((true, "20%"), (shown.isOpen, shown.progressValueText.Text));
    }

    [Fact]
    public void ASecondRecordingTakesThePlaceOfTheFirst()
    {
        Begin("溶液变成浅红色");
        Speak(3);
        Judge();
        Assert.True(Window.IsJudged);
        step.SaveTempAudioClip_ByFwvMicrophoneToMulti(new("again", new float[32000], 1, 16000));
        Assert.False(Window.IsJudged);
        service.RunningAnswers = 1000;
        Window.Confirm();
        Seconds(0.5);
        step.SaveTempAudioClip_ByFwvMicrophoneToMulti(new("again", new float[32000], 1, 16000));
        Assert.True(Window.confimBtn.Interactable);
        // What is skipped while it is judged costs its price once, whatever comes in later.
        Window.Confirm();
        Seconds(0.5);
        Window.Skip();
        Answer("确定");
        var lost = step.srcOpStep.scoringModel;
        step.ProcessRecognizedResultText_ByFwvAudioFileUrlToStringByAliSenseVoice("太迟了");
        Assert.Equal((lost, ""), (step.srcOpStep.scoringModel, step.resultStr));
    }

    [Fact]
    public void TheMicrophoneListensAsLongAsItIsHeldAndShowsIt()
    {
        Begin("溶液");
        Assert.True(Reach(Part<CommonVoicePickupActor>("Speak")));
        ScriptedInput.Press();
        Seconds(8.5);
        Assert.Equal((true, "0:08"), (Microphone.IsRecording, World.First<ListeningSign>()!.timeText.Text));
        ScriptedInput.Release();
        Seconds(0.7);
        Assert.Equal((false, null, "0:08"), (Microphone.IsRecording, World.First<ListeningSign>(), Window.lengthText.Text));
    }

    /// <summary>Each click is heard itself.</summary>
    [Fact]
    public void TheButtonThatPlaysARecordingStopsItToo()
    {
        Begin("溶液变成浅红色");
        SoundManager.Instance!.interactiveAudioClip = new("click", new float[1000], 1, 48000);
        Speak(3);
        var play = Window.playIcon.Owner.GetAbove<Button>()!;
        foreach (var sign in (string[])["stop", "play", "stop"])
        {
            play.OnPointerClick(new());
            Seconds(0.5);
            Assert.Equal(sign, Window.playIcon.Glyph);
        }
        Window.Skip();
        Answer("确定");
        Seconds(0.5);
        Assert.False(SoundManager.Instance.interactiveAudioSource!.IsPlaying);
    }

    /// <summary>Where clicks make no sound, none cuts it off.</summary>
    [Theory]
    [InlineData("speaks")]
    [InlineData("begins anew")]
    [InlineData("leaves")]
    public void ARecordingIsNoLongerHeardWhenTheLearner(string does)
    {
        Begin("溶液变成浅红色");
        Speak(3);
        Window.PlayVoice();
        Seconds(0.5);
        var source = SoundManager.Instance!.interactiveAudioSource!;
        Assert.True(source.IsPlaying);
        if (does == "speaks")
        {
            Assert.True(Reach(Part<CommonVoicePickupActor>("Speak")));
            ScriptedInput.Press();
            Seconds(0.2);
            Assert.True(Microphone.IsRecording);
        }
        else if (does == "begins anew") step.ClearTrigger();
        else World.First<ResourceHost>()!.Close();
        Frames(2);
        Assert.False(source.IsPlaying);
    }

    [Fact]
    public void AShortPressLetsGoOfTheMicrophone()
    {
        Begin("溶液");
        Speak(0.5);
        Assert.False(Microphone.IsRecording);
        Assert.Equal("音频时间太短无效", TipsWinManager.Instance!.tipsString);
        Assert.Null(World.First<CommonVoiceJudgeTrigger>());
    }

    [Fact]
    public void ANewRecordingEndsWhatWasThoughtOfTheOldOne()
    {
        Begin("溶液变成浅红色");
        Speak(3);
        service.RunningAnswers = 1000;
        Window.Confirm();
        Seconds(2);
        Window.RecordAgain();
        Answer("确定");
        Frames(2);
        step.ProcessRecognizedResultText_ByFwvAudioFileUrlToStringByAliSenseVoice("太迟了");
        Assert.Equal(("", 0f), (step.resultStr, step.minusScoreOfStep));
        Assert.Null(World.First<CommonVoiceJudgeTrigger>());
    }

    [Theory]
    [InlineData("failed", "语音识别文本失败.")]
    [InlineData("failed.超时", "语音识别文本失败.超时")]
    [InlineData("", "语音没有识别出文本")]
    public void AFailureIsToldAndCostsNothing(string text, string told)
    {
        Begin("溶液变成浅红色");
        Speak(3);
        service.RunningAnswers = 1000;
        Window.Confirm();
        Seconds(0.5);
        step.ProcessRecognizedResultText_ByFwvAudioFileUrlToStringByAliSenseVoice(text);
        Assert.Equal((told, true, 0f), (TipsWinManager.Instance!.tipsString, Window.confimBtn.Interactable, step.minusScoreOfStep));
    }

    [Theory]
    [InlineData("kitten", "sitting", 3)]
    [InlineData("", "abc", 3)]
    [InlineData("滴定终点", "滴定起点", 1)]
    public void TextsDifferByTheirEdits(string one, string other, int edits) => Assert.Equal(edits, CommonVoiceJudgeStep.LevenshteinDistance(one, other));
}
