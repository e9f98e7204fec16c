using System.Text;
using Engine.Animation;
using Engine.Audio;
using Engine.Base;
using Engine.Files;
using Engine.Hosting;
using Engine.Input;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Engine.Tests;
using LocalServer;
using Player.Accounts;
using Player.Chat;
using Player.Core;
using Player.CourseModel;
using Player.Missions;
using Player.Tests.Hub;
using RARadiz;

namespace Player.Tests.Chat;

/// <summary>The assistant's window in the main scene, before the sample platform and its model service.</summary>
public sealed class ChatWindowTests : HubTest
{
    private const string Question = "什么是滴定终点？";
    private const string Resource = """<Object name="Model"> <StructSrcBody /> <Object name="Cover"> <PartBody /> </Object> </Object>""";

    private const string Figure = """
        <Object name="Model"> <StructSrcBody aiAvatarBodyTransform="Teacher" /> <Object name="Cover"> <PartBody /> </Object>
          <Object name="Teacher" active="false"> <Animator /> <Object name="Body"> <MeshRenderer mesh="box 1" material="steel" /> </Object> <Object name="Eye"> <Camera /> </Object> </Object>
        </Object>
        """;

    private readonly ModelService service = new() { Recording = true, Pause = () => Task.CompletedTask };
    private readonly SamplePlatform platform;

    public ChatWindowTests()
    {
        platform = new() { ModelRoot = service.Root, Recording = true };
        Installation.Current.ModelRoot = service.Root;
        // What stands beside them is hidden while a resource has a room of its own.
        World.Find("[BaseManager]")!.Add<UserRequestManager>().Owner.Add<AccountManager>();
        Frames(2);
        WebRequestUtility.hostUrl = platform.Root;
        SystemSetting.userAcount = "student";
    }

    public override void Dispose()
    {
        base.Dispose();
        platform.Dispose();
        service.Dispose();
    }

    private static VeltranoAIAgentWin Window => VeltranoAIAgentWin.Instance!;

    private static SceneObject[] Items => Window.aiContentParent.Owner.Children.ToArray();

    private static string Text(int item) => Items[item].GetBelow<Label>(inactiveToo: true)!.Text;

    /// <summary>What is said below an answer that is not whole.</summary>
    private static string Note(int item)
    {
        var note = Items[item].Find("AnswerContent/NoAnswer")!;
        return note.Active ? note.Get<Label>()!.Text : "";
    }

    private static bool IsAnswering => Window.sendButton.Label!.Text == "停止回答";

    /// <summary>A resource that the platform has an assistant for: an agent for missions, else the bare model.</summary>
    private static QVSrcCell WithAssistant(string id, string content = Resource)
    {
        var entry = Authored(id + "[struct]", content);
        return Entry($"""<src id="{id}" name="{id}" url="{entry.Url}"/>""");
    }

    private static void OpenChat(QVSrcCell entry)
    {
        Show(entry);
        Until(() => Window.IsOpen);
        if (!Window.questionAnswerWin.IsOpen) Window.agentButton.Submit();
        Seconds(0.4);
    }

    private static void Ask(string question)
    {
        Window.askingInputField.Text = question;
        Window.sendButton.Submit();
    }

    private static void WaitForAnswer() => Until(() => !IsAnswering);

