using System.Numerics;
using Engine.Base;
using Engine.Content;
using Engine.Input;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Engine.Tests.Content;

namespace Engine.Tests.Interface;

/// <summary>Rows, cards and tips that react to being pointed at, held and told how they stand.</summary>
public class RowsAndCardsTests : EngineTest
{
    private readonly ContentFolder folder = new();

    public override void Dispose()
    {
        base.Dispose();
        folder.Dispose();
    }

    private void Open(string parts)
    {
        Screen.Resize(1920, 1080);
        var source = folder.Source(("a.xml", $"<Scene> <Panel name=\"Page\" fill=\"ink1\"> <Canvas /> {parts} </Panel> </Scene>"));
        SceneLoad.Place(SceneFile.Read(new FolderSource(source.Name) { Next = Store.Source }, "a.xml")!);
        Frames(2);
        Assert.Empty(Errors);
    }

    private static void Point(SceneObject at)
    {
        var (low, _, high, _) = at.Get<Rect>()!.WorldCorners;
        ScriptedInput.Move((low.X + high.X) / 2, (low.Y + high.Y) / 2);
        Frames();
    }

    private static void Click()
    {
        ScriptedInput.Press();
        ScriptedInput.Release();
        Frames(3);
    }

    [Fact]
    public void ABranchFoldsWhatFollowsItsHeading()
    {
        Open("""
            <Column dock="top" name="Tree">
              <TreeBranch name="A" label="一"> <TreeRow name="First" /> <TreeBranch name="Inner" label="二" level="1" isOpen="false"> <TreeRow name="Second" level="2" /> </TreeBranch> </TreeBranch>
              <Label name="After" text="后" />
            </Column>
            """);
        var (title, first, second, after) = (World.Find("A")!.Find("Title")!, World.Find("First")!, World.Find("Inner")!.Child(1), World.Find("After")!);
        Assert.Equal((true, false), (first.ActiveInHierarchy, second.ActiveInHierarchy));
        var open = after.Get<Rect>()!.WorldCorners.UpperLeft.Y;
        Point(title);
        Click();
        Assert.False(first.ActiveInHierarchy);
        Assert.Equal(open + 44 + 48 + 2 + 2, after.Get<Rect>()!.WorldCorners.UpperLeft.Y);
        Seconds(0.3);
        Click();
        Assert.Equal((true, false), (first.ActiveInHierarchy, second.ActiveInHierarchy));
    }

    [Fact]
    public void AStepRowShowsHowItsStepStands()
    {
        Open("""<StepRow name="Step" dock="top" label="滴入指示剂" number="2" /> """);
        var step = World.Find("Step")!;
        (StepState State, Color Signal, string Number, string Label, string Ground)[] cases =
            [(StepState.Finished, new(0, 1, 0), "onOk", "text2", "none"), (StepState.Current, new(0, 1, 1), "onAccent", "text1", "selected"), (StepState.NotYet, new(1, 1, 1), "text1", "text1", "none")];
        foreach (var (state, signal, number, label, ground) in cases)
        {
            step.Get<StepRow>()!.State = state;
            Assert.Equal((signal, Theme.ColorOf(number), Theme.ColorOf(label), Theme.ColorOf(ground)),
                (step.Find("Icon")!.Get<Image>()!.Color, step.Find("Icon/Num")!.Get<Label>()!.Color, step.Find("StepName/Text")!.Get<Label>()!.Color, step.Get<Box>()!.Fill));
        }
    }

    [Fact]
    public void TablesKeepTheirColumnsAndCutTextsShowInFull()
    {
        Open("""
            <Table name="Table" dock="top left" width="640">
              <Set path="."> <Interface.Table> <columns> <Item title="学号" width="200" /> <Item title="姓名" /> <Item title="得分" width="80" align="Right" /> </columns> </Interface.Table> </Set>
              <TableRow cells="2026030117; 林知夏; 87" />
            </Table>
            """);
        var table = World.Find("Table")!.Get<Table>()!;
        var row = table.AddRow("2026030118", "一个长得在这一列里怎么也放不下的名字，后面还有一些字，再后面还有", "92")!;
        Frames(2);
        var places = table.Owner.Children.ToArray().Select(line => line.GetAllBelow<Label>().Select(label => (label.Owner.LocalPosition.X, label.Owner.Get<Rect>()!.Size.X)).ToArray()).ToArray();
        Assert.Equal(3, places.Length);
        Assert.Equal(places[0], places[1]);
        Assert.Equal(places[0], places[2]);
        Point(row.Cell(1)!.Owner);
        Assert.Equal(Theme.ColorOf("ink2"), row.Owner.Get<Box>()!.Fill);
        Seconds(0.4);
        Assert.Null(World.Find("Tooltip"));
        Seconds(0.2);
        Assert.Equal(row.cells[1], World.Find("Tooltip")!.GetBelow<Label>()!.Text);
        table.Clear();
        Assert.Equal(1, table.Owner.ChildCount);
    }

