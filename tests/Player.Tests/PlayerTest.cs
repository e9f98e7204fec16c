using Engine.Tests;
using Player.Core;

namespace Player.Tests;

/// <summary>A test of the application: a fresh learner, nobody signed in, no launch arguments.</summary>
public abstract class PlayerTest : EngineTest
{
    public override void Dispose()
    {
        base.Dispose();
        SystemSetting.ResetStatic();
        SystemSetting.Args = SystemSetting.srcIDbyExtRequest = SystemSetting.userAcount = SystemSetting.userName = SystemSetting.userRole = "";
        SystemSetting.isBindingSrc = SystemSetting.isBindingLocalSrc = SystemSetting.standalone = SystemSetting.isEdittingMode = false;
        (SystemSetting.serverSourcePort, SystemSetting.serverRequestPort) = ("9800", "9801");
        SystemSetting.curPlatformNum = PlatformNum.PCMK;
        WebRequestUtility.hostUrl = WebRequestUtility.token = "";
        Player.CourseModel.QVSrcCell.netUrlPrefix = "";
    }
}
