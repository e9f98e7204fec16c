using Engine.Base;
using Engine.Files;
using Player.CourseModel.Records;

namespace Player.Tests.CourseModel.Records;

/// <summary>The servers were written against these texts: the keys, their order and the kind of numbers are theirs.</summary>
public class RecordJsonTests : PlayerTest
{
    private static readonly SrcOpStep Step = new()
    {
        seq = 0,
        title = "拆下泵盖",
        startTime = 1_700_000_000_000,
        endTime = 1_700_000_002_900,
        timeUsed = 2,
        expectTime = 5,
        maxScore = 10,
        score = 7,
        repeatCount = 1,
        evaluation = "正确",
        scoringModel = "提示",
        remarks = "用扳手",
        ext_data = "x",
        OriMaxScore = 10,
        OriScore = 7.5f,
    };

    private static T Fill<T>(T record) where T : SrcOpData
    {
        (record.username, record.title, record.status, record.score, record.startTime, record.endTime, record.timeUsed) = ("lin", "离心泵", 2, 8, 1, 2001, 2);
        (record.appid, record.originId, record.group_id, record.group_name, record.role_in_group, record.group_members) = ("7", "[VLVR]/泵", "1", "小组", "学生", "自己");
        (record.steps, record.stepsCount, record.report) = ([Step, new(), null!], 3, @"报告\n");
        return record;
    }

    [Fact]
    public void ThePlatformGetsExactPointsOfRecordedSteps()
    {
        Assert.Equal(
            """
            {"username":"lin","title":"离心泵","status":2,"score":8,"startTime":1,"endTime":2001,"timeUsed":2,"appid":"7","originId":"[VLVR]/泵",
            "group_id":"1","group_name":"小组","role_in_group":"学生","group_members":"自己","report":"报告\\n","steps":[
            {"seq":0,"title":"拆下泵盖","startTime":1700000000000,"endTime":1700000002900,"timeUsed":2,"expectTime":5,"maxScore":10,"score":7.5,
            "repeatCount":1,"evaluation":"正确","scoringModel":"提示","remarks":"用扳手","ext_data":"x"}]}
            """.ReplaceLineEndings(""),
            SrcOpDataTransferForVLVR.TransformOpDataToJsonForVLVR(Fill(new SrcOpData())));

        Assert.EndsWith("\"report\":\"\",\"steps\":[]}", SrcOpDataTransferForVLVR.TransformOpDataToJsonForVLVR(new SrcOpData { report = null!, steps = null! }));
        Assert.Equal("{}", SrcOpDataTransferForVLVR.TransformOpDataToJsonForVLVR(null));
        Assert.Contains(LogLines, line => (line.Level, line.Text) == (LogLevel.Warning, "TransformOpDataToJsonForVLVR: srcOpData 为空"));
    }

    [Fact]
    public void TheExperimentPlatformGetsTheRecordItselfWithWholePoints()
    {
        var record = Fill(new SrcOpDataILabG1 { ai_data = new() { ai_call_count = 2, ai_models_used = [new() { model = "m", provider = "p" }], ai_usage_scenarios = ["答疑"] } });
        record.steps = [Step];
        Assert.Equal(
            """
            {"username":"lin","title":"离心泵","status":2,"score":8,"startTime":1,"endTime":2001,"timeUsed":2,"appid":"7","originId":"[VLVR]/泵",
            "group_id":"1","group_name":"小组","role_in_group":"学生","group_members":"自己","steps":[
            {"seq":0,"title":"拆下泵盖","startTime":1700000000000,"endTime":1700000002900,"timeUsed":2,"expectTime":5,"maxScore":10,"score":7,
            "repeatCount":1,"evaluation":"正确","scoringModel":"提示","remarks":"用扳手","ext_data":"x"}],"report":"报告\\n",
            "ai_data":{"ai_call_count":2,"ai_models_used":[{"model":"m","version":"","deployment":"","provider":"p"}],"ai_usage_scenarios":["答疑"],
            "ai_input_token_count":0,"ai_output_token_count":0,"ai_remark":""}}
            """.ReplaceLineEndings(""),
            Json.Write(record));
    }

    /// <summary>Whoever adds a field to a record sees here where it is still forgotten.</summary>
    [Fact]
    public void EveryFieldOfARecordReachesItsCopyAndThePlatform()
    {
        // The hub fills these in when it sends the record.
        string[] later = ["username", "appid", "originId", "group_id", "group_name", "role_in_group", "group_members", "steps"];
        var (totals, step) = (Different(new SrcOpData()), Different(new SrcOpStep()));
        (step.OriScore, step.OriMaxScore) = (step.score, step.maxScore);

        var record = new FrozenRun(totals, [step], numbered: true).ForChosenServer(static () => new());
        Json.TryParse(SrcOpDataTransferForVLVR.TransformOpDataToJsonForVLVR(record), out var sent);
        Compare(totals, record, sent, later);
        Compare(step, Assert.Single(record.steps), sent["steps"][0], []);

        static void Compare<T>(T original, T copy, Json sent, string[] later)
        {
            foreach (var field in typeof(T).GetFields().Where(field => !later.Contains(field.Name)))
            {
                var value = field.GetValue(original)!;
                Assert.True(value.Equals(field.GetValue(copy)), $"{field.Name} is missing in the copy");
                Assert.True(field.Name is "stepsCount" or "knownAs" || sent[field.Name].Text == value.ToString(), $"{field.Name} is not sent to the platform");
            }
        }

        static T Different<T>(T record)
        {
            var number = 1;
            foreach (var field in typeof(T).GetFields())
            {
                number++;
                if (field.FieldType != typeof(SrcOpStep[])) field.SetValue(record, Convert.ChangeType(number, field.FieldType));
            }
            return record;
        }
    }
}
