namespace Player.Chat;

/// <summary>A question and what came of it.</summary>
public sealed class AIQuestionAnswerPair
{
    public DateTime questionTime, answerTime;
    public string question = "", answer = "";

    /// <summary>What the learner should know of the answer; empty if it is whole.</summary>
    public string note = "";
}
