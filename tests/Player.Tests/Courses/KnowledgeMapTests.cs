/*
 * Opens knowledge maps in their window and checks how they stack, how they fail and what their
 * marks lead to. Map writes a small resource folder to disk and returns its entry, Lay opens that
 * entry and waits until it has settled, and Shown condenses the window's state into one string to
 * compare. The constructor makes one window for each test, so the steps within a test build on one
 * another and their order matters.
 */
using Engine.Content;
using Engine.Files;
using Engine.Input;
using Engine.Interface;
using Player.CourseModel;
using Player.Courses;
using Player.Tests.Hub;

namespace Player.Tests.Courses;

public sealed class KnowledgeMapTests : HubTest
{
    private readonly KnowledgeMapManager maps;

    public KnowledgeMapTests()
    {
        var screen = Store.Create("Element")!;
        screen.Add<Canvas>(canvas => canvas.Order = 50);
        maps = Store.Create("KnowledgeMapWin", screen)!.Get<KnowledgeMapManager>()!;
        Frames(2);
    }

    /// <summary>
    /// With an empty root the file has topics but no KnowledgeMap, which gives a map that loads and
    /// yet cannot be shown. The side file is written only when there is text for it. The name and
    /// para go into an attribute in single quotes and must not contain one.
    /// </summary>
    private static QVKnowledgeMap Map(string name, string side = "", string para = "", string root = "<KnowledgeMap />")
    {
        var folder = Path.Combine(Folders.Persistent, "author", name + "[kmap]");
        Disk.Write(Path.Combine(folder, "bundle.xml"), "<Bundle> <Asset path=\"Map.xml\" /> </Bundle>");
        Disk.Write(Path.Combine(folder, "Map.xml"), $"<Object name=\"Map\"> <Rect /> {root} <MapTopic name=\"One\" anchorMin=\"0.2 0.5\" anchorMax=\"0.2 0.5\" label=\"一\" /> <MapTopic name=\"Two\" label=\"二\" /> </Object>");
        if (side.Length > 0) Disk.Write(Path.Combine(folder, "side", "map.xml"), side);
        return (QVKnowledgeMap)Entry($"<src name='{name}' url='{folder}' para='{para}'/>");
    }

    /// <summary>
    /// A null map has nothing to wait for. A map that cannot be shown still becomes Loaded, so the
    /// same wait serves for failures; the half second after it leaves time for the window to react.
    /// </summary>
    private void Lay(QVKnowledgeMap? map, bool push = true)
    {
        maps.OpenKMapWin(map, push);
        if (map is not null) Until(() => map.Loaded);
        Seconds(0.5);
    }

    /// <summary>
    /// "丙 of 3, back" means the title 丙, three maps in the content and a visible back button. The
    /// window being closed is told last.
    /// </summary>
    private string Shown => $"{maps.titleText.Text} of {maps.mapContent.ChildCount}{(maps.backBtn.Owner.Active ? ", back" : "")}{(maps.Owner.Get<Window>()!.IsOpen ? "" : ", closed")}";

    [Fact]
    public void MapsLieOnTopOfOneAnother()
    {
        Lay(null);
        Assert.Equal("未指定默认知识地图，请联系系统管理员！", Tip);
        Lay(Map("甲"));
        Assert.Equal("甲 of 1", Shown);
        Lay(Map(""));
        Lay(Map("丙"));
        Assert.Equal("丙 of 3, back", Shown);
        maps.backBtn.Submit();
        Seconds(0.5);
        // One step back takes one map away, from three to two. The map now on top has an empty
        // name, for which the title 知识地图 is shown.
        Assert.Equal("知识地图 of 2, back", Shown);
        maps.backBtn.Submit();
        Seconds(0.5);
        Assert.Equal(("甲 of 1", true), (Shown, maps.curKnowledgeMap!.Owner.ActiveInHierarchy));
        // What cannot be shown leaves the map that is there.
        Lay(Map("坏", root: ""));
        Assert.Equal("加载失败。资源里没有知识地图", Tip);
        Assert.Equal("甲 of 1", Shown);
        // Without push the new map takes the place of the one there: the count stays at one and no
        // back button appears.
        Lay(Map("丁"), push: false);
        Assert.Equal("丁 of 1", Shown);
        // Going back from the only map removes it and closes the window, while the title keeps its
        // last text.
        maps.Back();
        Seconds(0.5);
        Assert.Equal("丁 of 0, closed", Shown);
        Lay(Map("坏", root: ""));
        // With no map to fall back on the failed one leaves the window closed. Its name does stay
        // in the title, unlike above, where 甲 was still there.
        Assert.Equal("坏 of 0, closed", Shown);
        Assert.Empty(Errors);
    }

    [Fact]
    public void AMarkOpensWhatTheSideFileSays()
    {
        var text = Text("资料").Url;
        var other = Path.Combine(Folders.Persistent, "other.xml");
        Disk.Write(other, $"<root><mark tran='two' url='{text}'/></root>");
        // The side file links topic One, written ONE to show that case does not count, and the
        // file named by override links Two. The mark for none matches no topic and is passed over.
        // The other two pieces of para only lead to the log lines checked below.
        Lay(Map("甲", $"<root><mark tran='ONE' url='{text}' name='改名'/><mark tran='none' url='x'/></root>", $"override:{other}|scale|a:b:c"));
        var marks = maps.curKnowledgeMap!.knowledgeMarks;
        Until(() => marks.TrueForAll(mark => mark.targetSrcUrl == text));
        Assert.Equal("改名", marks[0].markName);
        Assert.Contains(LogLines, line => line.Text == "scale参数没有被定义！");
        Assert.Contains(LogLines, line => line.Text == "当前知识地图的其中有个参数没有包含“：”");

        // Emptied of its target, the second mark must stop being a button that can be pressed.
        marks[1].SetOverInfo("", "", "");
        Assert.Equal((true, false), (marks[0].Owner.Get<Button>()!.IsInteractable, marks[1].Owner.Get<Button>()!.IsInteractable));
        foreach (var mark in marks)
        {
            // The pointer goes to the middle of each mark, and only the mark that leads somewhere
            // may light up.
            var (low, _, high, _) = mark.Owner.Get<Rect>()!.WorldCorners;
            ScriptedInput.Move((low.X + high.X) / 2, (low.Y + high.Y) / 2);
            Frames(2);
            Assert.Equal(mark == marks[0], mark.Owner.Find("Hover")!.Active);
        }
        marks[0].Owner.Get<Button>()!.Submit();
        Seconds(1);
        // Following a mark closes the map window and opens the resource under the name given in
        // the side file, not under its own.
        Assert.Equal((false, "改名"), (maps.Owner.Get<Window>()!.IsOpen, Open.Single()));
        Assert.Empty(Errors);
    }
}
