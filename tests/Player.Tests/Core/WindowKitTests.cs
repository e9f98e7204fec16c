using Engine.Base;
using Engine.Content;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.Judging;

namespace Player.Tests.Core;

public class WindowKitTests : PlayerTest
{
    private readonly SceneObject screen;

    public WindowKitTests()
    {
        Screen.Resize(1920, 1080);
        screen = Store.Create("Element")!;
        screen.Add<Canvas>();
        foreach (var name in (string[])["TipsWin", "MsgWin", "ProgressWin", "StringInputWin"]) Store.Create(name, screen);
        Frames(2);
    }

    private static void Click(string path)
    {
        var (low, _, high, _) = World.Find(path)!.Get<Rect>()!.WorldCorners;
        ScriptedInput.Move((low.X + high.X) / 2, (low.Y + high.Y) / 2);
        ScriptedInput.Press();
        ScriptedInput.Release();
        Frames(2);
    }

    private static void Picture(string name)
    {
        if (Environment.GetEnvironmentVariable("PICTURES") is { } place)
            File.WriteAllBytes(Path.Combine(place, name + ".png"), ScreenPicture.Take(new(0.56f, 0.64f, 0.65f)).EncodePng());
    }

    [Theory]
    [InlineData(70, 0, 64, 8.4)]
    [InlineData(10, 0, 10, 3)]
    [InlineData(10, 3.5, 10, 3.5)]
    public void ATipStaysAsLongAsItTakesToRead(int length, float asked, int shown, double seconds)
    {
        var tips = TipsWinManager.Instance!;
        tips.ShowTips(new string('字', length), asked);
        Assert.Equal(shown, tips.tipsText!.Text.Length);
        Frames(2);
        Assert.True(tips.Owner.Get<Rect>()!.Width <= 720);
        Seconds(seconds - 0.15);
        Assert.True(tips.isOpen);
        Seconds(0.2);
        Assert.False(tips.isOpen);
        Seconds(0.4);
        Assert.Equal(0, tips.myCanvasGroup!.Alpha);
        Picture("tip-closed");
    }

    [Fact]
    public void AWaitingTipGainsDotsUntilItIsCalledOff()
    {
        var tips = TipsWinManager.Instance!;
        tips.ShowDyEllipsisTipsNeedCancel("正在导入课程");
        Frames();
        var width = tips.Owner.Get<Rect>()!.Width;
        Seconds(3.2);
        Assert.Equal(width, tips.Owner.Get<Rect>()!.Width);
        Assert.Equal("正在导入课程···", tips.tipsText!.Text);
        Picture("tip-waiting");
        Seconds(3);
        Assert.Equal("正在导入课程", tips.tipsText.Text);
        tips.ShowTips("换了一句");
        Seconds(20);
        Assert.True(tips.isOpen);
        tips.CancelDyEllipsisTips();
        Frames(2);
        Assert.Equal((false, "换了一句··"), (tips.isOpen, tips.tipsText.Text));
        Seconds(0.4);
        Assert.Equal("", tips.tipsText.Text);
    }

    [Fact]
    public void AQuestionAskedByAnAnswerStaysOpen()
    {
        var box = MsgWinManager.Instance!;
        var heard = "";
        box.ShowMsg("实验数据还没有提交，退出后将不再保留。现在去提交吗？", "去提交", "不提交", () => box.ShowMsg("真的吗？", "是", () => heard = "yes"), () => heard = "no", () => heard = "cancel");
        Seconds(0.4);
        Picture("question");
        Click("MsgWin/Bottom/ButtonA");
        Seconds(0.5);
        Assert.Equal((true, "真的吗？", 1f), (box.isOpen, box.tipsText!.Text, box.myCanvasGroup!.Alpha));
        Assert.False(box.btn2!.Owner.Active);
        // Who double-clicks slowly has answered the first one only.
        Click("MsgWin/Bottom/ButtonA");
        Assert.Equal(("", true), (heard, box.isOpen));
        Seconds(0.6);
        Click("MsgWin/Bottom/ButtonA");
        Assert.Equal(("yes", false), (heard, box.isOpen));
    }

