using System.Numerics;
using Engine.Base;
using Engine.Content;
using Engine.Input;
using Engine.Interface;
using Engine.Physics;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Hub;
using Player.Missions;

namespace Player.Tests.Missions;

/// <summary>The sample laboratory, worked in with the pointer as a learner does.</summary>
public sealed class TitrationTests : MissionTest
{
    private readonly SceneObject laboratory;
    private readonly CommonMissionSrc mission;

    public TitrationTests()
    {
        Screen.Resize(1366, 749);
        Store.Create("SceneWindows");
        using var bundle = Bundle.OpenFolder(Path.Combine(ContentFolder, "titration[iani]"))!;
        laboratory = bundle.Load<SceneObject>(bundle.AssetNames[0])!.Copy();
        mission = laboratory.GetBelow<CommonMissionSrc>()!;
        ResourceHost.Show(laboratory);
        var camera = CtrllerUtility.ParsePreCam(laboratory)!;
        View.FollowingPreCam(camera, CtrllerUtility.ParsePreCamTarget(camera, 1.5f));
        Seconds(1.1);
        // Its program did not come with this installation.
        Answer("运行程序");
        Seconds(0.5);
    }

    private CommonStepsViewer Window => mission.myCommonStepViewer!;

    /// <summary>Takes the tools that the step needs, operates its object, and waits for the scene's answer.</summary>
    private void Work(CommonStepBase step)
    {
        // The view goes to the step first.
        Seconds(0.6);
        if (step is WindowStep asked)
        {
            Answer(asked);
            return;
        }
        var trigger = ((CommonStep)step).stepTrigger!;
        foreach (var tool in trigger.conditionTools) DoubleClick(tool!);
        DoubleClick(trigger);
        for (var i = 0; i < 60 && !step.IsFinished; i++) Seconds(0.5);
        Assert.True(step.IsFinished, step.stepName);
    }

    [Fact]
    public void ALearnerDoesTheWholeTitration()
    {
        Press(Window.isExamToggle);
        Press(Window.missionStartBtn);
        Seconds(0.5);
        foreach (var step in mission.stepsList)
        {
            if (step.Owner.Name == "tidy")
            {
                IsMetFromBelow("Cloth");
                // Whoever took it by mistake has put it back.
                DoubleClick(laboratory.Find("Titration/Cloth")!.Get<CommonTool>()!);
                laboratory.Find("Titration/Cloth")!.Get<CommonTool>()!.UngrabTool();
                Seconds(0.5);
                IsMetFromBelow("Cloth");
            }
            else if (step.Owner.Name == "ph-meter")
            {
                // Its switch is a few pixels large.
                Seconds(0.6);
                Point(laboratory.Find("Titration/PhMeter/PhMeterPanel/PhMeterDisplay")!.Position);
                Press();
                Seconds(3);
                Assert.True(step.IsFinished);
                continue;
            }
            Work(step);
        }
        Assert.Equal((true, 100f, 1f), (mission.FinishedAll, mission.Score, mission.ProgressValue));
        Assert.Empty(mission.commonDatumsList.Where(datum => !datum.IsRight()).Select(datum => datum.showName));
        Assert.True(Window.isOpen && Window.mainViewsTran[2].Active);
        Assert.Equal("100%", Window.sheet!.completionRateText!.Text);
        Assert.Empty(Errors);
    }

    /// <summary>The flask stands before the bulb while the bubble is driven out.</summary>
    [Fact]
    public void WhoeverTakesTheNextToolThroughTheGlassHasIt()
    {
        Press(Window.isExamToggle);
        Press(Window.missionStartBtn);
        Seconds(0.5);
        var bubble = mission.stepsList.FindIndex(static step => step.Owner.Name == "bubble");
        foreach (var step in mission.stepsList[..bubble]) Work(step);
        Seconds(0.6);
        DoubleClick(((CommonStep)mission.stepsList[bubble]).stepTrigger!);
        Seconds(2);
        var bulb = laboratory.Find("Titration/PipetteBulb")!;
        Point(bulb.Position + new Vector3(0, 0.02f, 0));
        Press();
        Seconds(5);
        Assert.True(mission.stepsList[bubble].IsFinished);
        Assert.NotNull(bulb.Get<CommonTool>()!.curHand);
        // And the flask is there again when it is needed.
        DoubleClick(((CommonStep)mission.stepsList[bubble + 1]).stepTrigger!);
        Seconds(15);
        Work(mission.stepsList[bubble + 2]);
        Assert.All(mission.stepsList[..(bubble + 3)], static step => Assert.Equal(step.fullScoreOfStep, step.scoreOfStep));
        Assert.Empty(Errors);
    }

