/*
 * Holds a MultiButton down with scripted input and ends the press in four ways: by release, by
 * moving away, by locking and by hiding. The callbacks write into one list, so their order and
 * number are checked together.
 */
using Engine.Content;
using Engine.Input;
using Engine.Interface;
using Player.Core;

namespace Player.Tests.Core;

public class MultiButtonTests : PlayerTest
{
    /// <summary>
    /// A release counts as up, the other three ends as cancel.
    /// </summary>
    public static TheoryData<string, Action<MultiButton>, string> Ends => new()
    {
        { "released", _ => ScriptedInput.Release(), "down long long long up" },
        { "left", _ => ScriptedInput.Move(5, 5), "down long long long cancel" },
        { "locked", button => button.SetInteractable(false), "down long long long cancel" },
        { "hidden", button => button.Owner.Active = false, "down long long long cancel" },
    };

    [Theory]
    [MemberData(nameof(Ends), DisableDiscoveryEnumeration = true)]
    public void APressEndsOnceHoweverItEnds(string how, Action<MultiButton> end, string expected)
    {
        Engine.Base.Screen.Resize(1920, 1080);
        var screen = Store.Create("Element")!;
        screen.Add<Canvas>();
        var button = Store.Create("Button", screen)!.Add<MultiButton>();
        var heard = new List<string>();
        button.onClickDown.Add(() => heard.Add("down"));
        button.onLongPress.Add(() => heard.Add("long"));
        button.onClickUp.Add(() => heard.Add("up"));
        button.onClickCancel.Add(() => heard.Add("cancel"));
        Frames(2);
        // The middle of the 1920 x 1080 screen, where the button lies.
        ScriptedInput.Move(960, 540);
        ScriptedInput.Press();
        // Long enough for three long presses.
        Seconds(0.35);
        end(button);
        Frames(2);
        // After a cancel this late release must add neither an up nor a second cancel.
        ScriptedInput.Release();
        Frames(2);
        Assert.Equal($"{how}: {expected}", $"{how}: {string.Join(' ', heard)}");
    }
}
