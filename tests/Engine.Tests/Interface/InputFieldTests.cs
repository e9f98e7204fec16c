using Engine.Content;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;

namespace Engine.Tests.Interface;

public class InputFieldTests : EngineTest
{
    private readonly SceneObject screen;

    public InputFieldTests()
    {
        Engine.Base.Screen.Resize(1920, 1080);
        screen = Store.Create("Element")!;
        screen.Add<Canvas>();
    }

    private InputField Add(string template, FieldKind kind = FieldKind.Plain)
    {
        var field = Store.Create(template, screen)!;
        field.Get<Rect>()!.SetSize(new(400, 48));
        var found = field.GetBelow<InputField>()!;
        if (kind != FieldKind.Plain) found.Kind = kind;
        Frames();
        return found;
    }

    private static void Strike(Key key, params ReadOnlySpan<Key> with)
    {
        ScriptedInput.Strike(key, with);
        Frames(2);
    }

    [Fact]
    public void LettersTypedRightAfterTheClickReachTheFieldThoughTheFrameWasSlow()
    {
        var field = Add("InputField");
        ScriptedInput.Move(960, 540);
        ScriptedInput.Press();
        ScriptedInput.Release();
        ScriptedInput.Type("ax");
        ScriptedInput.Strike(Key.Backspace);
        ScriptedInput.Type("b");
        Frames(5);
        Assert.Equal("ab", field.Text);
    }

    [Fact]
    public void TypingAndKeysEditTheText()
    {
        var field = Add("InputField");
        var heard = new List<string>();
        field.onValueChanged.Add(heard.Add);
        ScriptedInput.Move(960, 540);
        ScriptedInput.Press();
        ScriptedInput.Release();
        Frames(2);
        ScriptedInput.Type("滴定 ab");
        Frames();
        Strike(Key.Left);
        Strike(Key.Backspace);
        Strike(Key.Home);
        Strike(Key.Delete);
        Assert.Equal("定 b", field.Text);
        Strike(Key.End, Key.LeftShift);
        Strike(Key.C, Key.LeftCtrl);
        Strike(Key.End);
        Strike(Key.V, Key.LeftCtrl);
        Assert.Equal(("定 b定 b", "定 b"), (field.Text, Clipboard.Text));
        Strike(Key.Left, Key.LeftCtrl);
        Strike(Key.Backspace, Key.LeftCtrl);
        Assert.Equal("定 b", field.Text);
        Assert.Equal("定 b", heard[^1]);
        var ended = new List<string>();
        field.onEndEdit.Add(ended.Add);
        Strike(Key.Enter);
        Strike(Key.Escape);
        Assert.Equal(("定 b", null), (field.Text, Focus.Current));
        Assert.Equal(["定 b"], ended);
        Assert.Empty(Errors);
    }

    [Fact]
    public void ChangesAreTakenBackWordByWord()
    {
        var field = Add("InputField");
        field.Activate();
        foreach (var letter in "one two") ScriptedInput.Type($"{letter}");
        Frames();
        Strike(Key.A, Key.LeftCtrl);
        Strike(Key.V, Key.LeftCtrl); // a picture was copied, or nothing
        Assert.Equal("one two", field.Text);
        Strike(Key.Delete);
        Strike(Key.Z, Key.LeftCtrl);
        Assert.Equal("one two", field.Text);
        Strike(Key.Z, Key.LeftCtrl);
        Assert.Equal("one", field.Text);
        Strike(Key.Z, Key.LeftCtrl, Key.LeftShift);
        Strike(Key.Y, Key.LeftCtrl);
        Assert.Equal("", field.Text);
        // What code has cleared, such as a password, does not come back.
        ScriptedInput.Type("x");
        Frames();
        field.Text = "";
        Strike(Key.Z, Key.LeftCtrl);
        Assert.Equal("", field.Text);
    }

    [Fact]
    public void TheMouseSelectsLettersWordsAndAll()
    {
        var field = Add("InputField");
        field.SetTextWithoutNotify("ill 12 ml");
        field.Activate();
        Frames();
        var (left, _, _, _) = field.Owner.Find("Text")!.Get<Rect>()!.WorldCorners;
        ScriptedInput.Move(left.X, 540);
        ScriptedInput.Press();
        Frames();
        ScriptedInput.Move(left.X + 6, 540); // one narrow letter, less than it takes to drag a list
        Frames();
        ScriptedInput.Release();
        Frames();
        Strike(Key.Delete);
        Assert.Equal("ll 12 ml", field.Text);
        Click(left.X + 35, times: 2);
        ScriptedInput.Type("13");
        Frames();
        Assert.Equal("ll 13 ml", field.Text);
        Seconds(1);
        Click(left.X + 35, times: 3);
        Strike(Key.Delete);
        Assert.Equal("", field.Text);

        static void Click(float x, int times)
        {
            ScriptedInput.Move(x, 540);
            for (var i = 0; i < times; i++)
            {
                ScriptedInput.Press();
                ScriptedInput.Release();
            }
            Frames(2 * times);
        }
    }

