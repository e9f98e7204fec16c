using System.Numerics;
using Engine.Input;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Judging;
using Player.TaskFlow;

namespace Player.Tests.TaskFlow;

/// <summary>What is turned, slid, held, led and fitted, worked at the stations by real drags. Changing any rule of judging must fail here.</summary>
public sealed class DragTests : TaskStationTest
{
    private void Take(DraggableTrigger trigger, Vector3 by)
    {
        Point(trigger.Owner.Position + by);
        Assert.Equal(trigger, Hand.hitTran!.GetAbove<Actor>());
        ScriptedInput.Press();
        Frames();
    }

    private static void LetGo()
    {
        ScriptedInput.Release();
        Frames(2);
    }

    private SceneObject At(string path) => Station.Find(path)!;

    /// <param name="done">Turns of the knob in degrees, seconds of holding, places of the slider and the pin, ways of the ring; Chinese answers the box.</param>
    /// <param name="end">The step's points, or what an open one has lost, and the values.</param>
    [Theory]
    [InlineData("KnobStation", "turn90 确定", "100 10 %")]
    [InlineData("KnobStation", "turn45 取消 turn45 确定", "100 10 %")]
    [InlineData("KnobStation", "turn45 确定", "0 right")]
    [InlineData("KnobStation", "auto", "0 right")]
    [InlineData("SlideStation", "slide0.08 确定", "100 70 ℃ 20 kPa")]
    [InlineData("SlideStation", "slide0.04 取消 slide0.08 确定", "100 70 ℃ 20 kPa")]
    [InlineData("SlideStation", "slide0.04 确定", "0 70 ℃ 20 kPa")]
    [InlineData("SlideStation", "slide0.9 取消", "-0 100 ℃ 20 kPa")]
    // One of its two values is right.
    [InlineData("SlideStation", "ending slide0.08,0.04 取消", "-0 70 ℃ 30 kPa")]
    [InlineData("SlideStation", "ending slide0.08", "100 70 ℃ 20 kPa")]
    [InlineData("HoldStation", "hold2.1", "100 2.1 s")]
    [InlineData("HoldStation", "hold1 取消 hold2.1", "100 2.1 s")]
    [InlineData("HoldStation", "hold1 确定", "0 right")]
    [InlineData("FitStation", "fitLeft", "100 True")]
    [InlineData("FitStation", "fitAside", "-0 False")]
    [InlineData("FitStation", "taken fitLeft", "-0 False")]
    [InlineData("FitStation", "auto", "0 True")]
    [InlineData("WireStation", "lead", "100 True")]
    [InlineData("WireStation", "stray", "-25 False")]
    [InlineData("WireStation", "stray lead", "75 True")]
    [InlineData("WireStation", "stop", "-50 False")]
    [InlineData("WireStation", "hold0.1", "-0 False")]
    [InlineData("WireStation", "loose jump", "-50 False")]
    [InlineData("WireStation", "auto", "0 True")]
    public void DragsAreJudged(string station, string done, string end)
    {
        var mission = OpenTask(station);
        var step = (QVOperableTriggerStep)mission.CurStep()!;
        foreach (var each in done.Split(' ')) Do(step, (step.myStepTrigger as DraggableTrigger)!, each);
        Seconds(0.6);
        var right = mission.taskDatasList.TrueForAll(datum => datum.IsRight()) && end.EndsWith("right");
        Assert.Equal(end, right ? Points(mission) + " right" : string.Join(' ', mission.taskDatasList.Select(datum => datum.GetValueString()).Prepend(Points(mission))));
        Assert.Empty(Errors);
    }

