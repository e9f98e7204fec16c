/*
 * Checks three small components that are added to a button or label and act over time or on a
 * change of focus. The constructor builds the screen they stand on; a test then lets time pass
 * with Seconds and looks at the widget halfway and at the end.
 */
using Engine.Base;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;

namespace Player.Tests.Core;

public sealed class ButtonWidgetsTests : PlayerTest
{
    private readonly SceneObject screen;

    public ButtonWidgetsTests()
    {
        Screen.Resize(1920, 1080);
        screen = Store.Create("Element")!;
        screen.Add<Canvas>();
    }

    [Fact]
    public void AMenuGoesAwayWithTheFocusAndTellsIt()
    {
        var (menu, other) = (Store.Create("Button", screen)!.Get<Button>()!, Store.Create("Button", screen)!.Get<Button>()!);
        var closed = 0;
        menu.Owner.Add<OnDeselectActionBtn>().action.Add(() => closed++);
        Focus.Set(menu);
        Assert.True(menu.Owner.Active);
        Focus.Set(other);
        Assert.Equal((1, false), (closed, menu.Owner.Active));
        Assert.Empty(Errors);
    }

    [Fact]
    public void AButtonThatHasFlashedIsAsBrightAsBefore()
    {
        var button = Store.Create("Button", screen)!.Get<Button>()!;
        button.Brightness = 0.6f;
        var flashing = button.Owner.Add<ButtonHighLighter>();
        flashing.FlashOn(1);
        // Halfway through, the brightness must lie above the button's own 0.6.
        Seconds(0.4);
        Assert.InRange(button.Brightness, 0.7f, 1.6f);
        // This flash starts from a changed brightness, so 0.6 must have been remembered from
        // before the first one.
        flashing.FlashOn(1);
        Seconds(2);
        Assert.Equal(0.6f, button.Brightness);
    }

    [Fact]
    public void ATextIsTypedInWheneverItChanges()
    {
        var label = Store.Create("Label", screen)!.Get<Label>()!;
        label.Text = new('字', 20);
        label.Owner.Add<EffectTypeWriter>();
        Seconds(1);
        Assert.InRange(label.VisibleLetters, 1, 19);
        label.Text = new('新', 30);
        // The new text starts over: 30 letters are not finished after 2.5 seconds but are after
        // 3.5, when -1 means that all are shown.
        Seconds(2.5);
        Assert.InRange(label.VisibleLetters, 1, 29);
        Seconds(1);
        Assert.Equal(-1, label.VisibleLetters);
    }
}
