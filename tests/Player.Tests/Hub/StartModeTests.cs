using Engine.Files;
using Engine.Scenes;
using Engine.Tests;
using LocalServer;
using Player.Core;
using Player.CourseModel;
using Player.Hub;

namespace Player.Tests.Hub;

/// <summary>What the program opens because of the way in which it was started.</summary>
public sealed class StartModeTests : HubTest
{
    private readonly FileServer server;

    public StartModeTests()
    {
        Directory.CreateDirectory(Folders.Persistent);
        server = new FileServer(Folders.Persistent) { Recording = true };
        WebRequestUtility.hostUrl = server.Root;
    }

    public override void Dispose()
    {
        server.Dispose();
        base.Dispose();
    }

    [Fact]
    public void ARegisteredResourceOpensWithWhatOutsidePlatformsWantToKnowWhichNoLogTells()
    {
        var text = Text("a").Url;
        server.On("/user/getRegSrcByID").Answer(200, $$"""
            {"code":1,"result":{"id":"7","name":"滴定","path":"{{text}}","extDataServerInfos":[
              {"id":"smartedu","accessKey":"hidden-1","type":3},{"id":"other"},{"id":"smartedu","accessKey":"hidden-2"},{"id":"ilabx","secret":"hidden-3"}] } }
            """);
        Hub.LoadRegSrcByID("7", null, null);
        Until(() => Open.Length == 1);
        var infos = Hub.CurActiveSrcCell!.ExtDataServerInfosList!;
        var first = Assert.IsType<SmartEduDataServerInfo>(infos[0]);
        Assert.Equal((2, "hidden-1", "3", "滴定"), (infos.Count, first.accessKey, first.type, Open[0]));
        Assert.DoesNotContain(LogLines, line => line.Text.Contains("hidden"));
    }

    [Theory]
    [InlineData("""{"code":0}""", "链接打开失败。ID为7的资源不存在。")]
    [InlineData("""{"code":0,"errMsg":"已下架"}""", "链接打开失败。已下架")]
    public void ARefusalIsTold(string reply, string tip)
    {
        server.On("/user/getRegSrcByID").Answer(200, reply);
        Hub.LoadRegSrcByID("7", null, null);
        Until(() => Tip == tip);
        Assert.Empty(Open);
    }

    [Fact]
    public void AChosenResourceOpensOnceAndIsReportedOnce()
    {
        server.On("/user/loadedOpenSrcByID").Answer(200, """{"code":1}""");
        var chosen = Launch.Current.ToOpen;
        (chosen.Path, chosen.Id) = (Text("滴定").Url, "7");
        Installation.Current.ResourcesOutside["7"] = """[{"id":"ilabx","secret":"a"},{"id":"ilabx","secret":"b"}]""";
        chosen.Wanted = true;
        Seconds(0.5);
        Assert.Empty(Open);
        Installation.Current.Start.MainSceneLoaded = true;
        Until(() => server.Calls.Any());
        Assert.Equal(("滴定", "b"), (Open[0], ((ILabxDataServerInfo)Hub.CurActiveSrcCell!.ExtDataServerInfosList!.Single()).secret));
        Seconds(0.6);
        Hub.ActionOfRemovingCurFocusSrcCell();
        Seconds(1);
        Assert.Empty(Open);
        Assert.Single(server.Calls);
    }

    [Fact]
    public void TheAssistantOfACourseStaysWhileAResourceWithoutOneIsOpen()
    {
        var window = new SceneObject("Chat").Add<Chat>();
        server.On("/user/getSrcAIAgentInfo").Answer(200, """{"code":1,"result":{}}""");
        server.On("/user/getSrcAIAgentInfo").Times(1).Answer(200, """{"code":1,"result":{"aiAgentUrl":"u","aiAgentAPIKey":"k","aiAgentModel":"m"}}""");
        new SceneObject("Requests").Add<Player.Accounts.UserRequestManager>();
        WebRequestUtility.hostUrl = server.Root;
        SystemSetting.userAcount = "anna";
        var (with, without) = (Numbered("1"), Numbered("2"));
        Hub.OpenSrcCell(with);
        Until(() => window.IsOpen);
        Seconds(0.6);
        Hub.OpenSrcCell(without);
        Until(() => server.Calls.Count() == 2);
        Seconds(0.6);
        Assert.Equal((true, "1"), (window.IsOpen, window.Of));
        // Known by now: nobody is asked again.
        Hub.OpenSrcCell(with);
        Seconds(0.6);
        Assert.Equal(2, server.Calls.Count());
        GoBack();
        Assert.False(window.IsOpen);
    }

    private static QVSrcCell Numbered(string id) => Entry($"""<src id="{id}" name="{id}" url="{Text(id).Url}"/>""");

    public sealed class Chat : Component, IAIAgentWindow
    {
        public string Of = "";

        public bool IsOpen { get; private set; }

        public bool InitializeAIAgent(QVSrcCell entry) => InitializeAIAgent(entry.ID, "");

        public bool InitializeAIAgent(string sourceId, string configuration)
        {
            Of = sourceId;
            return true;
        }

        public void InitializeViewer() { }

        public void OpenWindow() => IsOpen = true;

        public void CloseWindow() => IsOpen = false;
    }
}
