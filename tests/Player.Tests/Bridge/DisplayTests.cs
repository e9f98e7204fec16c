using System.Numerics;
using Engine.Content.Shapes;
using Engine.Files;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Bridge;

namespace Player.Tests.Bridge;

/// <summary>What displays keep, lay out and load, where the stations do not show it.</summary>
public sealed class DisplayTests : PlayerTest
{
    private static SceneObject Box(string name, Vector3 size, SceneObject? parent = null)
    {
        var made = new SceneObject(name, parent);
        made.Add<MeshRenderer>(renderer => renderer.Mesh = Shape.Box(size));
        return made;
    }

    private static string Saved(string name, string text)
    {
        Disk.Write(Path.Combine(Folders.Persistent, name), text);
        return name;
    }

    private static void Save(string name, Color color)
    {
        var picture = new Picture(2, 2);
        for (var i = 0; i < 4; i++) picture[i % 2, i / 2] = color;
        Disk.Write(Path.Combine(Folders.Persistent, "wall", name), picture.EncodePng());
    }

    [Fact]
    public void EveryTargetGetsItsOwnValueBack()
    {
        var (first, second) = (new SceneObject("first") { LocalPosition = new(1, 0, 0) }, new SceneObject("second") { LocalPosition = new(2, 0, 0) });
        var display = new SceneObject().Add<DispFloatToLocalPosition>(made => made.targetTransformName = "first");
        first.LocalPosition = new(5, 0, 0);
        display.Show(7);
        display.TargetTransformName = "second";
        display.Show(7);
        display.Show(8);
        display.Reset();
        Assert.Equal((1f, 2f), (first.LocalPosition.X, second.LocalPosition.X));

        // Only the named one was moved: its own object stays where somebody else has put it.
        var own = new SceneObject().Add<DispFloatToLocalPosition>(_ => { });
        own.TargetTransformName = "first";
        own.Show(7);
        own.Owner.LocalPosition = new(3, 0, 0);
        own.Reset();
        Assert.Equal((1f, 3f), (first.LocalPosition.X, own.Owner.LocalPosition.X));
    }

    [Fact]
    public void AMoveTellsItsEndWhenItHasArrived()
    {
        var goal = new SceneObject { LocalPosition = new(2, 0, 0) };
        var display = new SceneObject().Add<DispTransformToTarget>(made => (made.duration, made.alignScale) = (1, true));
        var ended = false;
        display.endedEvent.Add(() => ended = true);
        display.Show(goal);
        Seconds(0.9);
        Assert.False(ended);
        Seconds(0.2);
        Assert.Equal((true, 2f), (ended, display.Owner.LocalPosition.X));
    }

    [Theory]
    [InlineData("1，2,,3", 6, true, "1 1 2 3 3 3")]
    [InlineData("0,1,2,3,4,5,6,7", 4, true, "0 2 4 6")]
    [InlineData("0,1,2,3,4,5,6,7", 4, false, "0 1 2 3")]
    [InlineData("5, abc", 3, false, "5 0 9")]
    public void NumbersAreSpreadOverChildren(string numbers, int count, bool average, string heights)
    {
        var parent = new SceneObject();
        for (var i = 0; i < count; i++) _ = new SceneObject("bar", parent) { LocalScale = new(1, 9, 1) };
        var display = parent.Add<DispFloatsStringToScaleArray>(made => (made.drivingAxis, made.averageToTarget) = (Player.Bridge.Axis.Y, average));
        display.Show(numbers);
        Assert.Equal(heights, string.Join(' ', parent.Children.ToArray().Select(bar => bar.LocalScale.Y)));
        display.Reset();
        Assert.All(parent.Children.ToArray(), bar => Assert.Equal(9, bar.LocalScale.Y));
    }

    [Fact]
    public void CopiesStandSideBySideWhateverTheSizeOfTheirTemplate()
    {
        var template = Box("template", new(1, 0.5f, 0.5f));
        (template.LocalScale, template.LocalEuler, template.Active) = (new(3), new(0, 0, 90), false);
        var display = new SceneObject { LocalScale = new(2) }.Add<DispIntToPrefabCountSpawn>(made => (made.targetPrefab, made.maxCount, made.scaleRatio, made.gap) = (template, 9, 0.2f, 0.1f));
        display.Show(3);
        var copies = display.Owner.Children.ToArray();
        // Each is 0.1 wide, since it lies on its side, and 0.1 apart, in a parent of twice the size.
        Assert.Equal([0.15f, 0.35f, 0.55f], copies.Select(copy => MathF.Round(copy.LocalPosition.X, 4)));
        Assert.Equal(0.2f, copies[1].Get<Renderer>()!.Bounds.Min.X - copies[0].Get<Renderer>()!.Bounds.Max.X, 0.001f);
    }

