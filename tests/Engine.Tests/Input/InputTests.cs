using Engine.Input;
using Engine.Interface;
using Engine.Scenes;

namespace Engine.Tests.Input;

public class InputTests : EngineTest
{
    private sealed class Field : Component, IFocusable, ITextTarget
    {
        public string Text = "", Half = "";
        public bool CanFocus => true;
        public void OnFocusGained() { }
        public void OnFocusLost() { }
        public void OnTyped(string text) => Text += text;
        public void OnComposition(string text, int start, int length) => Half = text;
    }

    [Fact]
    public void APressAndReleaseBetweenTwoFramesAreSeenOneAfterTheOther()
    {
        ScriptedInput.Press();
        ScriptedInput.Release();
        ScriptedInput.Press();
        ScriptedInput.Strike(Key.W);
        Frames();
        Assert.True(Mouse.Pressed(0) && Mouse.Held(0) && !Mouse.Released(0) && Keyboard.Pressed(Key.W) && Keyboard.Held(Key.W));
        Frames();
        Assert.True(Mouse.Released(0) && !Mouse.Held(0) && !Mouse.Pressed(0) && Keyboard.Released(Key.W));
        Frames();
        Assert.True(Mouse.Pressed(0) && !Keyboard.Released(Key.W));
        Frames();
        Assert.True(Mouse.Held(0) && !Mouse.Pressed(0));
    }

    [Fact]
    public void KeysAreLettersWhileATextIsTyped()
    {
        var field = new SceneObject().Add<Field>();
        ScriptedInput.KeyDown(Key.D);
        Frames();
        Assert.Equal(1, Axes.Get("Horizontal"));
        Focus.Set(field);
        ScriptedInput.Compose("ni");
        Frames();
        Assert.Equal((0f, false, true, "ni"), (Axes.Get("Horizontal"), Keyboard.Held(Key.D), Keyboard.HeldRaw(Key.D), field.Half));
        ScriptedInput.Compose("");
        ScriptedInput.Type("你");
        Frames();
        Assert.Equal(("你", ""), (field.Text, field.Half));
        field.Owner.Destroy();
        Assert.Equal(1, Axes.Get("Horizontal"));
    }

    [Fact]
    public void TheWheelCountsAwayFromTheUserAsPositiveForOneFrame()
    {
        ScriptedInput.Wheel(1);
        ScriptedInput.Wheel(2);
        Frames();
        Assert.Equal(0.3f, Axes.Get("Mouse ScrollWheel"), 5);
        Frames();
        Assert.Equal(0, Axes.Get("Mouse ScrollWheel"));
        Assert.Equal(0, Axes.Get("no such axis"));
    }

    [Fact]
    public void KeysOfOneSlowFrameKeepTheirMeaning()
    {
        var field = new SceneObject().Add<Field>();
        Focus.Set(field);
        ScriptedInput.KeyDown(Key.LeftCtrl);
        Frames();
        // Ctrl+C let go, then a letter, a correction and another letter.
        ScriptedInput.KeyDown(Key.C);
        ScriptedInput.KeyUp(Key.C);
        ScriptedInput.KeyUp(Key.LeftCtrl);
        ScriptedInput.Type("a");
        ScriptedInput.Strike(Key.Backspace);
        ScriptedInput.Type("b");
        Frames();
        Assert.Equal((Key.C, true, ""), (Keyboard.Struck.Single(), Keyboard.Ctrl, field.Text));
        Frames();
        Assert.Equal((Key.Backspace, false, "a"), (Keyboard.Struck.Single(), Keyboard.Ctrl, field.Text));
        Frames();
        Assert.Equal((0, "ab"), (Keyboard.Struck.Count, field.Text));
    }

    [Fact]
    public void AClickCountsWhereItHappenedThoughTheMouseHasMovedOn()
    {
        ScriptedInput.Move(10, 10);
        ScriptedInput.Press();
        ScriptedInput.Move(500, 10);
        ScriptedInput.Release();
        ScriptedInput.Move(900, 10);
        Frames();
        Assert.Equal((true, 10f), (Mouse.Pressed(0), Mouse.Position.X));
        Frames();
        Assert.Equal((true, 500f), (Mouse.Released(0), Mouse.Position.X));
        Frames();
        Assert.Equal(900, Mouse.Position.X);
    }

    [Fact]
    public void AFingerIsAPointerThatComesAndGoesAndMovesTheMouse()
    {
        ScriptedInput.Touch(TouchPhase.Began, 7, new(10, 20));
        ScriptedInput.Touch(TouchPhase.Moved, 7, new(15, 20));
        Frames();
        Assert.Equal((TouchPhase.Began, 2, new(10, 20), false), (Touches.All[0].Phase, Pointers.List.Count, Mouse.Position, Pointers.Mouse.Present));
        Frames();
        Assert.Equal((TouchPhase.Moved, 5f, 5f), (Touches.All[0].Phase, Touches.All[0].Delta.X, Mouse.Delta.X));
        ScriptedInput.Touch(TouchPhase.Ended, 7, new(15, 20));
        Frames();
        Assert.Equal(TouchPhase.Ended, Touches.All[0].Phase);
        Frames();
        Assert.Equal((0, 1), (Touches.Count, Pointers.List.Count));
        ScriptedInput.Move(1, 1);
        Frames();
        Assert.True(Pointers.Mouse.Present);
        // Nobody tells that a finger was lifted in another program.
        ScriptedInput.Touch(TouchPhase.Began, 8, new(10, 20));
        Frames();
        ScriptedInput.LoseFocus();
        Frames(2);
        ScriptedInput.Move(2, 2);
        Frames();
        Assert.Equal((0, true), (Touches.Count, Pointers.Mouse.Present));
    }

    /// <summary>The buttons as the scene sees them after each event: L and R held, a small letter where one was let go, "x" where that is no click.</summary>
    [Theory]
    [InlineData("one finger", "1 m -1", "L L l")]
    [InlineData("two, lifted one by one", "1 2 -2 -1", "L Rlx r .")]
    [InlineData("a third finger ends it, and the rest press nothing", "1 2 3 -3 -2 -1 1", "L Rlx r . . . L")]
    [InlineData("taken away by the system", "1 c", "L lx")]
    [InlineData("a pen, which is mouse and finger at once", "1M -1M", "L l")]
    [InlineData("a drag while another program comes to the front", "M f -M M", "L lx . L")]
    public void FingersAreTheMousesButtonsForTheScene(string what, string events, string seen)
    {
        var found = new List<string>();
        foreach (var happened in events.Split(' '))
        {
            var up = happened.StartsWith('-');
            foreach (var sign in happened.TrimStart('-'))
            {
                if (sign == 'M' && up) ScriptedInput.Release();
                else if (sign == 'M') ScriptedInput.Press();
                else if (sign == 'f') ScriptedInput.LoseFocus();
                else if (sign == 'm') ScriptedInput.Touch(TouchPhase.Moved, 1, new(50, 50));
                else if (sign == 'c') ScriptedInput.Touch(TouchPhase.Cancelled, 1, default);
                else ScriptedInput.Touch(up ? TouchPhase.Ended : TouchPhase.Began, sign - '0', new(10 * (sign - '0'), 10));
            }
            Frames();
            var text = (Mouse.Held(0) ? "L" : "") + (Mouse.Held(1) ? "R" : "") + (Mouse.Released(0) ? "l" : "") + (Mouse.Released(1) ? "r" : "") + (Mouse.GaveUp ? "x" : "");
            found.Add(text.Length > 0 ? text : ".");
        }
        Assert.Equal((what, seen), (what, string.Join(' ', found)));
    }
}
