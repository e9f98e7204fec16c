namespace Player.Quizzes;

/// <summary>One question, a page of its own, with what the learner has chosen.</summary>
public sealed class Quiz
{
    public string question = "", correctAnswer = "", tip = "";
    public List<Answer> answer = [];
    public bool[] curSelectAnswers = [];

    /// <summary>The letter of the picture, model or thing that was picked first; only that one counts.</summary>
    public string Picked { get; set; } = "";

    /// <summary>What the page has brought, once the sheet is handed in.</summary>
    public float Score { get; set; }

    /// <summary>Only one option is right, so that one excludes the others.</summary>
    public bool IsSingle => correctAnswer.Length <= 1;

    /// <summary>The letters that are ticked.</summary>
    public string GetCurSelectAnswerString => string.Concat(curSelectAnswers.Select((on, place) => on ? QuizUtils.IntToABCDEF(place + 1) : ""));

    /// <summary>What was answered, by ticking or by picking.</summary>
    public string Selection => GetCurSelectAnswerString is { Length: > 0 } ticked ? ticked : Picked;

    public void ChooseAnswer(int num, bool value)
    {
        if (num >= 0 && num < curSelectAnswers.Length) curSelectAnswers[num] = value;
    }

    /// <summary>The texts of the options that letters stand for.</summary>
    public string GetAnswersContent(string letters) => string.Concat(letters.Select(letter => letter - 'A').Where(place => place is >= 0 and < 6 && place < answer.Count).Select(place => answer[place].message + "；"));

    /// <summary>An option without a letter is never right.</summary>
    public bool IsRight(string letter) => letter.Length > 0 && correctAnswer.Contains(letter, StringComparison.Ordinal);

    /// <summary>The share of a page's points: half for a part of the answer, if nothing wrong is ticked with it.</summary>
    public float Judge()
    {
        var ticked = GetCurSelectAnswerString;
        if (ticked.Length == 0) return Picked.Length > 0 && Picked == correctAnswer ? 1 : 0;
        return ticked == correctAnswer ? 1 : ticked.All(correctAnswer.Contains) ? 0.5f : 0;
    }
}

/// <summary>An option with its letter; the seventh and what stands out of order have none.</summary>
public sealed record Answer(string number, string message);
