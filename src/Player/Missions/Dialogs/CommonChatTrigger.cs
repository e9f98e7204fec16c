using System.Globalization;
using Engine.Audio;
using Engine.Base;
using Engine.Content;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Core;

namespace Player.Missions;

/// <summary>The window of a talk: who speaks, what he says, and what the learner can answer.</summary>
public sealed class CommonChatTrigger : StepWindow
{
    [Part("Picture")] public Image chatProfilePictureImage = null!;
    [Part("Name")] public Label chatPeopleText = null!;
    [Part("Number")] public Label numberText = null!;
    [Part("Line")] public Label chatText = null!;
    [Part("Answers")] public SceneObject chatButtonItemsTranParent = null!;

    /// <summary>Shown for speakers without a picture.</summary>
    public Texture? defaultProfilePicSprite;

    private static CommonChatTrigger? speaking;
    private static int linesBegun;

    private AudioSource chatAudioSource = null!;
    private CommonChatStep step = null!;

    /// <summary>Why the line answered last was wrong; it is told together with the points.</summary>
    private string lastWhy = "";

    private ShownAnswer line;

    public int curActiveItemNum { get; private set; }

    /// <summary>Which line is heard now, counted over all talks; 0 in silence. Scripts of resources move whoever says it.</summary>
    public static int LineHeard => speaking != null && speaking.chatAudioSource.IsPlaying ? linesBegun : 0;

    private CommonChatItemInfo[] Items => step.chatItemInfoList;

    /// <summary>What is still said asks nothing: it may well send the learner back to his work. Where nothing is asked at all, he hears it out to the last word.</summary>
    internal bool AskedAll => curActiveItemNum > (Array.FindLastIndex(Items, static item => item.answerOptions.Length > 1) is >= 0 and var last ? last : Items.Length - 2);

    public override void InitializeTrigger(WindowStep step)
    {
        this.step = (CommonChatStep)step;
        // Taken back, the talk begins anew.
        foreach (var item in Items) (item.answerContent, item.answerRight) = ("", false);
        chatAudioSource = Owner.GetOrAdd<AudioSource>();
        defaultProfilePicSprite ??= chatProfilePictureImage.Texture;
        base.InitializeTrigger(step);
        ShowCurActiveChat();
    }

    public void ShowCurActiveChat()
    {
        if (IsExecuted) return;
        if (curActiveItemNum >= Items.Length)
        {
            ExecuteTrigger();
            Log.Info("对话结束,完成步骤", this);
            return;
        }
        var (item, number) = (Items[curActiveItemNum], curActiveItemNum);
        numberText.Text = $"{number + 1} / {Items.Length}";
        chatProfilePictureImage.Texture = item.chatProfilePicSprite ?? defaultProfilePicSprite;
        for (var i = chatButtonItemsTranParent.ChildCount - 1; i >= 0; i--) chatButtonItemsTranParent.Child(i).Destroy();
        if (item.answerOptions.Length == 0) AddButton("ContinueBtn", () => Answer(number, -1));
        else if (item.answerOptions.Length == 1) AddButton("AnswerBtn", () => Answer(number, -1));
        else
        {
            // Where the right answer stands says nothing.
            foreach (var choice in Enumerable.Range(0, item.answerOptions.Length).OrderBy(_ => Random.Shared.Next()))
                AddButton(choice.ToString(CultureInfo.InvariantCulture), () => Answer(number, choice));
        }
        line.Show();
        RefreshLanguage();
        (speaking, linesBegun) = (this, linesBegun + 1);
        Speak();
    }

    /// <summary>Goes on with another line; those between count as answered right. One that was answered wrong stays wrong.</summary>
    public bool SetCurActiveItemNum(int n)
    {
        if (n <= curActiveItemNum) Log.Error("为了不说车轱辘话，咱就别对话往回退了", source: this);
        else if (n > curActiveItemNum + 1 && n >= Items.Length) Log.Error("对话序号超出了预设的对话条数！", source: this);
        else
        {
            for (var i = curActiveItemNum; n > curActiveItemNum + 1 && i < n; i++)
            {
                if (Items[i].answerContent.Length > 0 && !Items[i].answerRight) continue;
                (Items[i].answerContent, Items[i].answerRight) = ($"对话{i + 1}已跳过", true);
            }
            curActiveItemNum = n;
            return true;
        }
        return false;
    }

