using Engine.Tests;
using LocalServer;
using Player.Core;
using Player.CourseModel.Records;

namespace Player.Tests.CourseModel.Records;

public sealed class ExperimentPlatformTests() : OutsideTest<ExperimentPlatform, IlabxAdapter>("ilabx", "国家虚拟仿真实验教学课程共享平台", new())
{
    private const string Known = "<srcInfoForExtDataServer id=\"ilabx\" appid=\"100400\" secret=\"kV3bq0mT8cYwZ1rLx7uDfN5hJ2gPs9aEoR6iWyCtXk4=\" />";

    private SrcOpData Run() => Record(new SrcOpDataILabG1());

    [Fact]
    public void WhoComesWithATicketHandsInRecordAndReport()
    {
        SystemSetting.Args = "src=7&ticket=" + Platform.HandOver("student");
        Choose();
        Frames(3);
        Assert.Equal("", Paths); // nobody knows yet for which resource
        Open(Known);
        Until(() => Adapter.haveLogined);
        Assert.Equal(("林知夏", "src=7"), (SystemSetting.userName, SystemSetting.Args));

        var record = Run();
        Assert.Equal("done", Submit(record));
        Assert.Equal("done", Upload([1, 2, 3]));
        var originId = $"100400_student_{DateTime.Now:yyMMdd}";
        Assert.Equal((originId, record.title), (record.originId, (string)Platform.Records[originId]["title"]!));
        Assert.Equal(("滴定 1_Report", "滴定 1_Report.pdf"), (Platform.Reports[originId].Title, Platform.Reports[originId].FileName));
    }

    [Fact]
    public void AnAccountIsTyped()
    {
        Choose();
        Open(Known);
        SignInOutside("student", "wrong");
        Assert.Equal((true, "未正确获得授权：用户名或密码不正确"), (Adapter.loginExtServerFailed, Tip));
        SignInOutside();
        Assert.True(Adapter.haveLogined);
        Assert.Equal("done", Submit(Run()));
    }
}