    /// <summary>A lesson may have a button to be clicked as fast as one can, where its question then comes.</summary>
    [Fact]
    public void WhoGoesOnClickingFastDoesNotAnswerAQuestionThatCameByItself()
    {
        var (box, agreed) = (MsgWinManager.Instance!, false);
        box.AskAbout("“比手速”要使用摄像头。", "允许", () => agreed = true);
        Frames(2);
        for (var i = 0; i < 12; i++)
        {
            Click("MsgWin/Bottom/ButtonA");
            Seconds(0.2);
        }
        Assert.Equal((false, true), (agreed, box.isOpen));
        Seconds(0.5);
        Click("MsgWin/Bottom/ButtonA");
        Assert.Equal((true, false), (agreed, box.isOpen));
    }

    /// <summary>The question about a value often lies over the slider that was let go too soon.</summary>
    [Fact]
    public void WhoDragsOnWhereTheQuestionLiesAgreesToNothing()
    {
        var (box, agreed) = (MsgWinManager.Instance!, false);
        ValueQuestion.Ask(box, false, "给水量 60%", null, null, () => agreed = true);
        Seconds(2);
        var (low, _, high, _) = box.btn1.Owner.Get<Rect>()!.WorldCorners;
        ScriptedInput.Move(high.X - 5, (low.Y + high.Y) / 2);
        ScriptedInput.Press();
        Frames(2);
        ScriptedInput.Move(low.X + 5, (low.Y + high.Y) / 2);
        ScriptedInput.Release();
        Frames(2);
        Assert.Equal((false, true), (agreed, box.isOpen));
        Seconds(1);
        Click("MsgWin/Bottom/ButtonA");
        Assert.Equal((true, false), (agreed, box.isOpen));
        // The ray of a hand trembles when its trigger is pulled.
        ValueQuestion.Ask(box, false, "给水量 60%", null, null, () => agreed = false);
        Seconds(2);
        var hand = Pointers.Get(-2);
        (hand.Position, hand.Buttons[0]) = (new(high.X - 30, (low.Y + high.Y) / 2), true);
        Frames(2);
        (hand.Position, hand.Buttons[0]) = (new(high.X - 50, (low.Y + high.Y) / 2), false);
        Frames(2);
        Assert.Equal((false, false), (agreed, box.isOpen));
    }

    [Fact]
    public void BehindAQuestionNothingCanBePressedUntilItIsLeft()
    {
        var (pressed, left) = (0, 0);
        var behind = Store.Create("Button", screen)!;
        behind.SetAsFirstSibling();
        behind.Get<Rect>()!.Dock = "bottom right";
        behind.Get<Button>()!.onClick.Add(() => pressed++);
        MsgWinManager.Instance!.ShowMsg("现在去提交吗？", "去提交", () => { }, () => left++);
        Frames(2);
        Click("Button");
        Assert.Equal(0, pressed);
        ScriptedInput.Strike(Key.Escape);
        Frames(2);
        Click("Button");
        Assert.Equal((1, 1), (left, pressed));
    }

    [Fact]
    public void AQuestionLiesBeforeWindowsThatWereOpenedLater()
    {
        var answered = false;
        MsgWinManager.Instance!.ShowMsg("现在去提交吗？", "去提交", () => answered = true);
        var later = Store.Create("Window", screen)!;
        (later.Get<Rect>()!.Dock, later.Get<Rect>()!.MinHeight) = ("center", 600);
        later.Get<Window>()!.BringToFront();
        StringInputWinManager.Instance!.Show("请登录");
        Frames(4);
        Click("MsgWin/Bottom/ButtonA");
        Assert.True(answered);
    }

    [Fact]
    public void ProgressShowsWholePercentsAndClosesNearTheEnd()
    {
        var window = ProgressWin.Instance!;
        foreach (var (progress, text) in ((float, string)[])[(0.125f, "12%"), (0.375f, "38%"), (0.9f, "90%")])
        {
            window.ShowProgress(progress);
            Assert.Equal((text, true), (window.progressValueText!.Text, window.isOpen));
        }
        window.SetTips("正在下载　二级圆柱齿轮减速器");
        Frames(2);
        Picture("progress");
        window.ShowProgress(0.95f);
        Assert.False(window.isOpen);
        window.ShowProgress(0.1f);
        Assert.Equal("正在加载", window.tipsText.Text);
    }

    [Fact]
    public void AWindowThatIsOpenedBeforeItsFirstFrameStaysOpen()
    {
        var (opened, other) = (Store.Create("Element", screen)!.Add<GeneralWindow>(), Store.Create("Element", screen)!.Add<GeneralWindow>());
        opened.OpenWindow();
        Frames(2);
        Assert.Equal((true, false), (opened.Owner.Active, other.Owner.Active));
    }

