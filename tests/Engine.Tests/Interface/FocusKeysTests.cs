/*
 * Checks which element, window or scene a key reaches. The constructor makes a canvas, the tests
 * build windows, fields and buttons on it from templates, and Strike sends keys with two frames
 * after each. The results are read from Focus, from click handlers that count or note names, and
 * from Keyboard and Axes, which stand for the scene behind the interface. Focus is shared by the
 * whole program, so what has it at one step decides where the next key goes.
 */
using Engine.Content;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;

namespace Engine.Tests.Interface;

public class FocusKeysTests : EngineTest
{
    private readonly SceneObject screen;

    public FocusKeysTests()
    {
        screen = Store.Create("Element")!;
        screen.Add<Canvas>();
    }

    private static void Strike(params ReadOnlySpan<Key> keys)
    {
        // Two frames pass after each key, so that a window it opens or closes and a focus it moves
        // have settled before the next.
        foreach (var key in keys)
        {
            ScriptedInput.Strike(key);
            Frames(2);
        }
    }

    [Fact]
    public void KeysWorkTheFrontWindowAndGiveTheFocusBack()
    {
        var outside = Store.Create("Button", screen)!.Get<Button>()!;
        Frames();
        Strike(Key.Tab);
        Assert.Equal((outside, true), (Focus.Current, Focus.ByKeys));

        var window = Store.Create("Window", screen)!;
        var name = Store.Create("InputField", window)!.Get<InputField>()!;
        var no = Store.Create("Button", window)!.Get<Button>()!;
        var yes = Store.Create("Button", window)!.Get<Button>()!;
        // The primary button is the one that Enter presses from within a field.
        yes.Look = ButtonLook.Primary;
        var pressed = new List<string>();
        no.onClick.Add(() => pressed.Add("no"));
        yes.onClick.Add(() => pressed.Add("yes"));
        window.Get<FocusScope>()!.onEscape.Add(() => window.Active = false);
        Frames();
        Strike(Key.Tab);
        Assert.Equal(name, Focus.Current);
        // Enter in the field presses yes, Tab goes to no and Space presses it, Tab goes to yes and
        // Enter presses it, and the last Tab comes round to the field. The button outside the
        // window is never reached.
        Strike(Key.Enter, Key.Tab, Key.Space, Key.Tab, Key.Enter, Key.Tab);
        Assert.Equal(["yes", "no", "yes"], pressed);
        Assert.Equal(name, Focus.Current);
        // Escape hides the window through its own handler, and the focus returns to the button
        // that had it before.
        Strike(Key.Escape);
        Assert.Equal((false, outside), (window.Active, Focus.Current));
    }

    /// <summary>The rest of his question would be lost, and its Enter confirm a reading that nobody has taken.</summary>
    [Fact]
    public void WhoeverTypesGoesOnWhenAPanelOfALessonAppears()
    {
        var chat = Store.Create("Window", screen)!;
        var question = Store.Create("InputField", chat)!.Get<InputField>()!;
        var panel = Store.Create("Column", screen)!;
        panel.Add<FocusScope>();
        var confirm = Store.Create("Button", panel)!.Get<Button>()!;
        var confirmed = 0;
        (confirm.Look, panel.Active) = (ButtonLook.Primary, false);
        confirm.onClick.Add(() => confirmed++);
        // The panel is marked as coming from a lesson, and the fence is opened for everything
        // while the test runs. IsOpenFor is static, so finally closes it again.
        panel.TakeOrigin("lesson");
        Fence.IsOpenFor = static _ => true;
        try
        {
            Focus.Set(question);
            Frames();
            panel.Active = true;
            Frames(2);
            // The panel has a scope and a primary button of its own, yet the typist keeps the
            // focus and Enter does not reach that button.
            Assert.Equal(question, Focus.Current);
            Strike(Key.Enter);
            Assert.Equal(0, confirmed);
            // Once the chat is gone nobody is typing, and the same key now confirms the panel.
            chat.Active = false;
            Frames();
            Strike(Key.Enter);
            Assert.Equal(1, confirmed);
        }
        finally { Fence.IsOpenFor = static _ => false; }
    }

