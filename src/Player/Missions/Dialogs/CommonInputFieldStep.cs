using Engine.Scenes;
using Player.Controllers;
using Player.Core;

namespace Player.Missions;

public enum InputType { Text, Float, Int, Bool }

/// <summary>Something to write down, with what is right.</summary>
public sealed class CommonInputFieldItemInfo
{
    public InputType inputType;
    [Localizable] public string title = "";

    /// <summary>None: whatever is written is right.</summary>
    public string[] standardAnswers = [];
    public int inputFieldAreaHeight = 96;
    [Localizable] public string analysisStr = "";

    /// <summary>Receives the text.</summary>
    public CommonDatum? targetDatum;

    [NotAuthored] public bool answerRight = true;
}

/// <summary>A step in which the learner writes something down: a reading, a result, a few words.</summary>
public sealed class CommonInputFieldStep : WindowStep
{
    public CommonInputFieldTriggerShowingActor? actorForShowingTrigger;
    [Localizable] public string titleStr = "";
    public CommonInputFieldItemInfo[] inputItemInfoList = [];

    protected override string Template => "CommonInputFieldWinPrefab";
    protected override Actor? ShowingActor() => actorForShowingTrigger != null ? actorForShowingTrigger : null;

    protected override void Bind() => actorForShowingTrigger!.targetStep = this;

    protected override void OnAutoExecuteStep()
    {
        base.OnAutoExecuteStep();
        TipsWinManager.Tell(CommonUiLang.Text(this, "关闭该窗口视为自动完成"));
    }
}

public sealed class CommonInputFieldTriggerShowingActor : ShowingActor<CommonInputFieldStep>;
