/*
 * Tests the controls that are switched, dragged or pressed: toggles and their groups, sliders and
 * a button that waits. The tests create them from named templates under one canvas, drive them
 * with scripted mouse or finger input and run frames before they look at the state. Toggles made
 * by Add write their changes into the list heard, so a test can check the order of notices as well
 * as the result. One more test only draws the controls into a picture, and the last checks what
 * marks a graphic for repainting.
 */
using Engine.Content;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;

namespace Engine.Tests.Interface;

public class ToggleTests : EngineTest
{
    private readonly SceneObject screen;
    private readonly List<string> heard = [];

    public ToggleTests()
    {
        Engine.Base.Screen.Resize(1920, 1080);
        screen = Store.Create("Element")!;
        screen.Add<Canvas>();
    }

    private Toggle Add(SceneObject parent, string template, string label)
    {
        var made = Store.Create(template, parent)!;
        // A template without a child called Label is accepted, and the text is then used only for
        // the entries in heard.
        if (made.Find("Label") is var text && text != null) text.Get<Label>()!.Text = label;
        var toggle = made.Get<Toggle>()!;
        toggle.onValueChanged.Add(on => heard.Add($"{label} {on}"));
        return toggle;
    }

    /// <summary>
    /// Clicks the middle of the target. Press and release both come before the next frame, so a
    /// click must not get lost when a whole one falls between two frames.
    /// </summary>
    private static void Click(SceneObject target)
    {
        var (low, _, high, _) = target.Get<Rect>()!.WorldCorners;
        ScriptedInput.Move((low.X + high.X) / 2, (low.Y + high.Y) / 2);
        ScriptedInput.Press();
        ScriptedInput.Release();
        Frames(2);
    }

    [Fact]
    public void OneOfAGroupIsOn()
    {
        var segments = Store.Create("Segments", screen)!;
        var (a, b) = (Add(segments, "Segment", "练习模式"), Add(segments, "Segment", "测试模式"));
        // Without notice, so that heard begins with what the clicks do.
        a.SetIsOnWithoutNotify(true);
        Frames(2);
        Click(b.Owner);
        // While one of the group must be on, clicking the one that is on changes nothing and tells
        // nothing. That leaves two entries in heard, the toggle going off before the one coming
        // on.
        Click(b.Owner);
        Assert.Equal((false, true), (a.IsOn, b.IsOn));
        Assert.Equal(["练习模式 False", "测试模式 True"], heard);
        // From here on a click may turn off the one that is on, which leaves the group with no
        // Current.
        segments.Get<ToggleGroup>()!.MayAllBeOff = true;
        Seconds(0.4);
        Click(b.Owner);
        Assert.Null(segments.Get<ToggleGroup>()!.Current);
        b.Interactable = false;
        Click(b.Owner);
        Assert.False(b.IsOn);
        // A disabled group does not hold its toggles to one. Enabling it again brings the rule
        // back at once, and of the two that are on the first stays.
        segments.Get<ToggleGroup>()!.Enabled = false;
        (a.IsOn, b.IsOn) = (true, true);
        Assert.True(a.IsOn && b.IsOn);
        segments.Get<ToggleGroup>()!.Enabled = true;
        Assert.True(a.IsOn && !b.IsOn);

        // Nobody chooses here, so after the first frames the group has turned on its first toggle
        // by itself.
        var untouched = Store.Create("Segments", screen)!;
        var (c, d) = (Add(untouched, "Segment", "c"), Add(untouched, "Segment", "d"));
        Frames(2);
        Assert.True(c.IsOn && !d.IsOn);
        // A toggle can belong to a group other than the one of its parent. Turning d on now turns
        // a off, and c, in the group d has left, stays on.
        d.Group = segments.Get<ToggleGroup>();
        d.IsOn = true;
        Assert.True(c.IsOn && d.IsOn && !a.IsOn);
    }

    /// <summary>One of several right answers would be missing, and nothing would say so.</summary>
    [Theory]
    [InlineData(0.4, true)]
    [InlineData(0.8, false)]
    public void ASlowDoubleClickDoesNotTakeAnAnswerBack(double between, bool isOn)
    {
        // A second click 0.4 seconds after the first is taken for part of a double click and
        // ignored; after 0.8 seconds it turns the option off.
        var option = Store.Create("Option", screen)!.Get<Toggle>()!;
        Frames(2);
        Click(option.Owner);
        Seconds(between);
        Click(option.Owner);
        Assert.Equal(isOn, option.IsOn);
    }

