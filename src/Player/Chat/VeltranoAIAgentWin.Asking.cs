using Engine.Base;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Player.Accounts;
using Player.AI;
using Player.Core;
using RARadiz;

namespace Player.Chat;

// One question after the other: a run ends when whoever answers and whoever reads aloud have both ended.
public sealed partial class VeltranoAIAgentWin
{
    /// <summary>What was asked and answered, the oldest first.</summary>
    public readonly List<AIQuestionAnswerPair> aIQuestionAnswerPairsList = [];

    private const string NoAnswer = "没有得到回答。请检查网络，再问一次。", Refused = "智能体没有回答这个问题。请换个说法再问，或者告诉老师。";

    private AIQuestionAnswerPair? curAIQuestionAnswerPair;
    private Label? curAnswerIF;

    /// <summary>Who was asked last, and the resource that it was about; another one may be in front by now.</summary>
    private StreamedChatConverter? asked;
    private SceneObject? askedAbout;
    private bool isAboutResource;

    private bool outputingAnswer, waitingForResetting, stopped;

    /// <summary>Begun, and not ended since.</summary>
    private bool fwvQStringToAStringStreamByAliWorking, fwvQStringToAStringStreamByAliAgentWorking;

    // Wired in the template: what the converters tell.

    public void SetFwvQStringToAStringStreamByAliWorking()
    {
        fwvQStringToAStringStreamByAliWorking = true;
        Log.Info("AI问答开始。", this);
    }

    public void SetFwvQStringToAStringStreamByAliAgentWorking()
    {
        fwvQStringToAStringStreamByAliAgentWorking = true;
        Log.Info("AI智能体问答工作开始。", this);
    }

    public void SetFwvQStringToAStringStreamByAliCompleted()
    {
        fwvQStringToAStringStreamByAliWorking = false;
        Log.Info("AI问答完成。", this);
        fwvStringToSoundStreamByAliCosy.EndText();
        RecordCurrentAICallToActiveSrc("智能导学");
    }

    public void SetFwvQStringToAStringStreamByAliAgentCompleted()
    {
        fwvQStringToAStringStreamByAliAgentWorking = false;
        Log.Info("AI智能体问答完成。", this);
        fwvStringToSoundStreamByAliCosy.EndText();
        RecordCurrentAICallToActiveSrc("智能导学");
    }

    /// <summary>Shows the answer as far as it is written.</summary>
    public void FillAnswer(string answer)
    {
        answer = PlainText.Of(answer);
        if (curAnswerIF != null)
        {
            ShowWaiting(curAnswerIF, answer.Length == 0);
            curAnswerIF.Text = answer;
            if (curAIQuestionAnswerPair is { } pair) (pair.answerTime, pair.answer) = (Time.LocalNow, answer);
        }
        Follow();
    }

    /// <summary>The next question can be asked as soon as all have ended.</summary>
    public void ResetUIAfterEndTransDataToFwvQStringToAStringStreamByAliAgent()
    {
        if (waitingForResetting) Log.Info("重置UI等待中……", this);
        else if (Owner.ActiveInHierarchy) StartRoutine(WaitForAll());
    }

    /// <summary>Forgets the conversation here; whoever answers still knows it.</summary>
    public void RemoveChat()
    {
        foreach (var item in aiContentParent.Owner.Children.ToArray()) item.Destroy();
        aIQuestionAnswerPairsList.Clear();
        (curAIQuestionAnswerPair, curAnswerIF, outputingAnswer) = (null, null, false);
        nothingAsked.Active = true;
        UpdateButtons();
    }

    protected override void OnEnable()
    {
        if (outputingAnswer) ResetUIAfterEndTransDataToFwvQStringToAStringStreamByAliAgent();
    }

    protected override void OnDisable() => waitingForResetting = false;

    private IEnumerator<IWait?> WaitForAll()
    {
        waitingForResetting = true;
        while (fwvQStringToAStringStreamByAliWorking || fwvQStringToAStringStreamByAliAgentWorking || fwvStringToSoundStreamByAliCosyWorking) yield return null;
        Finish(stopped ? "已停止回答。" : curAnswerIF != null && curAnswerIF.Text.Length == 0 ? asked!.IsRefused ? Refused : NoAnswer : asked!.IsWhole ? "" : "回答到这里中断了。请检查网络，再问一次。");
    }