    private void Do(QVStep step, DraggableTrigger trigger, string what)
    {
        if (what == "auto") step.AutoExecute();
        else if (what[0] > 'z')
        {
            // The slider may stop where the question's button comes, and that waits until it can have been read.
            Seconds(2);
            Answer(what);
        }
        else if (what == "taken") Part<DraggableTriggerTargetPlace>("Left").hasBeenTriggered = true;
        else if (what == "ending") ((AdjustedTrigger)trigger).autoFinishWhenDatumGetRight = true;
        else if (what == "loose") ((DraggableTriggerAlongPath)trigger).overSeriously = false;
        else if (what.StartsWith("turn"))
        {
            var (first, turn) = (((DraggableTriggerForAngle)trigger).totalOffsetAngle, float.Parse(what[4..]));
            Take(trigger, Rim(first));
            for (var i = 1; i <= 10; i++) Point(trigger.Owner.Position + Rim(first + (turn + 5) * i / 10));
            LetGo();
        }
        else if (what.StartsWith("slide"))
        {
            Take(trigger, new(0, 0, -0.04f));
            var to = Array.ConvertAll(what[5..].Split(','), float.Parse);
            Point(At("Plane").Position + new Vector3(to[0], to.Length > 1 ? to[1] : -0.02f, -0.04f));
            LetGo();
        }
        else if (what.StartsWith("hold"))
        {
            Take(trigger, new(0, 0, -0.07f));
            Seconds(double.Parse(what[4..]));
            LetGo();
        }
        else if (what.StartsWith("fit"))
        {
            Take(trigger, new(0, 0.03f, -0.03f));
            Point(what == "fitLeft" ? At("Left").Position : At("Plane").Position + new Vector3(-0.2f, 0.2f, 0));
            Seconds(0.5);
            LetGo();
        }
        else
        {
            Take(trigger, new(0, 0.06f, -0.04f));
            Point(At("First").Position);
            if (what is "stray" or "jump") Point(At("First").Position + new Vector3(0, 0.3f, 0));
            if (what == "jump")
            {
                Point(At("End").Position + new Vector3(0, 0.3f, 0));
                Point(At("End").Position);
            }
            else if (what != "stray")
            {
                Point(At("Second").Position);
                if (what == "lead") Point(At("Third").Position);
                if (what == "lead") Point(At("End").Position);
            }
            LetGo();
        }
    }

    /// <summary>Two steps, each with a pin of its own.</summary>
    private TaskFlowSrc OpenTwoPins() => OpenTask("FitStation", _ =>
    {
        var pin = Part<DraggableTriggerToTarget>("Pin").Owner.Copy(Station);
        (pin.Name, pin.Position) = ("Next", pin.Position + new Vector3(0, 0.2f, 0));
        Part<QVOperableTriggerStep>("Step").Owner.Copy(Station).Get<QVOperableTriggerStep>()!.myStepTrigger = pin.Get<DraggableTriggerToTarget>();
    });

    /// <summary>Only his view turns. Whoever does so once may be looking round.</summary>
    [Fact]
    public void WhoeverDragsAPartTwiceBeforeItsTurnReadsWhyItStays()
    {
        var mission = OpenTwoPins();
        foreach (var told in (string[])["", "现在拖不动：没轮到它"])
        {
            Take(Part<DraggableTriggerToTarget>("Next"), default);
            ScriptedInput.Move(Mouse.Position.X + 60, Mouse.Position.Y);
            Frames(2);
            LetGo();
            Assert.Equal((told, "-0 -0"), (TipsWinManager.Instance!.tipsString, Points(mission)));
        }
    }

    /// <summary>Whoever is quick has the next part in his hand before the scene has answered for the last one.</summary>
    [Fact]
    public void ThePartThatComesNextCanBeTakenALittleEarly()
    {
        var mission = OpenTwoPins();
        var (view, heard, next) = (View.Carrier.Position, "", Part<DraggableTriggerToTarget>("Next"));
        next.pressEventsNeedCondition = false;
        next.startPressEvent.Add(() => heard += "begins ");
        next.endPressEvent.Add(() => heard += "ends ");
        foreach (var (pin, place) in new[] { ("Pin", "Left"), ("Next", "Right") })
        {
            Take(Part<DraggableTriggerToTarget>(pin), default);
            Assert.Equal(0, mission.CurStep()!.NumInTask);
            Point(At("Plane").Position + new Vector3(0, 0.2f, 0));
            Seconds(pin == "Pin" ? 0 : 0.6);
            Point(At(place).Position);
            Frames(2);
            LetGo();
        }
        Seconds(0.6);
        Assert.Equal(("50 50", view, "begins ends begins ends "), (Points(mission), View.Carrier.Position, heard));
    }

    [Fact]
    public void AKnobThatServesASecondStepIsJudgedThereToo()
    {
        var mission = OpenTask("KnobStation", made =>
        {
            var task = made.Owner.GetBelow<QVTask>(inactiveToo: true)!.Owner;
            new SceneObject("Second", task).Add<QVOperableTriggerStep>(step => step.myStepTrigger = task.GetBelow<DraggableTriggerForAngle>(inactiveToo: true));
        });
        var knob = Part<DraggableTriggerForAngle>("BrightnessKnob");
        // The value is right from before, but a mere click does not do the second step.
        foreach (var (each, points) in new[] { ("turn90", "-0 -0"), ("确定", "50 -0"), ("turn-5", "50 -0"), ("turn45", "50 -0"), ("确定", "50 0") })
        {
            Do(mission.CurStep()!, knob, each);
            Seconds(0.6);
            Assert.Equal(points, Points(mission));
            knob.autoFinishWhenDatumGetRight = points == "50 -0";
        }
    }