    [Fact]
    public void ATooltipGoesWhenItsListScrolls()
    {
        Open("""<ScrollView name="View" dock="center" width="300" height="300"> <Panel name="Long" height="2000" fill="ink2"> <Tooltip text="更多" /> </Panel> </ScrollView> """);
        Point(World.Find("View")!);
        Seconds(0.6);
        Assert.NotNull(World.Find("Tooltip"));
        World.Find("View")!.Get<ScrollView>()!.ScrollBy(0, 100);
        Frames(2);
        Assert.Null(World.Find("Tooltip"));
    }

    [Fact]
    public void WhoHasPressedAButtonIsNotToldWhatItDoesButWhyItIsLocked()
    {
        Open("""<Column dock="center"> <Button name="Free" label="甲"> <Tooltip text="打开" /> </Button> <Button name="Locked" label="乙"> <Set path="." interactable="false" /> <Tooltip text="登录后可用" /> </Button> </Column>""");
        foreach (var (name, tells) in new[] { ("Free", false), ("Locked", true) })
        {
            Point(World.Find(name)!);
            ScriptedInput.Press();
            ScriptedInput.Release();
            Seconds(0.8);
            Assert.Equal(tells, World.Find("Tooltip") != null);
        }
    }

    /// <summary>Many buttons are only a sign, and nothing hovers there.</summary>
    [Fact]
    public void AFingerThatRestsAndTheKeysAreToldAsWell()
    {
        Open("""<Column dock="center"> <Button name="One" label="甲"> <Tooltip text="打开" /> </Button> <Button name="Other" label="乙"> <Tooltip text="保存" /> </Button> </Column>""");
        var (low, _, high, _) = World.Find("Other")!.Get<Rect>()!.WorldCorners;
        var at = new Vector2(low.X + high.X, low.Y + high.Y) / 2;
        ScriptedInput.Touch(TouchPhase.Began, 1, at);
        Seconds(0.6);
        Assert.Equal("保存", Tip);
        ScriptedInput.Touch(TouchPhase.Ended, 1, at);
        Frames(3);
        Assert.Null(Tip);
        Focus.Set(World.Find("Other")!.Get<Button>());
        ScriptedInput.Strike(Key.Tab);
        Seconds(0.6);
        Assert.Equal("打开", Tip);
        ScriptedInput.Strike(Key.Enter);
        Seconds(1);
        Assert.Null(Tip);
        // Nobody has gone there.
        Focus.Set(World.Find("Other")!.Get<Button>());
        Seconds(1);
        Assert.Null(Tip);
    }

    private static string? Tip => World.Find("Tooltip") is { } box ? box.GetBelow<Label>()!.Text : null;

    [Fact]
    public void RestingOnAnythingCostsNothing()
    {
        Open("""<Panel name="Ground" fill="ink2" width="400" height="200"> <Label text="甲" dock="top" /> <Label text="乙" dock="bottom" /> </Panel>""");
        Point(World.Find("Ground")!);
        Seconds(2);
        var before = GC.GetAllocatedBytesForCurrentThread();
        Frames(100);
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
    }

    [Fact]
    public void ANameTagStaysAboveItsThing()
    {
        SceneObject thing = new("Thing"), eye = new("Eye") { Tag = "MainCamera" };
        thing.Position = new(0, 0, 5);
        eye.Add<Camera>();
        Open("""<NameTag name="Tag" label="砝码" /> """);
        var tag = World.Find("Tag")!;
        Assert.Equal(0, tag.Get<Group>()!.Alpha);
        tag.Get<NameTag>()!.target = thing;
        Frames(2);
        Assert.Equal((1f, 540f + 8), (tag.Get<Group>()!.Alpha, tag.Get<Rect>()!.WorldCorners.LowerLeft.Y));
        Assert.Equal(960, tag.Position.X, 0.6f);
        eye.Euler = new(0, 180, 0);
        Frames();
        Assert.Equal(0, tag.Get<Group>()!.Alpha);
    }

    [Fact]
    public void PageKeysScrollWhatThePointerIsOn()
    {
        Open("""<ScrollView name="View" dock="center" width="300" height="300"> <Panel height="2000" /> </ScrollView> """);
        var view = World.Find("View")!.Get<ScrollView>()!;
        Point(view.Owner);
        ScriptedInput.Strike(Key.PageDown);
        Frames(2);
        Assert.Equal(252, view.content!.Offset.Y);
        ScriptedInput.Strike(Key.End);
        Frames(2);
        Assert.Equal(0, view.VerticalPosition);
        ScriptedInput.Strike(Key.Home);
        Frames(2);
        Assert.Equal(1, view.VerticalPosition);

        // Not the one that was pressed last.
        Open("""<ScrollView name="Other" dock="top left" width="300" height="300"> <Panel height="2000" /> </ScrollView> """);
        Click();
        Point(World.Find("Other")!);
        ScriptedInput.Strike(Key.PageDown);
        Frames(2);
        Assert.Equal((1, 252), (view.VerticalPosition, World.Find("Other")!.Get<ScrollView>()!.content!.Offset.Y));
    }
}
