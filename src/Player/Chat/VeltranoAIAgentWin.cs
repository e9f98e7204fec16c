using Engine.Animation;
using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.Bridge;
using Player.Core;
using Player.CourseModel.Records;
using Player.Hub;
using Player.Missions;

namespace Player.Chat;

/// <summary>
/// Where learners talk to the assistant that belongs to what they have opened: a button that opens the window with the
/// conversation. Who answers, and who reads the answers aloud, are converters below it, wired in its template.
/// </summary>
[OneInProgram]
public sealed partial class VeltranoAIAgentWin : Component, IAIAgentWindow
{
    public static VeltranoAIAgentWin? Instance => World.Latest<VeltranoAIAgentWin>();

    [Part] public Button agentButton = null!, closeBtn = null!, removeChatBtn = null!, exportChatBtn = null!, sendButton = null!;
    [Part("AgentButton")] public Animator agentButtonAnimator = null!;
    [Part("Panel")] public Window questionAnswerWin = null!;
    [Part("Talk")] public ScrollView mainScrollRect = null!;
    [Part("Talk/Viewport/Content")] public Rect aiContentParent = null!;
    [Part] public InputField askingInputField = null!;
    [Part] public SceneObject nothingAsked = null!;

    /// <summary>What stood at this place and comes back when the conversation closes.</summary>
    private readonly List<PagedWindow> aside = [];

    private Window window = null!;
    private FarweaveSrc allowances = null!;

    /// <summary>The learner reads further up: the list stays there until he comes back to its end or asks something.</summary>
    private bool scrollChanged;

    /// <summary>So many frames the list still follows: it is laid out after the text was set.</summary>
    private int following;
    private bool loaded;

    public bool IsOpen => Owner.Get<Group>()!.Alpha > 0;

    protected override void OnWake()
    {
        window = Owner.Get<Window>()!;
        allowances = Owner.GetOrAdd<FarweaveSrc>();
        mainScrollRect.onScrolled.Add(at => scrollChanged = at.Y > 0.001f);
    }

    protected override void OnStart()
    {
        if (!window.IsOpen) return;
        OpenWindow();
        InitializeViewer();
        if (questionAnswerWin.IsOpen) ShowQuestionAnswerWin();
    }

    public void OpenWindow()
    {
        window.Open();
        agentButtonAnimator.SetTrigger("Initialize");
        agentButtonAnimator.ResetTrigger("Hide");
    }

    public void CloseWindow()
    {
        agentButtonAnimator.SetTrigger("Hide");
        agentButtonAnimator.ResetTrigger("Initialize");
        window.Close();
        HideQuestionAnswerWin();
        // Nobody could stop it any more, or read it.
        if (outputingAnswer && !stopped) StopAnswer();
    }

    /// <summary>Makes the buttons work, once.</summary>
    public void InitializeViewer()
    {
        if (loaded) return;
        loaded = true;
        agentButton.onClick.Add(SwitchQuestionAnswerWin);
        closeBtn.onClick.Add(HideQuestionAnswerWin);
        removeChatBtn.onClick.Add(() => MsgWinManager.Instance!.ShowMsg("你确定移除本次与AI智能体的所有对话么？移除以后不可恢复。", "确定", RemoveChat, destroys: true));
        exportChatBtn.onClick.Add(() => ExportChat("智能体对话学习记录"));
        sendButton.onClick.Add(SendOrStop);
        avatarVisibleToggle.onValueChanged.Add(on =>
        {
            if (on) ShowAvatar();
            else HideAvatar();
            // Who types on would switch it again with the first blank.
            Focus.Set(askingInputField);
        });
        holdToTalkButton.onClickDown.Add(StartTalking);
        holdToTalkButton.onClickUp.Add(EndTalking);
        holdToTalkButton.onClickCancel.Add(CancelTalking);
        holdToTalkButton.Owner.Active = !Platform.IsWebBuild;
        fwvMicrophoneToStringByAli.spokenInVain = reason => TipsWinManager.Tell(reason, TipsKind.Warning);
        TipsWinManager.KeepClearOf(questionAnswerWin.Owner.Get<Rect>()!);
        UpdateButtons();
    }

    public void SwitchQuestionAnswerWin()
    {
        if (questionAnswerWin.IsOpen) HideQuestionAnswerWin();
        else ShowQuestionAnswerWin();
    }

    public void ShowQuestionAnswerWin()
    {
        questionAnswerWin.Open();
        foreach (var mission in World.All<PagedWindow>())
        {
            if (!mission.isOpen) continue;
            mission.CloseWindow(false);
            aside.Add(mission);
        }
        agentButton.Look = ButtonLook.Primary;
        FindAvatar();
        Focus.Set(askingInputField);
    }

    public void HideQuestionAnswerWin()
    {
        questionAnswerWin.Close();
        foreach (var mission in aside)
            if (mission != null) mission.OpenWindow(false);
        aside.Clear();
        agentButton.Look = ButtonLook.Plain;
        HideAvatar(atOnce: true);
        if (fwvStringToSoundStreamByAliCosyWorking) fwvStringToSoundStreamByAliCosy.EndTransData();
    }

    protected override void OnUpdate()
    {
        if (following > 0 && !scrollChanged) mainScrollRect.VerticalPosition = 0;
        following = Math.Max(0, following - 1);
        // Both go with the resource that they belong to.
        if (outputingAnswer && !stopped && isAboutResource && askedAbout == null) StopAnswer();
        if (isAvatarShown && avatarBodyTransform == null) FindAvatar();
        StayOutOfTests();
    }

    /// <summary>The assistant would know the answers.</summary>
    private void StayOutOfTests()
    {
        var isTest = World.All<SrcOpDataContainer>(inactiveToo: true).Exists(static run => run.IsTest);
        if (agentButton.Owner.Active != isTest) return;
        agentButton.Owner.Active = !isTest;
        if (!isTest)
        {
            if (window.IsOpen) OpenWindow();
            return;
        }
        // The learner has begun, and wants to see his work.
        aside.Clear();
        HideQuestionAnswerWin();
        if (outputingAnswer && !stopped) StopAnswer();
    }

    private void UpdateButtons()
    {
        sendButton.Interactable = true;
        sendButton.Look = outputingAnswer ? ButtonLook.Plain : ButtonLook.Primary;
        sendButton.Owner.Find("Image")!.Active = !outputingAnswer;
        sendButton.Owner.Find("Image (1)")!.Active = outputingAnswer;
        sendButton.Label!.Text = outputingAnswer ? "停止回答" : "发送提问";
        avatarVisibleToggle.Interactable = avatarBodyTransform != null && !outputingAnswer;
        holdToTalkButton.SetInteractable(!outputingAnswer);
        removeChatBtn.Interactable = closeBtn.Interactable = !outputingAnswer;
        exportChatBtn.Interactable = !outputingAnswer && !Platform.IsWebBuild;
    }
}
