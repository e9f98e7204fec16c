using System.Globalization;
using System.Text.Json.Nodes;

namespace LocalServer;

/// <summary>What the people of the first school handed in before, as records like those of the player.</summary>
public static class SampleScores
{
    private const string Mark = "-score";

    /// <summary>Gives everybody the own records, the oldest first.</summary>
    public static void HandIn(SampleAccounts accounts)
    {
        var resources = Sample.Read("steps.json")["resources"]!.AsArray().ToDictionary(resource => (string)resource!["id"]!, resource => resource!);
        foreach (var score in Sample.Read("scores.json")["scores"]!.AsArray().OrderBy(score => (string)score!["startedAt"]!, StringComparer.Ordinal))
            // Before what was handed in here.
            if (accounts.Find((string)score!["learner"]!) is { } person)
                person.Records = [.. person.Records.Take(person.SampleRecords), Record(score, resources[(string)score["resource"]!]), .. person.Records.Skip(person.SampleRecords++)];
    }

    /// <summary>The last attempt of somebody at a resource; none if there is none.</summary>
    /// <param name="ids">As the courses that share it have it.</param>
    public static JsonNode? LastOf(SampleAccount person, IEnumerable<string> ids) => person.Records.LastOrDefault(record => ids.Any(id => Bare(id) == Bare((string?)record["appid"])));

    /// <summary>A report for those whose player sent none.</summary>
    public static string ReportOn(JsonNode record, string name) => string.Join('\n',
    [
        $"{record["title"]}_学习报告", $"账号：{record["username"]}", $"姓名：{name}", $"得分：{record["score"]}", "【记录】",
        .. record["steps"]!.AsArray().Select(step => $"{step!["title"]}：{step["score"]} / {step["maxScore"]}"),
    ]);

    /// <summary>Courses mark what is scored in its id; scores do not.</summary>
    private static string Bare(string? id) => (id ?? "").Replace(Mark, "", StringComparison.OrdinalIgnoreCase);

    private static JsonObject Record(JsonNode score, JsonNode resource)
    {
        var began = DateTimeOffset.Parse((string)score["startedAt"]!, CultureInfo.InvariantCulture).ToUnixTimeMilliseconds();
        var seconds = (int)score["seconds"]!;
        return new()
        {
            ["username"] = (string)score["learner"]!,
            ["title"] = (string)resource["title"]!,
            ["status"] = 1,
            ["score"] = (int)(double)score["score"]!,
            ["startTime"] = began,
            ["endTime"] = began + seconds * 1000L,
            ["timeUsed"] = seconds,
            ["appid"] = (string)score["resource"]! + Mark,
            ["steps"] = new JsonArray([.. (score["points"] is JsonArray points ? StepsOf(points, resource["steps"]!.AsArray()) : PagesOf(score["answers"]!.AsArray(), resource["answers"]!.AsArray()))
                .Select((step, index) => new JsonObject { ["seq"] = index, ["title"] = step.Title, ["maxScore"] = step.Most, ["score"] = step.Points, ["repeatCount"] = 1 })]),
        };
    }

    /// <summary>Some steps have become two or three since the points were given. Each gets its share, in whole points.</summary>
    private static IEnumerable<(string Title, double Most, double Points)> StepsOf(JsonArray points, JsonArray steps)
    {
        foreach (var same in steps.GroupBy(step => (int)step!["known"]!))
        {
            int given = 0, passed = 0, most = same.Sum(step => (int)step!["points"]!);
            foreach (var step in same)
            {
                passed += (int)step!["points"]!;
                var upToHere = (int)Math.Round((double)(int)points[same.Key]! * passed / most);
                yield return ((string)step["title"]!, (int)step["points"]!, upToHere - given);
                given = upToHere;
            }
        }
    }

    private static IEnumerable<(string Title, double Most, double Points)> PagesOf(JsonArray answers, JsonArray right)
    {
        var share = Math.Round(100.0 / right.Count, 2);
        return right.Select((answer, index) => ($"第{index + 1}题", share, (string)answers[index]! == (string)answer! ? share : 0));
    }
}
