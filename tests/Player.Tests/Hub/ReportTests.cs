using Engine.Base;
using Engine.Files;
using Engine.Hosting;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tests;
using LocalServer;
using Player.Accounts;
using Player.Core;
using Player.CourseModel;
using Player.CourseModel.Records;
using Player.Missions;
using RARadiz;

namespace Player.Tests.Hub;

/// <summary>A run that is finished, handed in at the sample platform and saved.</summary>
public sealed class ReportTests : HubTest
{
    private const string Lesson = """
        <Object name="Lesson">
          <CommonMissionSrc nameOfMission="称量: 1/2?" defaultIsPracticeMode="false" defaultIsLockView="false" />
          <Object name="Weight" active="false" />
          <Object name="Pan" active="false" />
          <Object name="Steps">
            <CommonStepGroup groupName="准备" />
            <Object name="A"> <CommonActiveLogicStatusStep stepName="取出砝码" gameObjectsDrivingStep="../../Weight" /> </Object>
            <Object name="B"> <CommonActiveLogicStatusStep stepName="放好托盘" gameObjectsDrivingStep="../../Pan" /> </Object>
          </Object>
        </Object>
        """;

    private readonly SamplePlatform server = new(0, Path.Combine(AppContext.BaseDirectory, "server"));

    public ReportTests()
    {
        var settings = new SceneObject("Settings");
        settings.KeepAcrossScenes();
        settings.Add<SystemSetting>();
        settings.Add<GeneralSrcOpDataManager>();
        settings.Add<AccountManager>();
        settings.Add<CloudManager>();
        var requests = settings.Add<UserRequestManager>();
        Until(() => Installation.Current.Start.LocalSettingsRead);
        Installation.Current.RequestRoot = WebRequestUtility.hostUrl = server.Root;
        Installation.Current.CourseRoot = Installation.Current.StaticRoot = Folders.Persistent;
        settings.Send("InitializeDataServerAdapter", "vlvr");
        var signedIn = false;
        requests.SignIn("student", new AESUtility(AESUtility.GenerateAESKey("student")).AESEncrypt("sample"), 0, "7", "", _ => signedIn = true, _ => { });
        Until(() => signedIn);
    }

    public override void Dispose()
    {
        base.Dispose();
        server.Dispose();
    }

    private static CommonStepsViewer Window => World.First<CommonStepsViewer>()!;
    private static ReportActions Actions => Window.actions;
    private IReadOnlyList<System.Text.Json.Nodes.JsonNode> Taken => server.Accounts.Find("student")!.Records;

    /// <summary>A resource of the platform that counts, shown from the beginning.</summary>
    private static QVSrcCell Begin(bool practice = false)
    {
        Authored("a[iani]", Lesson);
        var entry = Entry("""<src id="7" name="称量" url="[VLVR]/author/a[iani]"/>""");
        Show(entry);
        Until(() => World.First<CommonStepsViewer>() != null);
        Seconds(0.5);
        Window.isPracticeToggle.IsOn = practice;
        Window.missionStartBtn.Submit();
        Seconds(0.5);
        return entry;
    }

    private static void Do(params string[] things)
    {
        foreach (var thing in things)
        {
            World.First<CommonMissionSrc>()!.Owner.Find(thing)!.Active = true;
            Seconds(1);
        }
    }

    [Fact]
    public void AFinishedRunIsHandedInOnceAndTheNextOneAgain()
    {
        for (var run = 1; run <= 2; run++)
        {
            var entry = Begin();
            Do("Weight", "Pan");
            Assert.True(Window.isOpen && Actions.submitDataBtn.IsInteractable && !Actions.submitToSmartBtn.Owner.Active);
            Actions.submitDataBtn.Submit();
            Actions.submitDataBtn.Submit();
            Assert.False(Actions.submitDataBtn.IsInteractable);
            Until(() => Actions.submitDataBtn.IsInteractable);
            Assert.Equal(("已提交，服务器正在登记，请稍后在课程班查看", run, true), (Tip, Taken.Count, entry.haveSubmitOpDataToVLVRServer));
            Actions.submitDataBtn.Submit();
            Assert.Equal("本次实验数据已经提交到平台服务器，不必重复提交", Tip);
            GoBack();
            Seconds(0.5);
            Assert.Empty(Open);
        }
        var record = Taken[0];
        Assert.Equal(("student", "100", "7", "[VLVR]/author/a[iani]", 2),
            ((string)record["username"]!, $"{record["score"]}", (string)record["appid"]!, (string)record["originId"]!, record["steps"]!.AsArray().Count));
    }

    [Fact]
    public void ARefusedRunCanBeHandedInAgainAndLeavingLeadsThere()
    {
        var entry = Begin();
        Do("Weight");
        GoBack();
        MsgWinManager.Instance!.btn1.Submit();
        Seconds(0.5);
        Assert.True(Window.isOpen && Window.mainViewsTran[2].Active);
        server.On("/user/submitSrcOpData").Times(1).Answer(200, """{"code":17}""");
        Actions.submitDataBtn.Submit();
        Until(() => Actions.submitDataBtn.IsInteractable);
        Assert.Equal(("数据提交失败。接口关闭", false), (Tip, entry.haveSubmitOpDataToVLVRServer));
        Actions.submitDataBtn.Submit();
        Until(() => Actions.submitDataBtn.IsInteractable);
        Assert.True(entry.haveSubmitOpDataToVLVRServer);
    }

    [Fact]
    public void PracticeIsNeitherHandedInNorSavedAndClosesWithoutAQuestion()
    {
        var entry = Begin(practice: true);
        Do("Weight", "Pan");
        Actions.submitDataBtn.Submit();
        Assert.Equal("当前为练习模式，没有数据可供提交。", Tip);
        Actions.downloadReportBtn.Submit();
        Assert.Equal("当前为练习模式，没有报告可供下载。", Tip);
        GoBack();
        Assert.True(entry.Visit.IsOver);
        Assert.Empty(Taken);
    }
}
