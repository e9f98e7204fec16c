using Engine.Files;
using Engine.Scenes;
using LocalServer;
using Player.Accounts;
using Player.Core;
using Player.CourseModel;
using Player.CourseModel.Records;
using Player.Missions;
using RARadiz;

namespace Player.Tests.Hub;

/// <summary>A lesson of two steps, worked by a learner who is signed in at the sample platform.</summary>
public abstract class ReportTest : HubTest
{
    protected const string Lesson = """
        <Object name="Lesson"> <InterAniSrcBody />
          <CommonMissionSrc nameOfMission="称量: 1/2?" defaultIsPracticeMode="false" defaultIsLockView="false" />
          <Object name="Weight" active="false" />
          <Object name="Pan" active="false" />
          <Object name="Mass"> <CommonFloatDatum showName="质量" rightValues="25" /> </Object>
          <Object name="Steps">
            <CommonStepGroup groupName="准备" />
            <Object name="A"> <CommonActiveLogicStatusStep stepName="取出砝码" gameObjectsDrivingStep="../../Weight" /> </Object>
            <Object name="B"> <CommonActiveLogicStatusStep stepName="放好托盘" gameObjectsDrivingStep="../../Pan" /> </Object>
          </Object>
        </Object>
        """;

    protected readonly SamplePlatform Server = new(0, Path.Combine(AppContext.BaseDirectory, "server"));

    protected ReportTest()
    {
        var settings = new SceneObject("Settings");
        settings.KeepAcrossScenes();
        settings.Add<SystemSetting>();
        settings.Add<GeneralSrcOpDataManager>();
        settings.Add<AccountManager>();
        settings.Add<CloudManager>();
        var requests = settings.Add<UserRequestManager>();
        Until(() => Installation.Current.Start.LocalSettingsRead);
        Installation.Current.RequestRoot = WebRequestUtility.hostUrl = Server.Root;
        Installation.Current.CourseRoot = Installation.Current.StaticRoot = Folders.Persistent;
        settings.Send("InitializeDataServerAdapter", "vlvr");
        var signedIn = false;
        requests.SignIn("student", new AESUtility(AESUtility.GenerateAESKey("student")).AESEncrypt("sample"), 0, "7", "", _ => signedIn = true, _ => { });
        Until(() => signedIn);
    }

    public override void Dispose()
    {
        base.Dispose();
        Server.Dispose();
    }

    protected static CommonStepsViewer Window => World.First<CommonStepsViewer>()!;
    protected static ReportActions Actions => Window.actions;
    protected IReadOnlyList<System.Text.Json.Nodes.JsonNode> Taken => Server.Accounts.Find("student")!.Records;

    /// <summary>A resource of the platform that counts, shown from the beginning.</summary>
    protected static QVSrcCell Begin(bool practice = false, int moreSteps = 0)
    {
        const string last = "<Object name=\"B\">";
        var more = Enumerable.Range(1, moreSteps).Select(number => $"""<Object name="C{number}"> <CommonActiveLogicStatusStep stepName="第 {number} 步" gameObjectsDrivingStep="../../Pan" /> </Object>""");
        Authored("a[iani]", Lesson.Replace(last, string.Concat(more) + last));
        var entry = Entry("""<src id="7-a b" name="称量" url="[VLVR]/author/a[iani]"/>""");
        entry.SetExtDataServerInfo(new SmartEduDataServerInfo { id = "smartedu", resourceCode = "XNFZ-0042", accessKey = "sample-key-42", partnerId = "sample" });
        entry.SetExtDataServerInfo(new ILabxDataServerInfo { id = "ilabx", appid = "100400", secret = "kV3bq0mT8cYwZ1rLx7uDfN5hJ2gPs9aEoR6iWyCtXk4=" });
        Show(entry);
        Until(() => World.First<CommonStepsViewer>() != null);
        Seconds(0.5);
        Window.isPracticeToggle.IsOn = practice;
        Window.missionStartBtn.Submit();
        Seconds(0.5);
        return entry;
    }

    protected static void Do(params string[] things)
    {
        foreach (var thing in things)
        {
            World.First<CommonMissionSrc>()!.Owner.Find(thing)!.Active = true;
            Seconds(1);
        }
    }
}