    /// <summary>The tap, the burette and the notebook go on each time: a titration that could be repeated would end at another reading.</summary>
    [Fact]
    public void WhatMayBeTakenBackIsDoneAgainInTheSameWay()
    {
        Press(Window.isExamToggle);
        Press(Window.missionStartBtn);
        Seconds(0.5);
        foreach (var step in mission.stepsList)
        {
            Work(step);
            if (step.undoEvent.IsSet && mission.MayUndo(step))
            {
                step.Undo();
                Window.CloseWindow(false);
                Work(step);
            }
            var worked = step is WindowStep asked ? asked.responseBehaviourWhenTrigger : ((CommonStep)step).stepTrigger!.responseBehaviourWhenTrigger;
            if (worked!.Owner.Get<GeneralStatusSwitcher>() is { } states) Assert.Equal(step.Owner.Name, states.eventStatuses![states.curStatusNum].statusID);
        }
        Assert.Equal((true, 100f), (mission.FinishedAll, mission.Score));
        Assert.Empty(mission.commonDatumsList.Where(datum => !datum.IsRight()).Select(datum => datum.showName));
        Assert.Empty(Errors);
    }

    /// <summary>A light pen is held before the bench, lower than its top.</summary>
    private void IsMetFromBelow(string name)
    {
        var thing = laboratory.Find("Titration/" + name)!;
        var way = new Vector3(-0.18f, 0.2f, -0.58f);
        Assert.True(Colliders.Raycast(new(RARadiz.GeneralUtility.GetBounds(thing).Center - way, Vector3.Normalize(way)), out var met, 2, HandRay.Hittable));
        Assert.Equal(thing, met.Object.GetAbove<Actor>()!.Owner);
    }

    [Fact]
    public void ToolsAreCarriedUsedAndPutDown()
    {
        Press(Window.missionStartBtn);
        Seconds(0.5);
        var bottle = laboratory.Find("Titration/BaseBottle")!.Get<CommonTool>()!;
        var place = bottle.Owner.Position;
        Press(bottle);
        Assert.Equal((Hand, bottle), (bottle.curHand, Hand.curGrabActor));
        var shown = bottle.Owner.GetAllBelow<Renderer>().Exists(renderer => renderer.Enabled);
        Assert.False(shown);
        // What is carried follows the pointer, smaller than the bottle, and does not stand in its way.
        var carried = World.All<Renderer>().Find(renderer => renderer.Owner.Root != laboratory && renderer.Owner.Name.StartsWith("BaseBottle"))!;
        var before = carried.Bounds.Center;
        ScriptedInput.Move(700, 500);
        Frames(2);
        Assert.True(Vector3.Distance(before, carried.Bounds.Center) > 0.01f);

        Press(1);
        Assert.True(bottle.curHand == null && carried == null);
        Assert.Equal(place, bottle.Owner.Position);
        Assert.True(bottle.Owner.GetAllBelow<Renderer>().Exists(renderer => renderer.Enabled));
    }

    /// <summary>The bottle stands there again long before the burette is rinsed, and the next step needs it too.</summary>
    [Fact]
    public void WhatIsTakenForTheNextStepWhileOneEndsStaysInTheHand()
    {
        Press(Window.isExamToggle);
        Press(Window.missionStartBtn);
        Seconds(0.5);
        Work(mission.stepsList[0]);
        Seconds(0.6);
        var (rinse, fill) = ((CommonStep)mission.stepsList[1], mission.stepsList[2]);
        var bottle = rinse.stepTrigger!.conditionTools[0]!;
        DoubleClick(bottle);
        DoubleClick(rinse.stepTrigger);
        for (var i = 0; i < 60 && bottle.curHand == null; i++)
        {
            Seconds(0.5);
            if (bottle.Owner.ActiveInHierarchy) bottle.AttachHand(Hand);
        }
        Assert.False(rinse.IsFinished);
        for (var i = 0; i < 60 && !rinse.IsFinished; i++) Seconds(0.5);
        Seconds(0.6);
        DoubleClick(rinse.stepTrigger);
        for (var i = 0; i < 60 && !fill.IsFinished; i++) Seconds(0.5);
        Assert.Equal((true, 0f), (fill.IsFinished, fill.minusScoreOfStep));
    }