    [Fact]
    public void TheFormReturnsOnlyWhatIsWholeAndKeepsWhatWasTyped()
    {
        var form = StringInputWinManager.Instance!;
        string[]? got = null;
        void Ask() => form.Show("请登录国家平台的账户，用于提交实验报告", ["账户：", "密码："], [FieldKind.Plain, FieldKind.Password], texts => got = texts);
        Ask();
        Frames(4);
        ScriptedInput.Type("linzhixia");
        Seconds(0.4);
        Picture("form");
        Click("StringInputWin/Panel/Bottom/EnterBtn");
        Assert.Equal((null, "还有数据没填", true), (got, TipsWinManager.Instance!.tipsString, form.isOpen));
        Assert.True(form.inputFields[1]!.IsFocused);
        ScriptedInput.Type("sec");
        Click("StringInputWin/Panel/Bottom/CancelBtn");
        Ask();
        Assert.Equal(["linzhixia", ""], form.inputFields.Select(field => field!.Text));
        Frames(4);
        ScriptedInput.Type("secret");
        Frames();
        Click("StringInputWin/Panel/Bottom/EnterBtn");
        Assert.Equal(["linzhixia", "secret"], got!);
        Assert.False(form.isOpen);
        Ask();
        Assert.Equal(["linzhixia", ""], form.inputFields.Select(field => field!.Text));
        Assert.Empty(Errors);
    }

    [Fact]
    public void WhatIsOnlySaidKeepsNothingOfTheQuestionBefore()
    {
        var (box, form) = (MsgWinManager.Instance!, StringInputWinManager.Instance!);
        box.ShowMsg("删除这门课程吗？", "删除", () => { });
        box.ShowMsg("课程已经移除。");
        Assert.Equal("确定", box.btn1!.Label!.Text);
        form.Show("请登录", ["账户："], null, _ => { });
        form.Show("登录已经过期。");
        Frames(2);
        Assert.Null(World.Find("StringInputWin/Panel/0"));
    }

    [Fact]
    public void ShowingCallsOffAHidingThatIsUnderWay()
    {
        var panel = Store.Create("Panel", screen)!;
        var behaviour = panel.Add<UIShowHideViaAlpha>();
        behaviour.Hide(false);
        Seconds(0.2);
        behaviour.Show();
        Seconds(1);
        Assert.True(panel.Active && panel.Get<Group>()!.Alpha == 1);
        behaviour.Hide(false);
        Seconds(0.4);
        Assert.False(panel.Active);
    }

    [Fact]
    public void AQuestionAskedBeforeTheBoxHasStartedIsSeen()
    {
        var box = Store.Create("MsgWin", screen)!.Get<MsgWinManager>()!;
        box.ShowMsg("真的吗？", "是", () => { });
        Seconds(0.5);
        Assert.Equal((true, 1f), (box.isOpen, box.myCanvasGroup!.Alpha));
    }

    [Fact]
    public void WhatSinksWhenItHidesComesBackToItsPlace()
    {
        var lamp = new SceneObject("Lamp") { Position = new(3, 2, 1) };
        var behaviour = lamp.Add<ObjUpDownScaleBehavior>();
        behaviour.Hide(false);
        Seconds(0.5);
        Assert.Equal((false, 1.9f), (lamp.Active, lamp.Position.Y));
        behaviour.Show();
        Seconds(0.5);
        Assert.Equal(new(3, 2, 1), lamp.Position);
    }

    [Fact]
    public void ARefreshFindsWhatFitsItsContent()
    {
        var panel = Store.Create("Column", screen)!;
        var refresh = panel.Add<UpdateLayout>();
        Store.Create("Column", panel);
        refresh.Refresh(true);
        Frames(3);
        Assert.Equal(["Column", "Column"], refresh.listContentSizeFitter.Select(stack => stack.Owner.Name));
        Assert.Equal(panel, refresh.listContentSizeFitter[^1].Owner);
    }

    [Fact]
    public void ManyTipsAndQuestionsLeaveNothingBehind()
    {
        TipsWinManager.Instance!.ShowTips("一");
        Frames();
        var objects = World.ObjectCount;
        for (var i = 0; i < 1000; i++)
        {
            TipsWinManager.Instance.ShowTips($"第 {i} 条");
            MsgWinManager.Instance!.ShowMsg("好吗？", "好", () => { });
            if (i % 50 == 0) Frames();
        }
        Frames();
        Assert.Equal(objects, World.ObjectCount);
    }
}
