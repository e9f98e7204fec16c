using Engine.Base;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Hub;
using Player.Missions;

namespace Player.Tests.Missions;

/// <summary>The mission window beside a station that is worked with the pointer.</summary>
public sealed class MissionWindowTests : MissionTest
{
    private CommonMissionSrc mission = null!;

    private CommonStepsViewer Window => mission.myCommonStepViewer!;

    private void Begin(string station, Action<CommonMissionSrc>? change = null)
    {
        Screen.Resize(1600, 900);
        mission = Open("missions/" + station, change);
        ResourceHost.Show(mission.Owner);
        Seconds(0.5);
    }

    private string Report => string.Join('\n', Window.sheet!.Lines.Select(line => line.Text));

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void AnExamTellsRightValuesOnlyAtItsEnd(bool exam)
    {
        Begin("SettingStation", made => made.defaultIsPracticeMode = !exam);
        Press(Window.missionStartBtn);
        Window.OpenWindow(2);
        Assert.Equal(!exam, Report.Contains("参考：2"));
        Window.CloseWindow(true);
        Click("High");
        Answer("确定");
        Seconds(1);
        Assert.Contains("参考：2", Report);
        // Points of single steps are seen in practice only.
        Assert.Equal(!exam, Window.stepGroupItemParent!.Find("Group0/Step0/StatusPanels")!.Child(0).Active);
    }

    [Fact]
    public void TheReportTellsAReadingAsItWasWrittenAndOneRightValueOnce()
    {
        Begin("SettingStation", static made =>
        {
            var reading = new SceneObject("reading", made.Owner).Add<CommonFloatDatum>(static datum => (datum.showName, datum.unit, datum.decimalPlacesCount, datum.rightInterval) = ("间隙", " mm", 2, new(0.2f, 0.2f)));
            reading.SetValue("0.20");
        });
        Press(Window.missionStartBtn);
        Window.OpenWindow(2);
        Assert.Contains("【间隙】0.20 mm（参考：0.2 mm）；", Report);
    }

    /// <summary>A run that was worked beside the open window counts like any other. What would be a mistake is none yet: he looks round, and may still choose the mode.</summary>
    [Theory]
    [InlineData("ClickStation", "First", true)]
    [InlineData("ActorStation", "First", true)]
    [InlineData("ClickStation", "Second", false)]
    [InlineData("ToolStation", "Nut", false)]
    [InlineData("SelectStation", "Steel", false)]
    [InlineData("HoldStation", "Button", false)]
    public void WhoeverBeginsToWorkHasBegunTheMission(string station, string clicked, bool right)
    {
        Begin(station, made => made.defaultIsPracticeMode = false);
        Click(clicked);
        Seconds(1);
        Assert.Equal((right, right, !right, !right), (mission.Started, mission.stepsList[0].IsFinished, mission.MayChooseMode, Window.isOpen));
        Assert.All(mission.stepsList, step => Assert.Equal(0, step.minusScoreOfStep));
        if (!right) Assert.Equal("请先点“开始任务”", TipsWinManager.Instance!.tipsString);
    }

    [Theory]
    [InlineData("TipsBtn", "提示将会扣除本步骤1/4的分数，确定提示吗？", 37.5f)]
    [InlineData("AutoBtn", "自动执行将会扣除本步骤分数，确定吗？", 0)]
    public void HelpHasItsPrice(string button, string question, float points)
    {
        Begin("ClickStation");
        Press(Window.missionStartBtn);
        Window.OpenWindow(1);
        Seconds(0.5);
        Press(Window.stepGroupItemParent!.Find("Group0/Step0/StatusPanels/" + button)!.Get<Button>());
        Seconds(0.5);
        // Whoever strikes it has read nothing.
        ScriptedInput.Strike(Key.Enter);
        Frames(2);
        Assert.Equal(0, mission.stepsList[0].minusScoreOfStep);
        Assert.Contains(MsgWinManager.Instance!.Owner.GetAllBelow<Label>(), label => label.Text == question);
        Answer("确定");
        Seconds(1);
        if (!mission.stepsList[0].IsFinished) Click("First");
        Seconds(0.7);
        Assert.Equal((true, points), (mission.stepsList[0].IsFinished, mission.Score));
    }