    [Fact]
    public void EscapeClosesNoWindowWhileTheMouseDrags()
    {
        var window = Store.Create("Column", screen)!;
        var left = 0;
        window.Add<FocusScope>().onEscape.Add(() => left++);
        Frames();
        // With the button held down Escape is passed over, and it is not made up for after the
        // release: the count is 1 at the end, not 2.
        ScriptedInput.Press();
        Strike(Key.Escape);
        Assert.Equal(0, left);
        ScriptedInput.Release();
        Strike(Key.Escape);
        Assert.Equal(1, left);
    }

    [Fact]
    public void TabPassesOverTheEyeOfAPassword()
    {
        var password = Store.Create("PasswordField", screen)!;
        var next = Store.Create("InputField", screen)!.Get<InputField>()!;
        Frames();
        // The first Tab reaches the password and the second the next field, although the eye lies
        // between them as a button.
        Strike(Key.Tab, Key.Tab);
        Assert.Equal(next, Focus.Current);
        // Also from there, when it was pressed.
        Focus.Set(password.Find("Eye")!.Get<Button>());
        Strike(Key.Tab);
        Assert.Equal(next, Focus.Current);
    }

    [Fact]
    public void AWindowThatWasPressedBeforeItHadTheFocusCloses()
    {
        screen.Get<Canvas>()!.InWorld = true;
        var window = Store.Create("Window", screen)!;
        var button = Store.Create("Button", window)!.Get<Button>()!;
        Frames();
        // The window is put to use before anything in it has the focus, so there is no earlier
        // focus to return to when it closes. The focus has to end as null and not stay on a button
        // that is hidden.
        FocusWindows.Use(window.Get<FocusScope>());
        Focus.Set(button);
        window.Active = false;
        Frames();
        Assert.Null(Focus.Current);
    }

    private sealed class Deck : Component, IKeyReader
    {
        public int Page, Pages;

        public bool UseKey(Key key)
        {
            // At its last page the deck returns false, which leaves the key to whatever comes
            // next. Other keys are refused as well.
            if (key != Key.PageDown || Page == Pages) return false;
            Page++;
            return true;
        }
    }

    /// <summary>A slide deck in a course line, with a list beside it, before a scene that reads the same key; on a screen, and in the room before a wall.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void AKeyWorksOneThingAtATime(bool inWorld)
    {
        screen.Get<Canvas>()!.InWorld = inWorld;
        // The slides with two pages lie inside the line with one, so a key that the slides refuse
        // can pass outwards to the line and from there to the scene.
        var line = Store.Create("Element", screen)!.Add<Deck>(deck => deck.Pages = 1);
        var slides = Store.Create("Window", line.Owner)!.Add<Deck>(deck => deck.Pages = 2);
        Store.Create("Window", screen)!.Get<Rect>()!.Dock = "bottom left";
        Frames(2);
        var scene = 0;
        for (var i = 0; i < 5; i++)
        {
            ScriptedInput.KeyDown(Key.PageDown);
            Frames(2);
            // While the key is held a repeat arrives. It may neither turn another page nor reach
            // the scene when the first press was used up by a deck.
            InputQueue.Add(new(InputKind.KeyDown) { Key = Key.PageDown, Repeated = true });
            Frames();
            if (Keyboard.Held(Key.PageDown)) scene++;
            ScriptedInput.KeyUp(Key.PageDown);
            Frames();
            if (Keyboard.Released(Key.PageDown)) scene++;
        }
        // Of five presses, two turn the slides, the third moves the line, and the last two reach
        // the scene, which counts each twice, once held and once released: 2, 1 and 4. A key used
        // by a deck must be hidden from the scene on release too.
        Assert.Equal((2, 1, 4), (slides.Page, line.Page, scene));
    }

    /// <summary>
    /// Takes the focus and throws when it is submitted, to stand for a handler that goes wrong.
    /// </summary>
    private sealed class Failing : Component, IFocusable, ISubmitHandler
    {
        public bool CanFocus => true;

        public void OnFocusGained() { }

        public void OnFocusLost() { }

        public void Submit() => throw new InvalidOperationException("no");
    }