    /// <param name="reason">What the record says.</param>
    [Theory]
    [InlineData("KnobStation", true, "turn45 确定", "正确取值应该为： 9 % - 11 %，已自动更正以确保后续步骤正常执行；", "正确取值应该为： 9 % - 11 %，已自动更正以确保后续步骤正常执行")]
    [InlineData("KnobStation", false, "turn45 确定", "操作错误扣分：从本步骤总分(100分)中扣除100分；", "操作错误扣分：从本步骤总分(100分)中扣除100分；")]
    [InlineData("WireStation", true, "lead", "操作错误扣分：从本步骤总分(100分)中扣除100分；", "正确取值应该为： False，已自动更正以确保后续步骤正常执行")]
    public void TheRightValueIsToldWhereItBelongs(string station, bool told, string done, string reason, string tip)
    {
        var mission = OpenTask(station);
        mission.taskDatasList[0].showTipsAfterSettingRightValue = told;
        if (mission.taskDatasList[0] is TaskBoolDatum led) led.rightValue = false;
        var step = (QVOperableTriggerStep)mission.CurStep()!;
        foreach (var each in done.Split(' ')) Do(step, (DraggableTrigger)step.myStepTrigger!, each);
        Assert.Equal((reason, tip), (step.srcOpStep.scoringModel, TipsWinManager.Instance!.tipsString));
    }

    [Fact]
    public void AYesThatWasHeldStandsOnceInTheRecord()
    {
        var mission = OpenTask("HoldStation", made =>
        {
            var button = made.Owner.GetBelow<DraggableTriggerByPressing>(inactiveToo: true)!;
            button.triggerDatum = button.Owner.Add<TaskBoolDatum>(datum => datum.showName = "按住");
        });
        // A click, which nobody is asked about: a yes to that brought in all points.
        Do(mission.CurStep()!, Part<DraggableTriggerByPressing>("Button"), "hold0.1");
        Assert.Equal((ValueQuestion.Hold, false), (TipsWinManager.Instance!.tipsString, MsgWinManager.Instance!.isOpen));
        Do(mission.CurStep()!, Part<DraggableTriggerByPressing>("Button"), "hold2.1");
        Assert.Equal("按住被操作为：true ；", Part<TaskBoolDatum>("Button").OperationRecord);
    }

    [Fact]
    public void WhatIsRemovedWhileItIsHeldEndsItsDrag()
    {
        OpenTask("KnobStation");
        var (knob, ended) = (Part<DraggableTriggerForAngle>("BrightnessKnob"), 0);
        knob.startPressEvent.Add(() => { });
        knob.endPressEvent.Add(() => ended++);
        Take(knob, Rim(0));
        Point(knob.Owner.Position + Rim(40));
        Assert.True(HoverTips.Instance!.tipsRectTran!.Owner.Active);
        knob.Owner.Destroy();
        Frames(2);
        Assert.Equal((1, false), (ended, HoverTips.Instance.tipsRectTran.Owner.Active));
        Assert.Empty(Errors);
    }

    /// <summary>A place on the knob's face, so far clockwise from its top.</summary>
    private static Vector3 Rim(float degrees)
    {
        var (sin, cos) = MathF.SinCos(float.DegreesToRadians(degrees));
        return new(sin * 0.03f, cos * 0.03f, -0.0324f);
    }

    /// <summary>Whoever drags on looks round; a click means the thing.</summary>
    [Theory]
    [InlineData(0, "-12.5 -0")]
    [InlineData(60, "-0 -0")]
    public void WhatIsOutOfTurnIsJudgedByWhereItIsLetGo(float way, string lost)
    {
        var mission = OpenTask("FitStation", made =>
        {
            var first = new SceneObject("First", made.Owner.GetBelow<QVTask>(inactiveToo: true)!.Owner) { SiblingIndex = 0 };
            first.Add<QVOperableTriggerStep>(step => step.myStepTrigger = Cube(9).Add<ClickableTrigger>());
        });
        var pin = Part<DraggableTriggerToTarget>("Pin");
        var (place, look) = (pin.Owner.Position, View.Owner.Forward);
        Take(pin, new(0, 0.03f, -0.03f));
        ScriptedInput.Move(Mouse.Position.X + way, Mouse.Position.Y);
        Frames(2);
        Assert.Equal(way > 0, look != View.Owner.Forward);
        LetGo();
        Assert.Equal((place, lost), (pin.Owner.Position, Points(mission)));
    }
}