    /// <param name="root">What the settings name as the model service, if it is not the one that answers: they may still name that of the samples.</param>
    [Theory]
    [InlineData("titration-mission", "/api/v1/apps/titration/completion", null)]
    [InlineData("titration-mission", "/api/v1/apps/titration/completion", "")]
    [InlineData("titration-mission", "/api/v1/apps/titration/completion", "http://127.0.0.1:9802/")]
    [InlineData("titration", "/compatible-mode/v1/chat/completions", null)]
    public void AnAnswerGrowsCanBeStoppedAndIsRemembered(string id, string path, string? root)
    {
        if (root is not null) Installation.Current.ModelRoot = root;
        var more = new SemaphoreSlim(0);
        service.Pause = () => more.WaitAsync();
        OpenChat(WithAssistant(id));
        Ask("");
        Assert.Equal(("看起来你并没有什么问题问AI。", 0), (Tip, Items.Length));

        // Typed, and sent with Enter.
        Focus.Set(Window.askingInputField);
        ScriptedInput.Type(Question);
        ScriptedInput.KeyDown(Key.Enter);
        Frames(2);
        ScriptedInput.KeyUp(Key.Enter);
        Assert.True(IsAnswering && !Window.closeBtn.Interactable && Window.askingInputField.Text == "");
        more.Release(2);
        Until(() => Text(1).Length == 12);
        Assert.Equal((Question, "滴定时指示剂变色、你停止"), (Text(0), Text(1)));
        Window.sendButton.Submit();
        Assert.False(Window.sendButton.Interactable);
        WaitForAnswer();
        Assert.Equal("滴定时指示剂变色、你停止", Window.aIQuestionAnswerPairsList.Single().answer);

        more.Release(1000);
        Ask("我刚才问了什么？");
        WaitForAnswer();
        Assert.Equal($"您刚才问的是：“{Question}”", Text(3));
        Assert.All(service.Calls, call => Assert.Equal(path, call.Path));
        Assert.Empty(Errors);
    }

    [Fact]
    public void AConversationIsCopiedExportedAndCleared()
    {
        OpenChat(WithAssistant("titration"));
        Window.exportChatBtn.Submit();
        Assert.Equal("不存在可以导出的AI问答记录", Tip);
        Ask(Question);
        WaitForAnswer();
        Items[0].Find("QuestionContent/Panel/CopyBtn")!.Get<Button>()!.Submit();
        Assert.Equal((Question, "成功拷贝文本"), (Clipboard.Text, Tip));
        Items[1].Find("AnswerContent/Panel/CopyBtn")!.Get<Button>()!.Submit();
        Assert.Equal(Text(1), Clipboard.Text);

        var file = Path.Combine(Folders.Persistent, "对话.txt");
        var dialog = new ScriptedFileDialog(file);
        FileDialog.Driver = dialog;
        Window.exportChatBtn.Submit();
        Until(() => File.Exists(file));
        var pair = Window.aIQuestionAnswerPairsList.Single();
        Assert.Equal($"智能体对话学习记录\n【{pair.questionTime:H:mm}】【问】\n{Question}\n【{pair.answerTime:H:mm}】【答】\n{pair.answer}\n------------------------\n", File.ReadAllText(file));
        Platform.IsWindows = true;
        File.Delete(file);
        FileDialog.Driver = new ScriptedFileDialog(file);
        Window.exportChatBtn.Submit();
        Until(() => File.Exists(file));
        Assert.StartsWith("\uFEFF智能体对话学习记录\r\n【", Encoding.UTF8.GetString(File.ReadAllBytes(file)));
        Assert.Equal((FileChoice.Save, "导出智能体对话", "保存"), (dialog.Questions[0].Choice, dialog.Questions[0].Title, dialog.Questions[0].Button));

        Window.removeChatBtn.Submit();
        Seconds(0.4);
        MsgWinManager.Instance!.btn1.Submit();
        Frames(2);
        Assert.Equal((0, 0, true), (Items.Length, Window.aIQuestionAnswerPairsList.Count, Window.nothingAsked.Active));
    }

