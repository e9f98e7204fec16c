using System.Globalization;
using Engine.Content;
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

    /// <summary>Words may be anybody's own, and a value that goes on somewhere is judged there; a number that is judged nowhere was forgotten.</summary>
    protected override IEnumerable<AuthorsMistake> FindMistakes()
    {
        if (inputItemInfoList.Length == 0) yield return new(this, $"the step {stepName} has nothing to fill in; write an inputItemInfoList");
        foreach (var item in inputItemInfoList)
            if (item.standardAnswers is [var several] && several.Contains('；'))
                yield return new(this, $"\"{several}\" is one answer; between several stands a plain ; and not the Chinese ；", Value: several);
            else if (item.inputType is InputType.Float or InputType.Int && item.standardAnswers.Length > 0 && !Array.Exists(item.standardAnswers, answer => IsNumber(answer, item)))
                yield return new(this, $"{item.title} asks for a number, and {item.standardAnswers[0]} is none; name each number that counts: standardAnswers=\"0.25; 0.26\"", Value: item.title);
            else if (item.inputType == InputType.Float && item.standardAnswers is [var only] && only.Contains('.') && item.targetDatum == null)
                yield return new(this, $"{item.title} is right only as {only}, and not with a zero more or less; name each way that counts: standardAnswers=\"0.25; 0.250\"", Value: item.title, MayBeMeant: true);
            else if (item.inputType != InputType.Text && item.standardAnswers.Length == 0 && item.targetDatum == null)
                yield return new(this, $"{item.title} has no right answer, so whatever is written counts as right; write standardAnswers=\"0.25\"", Value: item.title);
    }

    /// <summary>Nobody writes a range or a tolerance down, nor another unit than the title names.</summary>
    private bool IsNumber(string answer, CommonInputFieldItemInfo item) =>
        double.TryParse(WrittenValue.Number(answer, new(item.targetDatum != null ? item.targetDatum.unit : "", item.title, titleStr)), NumberStyles.Float, CultureInfo.InvariantCulture, out _);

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