    /// <summary>Whoever works the tap may click the burette, also where the clamp holds it; pipetting ends at the flask, what is let out goes into the waste beaker, and reagents belong on their tray.</summary>
    [Theory]
    [InlineData(0.15f)]
    [InlineData(0)]
    [InlineData(-0.2f)]
    public void WhatBelongsToAStepCostsNothing(float above)
    {
        void Click(string name, float up = 0)
        {
            Point(laboratory.Find("Titration/" + name)!.Position + new Vector3(0, up, 0));
            Press();
            Seconds(0.6);
        }
        Press(Window.isExamToggle);
        Press(Window.missionStartBtn);
        Seconds(0.5);
        DoubleClick(laboratory.Find("Titration/WashBottle")!.Get<CommonTool>()!);
        foreach (var step in mission.stepsList[..11])
        {
            Seconds(0.6);
            var tap = step.Owner.Name is "leak-check" or "bubble" or "end-point" or "repeat";
            if (step.Owner.Name is "pipette" or "fill")
            {
                var (tool, onto) = step.Owner.Name == "pipette" ? ("PipetteBulb", "Flask") : ("BaseBottle", "ReagentTray");
                DoubleClick(laboratory.Find("Titration/" + tool)!.Get<CommonTool>()!);
                Click(onto, 0.03f);
                Hand.curGrabActor!.Owner.Get<CommonTool>()!.UngrabTool();
            }
            else if (step.Owner.Name is "rinse" or "bubble" or "repeat") Click("WasteBeaker", 0.03f);
            if (tap || step.Owner.Name == "reading") Click("BaseBurette", above);
            if (!tap) Work(step);
            for (var i = 0; i < 60 && !step.IsFinished; i++) Seconds(0.5);
            Assert.Equal((true, null), (step.IsFinished, Hand.curGrabActor));
            Assert.Equal("", string.Join(' ', mission.stepsList.Where(each => each.minusScoreOfStep > 0).Select(each => each.Owner.Name)));
        }
    }

    /// <summary>Her last words send him back to work, but they wait for a click.</summary>
    [Fact]
    public void WhoeverIsSentBackToTheTapReadsWhyNothingHappens()
    {
        Press(Window.missionStartBtn);
        var talk = mission.stepsList.OfType<CommonChatStep>().Single();
        var titrate = (CommonStep)mission.stepsList[mission.stepsList.IndexOf(talk) + 1];
        foreach (var step in mission.stepsList.TakeWhile(step => step != talk)) step.FinishSelf();
        Seconds(1.1);
        talk.ShowTrigger();
        var window = World.First<CommonChatTrigger>()!;
        Assert.True(window.SetCurActiveItemNum(6));
        window.ShowCurActiveChat();
        Seconds(1.1);
        Press(window.chatButtonItemsTranParent.Find("0")!.Get<Button>()!);
        Seconds(1.1);
        DoubleClick(titrate.stepTrigger!);
        Assert.Equal((0, "请先看完打开的窗口"), (titrate.minusScoreOfStep, TipsWinManager.Instance!.tipsString));
        Assert.False(talk.IsFinished);
    }

    /// <summary>He reads that his hand is full, or overlooks it.</summary>
    [Theory]
    [InlineData("BaseBottle", 0)]
    [InlineData("PipetteBulb", 1.5f)]
    public void WhoeverChoosesTheRightToolPaysNothingForWhatHeStillHolds(string chosen, float lost)
    {
        Press(Window.isExamToggle);
        Press(Window.missionStartBtn);
        Seconds(0.5);
        Work(mission.stepsList[0]);
        Seconds(0.6);
        var (cloth, tool) = (laboratory.Find("Titration/Cloth")!.Get<CommonTool>()!, laboratory.Find("Titration/" + chosen)!.Get<CommonTool>()!);
        DoubleClick(cloth);
        DoubleClick(tool);
        var rinse = (CommonStep)mission.stepsList[1];
        DoubleClick(rinse.stepTrigger!);
        Assert.Equal((Hand, null, lost), (cloth.curHand, tool.curHand, rinse.minusScoreOfStep));
        if (lost > 0) return;
        // He puts it down, and believes that he has the other one now.
        cloth.UngrabTool();
        DoubleClick(rinse.stepTrigger!);
        Assert.Equal(0, rinse.minusScoreOfStep);
        Work(rinse);
    }

