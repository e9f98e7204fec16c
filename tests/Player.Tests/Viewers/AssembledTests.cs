/*
 * Opens authored scenes and objects in the hub and checks the rows listed for them, what
 * submitting a row does, and how one resource gives way to another. Each test writes markup with
 * Authored, mostly through Scene, opens it with Show, then reads the rows through Texts and
 * Buttons and looks for the effects in World, Open, Tip and Errors. The row helpers start from the
 * entry's UI cell, so they need an entry that has been shown. Where a click starts a load, the
 * test waits with Until before it asserts.
 */
using System.Numerics;
using Engine.Files;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.CourseModel;
using Player.Media;
using Player.Tests.Hub;
using Player.Viewers;

namespace Player.Tests.Viewers;

/// <summary>Scenes and objects that their authors assemble from things to click, opened in the main scene.</summary>
public sealed class AssembledTests : HubTest
{
    private static Rows RowsOf(QVSrcCell entry) => entry.MySrcUICell!.Owner.GetBelow<AssembledViewer>()!.uiContentParent;

    private static List<Button> Buttons(QVSrcCell entry) => RowsOf(entry).Owner.GetAllBelow<Button>();

    private static string[] Texts(QVSrcCell entry) => [.. Buttons(entry).Select(row => row.Label!.Text)];

    /// <summary>
    /// Authored has to come first because its Url says where the side file goes, and Show comes
    /// later so that the load finds the file. An empty sideFile writes nothing. The name "a"
    /// becomes "a[cuss]".
    /// </summary>
    private static QVSrcCell Scene(string name, string inside, string sideFile = "")
    {
        var entry = Authored(name + "[cuss]", $"<Scene> {inside} </Scene>", scene: true);
        if (sideFile.Length > 0) Disk.Write(Path.Combine(entry.Url, "side", "a.xml"), sideFile);
        return entry;
    }

    [Fact]
    public void ASceneListsWhatItsAuthorMarkedAndItsRowsDoWhatTheThingsDo()
    {
        // Gives the side file's srcUrl="note.txt" something to open when the row for Note is
        // submitted below.
        Disk.Write(Path.Combine(Folders.Persistent, "author", "note.txt"), "正文");
        var scene = Scene("a", """
            <Object name="Root"> <CustomSceneSrc />
              <Object name="Lamp"> <BoxCollider /> <GeneralEventActor actorName="台灯"> <clickEvent> <Call target="Light" member="SetActive" value="true" /> </clickEvent> </GeneralEventActor> <Object name="Light" active="false" /> </Object>
              <Object name="Plain"> <Actor /> </Object>
              <Object name="Silent"> <GeneralEventActor showUIInViewList="false" /> </Object>
              <Object name="Button"> <GeneralEventActor /> </Object>
              <Object name="Sheet"> <GeneralExtPictureActor /> </Object>
              <Object name="Note"> <GeneralSourceActor srcUrl="gone.txt" /> </Object>
              <Object name="Way"> <GeneralSourceActor actorName="路" srcUrl="old.txt" /> </Object>
            </Object>
            """, """
            <customSceneSrc>
              <sourceActor tranPath="Note" srcUrl="note.txt" /> <sourceActor tranPath="Way" actorName="新路" /> <sourceActor tranPath="Gone" /> <sourceActor /> <cussSrcActor tranPath="Way" actorName="?" />
              <cussEventActor tranPath="Lamp" actorName="灯" />
            </customSceneSrc>
            """);
        Show(scene);
        // Five of the seven objects get a row: Plain has only an Actor and Silent switches its row
        // off. The side file renames Lamp and Way, and its cussSrcActor entry with "?" does not
        // displace 新路. Nameless actors fall back to a text for their kind. Side file entries with
        // an unknown path or none at all leave no row and no error.
        Assert.Equal(["灯", "交互事件", "拓展媒体", "点击打开资源", "新路"], Texts(scene));
        // The side file's entry for Way has no srcUrl, so the authored address stays: a missing
        // attribute is not taken as an empty value.
        Assert.Equal("old.txt", World.Find("Root/Way")!.Get<GeneralSourceActor>()!.srcUrl);

        var rows = Buttons(scene);
        // Row 0 is Lamp. Submitting it runs the actor's clickEvent, which switches on Light,
        // authored as inactive.
        rows[0].Submit();
        Assert.True(World.Find("Root/Lamp/Light") != null);
        var lamp = World.Find("Root/Lamp")!.Get<GeneralEventActor>()!;
        // The list was fetched before this call, so the same row has to follow the collider in
        // both directions without being looked up again.
        lamp.SetColliderActive(false);
        Assert.False(rows[0].Interactable);
        lamp.SetColliderActive(true);
        Assert.True(rows[0].Interactable);

        // Row 3 is Note. The text opens on top of the scene, which makes two open entries.
        rows[3].Submit();
        Until(() => World.First<QVTextWindow>() != null);
        Assert.Equal(2, Open.Length);
        Assert.Empty(Errors);
    }

