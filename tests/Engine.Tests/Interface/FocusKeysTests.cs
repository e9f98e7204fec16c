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
        yes.Look = ButtonLook.Primary;
        var pressed = new List<string>();
        no.onClick.Add(() => pressed.Add("no"));
        yes.onClick.Add(() => pressed.Add("yes"));
        window.Get<FocusScope>()!.onEscape.Add(() => window.Active = false);
        Frames();
        Strike(Key.Tab);
        Assert.Equal(name, Focus.Current);
        Strike(Key.Enter, Key.Tab, Key.Space, Key.Tab, Key.Enter, Key.Tab);
        Assert.Equal(["yes", "no", "yes"], pressed);
        Assert.Equal(name, Focus.Current);
        Strike(Key.Escape); // leaves the field
        Assert.Null(Focus.Current);
        Strike(Key.Escape);
        Assert.Equal((false, outside), (window.Active, Focus.Current));
    }

    [Fact]
    public void ArrowsMoveAmongNeighboursAndChangeValues()
    {
        var group = Store.Create("Segments", screen)!;
        var (a, b) = (Store.Create("Segment", group)!.Get<Toggle>()!, Store.Create("Segment", group)!.Get<Toggle>()!);
        a.IsOn = true;
        var slider = Store.Create("Slider", screen)!.Get<Slider>()!;
        Frames();
        Strike(Key.Tab, Key.Right);
        Assert.Equal((false, true, b), (a.IsOn, b.IsOn, Focus.Current));
        Strike(Key.Tab, Key.Right);
        Assert.Equal(0.05f, slider.Value, 4);
    }
}