    /// <summary>The clamp lies over the middle of the burette, where many click.</summary>
    [Fact]
    public void TheBuretteIsRinsedAlsoWhereTheClampHoldsIt()
    {
        Press(Window.isExamToggle);
        Press(Window.missionStartBtn);
        Seconds(0.5);
        Work(mission.stepsList[0]);
        Seconds(0.6);
        var rinse = (CommonStep)mission.stepsList[1];
        DoubleClick(rinse.stepTrigger!.conditionTools[0]!);
        Point(laboratory.Find("Titration/BaseBurette")!.Position);
        Press();
        for (var i = 0; i < 60 && !rinse.IsFinished; i++) Seconds(0.5);
        Assert.Equal((true, 0f), (rinse.IsFinished, mission.stepsList.Sum(step => step.minusScoreOfStep)));
    }

    [Fact]
    public void WhoeverTakesTheIndicatorByItsBottleHasTheDropper()
    {
        Press(Window.missionStartBtn);
        Seconds(0.5);
        Point(laboratory.Find("Titration/DropperBottle")!.Position + new Vector3(0, 0.03f, 0));
        Press();
        Assert.Equal("滴管", ((Actor)Hand.curGrabActor!).actorName);
    }

    [Fact]
    public void TheLastStepOfAGroupIsDoneForTheLearnerAndAnotherOneUndoneInTheWindow()
    {
        Press(Window.missionStartBtn);
        Seconds(0.5);
        foreach (var step in mission.StepGroupList[0].steps.Concat(mission.StepGroupList[1].steps[..^1])) Work(step);
        Confirm("calculate", "AutoBtn");
        Seconds(1);
        World.First<CommonInputFieldTrigger>()!.Close();
        Answer("确定");
        Seconds(1);
        // All steps of the free group are open now.
        Assert.Equal("wash dry-burette ph-meter tidy", string.Join(' ', mission.stepsList.Where(step => step.IsActiveStep).Select(step => step.Owner.Name)));
        Assert.Equal(72, mission.Score);
        // No hint opens by itself here: what is left to do stands in the scene.
        string Left() => string.Join(' ', laboratory.Find("Titration/ToDo")!.Children.ToArray().Where(line => line.Active).Select(line => line.Name));
        Assert.Equal("wash dry-burette ph-meter tidy", Left());
        // Who takes the wrong way because nothing names the tool would pay for it.
        foreach (var step in mission.StepGroupList[^1].steps)
            foreach (var tool in ((CommonStep)step).stepTrigger!.conditionTools)
                Assert.Contains(tool!.actorName, laboratory.Find($"Titration/ToDo/{step.Owner.Name}/Text")!.Get<SceneText>()!.Text);

        var meter = mission.stepsList.Find(step => step.Owner.Name == "ph-meter")!;
        Work(meter);
        Assert.Equal((77f, "wash dry-burette tidy"), (mission.Score, Left()));
        Confirm("ph-meter", "UndoBtn");
        Assert.Equal("wash dry-burette ph-meter tidy", Left());
        Assert.Equal((false, true, 72f), (meter.IsFinished, meter.IsActiveStep, mission.Score));
        var row = Window.stepGroupItemParent.Find("Group" + mission.StepGroupList.FindIndex(group => group.steps.Contains(meter)))!.GetAllBelow<Label>(inactiveToo: true);
        Assert.DoesNotContain(row, label => label.Text == "5 / 5");
        Work(meter);
        Assert.Equal(77, mission.Score);

        // The group had lost its turn, and gets it back for this one alone.
        foreach (var step in mission.StepGroupList[^1].steps)
            if (!step.IsFinished) Work(step);
        Assert.Equal((true, ""), (mission.FinishedAll, Left()));
        Confirm("ph-meter", "UndoBtn");
        Assert.Equal("ph-meter", Left());
        Work(meter);
        Assert.Equal((true, "", 92f), (mission.FinishedAll, Left(), mission.Score));
    }