    [Fact]
    public void RowsFollowWhatComesGoesAndLoadsButNothingElse()
    {
        var parent = new SceneObject();
        for (var i = 0; i < 7; i++) Box("card", new(1), parent);
        var rows = parent.Add<DispTransformsToRowRank>(made => (made.alignType, made.maxInARow) = (AlignType.MiddleCenter, 3));
        var layouts = 0;
        rows.startingEvent.Add(() => layouts++);
        string Places() => string.Join(' ', parent.Children.ToArray().Where(card => card.Active).Select(card => $"{card.LocalPosition.X:0.##},{card.LocalPosition.Y:0.##}"));
        Assert.Equal("-1,1 0,1 1,1 -1,0 0,0 1,0 0,-1", Places());
        Frames(10);
        Assert.Equal(0, layouts);
        parent.Child(0).Active = false;
        Frames();
        Assert.Equal(("-1,0.5 0,0.5 1,0.5 -1,-0.5 0,-0.5 1,-0.5", 1), (Places(), layouts));
        parent.Child(1).Active = false;
        parent.Child(0).Active = true;
        Frames();
        Assert.Equal(("-1,0.5 0,0.5 1,0.5 -1,-0.5 0,-0.5 1,-0.5", 2), (Places(), layouts));
        parent.Child(0).Active = false;
        parent.Child(1).Active = true;
        Frames();
        layouts = 1;
        // A picture that loads changes no size here, but another one might.
        var more = Box("more", new(1), parent.Child(1));
        more.LocalPosition = new(1, 0, 0);
        Frames();
        Assert.Equal(1, layouts);
        Disk.Write(Path.Combine(Folders.Persistent, "text.txt"), "x");
        more.Add<SceneText>();
        new SceneObject().Add<DispFolderContentToStaticComponentsGroup>(made =>
        {
            (made.targetDirType, made.folderUrlInDirector, made.startAtBeginning) = (DirType.AppPersistantPath, ".", true);
            made.fileNameToGameObjectPairs = [new() { fileName = "text.txt", targetGameObject = more }];
        });
        Until(() => layouts == 2);
        Assert.Equal(-1.5f, parent.Child(1).LocalPosition.X, 0.01f);
    }

    [Fact]
    public void TheNewestTextWinsAndWhatWasHiddenMeanwhileIsLoadedTheNextTime()
    {
        var label = new SceneObject("label").Add<SceneText>();
        var display = new SceneObject("xml").Add<DispXmlTemplateItemToStaticComponents>(made => made.xmlTemplateItems =
            [new() { targetXmlPath = "t", xmlNodeTargetSrcShowType = ExtendSrcShowType.TextMesh, targetDirType = DirType.AppPersistantPath, targetViewerTransform = label.Owner }]);
        display.ShowContent($"<a><t>@{Saved("old.txt", "old")}</t></a>");
        display.ShowContent("<a><t>new</t></a>");
        for (var i = 0; i < 20; i++) { Thread.Sleep(2); Frames(); }
        Assert.Equal("new", label.Text);
        display.ShowContent("<a><t>@old.txt</t></a>");
        display.Owner.Active = false;
        display.Owner.Active = true;
        for (var i = 0; i < 20; i++) { Thread.Sleep(2); Frames(); }
        Assert.Equal("new", label.Text);
        display.Show();
        Until(() => label.Text == "old");
        var lines = new SceneObject("lines").Add<DispTxtFileToTextComponents>(made => (made.dirType, made.targetTextMeshs, made.headIsPriority) = (DirType.AppPersistantPath, [label, null], false));
        lines.ShowFile(Saved("lines.txt", "1\r2\r\n3\n"));
        lines.Owner.Active = false;
        lines.Owner.Active = true;
        lines.Show();
        Until(() => label.Text == "3");
    }