    [Fact]
    public void AKeyThatFailsEndsNoFrame()
    {
        var button = Store.Create("Button", screen)!.Get<Button>()!;
        Focus.Set(screen.Add<Failing>());
        // Space throws inside Submit. Tab then still has to move the focus, and the log holds one
        // error with the name of the key.
        Strike(Key.Space, Key.Tab);
        Assert.Equal(button, Focus.Current);
        Assert.Equal("The key Space failed: no", Errors.Single());
    }

    /// <summary>Sign in, be refused, dismiss the message with Enter: that must not sign in again behind it.</summary>
    [Fact]
    public void AMessageTakesTheKeyboardFromTheFormBehindIt()
    {
        var heard = new List<string>();
        SceneObject? message = null;
        var form = Store.Create("Window", screen)!;
        var password = Store.Create("PasswordField", form)!.Get<InputField>()!;
        Button Add(SceneObject window, string name, Action action)
        {
            var button = Store.Create("Button", window)!.Get<Button>()!;
            button.Look = ButtonLook.Primary;
            // The name is noted before the action runs, as the action may destroy the window that
            // this button belongs to.
            button.onClick.Add(() => heard.Add(name));
            button.onClick.Add(action);
            return button;
        }
        Add(form, "sign in", () =>
        {
            // Signing in opens a second window while Enter is still down, and its primary button
            // would be the next to hear that key.
            message = Store.Create("Window", screen)!;
            Add(message, "refused", message.Destroy);
        });
        Frames(2);
        password.Activate();
        Frames();
        // Held down, the key repeats itself; the message must not be gone before it was read.
        for (var i = 0; i < 5; i++)
        {
            // The first of the five is a fresh press and the other four are repeats, with no
            // release between them. They may not dismiss the message, so one name is heard.
            InputQueue.Add(new(InputKind.KeyDown) { Key = Key.Enter, Repeated = i > 0 });
            Frames(2);
        }
        ScriptedInput.KeyUp(Key.Enter);
        Frames();
        Assert.Equal(["sign in"], heard);
        // The field behind has lost the focus although nothing in the message has taken it. Enter
        // still works the message's primary button.
        Assert.Null(Focus.Current);
        // A fresh press dismisses the message, and the focus goes back to the password. When the
        // form is hidden too, nothing is left to hold it.
        Strike(Key.Enter);
        Assert.Equal(["sign in", "refused"], heard);
        Assert.Equal(password, Focus.Current);
        form.Active = false;
        Frames();
        Assert.Null(Focus.Current);
    }

    [Fact]
    public void AWindowThatOpensBehindAFormWaitsForTheKeyboard()
    {
        var form = Store.Create("Window", screen)!;
        // The form ranks higher than the window that opens later, so that one lies behind and may
        // not take the focus from the name field.
        form.Get<Window>()!.Rank = WindowRank.Form;
        var name = Store.Create("InputField", form)!.Get<InputField>()!;
        name.Activate();
        Frames();
        var behind = Store.Create("Window", screen)!;
        var button = Store.Create("Button", behind)!.Get<Button>()!;
        Frames();
        Assert.Equal(name, Focus.Current);
        // With the form gone, Tab reaches the button in the window that waited.
        form.Active = false;
        Frames();
        Strike(Key.Tab);
        Assert.Equal(button, Focus.Current);
    }

    [Fact]
    public void AClickedButtonLeavesTheArrowsToTheScene()
    {
        var tools = Store.Create("Row", screen)!;
        var (a, b) = (Store.Create("Button", tools)!.Get<Button>()!, Store.Create("Button", tools)!.Get<Button>()!);
        Frames(2);
        ScriptedInput.Move(a.Owner.Position.X, a.Owner.Position.Y);
        ScriptedInput.Press();
        ScriptedInput.Release();
        Frames(2);
        ScriptedInput.KeyDown(Key.Right);
        Frames();
        // A click gives the button the focus but not by keys, so the arrow does not move to the
        // other button and the scene's axis reads 1.
        Assert.Equal((a, false, 1f), (Focus.Current, Focus.ByKeys, Axes.Get("Horizontal")));
        ScriptedInput.KeyUp(Key.Right);
        Strike(Key.Tab);
        ScriptedInput.KeyDown(Key.Left);
        Frames();
        // After Tab the focus is worked by keys: Left is used among the buttons and the axis stays
        // 0.
        Assert.Equal((a, true, 0f), (Focus.Current, Focus.ByKeys, Axes.Get("Horizontal")));
        Strike(Key.Escape);
        Assert.Null(Focus.Current);
    }

