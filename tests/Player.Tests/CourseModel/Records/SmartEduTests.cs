using System.Text;
using System.Text.Json;
using System.Web;
using Engine.Scenes;
using LocalServer;
using Player.Core;
using Player.CourseModel.Records;

namespace Player.Tests.CourseModel.Records;

public sealed class SmartEduTests : PlayerTest
{
    private readonly SrcOpDataTransferForSmartEdu transfer = new SceneObject("transfer").Add<SrcOpDataTransferForSmartEdu>();

    private static SrcOpStep Step(float points, int seq = 0) => new() { seq = seq, title = "a", startTime = 1_700_000_000_000, endTime = 1_700_000_001_000, timeUsed = 1, OriScore = points, OriMaxScore = 40 };

    private JsonElement[] Send(int stepsCount, params SrcOpStep[] steps)
    {
        var (name, value) = Assert.Single(transfer.TransformDataToHTTPPostPara(new SrcOpData { steps = steps, stepsCount = stepsCount }, 1));
        Assert.Equal("operationRecords", name);
        return [.. JsonElement.Parse(value).EnumerateArray()];
    }

    [Fact]
    public void AStepInThePlatformsWords()
    {
        var step = new SrcOpStep
        {
            seq = 4,
            title = "问\"谁\"?&=\\",
            startTime = 1_700_000_000_000,
            endTime = 1_700_000_002_900,
            timeUsed = 2,
            score = 33,
            OriScore = 33.3f,
            OriMaxScore = 40,
            evaluation = "对\n错",
            remarks = null!,
        };
        Assert.Equal(
            """
            [{"operationTime":1700000002900,"stepOrder":0,"stepName":"问”谁”？和=\\","position":0,"stepDescription":"问”谁”？和=\\",
            "maxScore":40,"isStart":1,"isEnd":0,"duration":2,"stepScore":33.3,"totalScore":33.2999992370605,"describe":"","evaluation":"对\n错",
            "percentage":0.33,"startTime":"2023-11-15T06:13:20+08:00","endTime":"2023-11-15T06:13:22+08:00"}]
            """.ReplaceLineEndings(""),
            transfer.TransformDataToHTTPPostPara(new SrcOpData { steps = [step], stepsCount = 3 }, 1)[0].Value);
    }

    [Fact]
    public void StepsKeepTheirPlacesWhenOthersAreLeftOut()
    {
        var sent = Send(5, Step(30), null!, Step(60, seq: -1), Step(20));
        // What was left out still counts for the total, which ends at 100.
        Assert.Equal([(0, 30, 1, 0, 0.2), (3, 100, 0, 0, 0.8)], sent.Select(step => (step.GetProperty("stepOrder").GetInt32(), step.GetProperty("totalScore").GetDouble(),
            step.GetProperty("isStart").GetInt32(), step.GetProperty("isEnd").GetInt32(), step.GetProperty("percentage").GetDouble())));
        Assert.Equal([0.33, 0.66, 1], Send(3, Step(-1), Step(0), Step(0)).Select(step => step.GetProperty("percentage").GetDouble()));
        Assert.Empty(Send(3));
    }

    [Fact]
    public void LongListsAreLoggedInGroups()
    {
        Send(42, [.. Enumerable.Range(0, 42).Select(_ => Step(1))]);
        var lines = LogLines.Select(line => line.Text).Where(text => text.StartsWith("rtnTemp")).ToArray();
        Assert.Equal([("rtnTemp1组", 21), ("rtnTemp2组", 20), ("rtnTemp末组", 1)], lines.Select(line => (line[..line.IndexOf(':')], line.Split("operationTime").Length - 1)));
    }

    [Theory]
    [InlineData(1, "1")]
    [InlineData(2, "0")]
    public void TheFormArrivesWholeWhateverATitleHolds(int status, string finished)
    {
        const string title = "a=b&c?d\r\n100% + \"é\"";
        var record = new SrcOpData { title = title, originId = "7", status = status, score = 83, startTime = 1_700_000_000_000, endTime = 1_700_000_002_900 };
        using var server = new PlatformServer { Recording = true };
        server.Open("POST", "/result", _ => Reply.Done());
        object? reply = null;
        transfer.StartRoutine(HTTPUtility.RequestPostWithFormData(server.Root + "result", "resourceCode=r", got => reply = got, "TEXT", "", null, transfer.TransformDataToHTTPPostPara(record, 0)));
        Until(() => reply is not null);

        var form = HttpUtility.ParseQueryString(Encoding.UTF8.GetString(server.Calls[^1].Body));
        Assert.Equal([("resourceCode", "r"), ("trainingId", "7"), ("timeStamp", "1700000002900"), ("startTime", "2023-11-15T06:13:20+08:00"), ("endTime", "2023-11-15T06:13:22+08:00"),
            ("isEnd", finished), ("isSuccess", finished), ("description", title), ("maxScore", "100"), ("score", "83")], form.AllKeys.Select(name => (name!, form[name]!)));
    }
}