    private const string Lesson = """
        <Object name="Lesson"> <InterAniSrcBody /> <CommonMissionSrc defaultIsPracticeMode="false" defaultIsLockView="false" /> <Object name="Pan" active="false" />
          <Object name="Steps"> <CommonStepGroup groupName="准备" /> <Object name="A"> <CommonActiveLogicStatusStep stepName="放好托盘" gameObjectsDrivingStep="../../Pan" /> </Object> </Object>
        </Object>
        """;

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void NobodyIsHelpedInATest(bool practises)
    {
        var lesson = Authored("titration[iani]", Lesson);
        OpenChat(Entry($"""<src id="titration" name="滴定" url="{lesson.Url}"/>"""));
        service.Pause = () => Task.Delay(-1);
        Ask(Question);
        Until(() => Text(1).Length > 0);
        var mission = World.First<CommonStepsViewer>()!;
        mission.isPracticeToggle.IsOn = practises;
        mission.StartOrContinueMission();
        Seconds(0.6);
        Assert.Equal((practises, practises, practises), (Window.agentButton.Owner.ActiveInHierarchy, Window.questionAnswerWin.IsOpen, IsAnswering));
        Assert.False(mission.isOpen);
        // Something else beside it belongs to the test, too.
        Show(Text("说明"));
        Assert.Equal(practises, Window.agentButton.Owner.ActiveInHierarchy);
        GoBack();
        World.First<CommonMissionSrc>()!.Owner.Find("Pan")!.Active = true;
        Seconds(1.5);
        Assert.Equal((true, 1f), (Window.agentButton.Owner.ActiveInHierarchy, Window.agentButton.Owner.Get<Group>()!.Alpha));
        Assert.Empty(Errors);
    }

    [Fact]
    public void TheListFollowsTheAnswersUntilTheLearnerMovesIt()
    {
        OpenChat(WithAssistant("titration"));
        for (var i = 0; i < 4; i++)
        {
            Ask("无");
            WaitForAnswer();
        }
        Seconds(0.1);
        Assert.Equal(0, Window.mainScrollRect.VerticalPosition);
        Ask("无");
        Window.mainScrollRect.ScrollBy(0, -300);
        var at = Window.aiContentParent.Offset.Y;
        WaitForAnswer();
        Assert.Equal(at, Window.aiContentParent.Offset.Y);

        // His next question is seen, and so is its answer if he has come back to the end himself.
        Ask("无");
        Seconds(0.1);
        Assert.Equal(0, Window.mainScrollRect.VerticalPosition);
        Window.mainScrollRect.ScrollBy(0, -300);
        Window.mainScrollRect.ScrollBy(0, 1000);
        WaitForAnswer();
        Seconds(0.1);
        Assert.Equal(0, Window.mainScrollRect.VerticalPosition);

        // Gone and back within one frame.
        Window.CloseWindow();
        Window.OpenWindow();
        Seconds(0.6);
        Assert.Equal((true, false, 12), (Window.IsOpen, Window.questionAnswerWin.IsOpen, Items.Length));
    }

    /// <summary>One answer of the platform may overtake another.</summary>
    [Theory]
    [InlineData(200)]
    [InlineData(500)]
    public void TheAssistantOfWhatIsInFrontStaysWhenAnEarlierResourceHearsOfItsOwn(int status)
    {
        var gate = new TaskCompletionSource();
        if (status == 200) platform.On("/user/getSrcAIAgentInfo").Times(1).After(gate.Task);
        else platform.On("/user/getSrcAIAgentInfo").Times(1).After(gate.Task).Answer(status, "");
        var (first, second) = (WithAssistant("titration"), WithAssistant("titration-mission"));
        SignIn();
        Show(first);
        OpenChat(second);
        gate.SetResult();
        Until(() => first.AIAgentUrl is { Length: > 0 } || LogLines.Exists(static line => line.Text.StartsWith("加载资源的AI智能体出错", StringComparison.Ordinal)));
        Seconds(0.5);
        Assert.True(Window.IsOpen);
        Ask(Question);
        WaitForAnswer();
        Assert.Equal("智能体问答", CommonAIDataRecorder.FindOrCreateForSrcRoot(second.MyMainBody)!.ToILabAIData().ai_remark);
    }

