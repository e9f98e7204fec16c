using Engine.Files;
using Engine.Hosting;
using Engine.Interface;
using Engine.Rendering;
using Player.Panorama;

namespace Player.Tests.Panorama;

/// <summary>The catalogue, the plan and the introductions of a tour.</summary>
public sealed class WindowTests : TourTest
{
    private const string Rooms = """
        { 'name': '校园', 'intro': '欢迎', 'panoMap': { 'name': '平面图', 'mapImageUrl': 'a.png', 'panoMapPoints': [ { 'name': '楼', 'posX': 30, 'posY': -20, 'targetNodeID': 'b' }, { 'name': '空', 'targetNodeID': 'x' } ] },
          'panoGroups': [
            { 'name': '一', 'panoNodes': [ { 'id': 'a', 'url': 'a.png', 'intro': '@about.intro' }, { 'id': 'c', 'url': 'a.png', 'intro': '@about.txt' } ] },
            { 'name': '二', 'intro': '楼里', 'panoMap': { }, 'panoNodes': [ { 'id': 'b', 'name': '楼', 'url': 'b.png' } ] }, { 'name': '三' } ] }
        """;

    private static List<PanoGroupItem> Groups => Player.panoSourceMainViewer!.Owner.GetAllBelow<PanoGroupItem>();

    private static PanoNodeItem[] Nodes => [.. Groups.SelectMany(group => group.Owner.GetAllBelow<PanoNodeItem>(inactiveToo: true))];

    private static string[] Intro => [.. Player.introTextViewer!.Owner.GetAllBelow<PanoIntroItem>().Select(row => row.link.Owner.Active ? "→" + row.link.Label!.Text : row.text.Owner.Active ? row.text.Text : row.picture.Address)];

    [Fact]
    public void TheCatalogueAndThePlanLeadToNodes()
    {
        Enter(Tour("a", Rooms, "a.png", "b.png"));
        Assert.Equal(["一", "二", "三"], Groups.Select(group => group.nameText.Text));
        Assert.Equal(["全景节点", "全景节点", "楼"], Nodes.Select(node => node.nameText.Text));
        Assert.Equal([true, true, false], Nodes.Select(node => node.Owner.ActiveInHierarchy));
        Assert.Equal([(false, false, false), (false, false, true), (false, false, false)], Groups.Select(group => (group.mapBtn.Owner.Active, group.audioBtn.Owner.Active, group.introBtn.Owner.Active)));
        Assert.Equal((true, false), (Nodes[0].highlight.Active, Groups[2].foldToggle.Interactable));
        Groups[1].foldToggle.Submit();
        Frames(2);
        Nodes[2].Owner.Get<Button>()!.Submit();
        Until(() => IsSeen && Player.curPanoNode!.id == "b");
        Assert.Equal([(false, true), (false, false), (true, true)], Nodes.Select(node => (node.highlight.Active, node.border.Active)));

        var map = Player.mapGuideViewer!;
        Player.panoSourceMainViewer!.mapBtn.Submit();
        Until(() => map.targetImage.Owner.Get<Image>()!.Texture is not null);
        var points = map.mapPointParent.Owner.GetAllBelow<Button>();
        Assert.Equal(("平面图", "楼", 30f, -20f), (map.mapNameText.Text, points[0].Label!.Text, points[0].Owner.Get<Rect>()!.Offset.X, points[0].Owner.Get<Rect>()!.Offset.Y));
        Nodes[0].Owner.Get<Button>()!.Submit();
        Until(() => IsSeen && Player.curPanoNode!.id == "a");
        Assert.False(map.IsOpen);
        foreach (var (point, node) in ((int, string)[])[(1, "a"), (0, "b")])
        {
            Player.ShowMapGuideViewer();
            Seconds(0.4);
            points[point].Submit();
            Until(() => IsSeen && Player.curPanoNode!.id == node);
            Assert.False(map.IsOpen);
        }
    }

    /// <summary>A button that does nothing looks broken.</summary>
    [Theory]
    [InlineData("{ }", false)]
    [InlineData("{ 'mapImageUrl': 'a.png' }", true)]
    public void OnlyATourWithAPlanOffersIt(string plan, bool offered)
    {
        Enter(Tour("a", $$"""{ 'name': '校园', 'panoGroups': [ { 'name': '一', 'panoMap': {{plan}}, 'panoNodes': [ { 'id': 'a', 'url': 'a.png' } ] } ] }""", "a.png"));
        Frames(2);
        Assert.Equal(offered, Player.panoSourceMainViewer!.mapBtn.Interactable);
    }

    [Fact]
    public void IntroductionsAreTextsOrFiles()
    {
        var opened = new List<string>();
        Launcher.Opener = opened.Add;
        Disk.Write(Path.Combine(Place, "a_PanoSrc", "about.txt"), "全文\n第二行");
        Disk.Write(Path.Combine(Place, "a_PanoSrc", "about_IntroSrc", "1.png"), new Picture(4, 4).EncodePng());
        Disk.Write(Path.Combine(Place, "a_PanoSrc", "about.intro"), """
            <a> <text>一段</text> <!-- x --> <img>1.png</img> <b>x</b> <img>1.png</img> <link url="https://school.example/a">网站</link> <link url="mailto:a@school.example">邮件</link> <link url="file:///etc/passwd">文件</link> <link>空</link> </a>
            """);
        Enter(Tour("a", Rooms, "a.png", "b.png"));
        var window = Player.introTextViewer!;
        Nodes[0].introBtn.Submit();
        Until(() => window.IsOpen && Intro.Length > 0);
        var picture = Path.Combine(Place, "a_PanoSrc/about_IntroSrc/1.png").Replace('\\', '/');
        Assert.Equal(["一段", picture, "", "→网站", "→邮件", "→文件", "→空"], Intro);
        // One load fills both places of the picture.
        var places = window.Owner.GetAllBelow<PanoIntroItem>().FindAll(row => row.picture.Owner.Active).ConvertAll(row => row.picture.Owner.Get<Image>()!);
        Until(() => places.TrueForAll(place => place is { Texture: not null, Enabled: true }));
        Assert.Same(places[0].Texture, places[1].Texture);
        foreach (var row in window.Owner.GetAllBelow<PanoIntroItem>()) row.link.Submit();
        Assert.Equal(["https://school.example/a", "mailto:a@school.example"], opened);
        // Closed it is off, and has to read all the same.
        window.CloseWindow();
        Seconds(0.5);

        Player.ShowIntro("@" + PanoUtility.GetFullPath("about.txt"));
        Until(() => Intro is ["全文\n第二行"]);
        Assert.Equal("about", window.nodeNameText.Text);
        // A text has no name of its own.
        Player.ShowIntro("写着字");
        Frames(2);
        Assert.Equal(("about", "写着字"), (window.nodeNameText.Text, Intro.Single()));
        Player.ShowMainIntro();
        Frames(2);
        Assert.Equal(("校园", "欢迎"), (window.nodeNameText.Text, Intro.Single()));
    }
}
