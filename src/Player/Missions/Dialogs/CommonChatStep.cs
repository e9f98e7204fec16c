using Engine.Audio;
using Engine.Base;
using Engine.Content;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;

namespace Player.Missions;

/// <summary>One line of a talk with what the learner can answer.</summary>
public sealed class CommonChatItemInfo
{
    public Texture? chatProfilePicSprite;
    [Localizable] public string chatPeopleName = "", chatContent = "";
    [Localizable] public AudioClip? chatAudioClip;

    /// <summary>The first answer is the right one; otherwise all of them are.</summary>
    public bool theFirstOptionIsStandardAnswer = true;

    /// <summary>None: the learner goes on. One: he says it. More: he chooses.</summary>
    [Localizable] public string[] answerOptions = [];

    /// <summary>Told after a wrong answer.</summary>
    [Localizable] public string analysisStr = "";

    /// <summary>The events below say where the talk goes on.</summary>
    public bool eventSwitchNextChat;
    public SceneEvent rightEvetn = new(), wrongEvetn = new();

    /// <summary>What became of the line; empty as long as nothing did.</summary>
    [NotAuthored] public string answerContent = "";
    [NotAuthored] public bool answerRight;
}

/// <summary>A talk with somebody. It is worth the share of lines that were answered right.</summary>
public sealed class CommonChatStep : WindowStep
{
    public CommonChatTriggerShowingActor? actorForShowingTrigger;
    public CommonChatItemInfo[] chatItemInfoList = [];

    protected override IEnumerable<AuthorsMistake> FindMistakes()
    {
        if (chatItemInfoList.Length == 0) yield return new(this, $"in the talk {stepName} nobody says anything; write a chatItemInfoList");
        foreach (var line in chatItemInfoList)
            if (line.answerOptions is [var only] && only.Contains('；')) yield return new(this, $"\"{only}\" is one answer; between several stands a plain ; and not the Chinese ；", Value: only);
    }

    protected override string Template => "CommonChatWinPrefab";
    protected override Actor? ShowingActor() => actorForShowingTrigger != null ? actorForShowingTrigger : null;

    /// <summary>For events of the lines: the talk goes on with another one.</summary>
    public void SetCurActiveItemNum(int n)
    {
        if (Shown == null || Shown.Get<CommonChatTrigger>() is not { } window) Log.Info("myStepTrigger == null", this);
        else if (!window.SetCurActiveItemNum(n)) TipsWinManager.Tell(CommonUiLang.Text(this, "会话跳转失败"));
    }

    internal override bool IsJudged => base.IsJudged || Shown != null && Shown.Get<CommonChatTrigger>() is { AskedAll: true };

    protected override void GoOn() => Shown!.Get<CommonChatTrigger>()!.Close();

    protected override void Bind() => actorForShowingTrigger!.targetStep = this;

    protected override void OnAutoExecuteStep()
    {
        base.OnAutoExecuteStep();
        TipsWinManager.Tell(CommonUiLang.Text(this, "关闭该窗口视为自动完成"));
    }
}

public sealed class CommonChatTriggerShowingActor : ShowingActor<CommonChatStep>;
