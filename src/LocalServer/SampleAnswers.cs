using System.Text.RegularExpressions;

namespace LocalServer;

/// <summary>What the sample model knows: the answers to some questions about titration, and what it was asked before.</summary>
public sealed partial class SampleAnswers
{
    private const string AskedBefore = "我刚才问了什么？", AskedBeforeInEnglish = "What did I ask before?";

    /// <summary>What people say around a question.</summary>
    private static readonly string[] SmallWords = ["请问", "老师", "你好", "您好", "我想问一下", "我想知道", "谢谢", "呢", "呀", "啊", "吗", "嘛"];

    private readonly List<(string Question, string Answer)> known = [.. Read("question", "answer")], knownInEnglish = [.. Read("questionInEnglish", "answerInEnglish")];

    /// <summary>Questions of other lessons, which have no assistant to be asked: they are answered, but not offered.</summary>
    private readonly HashSet<string> unlisted = [.. Sample.Read("chat.json")["turns"]!.AsArray().Where(turn => turn!["resource"] is not null).SelectMany(turn => new[] { (string)turn!["question"]!, (string)turn["questionInEnglish"]! })];

    /// <summary>Teaches it an answer, as a plain text.</summary>
    public void Add(string question, string answer) => known.Insert(0, (question, answer));

    /// <param name="before">The question before this one, if the conversation was remembered.</param>
    public string To(string question, string? before)
    {
        var asked = Letters(question);
        if (IsEnglish(question)) return InEnglish(asked, before);
        if (asked == Letters(AskedBefore)) return before is null ? "这是我们的第一个问题。" : $"您刚才问的是：“{before}”";
        // A part of a question will do.
        asked = Core(question);
        return (asked.Length < 4 ? default : known.Find(each => Core(each.Question).Contains(asked))).Answer
            ?? $"这个问题我还不会回答。您可以问：\n{string.Join('\n', Offered(known).Append(AskedBefore))}";
    }

    private IEnumerable<string> Offered(IEnumerable<(string Question, string Answer)> all) => all.Select(each => each.Question).Where(each => !unlisted.Contains(each));

    /// <summary>What a question is about.</summary>
    private static string Core(string question) => SmallWords.Aggregate(Letters(question), static (text, word) => text.Replace(word, ""));

    private string InEnglish(string asked, string? before)
    {
        if (asked == Letters(AskedBeforeInEnglish)) return before is null ? "This is our first question." : $"You asked: “{before}”";
        return (asked.Length < 4 ? default : known.Concat(knownInEnglish).FirstOrDefault(each => Letters(each.Question).Contains(asked))).Answer
            ?? $"I cannot answer this yet. You can ask:\n{string.Join('\n', Offered(knownInEnglish).Append(AskedBeforeInEnglish))}";
    }

    /// <summary>Several words, none of them Chinese: a single one, as "pH", is written in Chinese, too.</summary>
    private static bool IsEnglish(string question) => question.Trim().Contains(' ') && !question.Any(static letter => letter >= '\u2E80');

    /// <summary>Answers are plain texts: signs of emphasis go, and a table becomes lines with gaps.</summary>
    private static string Plain(string markdown)
    {
        var lines = markdown.Replace("**", "").Split('\n').Where(line => !TableRule().IsMatch(line));
        return string.Join('\n', lines.Select(line => line.StartsWith('|') ? string.Join("    ", line.Trim('|').Split('|').Select(cell => cell.Trim())) : line));
    }

    /// <summary>Signs and blanks are typed in many ways.</summary>
    internal static string Letters(string text) => string.Concat(text.Where(char.IsLetterOrDigit)).ToLowerInvariant();

    private static IEnumerable<(string, string)> Read(string question, string answer) =>
        Sample.Read("chat.json")["turns"]!.AsArray().Select(turn => ((string)turn![question]!, Plain((string)turn[answer]!)));

    [GeneratedRegex(@"^\|[-:| ]+\|$")]
    private static partial Regex TableRule();
}