    [Fact]
    public void WhatAnAnswerHasUsedGoesToItsResourceAndTheAccount()
    {
        var gate = new TaskCompletionSource();
        var (first, second) = (WithAssistant("titration"), WithAssistant("titration-mission"));
        SignIn();
        OpenChat(first);
        Ask(Question);
        WaitForAnswer();
        service.Pause = () => gate.Task;
        Ask(Question);
        Until(() => Text(3).Length > 0);
        // The learner goes on to something else, which has another assistant, while the answer is written.
        Show(second);
        Assert.True(IsAnswering);
        gate.SetResult();
        WaitForAnswer();
        Assert.Equal(Text(1), Text(3));
        Until(() => second.AIAgentUrl is { Length: > 0 });
        Ask(Question);
        WaitForAnswer();
        Assert.Equal((2, Question.Length * 3, Text(1).Length * 2, "大模型问答"), Used(first));
        Assert.Equal((1, Question.Length, Text(1).Length, "智能体问答"), Used(second));

        // Nothing of it waits for the resource to close: the learner could quit before.
        Until(() => platform.Accounts.Find("student")!.UsedTokens == Question.Length * 4 + Text(1).Length * 3);

        static (int, int, int, string) Used(QVSrcCell entry)
        {
            var data = CommonAIDataRecorder.FindOrCreateForSrcRoot(entry.MyMainBody)!.ToILabAIData();
            Assert.Equal(["智能导学"], data.ai_usage_scenarios);
            Assert.Equal(("qwen", "plus", "公有云服务", "阿里云"), data.ai_models_used.Select(used => (used.model, used.version, used.deployment, used.provider)).Single());
            return (data.ai_call_count, data.ai_input_token_count, data.ai_output_token_count, data.ai_remark);
        }
    }

    [Fact]
    public void WhoeverHasUsedUpHisShareIsToldAndNothingIsAsked()
    {
        platform.Accounts.Find("student")!.UsedTokens = 200_000;
        SignIn();
        var entry = WithAssistant("titration");
        OpenChat(entry);
        Ask(Question);
        Assert.Equal((false, "智能问答的额度已用完，请联系老师。"), (IsAnswering, Note(1)));
        Assert.Empty(service.Calls);
        Assert.Equal(0, CommonAIDataRecorder.FindOrCreateForSrcRoot(entry.MyMainBody)!.ToILabAIData().ai_call_count);
    }

    [Fact]
    public void WhoeverQuitsDuringAnAnswerHasUsedItAsWell()
    {
        SignIn();
        OpenChat(WithAssistant("titration-mission"));
        service.Pause = () => Task.Delay(-1);
        Ask(Question);
        Until(() => Text(1).Length > 0);
        App.Stop();
        Assert.True(platform.Accounts.Find("student")!.UsedTokens > Question.Length);
    }

    [Fact]
    public void AnAnswerThatBreaksOffSaysSoAndIsAskedForAgain()
    {
        OpenChat(WithAssistant("titration"));
        // Nothing is wrong with the network where the service does not like the words.
        service.On("/" + ModelService.ChatPath).Times(1).Answer(400, """{"code":"DataInspectionFailed"}""");
        Ask(Question);
        WaitForAnswer();
        Assert.Equal("智能体没有回答这个问题。请换个说法再问，或者告诉老师。", Note(1));
        Window.RemoveChat();
        Frames();
        service.On("/" + ModelService.ChatPath).Times(1).Answer(200, "data: {}\n\ndata: {\"choices\":[{\"delta\":{\"content\":\"**一半**\"}}]}\n\n");
        Ask(Question);
        WaitForAnswer();
        Assert.Equal(("一半", "回答到这里中断了。请检查网络，再问一次。"), (Text(1), Note(1)));
        var file = Path.Combine(Folders.Persistent, "对话.txt");
        FileDialog.Driver = new ScriptedFileDialog(file);
        Window.exportChatBtn.Submit();
        Until(() => File.Exists(file));
        Assert.Contains("\n一半\n（回答到这里中断了。请检查网络，再问一次。）\n---", File.ReadAllText(file));
        Items[1].Find("AnswerContent/Panel/AgainBtn")!.Get<Button>()!.Submit();
        WaitForAnswer();
        Assert.Equal((Question, ""), (Text(2), Note(3)));

        // What closes takes its question along.
        service.Pause = () => Task.Delay(-1);
        Ask(Question);
        Until(() => Text(5).Length > 0);
        GoBack();
        WaitForAnswer();
    }