    [Fact]
    public void HalfTypedLettersAreShownButNotThere()
    {
        var field = Add("InputField");
        field.SetTextWithoutNotify("ab");
        field.Activate();
        Frames();
        Strike(Key.Right);
        ScriptedInput.Compose("ni hao", 0, 6);
        Frames();
        Strike(Key.Backspace); // the input method's own
        Assert.Equal("ab", field.Text);
        ScriptedInput.Compose("");
        ScriptedInput.Type("你好");
        Frames();
        Assert.Equal("ab你好", field.Text);

        var password = Add("PasswordField");
        password.Activate();
        ScriptedInput.Compose("ni", 2);
        Frames();
        var (low, _, _, high) = password.Owner.Find("Text")!.Get<Rect>()!.WorldCorners;
        var shown = ScreenPicture.Take(Theme.ColorOf("black"));
        Assert.Equal([true, true, false], new[] { 0, 1, 2 }.Select(dot => shown.Pixels[((int)(1080 - low.Y - 24) * 1920 + (int)low.X + dot * 16 + 4) * 4] > 200));
    }

    [Fact]
    public void APasswordIsNotCopiedAndAnErrorStaysUntilTheTextChanges()
    {
        var field = Add("PasswordField");
        field.Activate();
        ScriptedInput.Type("secret");
        Strike(Key.A, Key.LeftCtrl);
        Strike(Key.C, Key.LeftCtrl);
        Assert.Equal("", Clipboard.Text);
        field.Error = "密码不对";
        Strike(Key.Right);
        Assert.Equal("密码不对", field.Error);
        ScriptedInput.Type("x");
        Frames();
        Assert.Equal(("", "secretx"), (field.Error, field.Text));
    }

    [Fact]
    public void AFieldOfOneLineKeepsNoLineBreaksAndItsLimit()
    {
        var field = Add("InputField");
        field.Limit = 5;
        field.Activate();
        ScriptedInput.Type("a\vb👍👍");
        Frames();
        Assert.Equal("a b👍", field.Text);
        var many = Add("InputField", FieldKind.ManyLines);
        many.Activate();
        ScriptedInput.Type("one\r\ntwo");
        Strike(Key.Up);
        Strike(Key.Enter);
        Assert.Equal("one\n\ntwo", many.Text);
        // Where Enter sends, a line begins with Shift.
        many.EndsWithEnter = true;
        Strike(Key.Enter);
        Strike(Key.Enter, Key.LeftShift);
        Assert.Equal("one\n\n\ntwo", many.Text);

        // Lines that the field broke itself count as lines too: twenty letters fit.
        many.Text = new string('字', 50);
        Strike(Key.Home, Key.LeftCtrl);
        Strike(Key.End);
        Strike(Key.Down);
        ScriptedInput.Type("|");
        Strike(Key.Home);
        ScriptedInput.Type("|");
        Frames();
        Assert.Equal([20, 41], Enumerable.Range(0, many.Text.Length).Where(at => many.Text[at] == '|'));
    }

    [Fact]
    public void TheFieldLooksAsItShould()
    {
        if (Environment.GetEnvironmentVariable("PICTURES") is not { } place) return;
        var column = Store.Create("Column", screen)!;
        column.Get<Rect>()!.SetSize(new(440, 10));
        column.Get<Stack>()!.Gap = 20;
        var typing = Store.Create("Field", column)!;
        typing.Find("Text")!.Get<Label>()!.Text = "账户名";
        var wrong = Store.Create("Field", column)!;
        wrong.Find("Text")!.Get<Label>()!.Text = "手机号";
        wrong.GetBelow<InputField>()!.Text = "1380013";
        wrong.GetBelow<InputField>()!.Error = "手机号应为 11 位";
        Store.Create("PasswordField", column)!.GetBelow<InputField>()!.Text = "secret";
        Store.Create("InputField", column)!.GetBelow<InputField>()!.Placeholder = "请输入账户名";
        typing.GetBelow<InputField>()!.Activate();
        ScriptedInput.Type("20260301");
        ScriptedInput.Compose("lin", 0, 3);
        Frames(3);
        Assert.Empty(Errors);
        File.WriteAllBytes(Path.Combine(place, "fields.png"), ScreenPicture.Take(Theme.ColorOf("ink1")).EncodePng());
    }

    [Fact]
    public void WhatAnInputMethodStillHoldsIsTakenOnceWhenTheFieldIsLeft()
    {
        var (field, next, ended) = (Add("InputField"), Add("InputField"), new List<string>());
        field.onEndEdit.Add(ended.Add);
        field.Activate();
        ScriptedInput.Type("Na");
        Frames();
        field.OnComposition("OH", 2, 0);
        Focus.Set(next);
        // Some input methods give what they held when they are stopped.
        ScriptedInput.Type("OH");
        Frames();
        Assert.Equal(("NaOH", ""), (field.Text, next.Text));
        Assert.Equal(["NaOH"], ended);
        ScriptedInput.Type("OH");
        Frames();
        Assert.Equal("OH", next.Text);
        // Another program comes to the front, where the input method begins anew: the keys are the field's again.
        next.OnComposition("Na", 2, 0);
        ScriptedInput.LoseFocus();
        Frames();
        ScriptedInput.Strike(Key.Backspace);
        Frames();
        Assert.Equal("OHN", next.Text);
    }
}