    /// <summary>A device sends by itself, and a scene finishes steps: the learner may still choose his mode, and is asked before he leaves what was done.</summary>
    [Fact]
    public void WhatHappensByItselfBeginsNothing()
    {
        Begin("DriveStation", made => new SceneObject("Seen", made.Owner).Add<CommonActiveLogicStatusStep>(step => step.gameObjectsDrivingStep = [new("Lamp") { Active = false }]));
        mission.AddSrcOpDataContainer();
        Frames(2);
        var (device, run) = ((CommonFarweaveStep)mission.stepsList[0], mission.Owner.Get<CommonOpDataContainer>()!);
        device.needConfirmBeforeFinishing = false;
        device.SetNormalizationScore(0.5f);
        device.DriveFinishStepByFloatEvent(3);
        Seconds(1);
        Assert.Equal((false, true, false, 0f, false), (mission.Started, mission.MayChooseMode, device.IsFinished, device.minusScoreOfStep, run.HasBegun));
        Assert.Equal("请先点“开始任务”", TipsWinManager.Instance!.tipsString);
        ((CommonActiveLogicStatusStep)mission.stepsList[1]).gameObjectsDrivingStep![0].Active = true;
        Frames(2);
        Assert.Equal((false, true), (mission.Started, run.HasBegun));
        Press(Window.missionStartBtn);
        device.DriveFinishStepByFloatEvent(3);
        Seconds(1);
        Assert.True(device.IsFinished);
        // It goes on sending: the report that the learner has closed stays closed.
        Window.CloseWindow(true);
        for (var i = 0; i < 3; i++)
        {
            // What the answer is worth may come last, once.
            device.SetNormalizationScore(0.5f);
            device.DriveFinishStepByFloatEvent(3);
            Seconds(0.5);
        }
        Assert.Equal((1, false, 25f), (device.repeatCount, Window.Owner.Get<Window>()!.IsOpen, device.minusScoreOfStep));
        device.Undo();
        device.DriveFinishStepByFloatEvent(3);
        Seconds(1);
        Assert.Equal((2, true), (device.repeatCount, device.IsFinished));
    }

    /// <summary>It sends ten times a second while the scene answers, or while the learner reads the question.</summary>
    [Theory]
    [InlineData(false, false)]
    [InlineData(true, false)]
    [InlineData(false, true)]
    [InlineData(true, true)]
    public void WhatADeviceSaysAgainCostsNothing(bool asks, bool ratesFirst)
    {
        Begin("DriveStation");
        Press(Window.missionStartBtn);
        var device = (CommonFarweaveStep)mission.stepsList[0];
        device.needConfirmBeforeFinishing = asks;
        // What it says on the way to the answer is none of the answer's.
        device.SetNormalizationScore(1);
        for (var i = 0; i < 4; i++)
        {
            Frames(1);
            if (ratesFirst) device.SetNormalizationScore(0.8f);
            device.DriveFinishStepByFloatEvent(3);
            if (!ratesFirst) device.SetNormalizationScore(0.8f);
        }
        if (asks) Answer("确定");
        Seconds(1);
        Assert.Equal((true, 20f), (device.IsFinished, device.minusScoreOfStep));
    }

    /// <summary>The device has sent while the learner was asked whether the step shall be done for him.</summary>
    [Fact]
    public void NobodyIsAskedToEndAStepThatIsDone()
    {
        Begin("DriveStation");
        Press(Window.missionStartBtn);
        var (device, box) = ((CommonFarweaveStep)mission.stepsList[0], MsgWinManager.Instance!);
        box.ShowMsg("自动执行？", "确定", device.AutoExecuteStep);
        device.DriveFinishStepByFloatEvent(3);
        Answer("确定");
        Seconds(1);
        Assert.Equal((true, false), (device.IsFinished, box.isOpen));
    }

    /// <summary>The report needs more room than the other pages.</summary>
    [Fact]
    public void TheTabsStayWhereTheyAre()
    {
        Begin("ClickStation");
        Press(Window.missionStartBtn);
        Window.OpenWindow(1);
        Seconds(0.5);
        float Place() => Window.titleToggles[2].Owner.Get<Rect>()!.WorldCorners.LowerLeft.X;
        var (place, width) = (Place(), Window.panel.Width);
        Press(Window.titleToggles[2]);
        Seconds(0.5);
        Assert.True(Window.panel.Width > width);
        Assert.Equal(place, Place(), 1);
    }

    /// <summary>Two things begin with the same English word.</summary>
    [Fact]
    public void TheStartKeepsItsNameThroughEnglish()
    {
        Begin("ClickStation", made => made.Owner.Add<CommonLangPack>());
        mission.SetDisplayLanguage(MissionLanguage.En);
        Assert.Equal("Start", Window.missionStartBtn.Label!.Text);
        mission.SetDisplayLanguage(MissionLanguage.Zh);
        Assert.Equal("开始任务", Window.missionStartBtn.Label.Text);
    }

    [Fact]
    public void AnExamGivesNoHints()
    {
        Begin("ClickStation", made => made.defaultIsPracticeMode = false);
        Press(Window.missionStartBtn);
        Window.OpenWindow(1);
        Seconds(0.5);
        Press(Hint);
        Seconds(0.5);
        Assert.Equal(("测试模式下不显示提示", 0f), (TipsWinManager.Instance!.tipsString, mission.stepsList[0].minusScoreOfStep));
    }

    /// <summary>Neither before the start, where a scene can open the steps itself, nor after it.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void WhoHadAHintIsNotExaminedAnyMore(bool started)
    {
        Begin("ClickStation");
        if (started) Press(Window.missionStartBtn);
        Window.OpenWindow(1);
        Seconds(0.5);
        Press(Hint);
        Seconds(0.5);
        Answer("确定");
        Seconds(0.5);
        Assert.Equal(12.5f, mission.stepsList[0].minusScoreOfStep);
        Window.OpenWindow(0);
        Seconds(0.5);
        Press(Window.isExamToggle);
        Assert.Equal((false, false), (mission.IsExamine, Window.isExamToggle.IsOn));
    }