    [Fact]
    public void FromASceneThatWasReachedFromAnotherThereIsOnlyTheWayBack()
    {
        const string ways = """
            <Object name="Root"> <CustomSceneSrc />
              <Object name="1"> <GeneralSourceActor actorName="场景" srcName="b" srcUrl="b[cuss]" /> </Object>
              <Object name="2"> <GeneralSourceActor actorName="文件" srcUrl="x/b.cuss" /> </Object>
              <Object name="3"> <GeneralSourceActor actorName="动画" srcUrl="b.sani" /> </Object>
            </Object>
            """;
        // Both scenes hold the same three ways, so differences between their rows come from how
        // each was reached.
        var (first, second) = (Scene("a", ways), Scene("b", ways));
        Show(first);
        Assert.Equal(["场景", "文件", "动画"], Texts(first));
        var way = Buttons(first)[0];
        way.Submit();
        // An impatient learner clicks twice.
        way.Submit();
        Until(() => Hub.CurActiveSrcCell is { Loaded: true, Loading: false } front && front.Url == second.Url);
        // The jump opens an entry of its own for b, so the rows must be read from the front entry
        // and not from the one Authored returned.
        second = Hub.CurActiveSrcCell!;
        // Two submits add one entry. Its name "b" comes from srcName, while the first scene keeps
        // "a[cuss]".
        Assert.Equal(["a[cuss]", "b"], Open);
        // The two rows that lead to scenes lose their names and are locked; b.sani is no scene and
        // stays usable.
        Assert.Equal(["跳转而来的场景不能去别的场景", "跳转而来的场景不能去别的场景", "动画"], Texts(second));
        Assert.Equal([false, false, true], Buttons(second).Select(row => row.Interactable));

        Seconds(0.6);
        GoBack();
        Until(() => Hub.CurActiveSrcCell is { Loaded: true, Loading: false });
        Assert.Equal(["场景", "文件", "动画"], Texts(first));
        // A single CustomSceneSrc in the world, owned by the first entry's body, shows that the
        // second scene is gone and the first is attached again.
        Assert.Same(first.MyMainBody, Assert.Single(World.All<CustomSceneSrc>()).Owner);
        Assert.Empty(Errors);
    }

    /// <summary>
    /// A lone root with CustomSceneSrc is taken whatever its name. Of two, the one called CussRoot2
    /// is taken; if neither has that name, or no root has the component, the load fails.
    /// </summary>
    [Theory]
    [InlineData("""<Object name="Any"> <CustomSceneSrc /> </Object>""", "Any")]
    [InlineData("""<Object name="Any"> <CustomSceneSrc /> </Object> <Object name="CussRoot2"> <CustomSceneSrc /> </Object>""", "CussRoot2")]
    [InlineData("""<Object name="Any"> <CustomSceneSrc /> </Object> <Object name="Other"> <CustomSceneSrc /> </Object>""", null)]
    [InlineData("""<Object name="Any" />""", null)]
    public void OneOfTheRootsIsMeantOrNothingCanBeDone(string inside, string? root)
    {
        var scene = Scene("a", inside);
        Show(scene);
        // For "Any" the pair is (false, "Any"); for null it is (true, null), so a failed load must
        // not leave a body behind.
        Assert.Equal((root is null, root), (scene.LoadedFail, scene.MyMainBody == null ? null : scene.MyMainBody.Name));
        Assert.Equal(root is null, Tip == "加载失败。场景里没有可以操作的内容");
    }

    [Fact]
    public void AnUnknownSceneIsAFailedLoadThatCanBeLeft()
    {
        var scene = Entry("""<src name="无" url="nowhere[cuss]"/>""");
        Show(scene);
        Assert.Equal((true, "加载失败。没有名为“nowhere[cuss]”的场景"), (scene.LoadedFail, Tip));
        // A failed entry still counts as open until the learner goes back.
        GoBack();
        Assert.Empty(Open);
    }

    /// <summary>
    /// Without initialCam the head goes to the tagged camera at x = 1; with the path "/Root/Own" it
    /// goes to x = 5 although the tagged camera is still there.
    /// </summary>
    [Theory]
    [InlineData("", 1)]
    [InlineData("initialCam=\"/Root/Own\"", 5)]
    public void TheRootsCameraWinsOverTheScenes(string camera, float place)
    {
        Show(Scene("a", $"""
            <Object name="Eye" tag="MainCamera" at="1 1 0"> <Camera /> </Object>
            <Object name="Root"> <CustomSceneSrc {camera} /> <Object name="Own" at="5 1 0"> <Camera /> </Object> </Object>
            """));
        Seconds(1);
        Assert.True(CtrllerManager.TryGetHead(out var head));
        // Rounding to whole units lets the head be off by less than half a unit, while 1 and 5
        // remain far apart.
        Assert.Equal(new Vector3(place, 1, 0), Vector3.Round(head.Carrier.Position, MidpointRounding.AwayFromZero));
    }

    [Fact]
    public void AnObjectComesBeforeTheViewAndLeadsToScenesToo()
    {
        var scene = Scene("a", """<Object name="Root"> <CustomSceneSrc /> </Object>""");
        Show(scene);
        var thing = Authored("b[cuso]", """
            <Object name="Meter"> <CustomObjSrc /> <MeshRenderer mesh="box 1" />
              <Object name="1"> <GeneralSourceActor actorName="场景" srcUrl="a[cuss]" /> </Object> <Object name="2"> <GeneralEventActor /> </Object>
              <Object name="3"> <BoxCollider enabled="false" /> <GeneralSourceActor actorName="锁着" srcUrl="c.sani" /> </Object>
            </Object>
            """);
        // Meter was opened directly and not by a jump, so its row to a[cuss] keeps its name and
        // can be used.
        Show(thing);
        Assert.Equal(["场景", "交互事件", "锁着"], Texts(thing));
        // What its author has locked does not open from the list either.
        Assert.Equal([true, true, false], Buttons(thing).Select(row => row.Interactable));
        // The scene is there again when the object has gone.
        Assert.True(World.Find("Root") == null);
        GoBack();
        Assert.True(World.First<CustomObjSrc>() == null && World.Find("Root") != null);
        Assert.Empty(Errors);
    }
}
