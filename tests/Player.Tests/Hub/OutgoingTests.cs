using Engine.Files;
using Engine.Hosting;
using Engine.Scenes;
using LocalServer;
using Player.Controllers;
using Player.Core;

namespace Player.Tests.Hub;

/// <summary>What lessons of strangers ask of servers, and what they open outside of the program.</summary>
public sealed class OutgoingTests : HubTest
{
    private readonly FileServer server;
    private readonly List<string> asked = [], started = [];

    public OutgoingTests()
    {
        var served = Path.Combine(Folders.Persistent, "served");
        Disk.Write(Path.Combine(served, "note.txt"), "一段文字");
        server = new(served);
        server.Between = (context, usual) =>
        {
            lock (asked) asked.Add(context.Request.Path + context.Request.QueryString);
            return usual(context);
        };
        Launcher.Opener = started.Add;
    }

    public override void Dispose()
    {
        base.Dispose();
        server.Dispose();
    }

    private static MsgWinManager Box => MsgWinManager.Instance!;

    private static void Answer(bool may)
    {
        Assert.True(Box.isOpen, "nobody was asked");
        Seconds(1.1);
        (may ? Box.btn1 : Box.cancelBtn!).Submit();
        Seconds(0.5);
    }

    private void Opened(string parts, bool authors = false)
    {
        var lesson = Authored("gift[iani]", $"""<Object name="Gift"> <InterAniSrcBody /> {parts} </Object>""");
        if (authors) Launch.Current.AuthorsFolder = lesson.Url;
        Show(lesson);
    }

    /// <summary>Each way in which a scene fetches something, with the member that takes an address.</summary>
    [Theory]
    [InlineData("""<FwvTxtFileToString directoryType="Absolute" />""", "PathInDir", "StartTransData")]
    [InlineData("""<DispTxtFileToTextComponents dirType="Absolute" />""", "ShowFile", "")]
    [InlineData("""<MeshRenderer mesh="box 1 1 1" /> <DispTextureUrlsToRenderers targetRenderers="." />""", "Show", "")]
    [InlineData("""<DispXmlTemplateItemToStaticComponents> <xmlTemplateItems> <Item targetXmlPath="b" xmlNodeTargetSrcShowType="AssetBundle" targetDirType="Absolute" targetViewerTransform="." /> </xmlTemplateItems> </DispXmlTemplateItemToStaticComponents>""", "ShowContent", "", "<a><b>*</b></a>")]
    [InlineData("""<VideoPlayer />""", "Play", "")]
    public void WhatALessonPutsTogetherIsAskedForBeforeItGoesOut(string part, string takes, string then, string form = "*")
    {
        // The value comes from another component, as what a lesson has read does.
        Opened($"""
            <Object name="Part"> {part} </Object>
            <Object name="Form"> <FwvParamListToString outStringForm="{form.Replace("<", "&lt;").Replace("*", server.Root + "note.{{a}}")}"> <paramItemList> <Item paramID="a" /> </paramItemList>
              <drivingEventByLastDatum> <Call target="../Part" member="{takes}" /> {(then.Length > 0 ? $"""<Call target="../Part" member="{then}" />""" : "")} </drivingEventByLastDatum> </FwvParamListToString> </Object>
            <Object name="Do"> <ILStaticComponent> <startEvent> <Call target="../Form" member="SetActiveParamItem" value="0" /> <Call target="../Form" member="StartTransStringData" value="txt" /> </startEvent> </ILStaticComponent> </Object>
            """);
        Seconds(0.5);
        Assert.Empty(asked);
        Answer(true);
        Until(() => asked.Contains("/note.txt"));
        Assert.False(Box.isOpen);
    }

    [Fact]
    public void WhatStandsInTheLessonIsFree()
    {
        Opened($"""<Object name="Part"> <FwvTxtFileToString directoryType="Absolute" pathInDir="{server.Root}note.txt" startAtBeginning="true" /> </Object>""");
        Until(() => asked.Contains("/note.txt"));
        Assert.False(Box.isOpen);
    }

    private const string Ways = """
        <Object name="Program"> <GeneralSrcLoader srcUrl="qvexe://appLocalPath=x&amp;run=anything" srcName="电路" /> </Object>
        <Object name="Page"> <GeneralSrcLoader srcUrl="http://stranger.example/?who=me" srcName="网页" /> </Object>
        """;

    [Theory]
    [InlineData("Program", "qvexe://appLocalPath=x&run=anything", "打开本机的程序：\nqvexe://appLocalPath=x&run=anything")]
    [InlineData("Page", "http://stranger.example/?who=me", "打开网页（stranger.example）")]
    public void WhoAgreesGetsWhatHeHasClickedOnce(string way, string address, string question)
    {
        foreach (var may in new[] { false, true })
        {
            // A no holds until he signs out.
            Consent.Current.Rests = false;
            Opened(Ways);
            World.Find(way)!.Get<GeneralSrcLoader>()!.LoadSrc();
            Seconds(0.5);
            Assert.Empty(started);
            Assert.StartsWith($"“gift[iani]”要{question}。资源来自：", Box.tipsText.Text);
            Answer(may);
            Assert.Equal(may ? [address] : [], started);
            if (!may && way == "Page")
            {
                // He is not asked again, and would see an empty room. A program has a page of its own there.
                GoBack();
                TipsWinManager.Instance!.tipsString = "";
                World.Find(way)!.Get<GeneralSrcLoader>()!.LoadSrc();
                Seconds(0.5);
                Assert.Equal((false, "没有打开：您没有同意"), (Box.isOpen, Tip));
            }
            while (Open.Length > 0) GoBack();
        }
    }

    [Fact]
    public void AnAuthorsOwnLessonOpensWhatItIsWiredFor()
    {
        Opened(Ways, authors: true);
        World.Find("Page")!.Get<GeneralSrcLoader>()!.LoadSrc();
        Seconds(0.5);
        GoBack();
        World.Find("Program")!.Get<GeneralSrcLoader>()!.LoadSrc();
        Seconds(0.5);
        Assert.Equal((2, false), (started.Count, Box.isOpen));
    }
}