    [Fact]
    public void ASliderFollowsThePointerAndKeepsToItsRange()
    {
        var slider = Store.Create("Slider", screen)!.Get<Slider>()!;
        var values = new List<float>();
        slider.onValueChanged.Add(values.Add);
        (slider.Max, slider.WholeNumbers) = (10, true);
        Frames();
        // The middle of the screen is the middle of the slider, so the press alone gives 5 of 10.
        // The move to 2000 goes beyond the right end and is held at 10.
        ScriptedInput.Move(960, 540);
        ScriptedInput.Press();
        Frames();
        ScriptedInput.Move(2000, 540);
        Frames(2);
        ScriptedInput.Release();
        Frames();
        // The 3 is not told, but Adjust counts from it and tells 2.
        slider.SetValueWithoutNotify(3);
        slider.Adjust(-1);
        Assert.Equal([5, 10, 2], values);
    }

    /// <summary>On a small screen a pixel of it is worth more than three numbers.</summary>
    [Fact]
    public void RoundNumbersCanBeSet()
    {
        var slider = Store.Create("Slider", screen)!.Get<Slider>()!;
        (slider.Max, slider.WholeNumbers) = (1000, true);
        // With 432 pixels for 1000 numbers, 250 lies exactly at 108.
        slider.Owner.Get<Rect>()!.Width = 432;
        Frames(2);
        var (low, _, _, _) = slider.Owner.Get<Rect>()!.WorldCorners;
        var values = new List<float>();
        slider.onValueChanged.Add(values.Add);
        ScriptedInput.Move(low.X + 100, 540);
        ScriptedInput.Press();
        // Steps of 1.5 pixels are about 3.5 numbers each and stop at 107.5 and 109, so 250 comes
        // up only if the slider draws towards round numbers nearby.
        for (var x = 100f; x < 120; x += 1.5f)
        {
            ScriptedInput.Move(low.X + x, 540);
            Frames();
        }
        Assert.Contains(250, values);
        // It must not round everywhere, or the numbers between could not be set.
        Assert.Contains(values, static value => value % 5 != 0);
    }

    /// <summary>At an end half of the grip stands out of the slider, and everybody begins there.</summary>
    [Theory]
    [InlineData(0, -9, true)]
    [InlineData(1, 9, true)]
    [InlineData(0, -30, false)]
    public void AGripCanBeTakenWhereItStandsOut(float value, float beside, bool taken)
    {
        var slider = Store.Create("Slider", screen)!.Get<Slider>()!;
        slider.Value = value;
        Frames(2);
        var (low, _, high, _) = slider.Owner.Get<Rect>()!.WorldCorners;
        // Nine pixels outside the end still hit the grip, thirty do not.
        ScriptedInput.Move((value > 0 ? high.X : low.X) + beside, (low.Y + high.Y) / 2);
        ScriptedInput.Press();
        Frames();
        // The pointer keeps its distance from the middle of the grip, so a grip that was taken
        // ends at exactly one half. Where it was missed, the value stays as it was.
        ScriptedInput.Move((low.X + high.X) / 2 + beside, (low.Y + high.Y) / 2);
        Frames(2);
        Assert.Equal(taken ? 0.5f : value, slider.Value, 0.02f);
    }

    [Fact]
    public void AGripStaysWhereItWasTakenUntilItIsMovedAndThenFollowsAtOnce()
    {
        // Built while inactive, so that a value of 50 can be given before there is a range that
        // holds it. It must not be cut to the range the slider has at first.
        var made = new SceneObject("Slider") { Active = false };
        made.Add<Rect>(rect => rect.SizeDelta = new(100, 44));
        var slider = made.Add<Slider>(s => (s.Value, s.Max) = (50, 100)); // the range comes after the value
        made.Add<SliderTrack>();
        (made.Parent, made.Active) = (screen, true);
        Frames(2);
        Assert.Equal(50, slider.Value);
        var middle = made.Position;
        // Six pixels beside the middle of the grip: the press alone must not pull it there.
        ScriptedInput.Move(middle.X + 6, middle.Y);
        ScriptedInput.Press();
        Frames();
        Assert.Equal(50, slider.Value);
        // At 100 pixels for 100 numbers, two pixels more are 52. They count at once, without a
        // distance to overcome first.
        ScriptedInput.Move(middle.X + 8, middle.Y);
        Frames();
        Assert.Equal(52, slider.Value, 3);
    }

