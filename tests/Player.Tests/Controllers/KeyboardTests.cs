/*
 * Types on the keyboard that the VR rig shows and checks what reaches the chosen input field, when
 * the keyboard comes and goes, and where it hangs. The constructor puts a field and a keyboard on
 * one canvas. Giving a field the focus and running a frame brings the keyboard up; Enter or the
 * loss of the field sends it away. Keys are mostly pressed by their labels, without a pointer, and
 * one test clicks a key through the scene.
 */
using System.Numerics;
using Engine.Content;
using Engine.Files;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Controllers.Typing;

namespace Player.Tests.Controllers;

public sealed class KeyboardTests : RigTest
{
    private readonly VirtualKeyboardManager board;
    private readonly InputField field;

    public KeyboardTests()
    {
        var canvas = new SceneObject("Canvas");
        canvas.Add<Rect>();
        canvas.Add<Canvas>();
        field = Store.Create("InputField", canvas)!.Get<InputField>()!;
        board = Store.Create("VirtualKeyboard", canvas)!.Get<VirtualKeyboardManager>()!;
        Use(InteractiveType.PicoVR);
    }

    /// <summary>
    /// Looks a key up by the text it shows at that moment, so "B" is found only while the labels
    /// are capitals. A text that no key shows makes First throw.
    /// </summary>
    private void Press(params string[] labels)
    {
        foreach (var label in labels)
            board.Owner.GetAllBelow<Button>().First(button => button.Owner.GetBelow<Label>()!.Text == label).onClick.Invoke();
    }

    [Fact]
    public void ItTypesIntoTheChosenFieldUntilThatIsFinished()
    {
        var ended = new List<string>();
        field.onEndEdit.Add(ended.Add);
        Focus.Set(field);
        Frames();
        Assert.True(board.IsShown);
        Seconds(0.25);
        Assert.Equal(1, board.Owner.Get<Group>()!.Alpha);
        Press("a", "1");
        board.CapsLock();
        board.Shift();
        Press("B", "!", "c".ToUpperInvariant());
        // Takes away the C, the last of the three keys before it, and leaves a1B!. Neither typing
        // nor deleting ends the edit; Enter does.
        board.Backspace();
        Assert.Equal(("a1B!", "a1B!"), (field.Text, board.inputText!.Text));
        Assert.Empty(ended);
        board.Enter();
        Assert.Equal(["a1B!"], ended);
        Frames(2);
        Assert.False(board.IsShown);
        // Without a field it only goes.
        Assert.Equal(["a1B!"], ended);
    }

    [Fact]
    public void ItLiesBeforeTheWindowInWhichAFileIsNamed()
    {
        var saved = 0;
        var files = FileWindow.Show(new(FileChoice.Save, "导出", "保存") { FileName = "a" }, (_, _) => saved++)!;
        Seconds(1);
        // Nothing here sets the focus, so the window must have given it to its own name field.
        Assert.True(board.IsShown);
        var key = board.Owner.GetAllBelow<Button>().First(static button => button.Owner.GetBelow<Label>()!.Text == "7").Owner.Get<Rect>()!;
        // The middle between two opposite corners of the key becomes a point on the screen. The
        // click then goes the way of a real one and would hit whatever lay before the keyboard.
        var seen = Rig.head!.myMainCam!.WorldToScreen((key.WorldCorners.Item1 + key.WorldCorners.Item3) / 2);
        ScriptedInput.Move(seen.X, seen.Y);
        Seconds(0.5);
        Click();
        Assert.Equal("a7", files.nameField!.Text);
        // A real one still speaks to that window.
        ScriptedInput.KeyDown(Engine.Input.Key.Enter);
        Seconds(0.5);
        Assert.Equal(1, saved);
        Assert.Empty(Errors);
    }

    [Fact]
    public void ItLeavesAFieldInTheSceneFreeAsTheLearnerSeesIt()
    {
        // Half a metre to the right and three ahead, where no window hangs.
        var canvas = new SceneObject("Panel") { Position = Eye.PointToWorld(new(0.5f, 0.3f, 3)), Rotation = Eye.Rotation, LocalScale = new(0.002f) };
        canvas.Add<Rect>(rect => rect.SetSize(new(300, 60)));
        canvas.Add<Canvas>(made => made.InWorld = true);
        canvas.Add<CanvasShowCtrl>(made => made.myShowType = UIShowType.AtWorldPos);
        var written = Store.Create("InputField", canvas)!.Get<InputField>()!;
        Frames(2);
        Focus.Set(written);
        Frames(3);
        var (low, _, high, _) = board.Owner.Find("Content")!.Get<Rect>()!.WorldCorners;
        var (bottom, _, top, _) = written.Owner.Get<Rect>()!.WorldCorners;
        // The keyboard may lie wholly below the field or wholly above it. The next check keeps its
        // middle near the field from side to side.
        Assert.True(Seen(high).Y < Seen(bottom).Y || Seen(low).Y > Seen(top).Y, $"the keyboard from {Seen(low)} to {Seen(high)} covers the field from {Seen(bottom)} to {Seen(top)}");
        Assert.InRange((Seen(low).X + Seen(high).X) / 2, Seen(bottom).X - 0.3f, Seen(top).X + 0.3f);

        // Dividing by the depth compares places at different distances by where the eye sees them:
        // (0.5, 0.3, 3) becomes (0.167, 0.1).
        Vector2 Seen(Vector3 place)
        {
            var at = Eye.PointToLocal(place);
            return new Vector2(at.X, at.Y) / at.Z;
        }
    }

    [Fact]
    public void ItTakesOneMoreThanItsLimitAndShowsNoPassword()
    {
        board.maxInputLength = 4;
        field.Kind = FieldKind.Password;
        Focus.Set(field);
        Frames();
        // At a length of 4 the t still goes in, and at 5 the y is refused. The field holds the
        // real text, while the keyboard's own line shows a dot for each character.
        Press("q", "w", "e", "r", "t", "y");
        Assert.Equal(("qwert", "•••••"), (field.Text, board.inputText!.Text));
        board.Backspace();
        Assert.Equal("qwer", field.Text);
    }

    [Fact]
    public void ItGoesWithTheWindowOfItsField()
    {
        Focus.Set(field);
        Frames();
        field.Owner.Destroy();
        Frames(2);
        Assert.False(board.IsShown);
        // The field is gone without having been finished. The key has nothing to write to and must
        // do so without an error.
        Press("q");
        Assert.Empty(Errors);
    }

    [Fact]
    public void ItGoesOnWithWhatARealKeyboardTypedAndGoesWithItsEnter()
    {
        Focus.Set(field);
        Frames();
        // This goes into the field past the keyboard. The next key has to add to the text of the
        // field; a text kept by the keyboard alone would give d and not abd.
        field.OnTyped("ab");
        Press("d");
        Assert.Equal("abd", field.Text);
        field.OnTyped("e");
        // The keyboard's own line takes over what was typed elsewhere within a frame.
        Frames();
        Assert.Equal("abde", board.inputText!.Text);
        ScriptedInput.KeyDown(Engine.Input.Key.Enter);
        Frames();
        Assert.False(board.IsShown);
    }
}