    [Fact]
    public void AListOpensAtItsChosenRowAndIsWorkedByKeys()
    {
        var speed = Store.Create("Dropdown", screen)!.Get<Dropdown>()!;
        speed.SetOptions(["标准", "高速", "节能"]);
        speed.Value = 1;
        Frames(2);
        // Space opens the list at row 1, the chosen one, Down goes to row 2 and Enter takes it.
        // Starting at row 0 would have given 1.
        Strike(Key.Tab, Key.Space, Key.Down, Key.Enter);
        Assert.Equal((2, false, speed), (speed.Value, speed.IsOpen, Focus.Current));
        // Up moves to row 1, but Escape closes the list without taking it, so the value stays 2
        // and the focus returns to the closed field.
        Strike(Key.Space, Key.Up, Key.Escape);
        Assert.Equal((2, false, speed), (speed.Value, speed.IsOpen, Focus.Current));
    }

    [Fact]
    public void ArrowsMoveAmongNeighboursAndChangeValues()
    {
        var group = Store.Create("Segments", screen)!;
        var (a, b) = (Store.Create("Segment", group)!.Get<Toggle>()!, Store.Create("Segment", group)!.Get<Toggle>()!);
        a.IsOn = true;
        var slider = Store.Create("Slider", screen)!.Get<Slider>()!;
        Frames();
        // Tab enters the group at the segment that is on, and Right both moves to the neighbour
        // and switches it on in place of the first.
        Strike(Key.Tab, Key.Right);
        Assert.Equal((false, true, b), (a.IsOn, b.IsOn, Focus.Current));
        Strike(Key.Tab, Key.Tab); // past the slider and round: a group is one stop
        Assert.Equal(b, Focus.Current);
        Strike(Key.Tab, Key.Right);
        // One strike of Right moves the slider from 0 by a step of 0.05.
        Assert.Equal(0.05f, slider.Value, 4);
    }

    /// <summary>
    /// Where one answer counts, the first Enter takes b, which has the ring, in place of a, and the
    /// second hands it in. Where several may count, the first Enter already hands in a, and b stays
    /// off. With enterAgrees false Enter still chooses b but hands in nothing, however often it is
    /// struck here.
    /// </summary>
    [Theory]
    [InlineData(true, true, "b", "b handed in")]
    [InlineData(false, true, "a handed in", "a handed in")]
    [InlineData(true, false, "b", "b")]
    public void EnterHandsInNoOtherAnswerThanTheOneWithTheRing(bool onlyOneCounts, bool mayHandIn, string once, string twice)
    {
        var window = Store.Create("Window", screen)!;
        window.Get<FocusScope>()!.enterAgrees = mayHandIn;
        var answers = Store.Create("Column", window)!;
        // The group lets one answer be on at a time but does not insist on one, so both start off.
        // Without it the options are independent of each other.
        if (onlyOneCounts) answers.Add<ToggleGroup>(group => group.MayAllBeOff = true);
        var (a, b) = (Store.Create("Option", answers)!.Get<Toggle>()!, Store.Create("Option", answers)!.Get<Toggle>()!);
        var ok = Store.Create("Button", window)!.Get<Button>()!;
        ok.Look = ButtonLook.Primary;
        var handedIn = "";
        ok.onClick.Add(() => handedIn = " handed in");
        Frames();
        // Puts the state into one text: b switched on and the button pressed give "b handed in".
        string Given() => (a.IsOn ? "a" : "") + (b.IsOn ? "b" : "") + handedIn;
        Strike(Key.Tab, Key.Space, Key.Down, Key.Enter);
        Assert.Equal(once, Given());
        Strike(Key.Enter);
        Assert.Equal(twice, Given());
    }
}