    /// <summary>A model may think for minutes; whoever waits for it hears that he may stop.</summary>
    [Fact]
    public void WhoeverWaitsLongIsToldWhatHeCanDo()
    {
        var more = new TaskCompletionSource();
        OpenChat(WithAssistant("titration"));
        service.On("/" + ModelService.ChatPath).Times(1).After(more.Task);
        Ask(Question);
        Seconds(5);
        var late = Items[1].Find("AnswerContent/Waiting/Late")!;
        Assert.False(late.ActiveInHierarchy);
        Seconds(15);
        Assert.True(late.ActiveInHierarchy && IsAnswering);
        more.SetResult();
        WaitForAnswer();
        Assert.Equal((false, ""), (late.ActiveInHierarchy, Note(1)));
        Assert.NotEqual("", Text(1));
    }

    [Theory]
    [InlineData("## 结果\n\n1. **终点**：`pH` 7\n* 2*3*4 = 24\n---\n> 见[教材](http://x/a)", "结果\n\n1. 终点：pH 7\n• 2*3*4 = 24\n见教材")]
    [InlineData("| 量 | 值 |\n|---|:-:|\n| V | 20 |\n```c\n# a ** b\n```\n这是*重点*，-5 °C，**未完", "量  值\nV  20\n# a ** b\n这是重点，-5 °C，未完")]
    public void SignsOfMarkdownAreNotShown(string written, string shown) => Assert.Equal(shown, PlainText.Of(written));

