using Engine.Base;
using Engine.Content;
using Engine.Hosting;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;

namespace Engine.Tests.Interface;

/// <summary>Many learners double-click everything and mean it once; others are quick and mean each click.</summary>
public class QuickClicksTests : EngineTest
{
    private readonly SceneObject canvas = new("canvas");
    private readonly List<string> clicked = [];

    public QuickClicksTests()
    {
        Screen.Resize(960, 540);
        canvas.Add<Rect>();
        canvas.Add<Canvas>();
    }

    [Fact]
    public void TheSecondHalfOfADoubleClickIsNotMeantForWhatComesToLightUnderTheFirst()
    {
        Add("answer");
        var begin = Add("begin");
        begin.onClick.Add(() => begin.Owner.Active = false);
        Click(2);
        // Some take their time for it.
        Seconds(0.4);
        Click();
        Assert.Equal(["begin"], clicked);
        Seconds(0.2);
        Click();
        Assert.Equal(["begin", "answer"], clicked);
    }

    [Fact]
    public void ASlowDoubleClickGivesAnAnswerAndDoesNotTakeItBack()
    {
        var option = Store.Create("Option", canvas)!.Get<Toggle>()!;
        option.Owner.Get<Rect>()!.Dock = "center";
        foreach (var (wait, marked) in new[] { (0, true), (0.4, true), (0.4, false) })
        {
            Seconds(wait);
            Click();
            Assert.Equal(marked, option.IsOn);
        }
    }

    [Fact]
    public void NorForWhatOpensBeforeIt()
    {
        var field = Store.Create("InputField", canvas)!.Get<InputField>()!;
        Add("open").onClick.Add(() =>
        {
            Add("over");
            field.Activate();
        });
        Click(2);
        Assert.Equal((field, "open"), (Focus.Current as InputField, string.Join(' ', clicked)));
    }

    /// <summary>Whoever double-clicks a person has not answered him yet.</summary>
    [Fact]
    public void NorForWhatAClickInTheSceneOpens()
    {
        Click();
        Add("answer");
        Click();
        Assert.Empty(clicked);
        Seconds(0.5);
        Click();
        Assert.Equal(["answer"], clicked);
    }

    /// <summary>Whoever has just missed a button means it when he presses again beside that place.</summary>
    [Fact]
    public void WhoHasJustMissedAButtonPressesIt()
    {
        var button = Add("button").Owner.Get<Rect>()!;
        Frames();
        var edge = button.WorldCorners.LowerLeft.X;
        Click(x: edge - 3);
        Assert.Empty(clicked);
        Seconds(0.3);
        Click(x: edge + 3);
        Assert.Equal(["button"], clicked);
    }

    [Fact]
    public void ADoubleClickSwitchesOnceAndTurnsTwoPages()
    {
        var field = Store.Create("InputField", canvas)!.Get<InputField>()!;
        field.Owner.Get<Rect>()!.Dock = "top";
        var tool = Add("tool");
        tool.onClick.Add(() => tool.On = !tool.On);
        tool.onClick.Add(field.Activate);
        Click(2);
        Assert.Equal((true, 1, field), (tool.On, clicked.Count, Focus.Current as InputField));
        tool.Owner.Destroy();
        var next = Add("next");
        Seconds(1);
        Click(2);
        Assert.Equal(["tool", "next", "next"], clicked);
        // The way back looks the same after each step, and a double click means one.
        next.Once = true;
        Seconds(0.4);
        Click(2);
        Assert.Equal(["tool", "next", "next", "next"], clicked);
    }

    [Fact]
    public void ADoubleClickOpensWhatFoldsAndWhatDropsDownAndLeavesItsMark()
    {
        var branch = Store.Create("TreeBranch", canvas)!.GetBelow<Fold>(inactiveToo: true)!;
        branch.Owner.GetAbove<Rect>()!.Dock = "center";
        var list = Store.Create("Dropdown", canvas)!.Get<Dropdown>()!;
        list.SetOptions(["甲", "乙"]);
        branch.IsOpen = false;
        var mark = Store.Create("Switch", canvas)!.Get<Toggle>()!;
        mark.Owner.Get<Rect>()!.Dock = "bottom";
        foreach (var widget in new Widget[] { branch, mark, list })
        {
            Frames(2);
            var (low, _, high, _) = widget.Owner.Get<Rect>()!.WorldCorners;
            Click(2, (low.X + high.X) / 2, (low.Y + high.Y) / 2);
        }
        Assert.Equal((true, true, true), (branch.IsOpen, mark.IsOn, list.IsOpen));
    }

    [Fact]
    public void ADoubleClickIsOneAlsoByFingersAndWhereTheFirstHalfHoldsThePictureUp()
    {
        var tool = Add("tool");
        tool.onClick.Add(() => tool.On = !tool.On);
        Frames();
        foreach (var (touch, x) in new[] { (1, 480), (2, 495) })
        {
            ScriptedInput.Touch(TouchPhase.Began, touch, new(x, 270));
            ScriptedInput.Touch(TouchPhase.Ended, touch, new(x, 270));
            Frames(3);
        }
        Assert.True(tool.On);
        Seconds(0.4);
        Click();
        ScriptedInput.Press();
        App.Frame(1);
        ScriptedInput.Release();
        Frames();
        Assert.False(tool.On);
    }

    [Fact]
    public void QuickClicksOnNeighboursAllCount()
    {
        var cross = Add("cross", Add("row").Owner);
        (cross.Owner.Get<Rect>()!.Dock, cross.Owner.Get<Rect>()!.Width) = ("right", 50);
        cross.Owner.Get<Rect>()!.Free = true;
        Frames();
        var edge = (int)cross.Owner.Get<Rect>()!.WorldCorners.LowerLeft.X;
        foreach (var x in new[] { edge - 2, edge + 2, edge - 2 }) Click(x: x);
        Assert.Equal(["row", "cross", "row"], clicked);
    }

    private Button Add(string name) => Add(name, canvas);

    private Button Add(string name, SceneObject under)
    {
        var made = Store.Create("Button", under)!;
        made.Get<Rect>()!.Dock = "center";
        made.Get<Button>()!.onClick.Add(() => clicked.Add(name));
        return made.Get<Button>()!;
    }

    private static void Click(int times = 1, float x = 480, float y = 270)
    {
        ScriptedInput.Move(x, y);
        Frames();
        for (var i = 0; i < times; i++)
        {
            ScriptedInput.Press();
            ScriptedInput.Release();
            Frames(2);
        }
    }
}