    /// <summary>Whoever has only taken hold of a thing, or has put it wrong, may still choose to be examined.</summary>
    [Fact]
    public void AThingThatIsOnlyTriedBeginsNothing()
    {
        Begin("FitStation");
        var pin = Part<CommonHoldableTriggerForTarget>("Pin");
        var place = pin.Owner.Position;
        foreach (var (to, begun) in ((string, bool)[])[("Square", false), ("Left", true)])
        {
            Assert.True(Reach(pin));
            ScriptedInput.Press();
            Frames(2);
            Assert.True(Reach(Part<Actor>(to)));
            ScriptedInput.Release();
            Seconds(1);
            Assert.Equal((begun, !begun, begun, 0f), (mission.Started, mission.MayChooseMode, pin.Owner.Position != place, mission.stepsList[0].minusScoreOfStep));
        }
    }

    private Button Hint => Window.stepGroupItemParent.Find("Group0/Step0/StatusPanels/TipsBtn")!.Get<Button>()!;

    /// <param name="asked">It is the answer to a question, in the middle of the picture.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void ADoubleClickOnAWindowThatClosesOperatesNothingBehindIt(bool asked)
    {
        Begin("ClickStation");
        var button = Window.missionStartBtn!;
        if (asked)
        {
            Press(button);
            MsgWinManager.Instance!.ShowMsg("是否确定退出", "是", static () => { });
            Seconds(0.5);
            button = MsgWinManager.Instance.cancelBtn!;
        }
        var (low, _, high, _) = button.Owner.Get<Rect>()!.WorldCorners;
        var ray = View.myMainCam!.ScreenToRay(new((low.X + high.X) / 2, (low.Y + high.Y) / 2));
        Station.Find("Second")!.Position = ray.Origin + ray.Direction * 1.5f;
        Press(button);
        Press();
        Assert.Equal(0, mission.stepsList[1].minusScoreOfStep);
        Seconds(0.5);
        Press();
        Assert.NotEqual(0, mission.stepsList[1].minusScoreOfStep);
    }

    [Fact]
    public void TheClosedMissionSaysHowManyStepsThereAre()
    {
        Screen.Resize(1600, 900);
        mission = Mission(false, [[.. Enumerable.Range(1, 14).Select(number => $"{number}")]]);
        ResourceHost.Show(mission.Owner);
        Seconds(0.5);
        Press(Window.missionStartBtn);
        Seconds(0.5);
        for (var i = 1; i <= 10; i++) Do(mission, $"{i}");
        var steps = World.Find("CommonMissionBtn")!.Find("Btn/Steps")!.GetAllBelow<Label>();
        Assert.Equal(("10 / 14", false), (string.Concat(steps.Select(label => label.Text)), steps.Exists(label => label.IsCut)));
    }

    [Fact]
    public void AWindowMovedToTheLeftLeavesRoomForAllThatItTells()
    {
        Begin("ClickStation");
        Press(Window.missionStartBtn);
        Window.OpenWindow(1);
        var panel = Window.panel!;
        panel.Offset -= new System.Numerics.Vector2(1000, 0);
        Frames(2);
        var place = panel.Offset;
        TipsWinManager.Tell("任务完成，请查看并提交报告。");
        Seconds(0.5);
        var (left, _, _, right) = TipsWinManager.Instance!.Owner.Get<Rect>()!.WorldCorners;
        Assert.True(left.X > panel.WorldCorners.LowerRight.X && right.X < 1600);
        Window.ShowViewer(2);
        Frames(2);
        Assert.InRange(panel.WorldCorners.LowerLeft.X, 0, 10);
        Window.ShowViewer(1);
        Assert.Equal(place, panel.Offset);
    }

    [Fact]
    public void AnUndoneThingCanBeOperatedAgainAtOnce()
    {
        var second = 0;
        Begin("ToolStation", made =>
        {
            var response = made.Owner.GetBelow<CommonResponseBehaviour>(inactiveToo: true)!;
            response.behaviourTime = 13;
            response.eventAfterBehaviour.Add(() => second++);
            var step = made.Owner.GetBelow<CommonStep>(inactiveToo: true)!;
            (step.autoShowTips, step.tipsContent, step.resetScoreAfterUndo) = (true, "拧", true);
            step.MyGroup()!.stepSortSeriously = true;
        });
        Press(Window.missionStartBtn);
        Seconds(1);
        var step = mission.stepsList[0];
        Click("Wrench");
        Click("Nut");
        step.Undo();
        Seconds(1);
        Assert.Equal((0, 1, null), (second, World.All<CommonStepHint>().Count, Part<CommonTool>("Wrench").curHand));
        Click("Wrench");
        Click("Nut");
        Seconds(13.5);
        Assert.Equal((1, true, 100f), (second, step.IsFinished, mission.Score));
    }
}