    [Fact]
    public void AFingerSwitchesDragsAndLeavesNothingLit()
    {
        var row = Store.Create("Column", screen)!;
        var lamp = Add(row, "CheckBox", "lamp");
        var slider = Store.Create("Slider", row)!.Get<Slider>()!;
        Frames(2);
        var (at, track) = (lamp.Owner.Position, slider.Owner.Get<Rect>()!.WorldCorners);
        // A finger that slips by three pixels still switches the lamp.
        Touch(new(at.X, at.Y), new(at.X + 3, at.Y + 3));
        // The slider stands below the lamp in the column, hence the Y counted down from it. The
        // finger leaves beyond the right end, where the value is held at 1.
        Touch(new(track.LowerLeft.X + 2, at.Y - 40), new(track.LowerRight.X + 50, at.Y - 60));
        Assert.Equal(["lamp True"], heard);
        Assert.Equal((1f, false, false), (slider.Value, lamp.IsHovered, slider.IsHovered || slider.IsPressed));

        static void Touch(System.Numerics.Vector2 from, System.Numerics.Vector2 to)
        {
            // The finger stays 7 for all three phases, since the id ties them into one touch.
            ScriptedInput.Touch(TouchPhase.Began, 7, from);
            Frames();
            ScriptedInput.Touch(TouchPhase.Moved, 7, to);
            Frames();
            ScriptedInput.Touch(TouchPhase.Ended, 7, to);
            Frames(3);
        }
    }

    [Fact]
    public void AButtonThatWaitsCannotBePressedAgainAndKeepsItsWidth()
    {
        var button = Store.Create("Button", screen)!.Get<Button>()!;
        button.Label!.Text = "提交";
        button.onClick.Add(() => heard.Add("pressed"));
        // Runs after the handler above, so the press is noted before the button begins to wait.
        // The second click then finds it waiting and adds nothing.
        button.onClick.Add(() => button.Waiting = true);
        Frames(2);
        var width = button.Owner.Get<Rect>()!.Width;
        Click(button.Owner);
        Click(button.Owner);
        // The marks take some time to replace the label. By now it is fully transparent but still
        // there, which keeps the width.
        Seconds(0.4);
        Assert.NotNull(button.Owner.GetBelow<WaitingMarks>());
        Assert.Equal((width, 0f), (button.Owner.Get<Rect>()!.Width, button.Label.Color.A));
        button.Waiting = false;
        Click(button.Owner);
        Assert.Equal(["pressed", "pressed"], heard);
        // The last click has made the button wait again, but after two frames the label is still
        // to be seen.
        Assert.Equal(1, button.Label.Color.A);
    }

    [Fact]
    public void TheyLookAsTheyShould()
    {
        // Runs only where PICTURES names a folder to write to; elsewhere the test passes without
        // doing anything. The picture is for looking at, and only the absence of errors is
        // asserted.
        if (Environment.GetEnvironmentVariable("PICTURES") is not { } place) return;
        var column = Store.Create("Column", screen)!;
        column.Get<Rect>()!.SetSize(new(520, 10));
        (column.Get<Stack>()!.Gap, column.Get<Stack>()!.Align) = (16, Stack.Across.Start);
        var segments = Store.Create("Segments", column)!;
        Add(segments, "Segment", "练习模式").IsOn = true;
        Add(segments, "Segment", "测试模式");
        var tabs = Store.Create("Tabs", column)!;
        Add(tabs, "Tab", "任务信息").IsOn = true;
        Add(tabs, "Tab", "步骤状态");
        Add(tabs, "Tab", "学习报告").Interactable = false;
        Add(column, "Switch", "").IsOn = true;
        Add(column, "CheckBox", "多选").IsOn = true;
        Add(column, "RadioButton", "单选").IsOn = true;
        var option = Add(column, "Option", "选中");
        option.IsOn = true;
        option.Owner.Get<Rect>()!.Width = 300;
        var right = Add(column, "Option", "正确答案");
        right.Judged = Judgement.Right;
        right.Owner.Get<Rect>()!.Width = 300;
        Store.Create("Slider", column)!.Get<Slider>()!.Value = 0.6f;
        Frames(3);
        Assert.Empty(Errors);
        File.WriteAllBytes(Path.Combine(place, "toggles.png"), ScreenPicture.Take(Theme.ColorOf("ink1")).EncodePng());
    }

    [Fact]
    public void WhatLooksTheSameIsNotPaintedAgain()
    {
        var slider = Store.Create("Slider", screen)!.Get<Slider>()!;
        var button = Store.Create("Button", screen)!.Get<Button>()!;
        slider.Owner.Get<Rect>()!.SetSize(new(400, 44));
        (slider.Max, slider.Value, button.On) = (4000, 2000, true);
        Frames(2);
        Graphic track = slider.Owner.GetBelow<SliderTrack>()!, ground = button.Owner.Get<Box>()!;
        // Cleared by hand, so that a mark found later can only come from the changes below.
        track.Place.Stale = ground.Place.Stale = false;
        button.On = true;
        // At 400 pixels for 4000 numbers a pixel is ten of them. Four more move the grip from 200
        // to 200.4, which is drawn the same; the two added after that make 200.6 and round to the
        // next pixel.
        for (var i = 0; i < 4; i++) slider.Value++;
        Assert.False(track.Place.Stale || ground.Place.Stale);
        slider.Value += 2;
        Assert.True(track.Place.Stale);
    }
}