    [Fact]
    public void AnUnknownElementMakesNothingAndAMissingTemplateIsTold()
    {
        var built = 0;
        var display = new SceneObject("xml").Add<DispXmlTemplateItemToDynamicComponents>(made => made.xmlNodePrefabList =
            [new() { nodeName = "card", typePrefab = Box("card", new(1)), xmlNodeTargetSrcShowType = ExtendSrcShowType.Renderer }, new() { nodeName = "lost" }]);
        display.startingEvent.Add(() => built++);
        display.ShowContent("<a>x<other/><lost/><!-- --><card>../../nowhere.png</card></a>");
        var card = Assert.Single(display.Owner.Children.ToArray());
        display.Show();
        Assert.Same(card, Assert.Single(display.Owner.Children.ToArray()));
        Assert.Contains(LogLines, line => line.Text.Contains("xml 节点 \"lost\" 的 typePrefab 为空，跳过"));
        display.ShowContent("<a><card/>");
        Assert.True(card.IsAlive());
        display.Reset();
        Assert.Equal((0, 3), (display.Owner.ChildCount, built));
    }

    [Fact]
    public void AWallReadsWhatWasWrittenAgainAndReleasesWhatItNoLongerShows()
    {
        var wall = new SceneObject("wall");
        for (var i = 0; i < 2; i++) Box("place", new(1), wall);
        var display = wall.Add<DispTexturesDirectoryToRenderers>(made => (made.outDirType, made.middlePath, made.fileFilterType) = (DirType.AppPersistantPath, "wall", FileFilterSortType.FromLatestToEarly));
        var ended = 0;
        display.endedEvent.Add(() => ended++);
        Frames(2);
        Texture? Shown(int place) => wall.Child(place).Get<Renderer>()!.SharedMaterial.MainTexture;
        void Show()
        {
            var before = ended;
            display.Show();
            Until(() => ended > before);
        }
        Save("a.png", Color.White);
        Show();
        var first = Shown(0)!;
        Show();
        Assert.Same(first, Shown(0));
        Thread.Sleep(20);
        Save("a.png", Color.Black);
        Show();
        Assert.Equal(Color.Black, Shown(0)!.Read()[0, 0]);
        Assert.True(first.IsDisposed);
        Thread.Sleep(20);
        Save("b.png", Color.White);
        Show();
        Assert.Equal(("b.png", "a.png"), (Shown(0)!.Name, Shown(1)!.Name));
        // What comes while it loads is shown, too.
        Thread.Sleep(20);
        Save("c.png", Color.White);
        display.Show();
        Thread.Sleep(20);
        Save("d.png", Color.White);
        display.Show();
        Until(() => (Shown(0)!.Name, Shown(1)!.Name) == ("d.png", "c.png"));
        // Hidden while it loads, it is not busy for ever.
        display.Show();
        wall.Active = false;
        wall.Active = true;
        Show();
    }

    [Fact]
    public void AWallThatIsClearedWhileItStillLoadsShowsWhatIsLeft()
    {
        var wall = new SceneObject("wall");
        for (var i = 0; i < 3; i++) Box("place", new(1), wall);
        var display = wall.Add<DispTexturesDirectoryToRenderers>(made => (made.outDirType, made.middlePath, made.fileFilterType) = (DirType.AppPersistantPath, "wall", FileFilterSortType.FromEarliestToLate));
        Frames(2);
        string Shown() => string.Concat(wall.Children.ToArray().Select(place => place.Get<Renderer>()!.SharedMaterial.MainTexture is { IsDisposed: false } shown ? shown.Name[..1] : "-"));
        foreach (var name in "xyz")
        {
            Save($"{name}.png", Color.White);
            Thread.Sleep(20);
        }
        display.Show();
        // Many photographs, one after the other, and all of them thrown away at once.
        for (var i = 0; i < 10; i++)
        {
            Save($"{i}.png", Color.Black);
            display.Show();
            Frames();
        }
        display.fileFilterType = FileFilterSortType.FromLatestToEarly;
        display.Show();
        Frames(2);
        for (var i = 0; i < 10; i++) Disk.Delete(Path.Combine(Folders.Persistent, "wall", $"{i}.png"));
        display.Show();
        Until(() => Shown() == "zyx");
    }

    [Fact]
    public void AGradientPassesFromColourToColour()
    {
        var gradient = new Gradient((0, Color.Black), (0.5f, Color.White), (1, new(1, 0, 0)));
        Assert.Equal([Color.Black, new(0.5f, 0.5f, 0.5f), Color.White, new(1, 0.5f, 0.5f), new(1, 0, 0)], new[] { -1, 0.25f, 0.5f, 0.75f, 3 }.Select(gradient.At));
        Assert.Equal(Color.Black, gradient.At(float.NaN));
    }
}
