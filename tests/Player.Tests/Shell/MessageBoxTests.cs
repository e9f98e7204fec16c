/*
 * Drives the shared question box and the power menu through their own buttons and scripted pointer
 * input. The constructor builds one box on a bare canvas for each test, and the answers given to
 * it write into a list, so the tests can tell which callback ran and in what order. Time moves
 * only through the frame and second helpers, which is why fades are waited out before the state is
 * read.
 */
using Engine.Content;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.Shell;

namespace Player.Tests.Shell;

public sealed class MessageBoxTests : PlayerTest
{
    private readonly QVMessageBox box;
    private readonly List<string> said = [];

    public MessageBoxTests()
    {
        var canvas = new SceneObject("Canvas");
        canvas.Add<Rect>();
        canvas.Add<Canvas>();
        box = Store.Create("QVMessageBox", canvas)!.Get<QVMessageBox>()!;
        Frames(2);
        Assert.False(box.Owner.Active);
    }

    [Fact]
    public void EachQuestionHasItsOwnAnswer()
    {
        box.MessageBox("注销", "一", MsgType.Enter, () => said.Add("one"));
        Assert.Equal((false, "确定", "注销"), (box.cancelBtn.Owner.Active, box.enterBtn.Label!.Text, box.titleText.Text));
        box.enterBtn.Submit();
        // Short enough that the first question is still fading out when the second one arrives.
        Seconds(0.3);
        // The next one is asked while the first still fades.
        box.MessageBox("", "二", MsgType.EnterCancel, () => said.Add("two"));
        Seconds(1);
        // If the first fade still ran to its end, it would leave the box hidden or its alpha below
        // 1.
        Assert.Equal((true, true, 1f), (box.Owner.Active, box.cancelBtn.Owner.Active, box.canvasGroup.Alpha));
        box.enterBtn.Submit();
        Seconds(1);
        Assert.Equal((false, "one two"), (box.Owner.Active, string.Join(' ', said)));
    }

    [Fact]
    public void AQuestionThatAnAnswerAsksStaysOpen()
    {
        // The cancel answer comes before the enter answer in this overload, and so do their
        // labels.
        box.MessageBox("", "一", MsgType.Enter, () => box.MessageBox("", "二", () => said.Add("no"), () => said.Add("yes"), "不", "好"));
        box.enterBtn.Submit();
        Seconds(1);
        Assert.Equal((true, "二", "不"), (box.Owner.Active, box.messageText.Text, box.cancelBtn.Label!.Text));
        box.cancelBtn.Submit();
        Assert.Equal((false, "no"), (box.Owner.Active, said.Single()));

        // An answer that throws leaves its question open, even after a full second.
        box.MessageBox("", "三", MsgType.Enter, () => throw new InvalidOperationException("cannot"));
        box.enterBtn.Submit();
        Seconds(1);
        Assert.True(box.Owner.Active);
    }

    [Fact]
    public void ThePowerBoxLeadsBackToTheStart()
    {
        BuiltInScenes.AddMain();
        Frames(2);
        var power = TaskTurnOff.Instance!;
        Assert.False(power.powerBox.Active);
        power.myBtn!.Submit();
        Assert.Equal((true, OperatingSystem.IsWindows()), (power.powerBox.Active, power.shutdownBtn!.Active));
        // A press elsewhere puts it away; one on it does not.
        ScriptedInput.Move(power.closeAppBtn.Owner.Position.X, power.closeAppBtn.Owner.Position.Y);
        Frames(2);
        ScriptedInput.Press();
        Frames(2);
        Assert.True(power.powerBox.Active);
        // The pointer has to leave and the button be released first, or the next press would not
        // count as a new one.
        ScriptedInput.Move(10, 400);
        Frames();
        ScriptedInput.Release();
        Frames();
        ScriptedInput.Press();
        Frames(2);
        Assert.False(power.powerBox.Active);
        ScriptedInput.Release();
        power.myBtn.Submit();
        power.closePCBtn.Submit();
        Assert.Equal(("您真的要回到首页吗？", false), (QVMessageBox.instance!.messageText.Text, power.powerBox.Active));
        QVMessageBox.instance.enterBtn.Submit();
        Until(() => power == null && LoginManagerUI.Instance != null);
        power = null!;
    }
}