    /// <summary>Blanks are not heard, but keep numbers apart.</summary>
    [Theory]
    [InlineData("结果 1#泵： pH 7，2*3 = 6，见教材", "### 结果\n* **1#泵**：`pH` 7，2*3 = 6，见[教材](http://x/a)")]
    [InlineData("终点", "*终点*")]
    [InlineData("24.52 24.54", "|24.52|24.54|")]
    [InlineData("2 3", "2", "*", "3")]
    public void SignsOfMarkdownAreNotReadAloud(string said, params string[] pieces) =>
        Assert.Equal(said, string.Join(' ', string.Concat(pieces.Select(PlainText.Spoken)).Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries)));

    [Fact]
    public void AccessIsReadOnlyForTheEntryThatItWasGivenFor()
    {
        var cipher = new AESUtility(AESUtility.GenerateAESKey("a1"));
        var (url, key) = (cipher.AESEncrypt(service.Root + ModelService.ChatPath), cipher.AESEncrypt(ModelService.Key));
        Assert.False(Window.InitializeAIAgent("A1", url, "", "m"));
        Assert.Equal("", Tip);
        Assert.True(Window.InitializeAIAgent("A1", $$"""{"url":"{{url}}","apiKey":"{{key}}","model":"m"}"""));
        foreach (var wrong in (string[])["no cipher", new AESUtility(AESUtility.GenerateAESKey("other")).AESEncrypt("http://x/")])
        {
            Assert.False(Window.InitializeAIAgent("A1", wrong, key, "m"));
            Assert.StartsWith("初始化智能体参数失败:", Tip);
        }
    }

    [Fact]
    public void TheFigureStandsBesideTheConversationUntilItsResourceCloses()
    {
        var entry = WithAssistant("titration", Figure);
        OpenChat(entry);
        var (teacher, width) = (entry.MyMainBody!.Find("Teacher")!, Window.mainContentRT.Size.X);
        Assert.False(teacher.Active);
        Focus.Set(Window.avatarVisibleToggle);
        Window.avatarVisibleToggle.Submit();
        // Who types on would switch it off with his first blank.
        Assert.Same(Window.askingInputField, Focus.Current);
        Seconds(0.3);
        var camera = teacher.GetBelow<Camera>()!;
        Assert.True(teacher.Active && Window.aiAvatarObj.Owner.Active && camera.Enabled && ReferenceEquals(camera.DrawsInto, Window.aiAvatarObj.Texture));
        Assert.Equal((Layers.Character, width), (teacher.Find("Body")!.Layer, Window.mainContentRT.Size.X));

        Ask(Question);
        WaitForAnswer();
        Assert.True(teacher.Get<Animator>()!.GetBool("Talking") && teacher.Get<Animator>()!.GetBool("Idle"));
        GoBack();
        Assert.False(Window.aiAvatarObj.Owner.Active);
        Assert.Empty(Errors);
    }

    [Fact]
    public void AQuestionIsSpokenAndItsAnswerReadAloudUntilSomebodyStopsIt()
    {
        service.Speak = text => Task.FromResult(Voice.InTones(text));
        service.Knowledge.Add(Question, "**滴定终点**是指示剂变色、停止滴定的一点。用氢氧化钠滴定盐酸时，溶液由无色变为浅红色，半分钟不褪色。");
        var access = $$"""{"url":"{{service.Root.Replace("http:", "ws:") + ModelService.SpeechPath}}","apiKey":"{{ModelService.Key}}","workspace":"w","model":"m"}""";
        OpenChat(WithAssistant("titration", Figure));
        Window.fwvMicrophoneToStringByAli.SetAuthInfo(access);
        Window.fwvStringToSoundStreamByAliCosy.SetAuthInfo(access);
        Window.fwvMicrophoneToStringByAli.patience = Window.fwvStringToSoundStreamByAliCosy.patience = 1000;
        Window.avatarVisibleToggle.Submit();

        Microphone.Spoken = new("voice", Tones.Speak(Question, 16000), 1, 16000);
        Window.askingInputField.Text = "请问，";
        Window.holdToTalkButton.onClickDown.Invoke();
        Until(() => Window.askingInputField.Text.Length > 6);
        Assert.StartsWith(Window.askingInputField.Text, "请问，" + Question);
        Until(() => Microphone.Position >= Microphone.Spoken.Samples);
        Window.holdToTalkButton.onClickUp.Invoke();
        Assert.False(Microphone.IsRecording);
        // The last words are still to come.
        Window.askingInputField.Text += "谢谢";
        Until(() => !Window.fwvMicrophoneToStringByAli.IsBusy);
        Assert.Equal("请问，" + Question + "谢谢", Window.askingInputField.Text);

        // Whoever has let go too early presses again at once.
        Window.askingInputField.Text = "";
        Window.holdToTalkButton.onClickDown.Invoke();
        Until(() => Window.askingInputField.Text.Length > 2);
        Window.holdToTalkButton.onClickUp.Invoke();
        var early = Window.askingInputField.Text;
        Window.holdToTalkButton.onClickDown.Invoke();
        Assert.True(Microphone.IsRecording);
        Until(() => Microphone.Position >= Microphone.Spoken.Samples);
        Window.holdToTalkButton.onClickUp.Invoke();
        Until(() => !Window.fwvMicrophoneToStringByAli.IsBusy);
        Assert.Equal(early + Question, Window.askingInputField.Text);

        using var output = new SoundRecorder();
        Ask(Question);
        WaitForAnswer();
        Assert.Equal(Text(1), new Tones.Reader(48000).Read([.. output.Samples.Where((_, i) => i % 2 == 0), .. new float[4800]]));

        output.Clear();
        Ask(Question);
        Until(() => output.Peak > 0);
        Assert.True(IsAnswering);
        Window.sendButton.Submit();
        Seconds(0.1);
        output.Clear();
        WaitForAnswer();
        Assert.Equal(0, output.Peak);

        Ask(Question);
        Until(() => output.Peak > 0);
        GoBack();
        Seconds(0.5);
        output.Clear();
        Seconds(1);
        Assert.Equal(0, output.Peak);
        Assert.Empty(Errors);
    }

    private static void SignIn()
    {
        var done = false;
        UserRequestManager.Instance.SignIn("student", new AESUtility(AESUtility.GenerateAESKey("student")).AESEncrypt("sample"), 0, "7", "", _ => done = true, _ => { });
        Until(() => done);
    }
}
