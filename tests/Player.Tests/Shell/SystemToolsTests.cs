using Engine.Content;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.Media;
using Player.Shell;
using Player.Tests.Controllers;

namespace Player.Tests.Shell;

public class SystemToolsTests : DesktopTest
{
    private readonly SceneObject tools;

    public SystemToolsTests()
    {
        tools = Store.Create("SystemTools")!;
        Frames(2);
    }

    private static SysMenuManager Menu => SysMenuManager.Instance!;

    private void Press(string path) => tools.Find(path)!.Get<Button>()!.Submit();

    [Fact]
    public void OneWayOfTakingPartsEndsTheOtherAndClosingThePanelEndsBoth()
    {
        var part = Cube();
        part.Add<Actor>();
        Press("Tools/SourceCtrlBtn");
        Menu.allowGrabPartToggle!.IsOn = true;
        Menu.allowDisasmPartToggle!.IsOn = true;
        Assert.Equal((false, true), (Rig.AllowGrabActor, Rig.AllowDisasmActor));
        Drag(new(0, 0), new(100, 100));
        var apart = part.Position;
        Assert.True(apart.X > 0.1f);

        // Looking for a view in between leaves everything as it is.
        Press("Tools/ViewListBtn");
        Seconds(0.5);
        Assert.Equal((true, apart, 0f, 1f), (Rig.AllowDisasmActor, part.Position, Menu.sourceCtrlCanvasGroup!.Alpha, Menu.viewListCanvasGrp!.Alpha));
        Press("Tools/SourceCtrlBtn");
        Press("SourceCtrlWin/TitleBar/CloseBtn");
        Seconds(1);
        Assert.Equal((false, false, default), (Rig.AllowDisasmActor, Menu.allowDisasmPartToggle.IsOn, part.Position));
    }

    [Fact]
    public void TheListShowsTheLearnersOwnViews()
    {
        Press("Tools/ViewListBtn");
        for (var i = 0; i < 3; i++)
        {
            Pivot.Position = new(i, 0, 0);
            Press("ViewListWin/Body/List/Viewport/Content/Views/AddBtn");
            Frames(2);
        }
        var list = tools.Find("ViewListWin/Body/List/Viewport/Content/Views")!;
        Assert.Equal((4, "AddBtn"), (list.ChildCount, list.Child(3).Name));
        list.Child(1).Find("RemoveBtn")!.Get<Button>()!.Submit();
        Assert.Equal(3, list.ChildCount);
        list.Child(1).Get<Button>()!.Submit();
        Seconds(0.7);
        Assert.Equal((2, false), (MathF.Round(Pivot.Position.X, 3), Menu.viewListBtn!.On));
        Press("Tools/ViewListBtn");
        list.Child(0).Get<Button>()!.Submit();
        Seconds(0.7);
        Assert.Equal(0, Pivot.Position.X, 3);
        ViewManager.Instance!.ClearCustomView();
        Assert.Equal(1, list.ChildCount);
        Assert.Empty(Errors);
    }

    [Fact]
    public void AMapIsLockedAndSaysWhyWhereThereIsNone()
    {
        Frames();
        Assert.Equal((false, "这里没有地图"), (Menu.mapBtn.Interactable, Menu.mapBtn.Owner.Get<Tooltip>()!.Text));
        var map = new SceneObject("[Map]");
        Frames();
        Assert.Equal((true, ""), (Menu.mapBtn.Interactable, Menu.mapBtn.Owner.Get<Tooltip>()!.Text));
        var resource = new SceneObject("Lesson").Add<Player.Hub.OwnRoom>();
        Frames();
        Assert.Equal((false, "关闭打开的资源后可用"), (Menu.mapBtn.Interactable, Menu.mapBtn.Owner.Get<Tooltip>()!.Text));
        resource.Owner.Destroy();
        Frames(2);
        Assert.True(Menu.mapBtn.Interactable && map.ActiveInHierarchy);
    }

    [Fact]
    public void AModelStaysWhereItIsWhenAPanelOpens()
    {
        Seconds(0.5);
        var free = FreeArea.Find(1);
        Press("Tools/SourceCtrlBtn");
        Seconds(0.5);
        Assert.Equal((1f, free), (Menu.sourceCtrlCanvasGroup!.Alpha, FreeArea.Find(1)));
    }

    [Fact]
    public void TheMenuThatWasThereBeforeIsThereAgainAfterwards()
    {
        var first = Menu;
        var second = Store.Create("SystemTools")!;
        Assert.NotSame(first, Menu);
        second.Destroy();
        Frames();
        Assert.Same(first, Menu);
    }

    [Fact]
    public void ThingsInTheSceneOpenTheirMediaAndHearOfItsEnd()
    {
        var media = Store.Create("SceneMedia")!;
        Frames(2);
        var closed = 0;
        CtrllerManager.instance!.LoadExtSourceAction!(new ExtPicture { mediaName = "curve", picture = new(new Picture(40, 20)) }, () => closed++);
        var window = World.First<QVImageWindow>()!;
        Assert.Equal((true, 40, "curve"), (window.isOpen, window.mainImg.Texture!.Width, window.titleText.Text));
        window.Owner.Find("TitleBar/CloseBtn")!.Get<Button>()!.Submit();
        Seconds(0.4);
        Assert.Equal((false, 1), (window.Owner.Active, closed));
        media.Destroy();
        Frames();
        Assert.Null(CtrllerManager.instance.LoadExtSourceAction);
    }
}