    /// <summary>Presses a button in the step's row, and agrees.</summary>
    private void Confirm(string name, string button)
    {
        Window.OpenWindow(1);
        Seconds(0.5);
        var group = mission.StepGroupList.FindIndex(each => each.steps.Any(step => step.Owner.Name == name));
        var place = Array.FindIndex(mission.StepGroupList[group].steps, step => step.Owner.Name == name);
        var row = Window.stepGroupItemParent!.Find($"Group{group}/Step{place}")!;
        // The page opens at the step whose turn it is; one that is done is scrolled to.
        if (button == "UndoBtn") Window.stepGroupItemParent.GetAbove<ScrollView>()!.Reveal(row.Get<Rect>()!);
        Frames(2);
        Press(row.Find("StatusPanels/" + button)!.Get<Button>());
        Seconds(0.5);
        Answer("确定");
        Seconds(0.5);
    }

    [Fact]
    public void TipsAndHintsStandBesideTheReport()
    {
        Press(Window.missionStartBtn);
        Seconds(0.5);
        var hint = World.All<CommonStepHint>()[0].Owner.Get<Rect>()!;
        var usual = hint.Offset;
        Window.OpenWindow(2);
        TipsWinManager.Tell("任务完成，请查看并提交报告。");
        Seconds(0.5);
        var left = Window.panel!.WorldCorners.LowerLeft.X;
        Assert.InRange(TipsWinManager.Instance!.Owner.Get<Rect>()!.WorldCorners.LowerRight.X, 1, left);
        Assert.InRange(hint.WorldCorners.LowerRight.X, 1, left);
        Window.CloseWindow(true);
        Frames(2);
        Assert.Equal(usual, hint.Offset);
    }

    /// <summary>Beside the report little room is left on a small screen, and the thing to click stands in the midst of it.</summary>
    [Fact]
    public void OnASmallScreenTheHintLeavesTheRowOfToolsFree()
    {
        Screen.Resize(1280, 701);
        var tools = Store.Create("SystemTools")!.Find("Tools")!.Get<Rect>()!;
        Press(Window.missionStartBtn);
        Seconds(1);
        Work(mission.stepsList[0]);
        Seconds(2);
        Window.OpenWindow(2);
        Seconds(1);
        var ((low, _, high, _), row) = (World.First<CommonStepHint>()!.Owner.Get<Rect>()!.WorldCorners, tools.WorldCorners.UpperRight);
        Assert.True(low.X >= row.X || low.Y >= row.Y, $"{low} to {high} covers what lies below {row}");
    }

    [Fact]
    public void TheWindowSpeaksEnglishAndChineseAgain()
    {
        Press(Window.missionStartBtn);
        Seconds(0.5);
        Window.OpenWindow(2);
        Seconds(0.5);
        Window.ShowViewer(0);
        Frames(2);
        var chinese = Texts();
        Press(Window.languageToggle);
        // Data are written in the language of their authors.
        Assert.Equal("", string.Join(" | ", Texts().Where(text => text.Any(letter => letter is >= '\u4e00' and < '\ua000') && !text.Contains("Ref:"))));
        Window.languageToggle.Submit();
        Frames(2);
        Assert.Equal(chinese, Texts());
    }

    private List<string> Texts() => [.. Window.Owner.GetAllBelow<Label>(inactiveToo: true).Select(label => label.Text), .. Window.Owner.GetAllBelow<Tooltip>(inactiveToo: true).Select(tip => tip.Text)];

    [Fact]
    public void TranslationsStayWhenTheListOfTextsIsMadeAnew()
    {
        foreach (var pack in laboratory.GetAllBelow<CommonLangPack>().FindAll(pack => pack.entries.Count > 0))
        {
            // No field that is marked as translatable.
            pack.entries.Add(new() { target = pack.entries[0].target, fieldPath = "name", text = "Burette" });
            var before = pack.entries.Select(entry => entry.text).Where(text => text.Length > 0).Order().ToList();
            pack.RebuildFromLocalizableFields();
            Assert.Equal(before, pack.entries.Select(entry => entry.text).Where(text => text.Length > 0).Order());
        }
    }

    [Theory]
    [InlineData("Owner.name")]
    [InlineData("Owner.Root.ComponentList[0].curQVSrcCellUrl")]
    [InlineData("owner.name")]
    [InlineData("Traits")]
    public void ATranslationWritesOnlyIntoItsOwnComponent(string path)
    {
        var step = laboratory.GetBelow<CommonStep>(inactiveToo: true)!;
        Assert.False(CommonLangField.TryApply(step, path, "https://example.org/", null, out var error));
        Assert.Equal("语言包只能写入组件自己的字段：" + path, error);
    }
}