    /// <param name="note">What the learner should know of the answer; empty if it is whole.</param>
    private void Finish(string note)
    {
        if (curAIQuestionAnswerPair is { } pair && !aIQuestionAnswerPairsList.Contains(pair))
        {
            pair.note = note;
            aIQuestionAnswerPairsList.Add(pair);
        }
        if (curAnswerIF != null) EndAnswer(curAnswerIF, note);
        (curAnswerIF, outputingAnswer, waitingForResetting) = (null, false, false);
        agentButtonAnimator.SetBool("Working", false);
        if (isReadingAnswer) StopReading();
        UpdateButtons();
    }

    private void SendOrStop()
    {
        sendButton.Interactable = avatarVisibleToggle.Interactable = false;
        if (outputingAnswer) StopAnswer();
        else Ask(askingInputField.Text);
    }

    private void StopAnswer()
    {
        stopped = true;
        asked!.EndTransData();
        if (!Platform.IsWebBuild) fwvStringToSoundStreamByAliCosy.EndTransData();
    }

    private void Ask(string question)
    {
        if (string.IsNullOrWhiteSpace(question))
        {
            TipsWinManager.Tell("看起来你并没有什么问题问AI。");
            UpdateButtons();
            return;
        }
        (asked, askedAbout) = (Answering, ResourceInFront());
        isAboutResource = askedAbout != null;
        if (AccountManager.Instance is var account && account != null) account.Supply(allowances, aiAgentsModel);
        Log.Info(asked.GetAIFarweaveType() + "启动执行", this);
        agentButtonAnimator.SetBool("Working", true);
        (outputingAnswer, stopped) = (true, false);
        UpdateButtons();
        askingInputField.Text = "";
        Focus.Set(askingInputField);
        curAIQuestionAnswerPair = new() { questionTime = Time.LocalNow, question = question };
        nothingAsked.Active = false;
        AddItem("AIQuestionItem", "QuestionContent/Panel/CopyBtn").Text = question;
        curAnswerIF = AddItem("AIAnswerItem", "AnswerContent/Panel/CopyBtn");
        curAnswerIF.Owner.Parent!.Find("Panel/AgainBtn")!.Get<Button>()!.onClick.Add(() =>
        {
            if (!outputingAnswer) Ask(question);
        });
        ShowWaiting(curAnswerIF, true);
        // Wherever he has read, the learner sees what he asks now.
        scrollChanged = false;
        Follow();
        // Last: on a busy machine the whole answer can be there before this returns.
        if (!IsTaken(question)) Finish(AccountManager.UsedUp + "。");
    }

    /// <returns>False if the learner has used up what he may ask.</returns>
    private bool IsTaken(string question)
    {
        var (taken, tell) = (true, allowances.onAIRequestFailedCallback);
        allowances.onAIRequestFailedCallback = _ => taken = false;
        asked!.StartTransData(question);
        allowances.onAIRequestFailedCallback = tell;
        return taken;
    }

    /// <returns>The item's text, which its button copies.</returns>
    private Label AddItem(string template, string copyBtn)
    {
        var item = Store.Create(template, aiContentParent.Owner)!;
        var text = item.GetBelow<Label>(inactiveToo: true)!;
        item.Find(copyBtn)!.Get<Button>()!.onClick.Add(() =>
        {
            var copied = GeneralUtility.CopyToClipboard(text.Text);
            TipsWinManager.Tell(copied ? "成功拷贝文本" : "拷贝文本失败", copied ? TipsKind.Success : TipsKind.Error);
        });
        return text;
    }

    private static void ShowWaiting(Label text, bool waiting)
    {
        if (text.Owner.Active != waiting) return;
        text.Owner.Active = !waiting;
        text.Owner.Parent!.Find("Waiting")!.Active = waiting;
    }

    /// <summary>Nobody should wait for an answer that will not come, or take a part of one for the whole.</summary>
    private void EndAnswer(Label text, string note)
    {
        var place = text.Owner.Parent!;
        place.Find("Waiting")!.Active = false;
        place.Find("Panel/AgainBtn")!.Active = note.Length > 0;
        var label = place.Find("NoAnswer")!.Get<Label>()!;
        (label.Text, label.Owner.Active) = (note, note.Length > 0);
        if (stopped) label.Color = Theme.ColorOf("text3");
        Follow();
    }

    private void Follow() => following = 3;
}
