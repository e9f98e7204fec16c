using LocalServer;
using Player.CourseModel.Records;

namespace Player.Tests.CourseModel.Records;

public sealed class SmartEducationTests() : OutsideTest<SmartEducationPlatform, SmartEduAdapter>("smartedu", "国家智慧教育公共服务平台", new())
{
    private const string Known = "<srcInfoForExtDataServer id=\"smartedu\" resourceCode=\"XNFZ-0042\" accessKey=\"sample&amp;key=42\" partnerId=\"P&amp;1\" />";

    [Fact]
    public void RunStepsAndReportReachTheTraining()
    {
        Choose();
        Open(Known);
        SignInOutside();
        var record = Record();
        Assert.Equal("done", Submit(record));
        Assert.Equal("done", Upload([1, 2, 3]));
        var (id, training) = Assert.Single(Platform.Trainings);
        Assert.Equal((id.ToString(), record.title, 12, "滴定 1_Report.pdf"), (record.originId, training.Result!["description"], training.Steps!.Count, training.Report!.Value.FileName));
    }
}
