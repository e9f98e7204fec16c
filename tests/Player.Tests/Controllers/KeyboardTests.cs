using Engine.Content;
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
    public void ItTakesOneMoreThanItsLimitAndShowsNoPassword()
    {
        board.maxInputLength = 4;
        field.Kind = FieldKind.Password;
        Focus.Set(field);
        Frames();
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
        Press("q");
        Assert.Empty(Errors);
    }

    [Fact]
    public void ItGoesOnWithWhatARealKeyboardTypedAndGoesWithItsEnter()
    {
        Focus.Set(field);
        Frames();
        field.OnTyped("ab");
        Press("d");
        Assert.Equal("abd", field.Text);
        field.OnTyped("e");
        Frames();
        Assert.Equal("abde", board.inputText!.Text);
        ScriptedInput.KeyDown(Engine.Input.Key.Enter);
        Frames();
        Assert.False(board.IsShown);
    }
}