    public void Close()
    {
        if (IsExecuted) return;
        if (IsDone || Array.TrueForAll(Items, item => item.answerContent.Length > 0)) ExecuteTrigger();
        else if (AskedAll)
        {
            // Whoever closes the last words, which ask nothing, has left nothing out.
            for (var read = -1; read < curActiveItemNum && curActiveItemNum < Items.Length;) Take(read = curActiveItemNum, -1);
            ExecuteTrigger();
        }
        else Ask("并没有完整进行所有对话，确定退出的话会影响本步骤的得分。确定吗？", ExecuteTrigger);
    }

    public override void RefreshLanguage()
    {
        if (curActiveItemNum >= Items.Length) return;
        var (item, path) = (Items[curActiveItemNum], $"chatItemInfoList[{curActiveItemNum}]");
        chatPeopleText.Text = Text(path + ".chatPeopleName", item.chatPeopleName);
        chatText.Text = Text(path + ".chatContent", item.chatContent);
        var labels = new List<Label?> { chatPeopleText, chatText };
        foreach (var button in chatButtonItemsTranParent.Children)
        {
            var label = button.GetBelow<Label>(inactiveToo: true)!;
            labels.Add(label);
            var choice = int.TryParse(button.Name, CultureInfo.InvariantCulture, out var number) ? number : 0;
            label.Text = button.Name == "ContinueBtn" ? Fixed("继续") : Text($"{path}.answerOptions[{choice}]", choice < item.answerOptions.Length ? item.answerOptions[choice] : "");
        }
        CommonUiLang.ApplyChrome(this, Mission(), [.. labels]);
        if (chatAudioSource.IsPlaying && Clip() != chatAudioSource.Clip) Speak();
    }

    private AudioClip? Clip() => CommonLang.Clip(step, $"chatItemInfoList[{curActiveItemNum}].chatAudioClip", Items[curActiveItemNum].chatAudioClip);

    private void Speak()
    {
        chatAudioSource.Stop();
        chatAudioSource.Clip = Clip();
        if (chatAudioSource.Clip is not null) chatAudioSource.Play();
    }

    private void AddButton(string name, Action clicked)
    {
        var button = Store.Create("ChatAnswer", chatButtonItemsTranParent)!;
        button.Name = name;
        button.Get<Button>()!.onClick.Add(clicked);
    }

    /// <param name="choice">Which of several answers, or -1 where there is nothing to choose.</param>
    private void Answer(int number, int choice)
    {
        // Whoever double-clicks slowly has neither chosen nor read what comes to stand there.
        if (IsExecuted || number != curActiveItemNum || !line.WasSeen || choice >= 0 && !line.WasRead) return;
        Mission()?.Operated();
        lastWhy = "";
        Take(number, choice);
        ShowCurActiveChat();
    }

    private void Take(int number, int choice)
    {
        var item = Items[number];
        var isWrong = choice > 0 && item.theFirstOptionIsStandardAnswer;
        item.answerRight = !isWrong;
        item.answerContent = $"对话{number + 1}{(choice < 0 ? "正常执行" : !item.theFirstOptionIsStandardAnswer ? "已选择" : isWrong ? "回答错误" : "正确回答")}";
        (choice > 0 ? item.wrongEvetn : item.rightEvetn).Invoke();
        if (isWrong && !IsExamine && Text($"chatItemInfoList[{number}].analysisStr", item.analysisStr) is { Length: > 0 } why) TipsWinManager.TellWhole(lastWhy = why);
        if (!item.eventSwitchNextChat) curActiveItemNum++;
    }

    /// <summary>Its whole lesson would stay in memory with it.</summary>
    protected override void OnDestroy()
    {
        if (speaking == this) speaking = null;
    }

    public override void ExecuteTrigger() => Execute(() =>
    {
        chatAudioSource.Stop();
        var right = Items.Count(item => item.answerRight);
        if (right == Items.Length) return;
        var share = 1 - right / (float)Items.Length;
        step.Lose(share, $"对话过程存在回答错误扣分({CommonStepBase.OneDecimal(share * step.fullScoreOfStep)}；");
        if (lastWhy.Length > 0 && TipsWinManager.Instance != null) TipsWinManager.Instance.AddTips(lastWhy);
    });
}
