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
    }
}
