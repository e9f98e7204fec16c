/*
 * Tests a scroll view filled with twenty buttons, moved by its own members and by scripted wheel,
 * mouse and finger input. The constructor builds the scene, and Top then measures how far the
 * first row has moved from the upper edge of the viewport. Frames have to run after scripted input
 * before its effect is read, while a position set through the view itself can be read at once. The
 * rows share one click counter, which tells whether a press went to a button or became a drag.
 */
using Engine.Content;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;

namespace Engine.Tests.Interface;

public class ScrollViewTests : EngineTest
{
    private readonly ScrollView view;
    private readonly SceneObject content;
    private int clicks;

    public ScrollViewTests()
    {
        Engine.Base.Screen.Resize(1920, 1080);
        var screen = Store.Create("Element")!;
        screen.Add<Canvas>();
        view = Store.Create("ScrollView", screen)!.Get<ScrollView>()!;
        content = view.content!.Owner;
        for (var i = 0; i < 20; i++)
        {
            var row = Store.Create("Button", content)!;
            row.Get<Button>()!.onClick.Add(() => clicks++);
            row.Find("Label")!.Get<Label>()!.Text = $"第 {i} 行";
        }
        Frames(2);
    }

    /// <summary>
    /// World Y grows upwards, so this is 0 at the start and negative once the rows have moved up.
    /// At the end it is -(20 * 44 - 300) = -580: rows 44 high in a viewport of 300.
    /// </summary>
    private float Top => view.viewport!.WorldCorners.UpperLeft.Y - content.Child(0).Get<Rect>()!.WorldCorners.UpperLeft.Y;

    [Fact]
    public void PositionsRunFromTopToBottomAndTakeEffectAtOnce()
    {
        Assert.Equal((1f, 0f), (view.VerticalPosition, Top));
        view.VerticalPosition = 0;
        Assert.Equal(-(20 * 44 - 300), Top);
        ScriptedInput.Move(960, 540);
        ScriptedInput.Wheel(1);
        Frames();
        Assert.Equal(-(20 * 44 - 300) + 96, Top);
        view.Reveal(content.Child(0).Get<Rect>()!);
        Assert.Equal(0, Top);
        // From the last one down, so that the indexes still to come do not shift. The four rows
        // left are 4 * 44 = 176 high and fit into 300, so setting 0 leaves the position at 1.
        for (var i = 19; i > 3; i--) content.Child(i).Destroy();
        view.VerticalPosition = 0;
        Frames(2);
        Assert.Equal((0f, 1f), (Top, view.VerticalPosition));
    }

    [Fact]
    public void WhoeverPullsSlowlyGetsOn()
    {
        // Steps smaller than a pixel must add up: 20 * 0.3 = 6. Rounded one by one they would move
        // nothing.
        for (var i = 0; i < 20; i++)
        {
            view.ScrollBy(0, 0.3f);
            Frames();
        }
        Assert.Equal(-6, Top);
        for (var i = 0; i < 10; i++) view.ScrollBy(0, -0.3f);
        Assert.Equal(-3, Top);
    }

    [Fact]
    public void DraggingTakesThePressFromTheButtonBelow()
    {
        ScriptedInput.Move(960, 540);
        ScriptedInput.Press();
        Frames();
        // Five pixels are too few to begin a drag. The move on to 600 then scrolls by 600 - 545 =
        // 55, and the release after it is no click.
        ScriptedInput.Move(960, 545);
        Frames();
        Assert.Equal(0, Top);
        ScriptedInput.Move(960, 600);
        Frames();
        ScriptedInput.Release();
        Frames();
        Assert.Equal((-55, 0), (Top, clicks));
        ScriptedInput.Press();
        ScriptedInput.Release();
        Frames(2);
        Assert.Equal(1, clicks);
    }

    [Fact]
    public void GoingOnAtTheEndIsToldOnceForEachPull()
    {
        var pulls = 0;
        view.onPulledPastEnd.Add(() => pulls++);
        ScriptedInput.Move(960, 540);
        // Five turns of 96 make 480 of the 580 there are, so the end is not reached yet and no
        // pull is told.
        for (var i = 0; i < 5; i++)
        {
            ScriptedInput.Wheel(-1);
            Frames();
        }
        Assert.Equal((0, true), (pulls, view.VerticalPosition > 0));
        view.VerticalPosition = 0;
        ScriptedInput.Wheel(-1);
        Frames();
        Assert.Equal(1, pulls);
        ScriptedInput.Press();
        Frames();
        // Three moves beyond the end within one press count as a single pull.
        foreach (var y in new[] { 560, 565, 620 })
        {
            ScriptedInput.Move(960, y);
            Frames();
        }
        ScriptedInput.Release();
        Frames();
        Assert.Equal(2, pulls);
        // Up again and the end is only reached, not passed.
        ScriptedInput.Wheel(1);
        Frames();
        ScriptedInput.Wheel(-1);
        Frames();
        Assert.Equal(2, pulls);
    }

    private static void Finger(TouchPhase phase, long id, float x, float y)
    {
        ScriptedInput.Touch(phase, id, new(x, y));
        Frames(2);
    }

    [Fact]
    public void WhatOneFingerHoldsASecondOneDoesNotPress()
    {
        // The second finger comes and goes at the same place while the first is still down, and
        // must not add a click.
        foreach (var (id, phase) in new[] { (1, TouchPhase.Began), (2, TouchPhase.Began), (2, TouchPhase.Ended), (1, TouchPhase.Ended) }) Finger(phase, id, 960, 540);
        Assert.Equal(1, clicks);
    }

    [Fact]
    public void ASwipeThatBeginsOnAFieldScrollsUnlessSomebodyTypesThere()
    {
        var row = Store.Create("InputField", content)!;
        var field = row.GetBelow<InputField>()!;
        field.Text = "0.1000 mol/L";
        // As the first child this row is also the one that Top measures from now on.
        row.SiblingIndex = 0;
        Frames(2);
        var (low, _, high, _) = field.Owner.Get<Rect>()!.WorldCorners;
        var (x, y) = (low.X + 20, (low.Y + high.Y) / 2);
        Finger(TouchPhase.Began, 1, x, y);
        Finger(TouchPhase.Moved, 1, x + 60, y + 100);
        Finger(TouchPhase.Ended, 1, x + 60, y + 100);
        Assert.Equal((true, false), (Top < -90, field.IsFocused));
        view.VerticalPosition = 1;
        // The tap gives the field the focus, and the same swipe then selects text in it instead of
        // scrolling.
        Finger(TouchPhase.Began, 1, x, y);
        Finger(TouchPhase.Ended, 1, x, y);
        Finger(TouchPhase.Began, 1, x, y);
        Finger(TouchPhase.Moved, 1, x + 60, y + 100);
        Finger(TouchPhase.Ended, 1, x + 60, y + 100);
        Assert.Equal((0f, true, true), (Top, field.IsFocused, field.Edit.HasSelection));
    }
}
