using Engine.Content;
using Player.Controllers;

namespace Player.Missions;

/// <summary>A question with texts or pictures to choose from.</summary>
public sealed class Common2DChoosingStep : WindowStep, IQuestion
{
    public CommonChoosable2DTriggerShowingActor? actorForShowingTrigger;
    [Localizable] public string titleStr = "";
    public Choosable2DTriggerOptionInfo[] choosable2DTriggerOptionInfos = [];
    [Localizable] public string analysisStr = "";

    /// <summary>Receives the answer.</summary>
    public CommonDatum? myDatum;

    public int rigthAnswerCount => choosable2DTriggerOptionInfos.Count(option => option.isAnswer);

    protected override IEnumerable<AuthorsMistake> FindMistakes()
    {
        foreach (var mistake in QuestionJudge.FindMistakes(this, titleStr, choosable2DTriggerOptionInfos)) yield return mistake;
        if (choosable2DTriggerOptionInfos is [{ optionImage: null }, .. var others] && Array.Find(others, static option => option.optionImage is not null) is { } dropped)
            yield return new(this, $"the picture of the option {dropped.optionText} is not shown, since the first one has none; give a picture to all or to none", Value: dropped.optionText);
    }

    string IQuestion.Title { get => titleStr; set => titleStr = value; }
    string IQuestion.Explanation { get => analysisStr; set => analysisStr = value; }
    IReadOnlyList<QuestionOption> IQuestion.Options => choosable2DTriggerOptionInfos;

    protected override string Template => "Common2DChoosingWinPrefab";
    protected override Actor? ShowingActor() => actorForShowingTrigger != null ? actorForShowingTrigger : null;

    protected override void Bind() => actorForShowingTrigger!.targetStep = this;
}

public sealed class CommonChoosable2DTriggerShowingActor : ShowingActor<Common2DChoosingStep>;
