using System.Numerics;
using Engine.Hosting;
using Engine.Input;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Judging;
using Player.Missions;

namespace Player.Tests.Missions;

/// <summary>What is turned, held, slid and fitted, worked at the stations by real drags.</summary>
public sealed class DragTests : StationTest
{
    /// <summary>How long a frame lasts.</summary>
    private double frame = 1 / 60.0;

    private void Frame(int count = 1)
    {
        for (var i = 0; i < count; i++) App.Frame(frame);
    }

    /// <summary>Where a place of the world is on the screen.</summary>
    private Vector2 Seen(Vector3 place)
    {
        var at = View.myMainCam!.WorldToScreen(place);
        return new(at.X, at.Y);
    }

    private void MoveTo(Vector2 at)
    {
        ScriptedInput.Move(at.X, at.Y);
        Frame();
    }

    private CommonHoldableTriggerForAngle TakeKnob()
    {
        var knob = Part<CommonHoldableTriggerForAngle>("BrightnessKnob");
        MoveTo(OnKnob(knob, 0));
        Assert.Equal(knob.Owner, Hand.hitTran!.GetAbove<Actor>()!.Owner);
        ScriptedInput.Press();
        Frame();
        return knob;
    }

    /// <summary>A place on the knob's face, so far clockwise from its top.</summary>
    private Vector2 OnKnob(CommonHoldableTriggerForAngle knob, float degrees, float radius = 0.03f)
    {
        var (sin, cos) = MathF.SinCos(float.DegreesToRadians(degrees));
        return Seen(knob.Owner.Position + new Vector3(sin * radius, cos * radius, -0.0324f));
    }

    private void LetGo()
    {
        ScriptedInput.Release();
        Frame(2);
    }

    /// <param name="way">Where the pointer goes around the knob, in degrees from where it was pressed.</param>
    /// <summary>A scene may take away what the learner holds.</summary>
    [Fact]
    public void AKnobThatIsGoneIsHeldNoMore()
    {
        Open("missions/KnobStation");
        var ended = 0;
        var knob = TakeKnob();
        knob.startPressEvent.Add(() => { });
        knob.endPressEvent.Add(() => ended++);
        LetGo();
        Frame(30);
        TakeKnob();
        MoveTo(OnKnob(knob, 40));
        Assert.True(HoverTips.Instance!.tipsRectTran!.Owner.Active);
        ended = 0;
        knob.Owner.Destroy();
        Frame(2);
        Assert.Equal((1, false), (ended, HoverTips.Instance.tipsRectTran.Owner.Active));
    }

    /// <summary>Nearly all else is clicked. Who was asked whether his step is done said yes, and lost all of it. Only what nobody can turn is asked about, or he would never get on.</summary>
    [Theory]
    [InlineData(360, 1, false)]
    [InlineData(0, 1, true)]
    [InlineData(360, 0, true)]
    public void WhoeverOnlyClicksWhatIsTurnedReadsHow(float range, float step, bool isFixed)
    {
        var mission = Open("missions/KnobStation", made =>
        {
            var knob = made.Owner.GetBelow<CommonHoldableTriggerForAngle>(inactiveToo: true)!;
            if (isFixed) (knob.limitAngleMinMaxAroundNormal, knob.snapingAngleValue) = (new(0, range), step);
        });
        Part<CommonFloatDatum>("Brightness").rightInterval = new(90, 100);
        TakeKnob();
        LetGo();
        Assert.Equal(isFixed, MsgWinManager.Instance!.isOpen);
        if (isFixed) return;
        Assert.Equal(ValueQuestion.Drag, TipsWinManager.Instance!.tipsString);
        // What he has turned may be meant, also when he clicks it once more.
        for (var i = 0; i < 2; i++)
        {
            Frame(60);
            var knob = TakeKnob();
            if (i == 0) MoveTo(OnKnob(knob, 60));
            LetGo();
            Assert.True(MsgWinManager.Instance.isOpen);
            Answer(i == 0 ? "取消" : "确定");
        }
        // Taken back, it is to be turned anew.
        Frame(60);
        mission.stepsList[0].Undo();
        Frame(60);
        TakeKnob();
        LetGo();
        Assert.False(MsgWinManager.Instance.isOpen);
    }

    /// <summary>Quick fingers slip by some pixels, which moves small and free things a little. Whoever takes his time means it.</summary>
    [Theory]
    [InlineData("KnobStation")]
    [InlineData("SlideStation")]
    public void AClickThatSlipsIsNoDrag(string station)
    {
        Open("missions/" + station, made =>
        {
            if (made.Owner.GetBelow<CommonHoldableTriggerForPosition>(inactiveToo: true) is { } slider) slider.snapingValue = 0;
        });
        var thing = Station.GetBelow<JudgedHoldableTrigger>()!;
        if (thing is CommonHoldableTriggerForAngle knob) MoveTo(OnKnob(knob, 0, 0.01f));
        else Assert.True(Reach(thing));
        var (at, place) = (Mouse.Position, (thing.Owner.Position, thing.Owner.Rotation));
        foreach (var frames in (int[])[2, 30])
        {
            MoveTo(at);
            ScriptedInput.Press();
            Frame();
            MoveTo(at + new Vector2(2, -2));
            Frame(frames);
            LetGo();
            Assert.NotEqual(place, (thing.Owner.Position, thing.Owner.Rotation));
            Assert.Equal(frames > 2, MsgWinManager.Instance!.isOpen);
            Frame(60);
        }
    }

    /// <summary>Less is counted than a click lasts, or a step is longer than the way: who has done what he can would be told for ever to do it.</summary>
    [Theory]
    [InlineData("HoldStation")]
    [InlineData("SlideStation")]
    public void WhatCannotBeSetOtherwiseIsAskedAbout(string station)
    {
        var mission = Open("missions/" + station, made =>
        {
            if (made.Owner.GetBelow<CommonHoldableTriggerForDuration>(inactiveToo: true) is { } button) button.targetHoldingDuration = 0.2f;
            else made.Owner.GetBelow<CommonHoldableTriggerForPosition>(inactiveToo: true)!.snapingValue = 1;
        });
        Do(mission.stepsList[0], "hold0.5");
        Assert.True(MsgWinManager.Instance!.isOpen);
    }

    /// <summary>Whoever agreed to the question had all points, though he had held nothing.</summary>
    [Fact]
    public void WhoeverOnlyClicksWhatIsHeldReadsHow()
    {
        var mission = Open("missions/HoldStation", made =>
        {
            var button = made.Owner.GetBelow<CommonHoldableTriggerForDuration>(inactiveToo: true)!;
            button.triggerDatum = button.Owner.Add<CommonBoolDatum>();
        });
        Do(mission.stepsList[0], "hold0.1");
        Assert.Equal((ValueQuestion.Hold, false), (TipsWinManager.Instance!.tipsString, MsgWinManager.Instance!.isOpen));
    }

    /// <summary>The pin that hangs on a valve can be drawn when the valve has been turned.</summary>
    [Fact]
    public void WhatHangsOnADoneThingCanStillBeOperated()
    {
        var (valve, quad) = (Cube(), new SceneObject("Plane"));
        var pin = Cube(parent: valve).Add<Actor>();
        var slider = valve.Add<CommonHoldableTriggerForPosition>(made => made.constraintQuadTransform = quad);
        Frame();
        slider.ExecuteTrigger(null);
        Assert.Equal((false, true), (slider.colliders.Any(collider => collider.Owner == valve && collider.Owner.Layer != Layers.IgnoreRaycast), pin.IsActive()));
    }

    /// <summary>A slider that is done for the learner goes to the middle, unless the scene lays it aside.</summary>
    [Theory]
    [InlineData(false, 0.5f)]
    [InlineData(true, 3)]
    public void WhatTheSceneLaysAsideStaysThere(bool laid, float x)
    {
        var (part, quad, bench) = (Cube(), new SceneObject("Plane"), new SceneObject("Bench") { Position = new(3, 0, 0) });
        var slider = part.Add<CommonHoldableTriggerForPosition>(made =>
        {
            (made.constraintQuadTransform, made.limitXMinMaxOnConstraintPlane, made.xDatumMinMax) = (quad, new(0, 1), new(0, 1));
            made.responseBehaviourWhenTrigger = part.Add<CommonResponseBehaviour>();
        });
        if (laid) slider.responseBehaviourWhenTrigger!.eventTrigger.Add(() => slider.GoTo(bench));
        Frame(2);
        slider.AutoExecute(null);
        Frame(90);
        Assert.Equal(x, part.Position.X, 1e-3f);
    }

    [Theory]
    [InlineData("40", 45, 3)]
    [InlineData("20 40 60 91", 90, 10)]
    [InlineData("-90", 0, 1)]
    [InlineData("90 170 260", 180, 100)]
    [InlineData("90 170 230 170", 180, 100)]
    [InlineData("90 170 230 140 90", 90, 10)]
    public void AKnobTurnsInStepsWithThePointer(string way, float angle, float value)
    {
        Open("missions/KnobStation");
        var knob = TakeKnob();
        var before = knob.Owner.Up;
        foreach (var at in way.Split(' ')) MoveTo(OnKnob(knob, float.Parse(at)));
        Assert.Equal((angle, value), (MathF.Round(knob.totalOffsetAngle, 2), Part<CommonFloatDatum>("Brightness").value));
        // The mark on the knob has gone as far, clockwise.
        Assert.Equal(angle, Maths.Angle(before, knob.Owner.Up), 0.1f);
        Assert.True(angle is 0 or 180 || knob.Owner.Up.X > 0);
    }

    /// <summary>Who is told to turn a bolt takes it where it is thickest.</summary>
    /// <param name="from">Where it is taken, a hair beside its axis, in degrees from its top.</param>
    [Theory]
    [InlineData(0)]
    [InlineData(90)]
    [InlineData(180)]
    [InlineData(270)]
    public void AKnobThatIsTakenInItsMiddleTurnsAsFar(float from)
    {
        Open("missions/KnobStation");
        var knob = Part<CommonHoldableTriggerForAngle>("BrightnessKnob");
        MoveTo(OnKnob(knob, from, 0.002f));
        ScriptedInput.Press();
        Frame();
        for (var at = 0; at <= 135; at += 9) MoveTo(OnKnob(knob, at));
        Assert.Equal(135, knob.totalOffsetAngle, 15f);
    }

    /// <summary>Nobody draws a true circle, and a valve with two positions moves only at the end of it.</summary>
    [Fact]
    public void AQuarterTurnCountsAlsoWhereTheHandDriftsOutwards()
    {
        Open("missions/KnobStation");
        var knob = Part<CommonHoldableTriggerForAngle>("BrightnessKnob");
        knob.snapingAngleValue = 90;
        MoveTo(OnKnob(knob, 0, 0.012f));
        ScriptedInput.Press();
        Frame();
        for (var at = 0; at <= 110; at += 5) MoveTo(OnKnob(knob, at, 0.012f + at * 0.0002f));
        Assert.Equal(90, knob.totalOffsetAngle);
    }

    /// <param name="done">One after the other: turns of the knob, seconds of holding, answers to the box; "closed" and "open" are the step's turn.</param>
    /// <param name="end">The step's points, or what an open one has lost; its value; the events told.</param>
    [Theory]
    [InlineData("KnobStation", "turn90 确定", "100 10 start end")]
    [InlineData("KnobStation", "turn45 取消", "-0 3 start end")]
    [InlineData("KnobStation", "turn45 取消 turn45 确定", "100 10 start end start end")]
    [InlineData("KnobStation", "turn45 确定", "0 9..11 start end wrong")]
    // Whoever drags what he may not looks round; a press in one place means the thing.
    [InlineData("KnobStation", "closed turn90", "-0 1")]
    [InlineData("KnobStation", "closed hold0.2 open turn90 确定", "75 10 start end")]
    [InlineData("KnobStation", "turn90 确定 undo turn-45 取消", "-0 3 start end start end")]
    [InlineData("KnobStation", "turn90 确定 undo turn-45 确定", "0 9..11 start end start end wrong")]
    [InlineData("KnobStation", "auto", "0 9..11")]
    [InlineData("KnobStation", "turn45 确定 undo", "-0 3 start end wrong")]
    [InlineData("KnobStation", "turn45 确定 undo turn45 确定", "100 10 start end wrong start end")]
    [InlineData("HoldStation", "hold2.1 undo", "-0 0 start end")]
    [InlineData("HoldStation", "hold2.1 undo hold2.1", "100 2 start end start end")]
    [InlineData("HoldStation", "hold2.1", "100 2 start end")]
    [InlineData("HoldStation", "hold1 取消", "-0 1 start end")]
    [InlineData("HoldStation", "hold1 Enter", "-0 1 start end")]
    [InlineData("HoldStation", "hold1 取消 hold3", "100 2 start end start end")]
    [InlineData("HoldStation", "hold1 确定", "0 2 start end wrong")]
    [InlineData("HoldStation", "closed hold3", "-25 0")]
    public void TurningAndHoldingAreJudged(string station, string done, string end)
    {
        var mission = Open("missions/" + station);
        var (step, datum) = (mission.stepsList[0], (CommonFloatDatum)mission.commonDatumsList[0]);
        step.resetScoreAfterUndo = true;
        var trigger = (JudgedHoldableTrigger)((CommonStep)step).stepTrigger!;
        var told = Listen(trigger);
        foreach (var each in done.Split(' ')) Do(step, each);
        var value = datum.value != 10 && datum.value is >= 9 and <= 11 ? "9..11" : $"{datum.value}";
        Assert.Equal(end.Replace("9..11", datum.value == 10 ? "10" : "9..11"),
            string.Join(' ', [step.IsFinished ? $"{step.GetScore}" : $"-{step.minusScoreOfStep}", value, .. told]));
        // Reports say what he has read, and not the hand's last decimals.
        Assert.DoesNotMatch(@"\.\d\d", datum.OperationRecord);
    }

    private static List<string> Listen(CommonHoldableTrigger trigger)
    {
        var told = new List<string>();
        trigger.startPressEvent.Add(() => told.Add("start"));
        trigger.endPressEvent.Add(() => told.Add("end"));
        if (trigger is JudgedHoldableTrigger judged) judged.datumWrongAction.Add(() => told.Add("wrong"));
        return told;
    }

    private void Do(CommonStepBase step, string each)
    {
        if (each == "closed" || each == "open") step.SetStepActive(each == "open");
        else if (each == "undo") step.Undo();
        else if (each == "Enter") ScriptedInput.Strike(Key.Enter);
        else if (each == "loose") Part<CommonHoldableTriggerForPath>("Ring").overSeriously = false;
        else if (each == "behind") Part<CommonHoldableTriggerForTargetWrongPlace>("Square").Owner.Position = Part<CommonHoldableTriggerForTarget>("Pin").Owner.Position + new Vector3(0, 0, 0.15f);
        else if (each == "ending") Part<JudgedHoldableTrigger>("Slider").autoFinishWhenDatumGetRight = true;
        else if (each == "half") Part<CommonFloatDatum>("Pressure").rightValues = [0];
        else if (each == "taken") Part<CommonHoldableTriggerForTargetTargetPlace>("Left").hasBeenTriggered = true;
        else if (each == "auto") step.AutoExecuteStep();
        else if (each[0] > 'z') Answer(each);
        else if (each.StartsWith("turn"))
        {
            var (knob, by) = (TakeKnob(), float.Parse(each[4..]));
            for (var i = 1; i <= 6; i++) MoveTo(OnKnob(knob, by * i / 6 + MathF.Sign(by)));
            LetGo();
        }
        else if (each.StartsWith("hold"))
        {
            Assert.True(Reach(((CommonStep)step).stepTrigger!));
            ScriptedInput.Press();
            Seconds(float.Parse(each[4..]));
            LetGo();
        }
        Seconds(0.7);
    }

    /// <param name="way">Places in the station, in centimetres from its middle and above the table; the first is pressed, "!" lets go, "?" is another program that comes to the front.</param>
    [Theory]
    [InlineData("WireStation", "-36,18 -15,18 12,34 40,34 !", "100 True start end")]
    [InlineData("WireStation", "-36,18 -15,18 12,34 !", "-50 False start end")]
    [InlineData("WireStation", "-36,18 !", "-0 False start end 它还没有动")]
    [InlineData("WireStation", "-36,18 -15,18 12,34 ?", "-0 False start end")]
    [InlineData("WireStation", "-36,18 -15,18 -15,30 40,34 !", "-25 False start end")]
    [InlineData("WireStation", "-36,18 -15,18 -15,30 40,34 ! -36,18 -15,18 12,34 40,34 !", "75 True start end start end")]
    [InlineData("WireStation", "closed -36,18 -15,18 !", "-0 False")]
    [InlineData("WireStation", "-36,18 -15,18 12,34 40,34 ! undo -36,18 -15,18 12,34 40,34 !", "100 True start end start end")]
    [InlineData("WireStation", "loose -36,18 -36,50 40,50 40,34 !", "-50 False start end")]
    [InlineData("WireStation", "auto", "0 True")]
    [InlineData("SlideStation", "-20,10 8,18 ! 确定", "100 70 20 start end")]
    [InlineData("SlideStation", "-20,10 8.9,41 ! 取消", "-0 70 50 start end")]
    [InlineData("SlideStation", "-20,10 90,12 ! 确定", "0 70 20 start end wrong")]
    [InlineData("SlideStation", "-20,10 8,12 ! 确定", "0 70 20 start end")]
    [InlineData("SlideStation", "-20,10 0,20 ! 取消 0,20 8,18 ! 确定", "100 70 20 start end start end")]
    [InlineData("SlideStation", "closed -20,10 8,16 !", "-0 0 0")]
    [InlineData("SlideStation", "-20,10 8,18 ! 确定 undo 8,18 8,14 ! 取消", "-0 70 10 start end start end")]
    [InlineData("SlideStation", "-20,10 8,12 ! 确定 undo", "-0 70 0 start end")]
    // Whoever sets one value after the other is not done with the first.
    [InlineData("SlideStation", "ending -20,10 8,12 ! 取消 8,12 8,20 !", "100 70 20 start end start end")]
    [InlineData("SlideStation", "half -20,10 !", "-0 0 0 start end 它还没有动")]
    [InlineData("SlideStation", "auto", "0 70 20")]
    [InlineData("FitStation", "-40,6 -20,20 15,8 !", "100 True start end")]
    [InlineData("FitStation", "-40,6 -20,20 35,8 !", "-50 False start end")]
    [InlineData("FitStation", "-40,6 -20,20 35,8 ?", "-0 False start end")]
    [InlineData("FitStation", "-40,6 -20,20 !", "-0 False start end")]
    [InlineData("FitStation", "-40,6 !", "-0 False start end 它还没有动")]
    [InlineData("FitStation", "behind -40,6 !", "-0 False start end 它还没有动")]
    [InlineData("FitStation", "-40,6 -20,20 35,8 ! -40,6 -5,8 !", "50 True start end start end")]
    [InlineData("FitStation", "closed -40,6 !", "-25 False")]
    [InlineData("FitStation", "taken -40,6 -5,8 !", "-0 False start end")]
    [InlineData("FitStation", "-40,6 -5,8 ! undo -40,6 -5,8 !", "100 True start end start end")]
    [InlineData("FitStation", "-40,6 -5,8 ! -5,14.9 15,8 ! undo -40,6 -5,8 !", "100 True start end start end start end")]
    [InlineData("FitStation", "auto", "0 True")]
    public void LeadingSlidingAndFittingAreJudged(string station, string way, string end)
    {
        var mission = Open("missions/" + station);
        var step = mission.stepsList[0];
        step.resetScoreAfterUndo = true;
        var told = Listen((CommonHoldableTrigger)((CommonStep)step).stepTrigger!);
        var pressed = false;
        foreach (var each in way.Split(' '))
        {
            if (each is "!" or "?")
            {
                if (each == "?") ScriptedInput.LoseFocus();
                Frame(2);
                LetGo();
                pressed = false;
                Seconds(0.7);
            }
            else if (each.Split(',') is [var x, var y]) Lead(new(float.Parse(x) / 100, float.Parse(y) / 100 - 0.1f, 0), ref pressed);
            else Do(step, each);
        }
        Seconds(1);
        Assert.Equal(end, string.Join(' ', new[] { step.IsFinished ? $"{step.GetScore}" : $"-{step.minusScoreOfStep}" }
            .Concat(mission.commonDatumsList.Select(datum => datum.GetValueString().Split(' ')[0])).Concat(told)
            .Concat(TipsWinManager.Instance!.tipsString == ValueQuestion.Drag ? ["它还没有动"] : [])));
    }

    /// <summary>Whoever is quick has the next part in his hand before the scene has answered for the last one.</summary>
    [Fact]
    public void ThePartThatComesNextCanBeTakenALittleEarly()
    {
        var mission = Open("missions/FitStation", _ =>
        {
            var pin = Part<CommonHoldableTriggerForTarget>("Pin").Owner.Copy(Station);
            (pin.Name, pin.Position) = ("Next", pin.Position + new Vector3(0, 0.2f, 0));
            var step = Part<CommonStep>("Step").Owner.Copy(Station);
            step.Get<CommonStep>()!.stepTrigger = pin.Get<CommonHoldableTriggerForTarget>();
            Station.Get<CommonStepGroup>()!.stepSortSeriously = true;
        });
        var (next, pressed) = (Part<CommonHoldableTriggerForTarget>("Next"), false);
        Lead(new(-0.4f, -0.04f, 0), ref pressed);
        Lead(new(-0.05f, -0.02f, 0), ref pressed);
        LetGo();
        (pressed, var before) = (false, View.Carrier.Position);
        Lead(new(-0.4f, 0.16f, 0), ref pressed);
        Assert.False(mission.stepsList[1].IsActiveStep);
        Lead(new(0, 0.1f, 0), ref pressed);
        Assert.Equal(before, View.Carrier.Position);
        Seconds(0.3);
        Lead(new(0.15f, -0.02f, 0), ref pressed);
        LetGo();
        Seconds(0.7);
        Assert.Equal((true, true, 0f), (next.triggered, mission.FinishedAll, mission.stepsList[1].minusScoreOfStep));
    }

    /// <summary>Presses at a place, or goes on there without haste.</summary>
    private void Lead(Vector3 place, ref bool pressed)
    {
        var (from, to) = (Mouse.Position, Seen(place));
        for (var i = pressed ? 1 : 20; i <= 20; i++) MoveTo(Vector2.Lerp(from, to, i / 20f));
        if (!pressed) ScriptedInput.Press();
        Frame(2);
        pressed = true;
    }

    /// <summary>A slow machine sees the pointer less often, but ends at the same mark.</summary>
    [Theory]
    [InlineData(10)]
    [InlineData(240)]
    public void TheFrameRateDoesNotCount(int rate)
    {
        Open("missions/KnobStation");
        var knob = TakeKnob();
        frame = 1.0 / rate;
        for (var i = 1; i <= rate / 2; i++) MoveTo(OnKnob(knob, 107f * i / (rate / 2)));
        Assert.Equal(105, knob.totalOffsetAngle, 0.01f);
    }

    [Fact]
    public void AQuickHandPassesOverTheWholePath()
    {
        Open("missions/WireStation");
        var ring = Part<CommonHoldableTriggerForPath>("Ring");
        var pressed = false;
        Lead(new(-0.36f, 0.08f, 0), ref pressed);
        foreach (var corner in new Vector2[] { new(-0.15f, 0.08f), new(0.12f, 0.24f), new(0.4f, 0.24f) }) MoveTo(Seen(new(corner, 0)));
        LetGo();
        Assert.True(ring.triggered);
    }

    [Fact]
    public void WhatIsHiddenInMidDragIsBackAndFreeAgain()
    {
        var mission = Open("missions/FitStation");
        var pin = Part<CommonHoldableTriggerForTarget>("Pin");
        var told = Listen(pin);
        var (home, pressed) = (pin.Owner.Position, false);
        Lead(new(-0.4f, -0.04f, 0), ref pressed);
        Lead(new(0.15f, -0.02f, 0), ref pressed);
        Assert.NotEqual(home, pin.Owner.Position);
        pin.Owner.Active = false;
        Frame(2);
        pin.Owner.Active = true;
        LetGo();
        Assert.Equal((home, true, false, 0f), (pin.Owner.Position, pin.IsActive(), pin.triggered, mission.stepsList[0].minusScoreOfStep));
        Assert.Equal("start end", string.Join(' ', told));

        Lead(new(-0.4f, -0.04f, 0), ref pressed);
        pin.Owner.Destroy();
        Frame(2);
        LetGo();
        Assert.Empty(Errors);
    }

    [Theory]
    [InlineData("SettingStation", "High", "确定")]
    [InlineData("SelectStation", "Right", "")]
    public void AStepThatWasTakenBackIsDoneAgainFromTheStart(string station, string clicked, string answer)
    {
        var step = Open("missions/" + station).stepsList[0];
        step.resetScoreAfterUndo = true;
        for (var i = 0; i < 2; i++)
        {
            Click(clicked);
            if (answer.Length > 0) Answer(answer);
            Seconds(0.7);
            Assert.Equal((true, 100f), (step.IsFinished, step.GetScore));
            if (i > 0) break;
            step.Undo();
            Seconds(0.2);
            Assert.All(Station.GetAllBelow<CommonSelectableStepTriggerWrongOption>(inactiveToo: true), option => Assert.True(option.IsActive()));
        }
    }

    /// <summary>The light pen reaches a path also through what stands before it.</summary>
    [Theory]
    [InlineData(InteractiveType.OcuviaCtrller, true)]
    [InlineData(InteractiveType.MouseCtrller3rdPSAtNormalPC, false)]
    public void OnlyThePenReachesBehindThings(InteractiveType rig, bool arrives)
    {
        Open("missions/WireStation");
        Cube(0, 0.16f, -0.3f, 0.12f);
        var (ring, pressed) = (Part<CommonHoldableTriggerForPath>("Ring"), false);
        Lead(new(-0.36f, 0.08f, 0), ref pressed);
        CtrllerManager.instance!.interactiveType = rig;
        foreach (var corner in new Vector2[] { new(-0.15f, 0.08f), new(0.12f, 0.24f), new(0.4f, 0.24f) }) Lead(new(corner, 0), ref pressed);
        LetGo();
        Assert.Equal(arrives, ring.triggered);
    }

    [Fact]
    public void ADragGoesOnBehindAWindow()
    {
        Open("missions/SlideStation");
        var pressed = false;
        Lead(new(-0.2f, 0, 0), ref pressed);
        Panel(-500, -500, 1000, 1000);
        Frame(2);
        Lead(new(0.08f, 0.08f, 0), ref pressed);
        Assert.True(Hand.overUI);
        Assert.Equal((70, 20f), (Part<CommonIntDatum>("Temperature").value, Part<CommonFloatDatum>("Pressure").value));
    }

    [Theory]
    [InlineData(0.47f, 0, 1, 0.1f, 0.5f)]
    [InlineData(0.62f, 0, 0.5f, 0.1f, 0.5f)]
    [InlineData(1, 0, 1, 0.4f, 0.8f)]
    [InlineData(1, 0, 1, 0.6f, 0.6f)]
    [InlineData(-0.3f, 0, -0.25f, 0.1f, -0.2f)]
    [InlineData(5, 0.3f, 0.3f, 0.1f, 0.3f)]
    [InlineData(0.47f, 0, 1, 0, 0.47f)]
    public void ASliderStopsAtWholeStepsInsideItsRange(float at, float first, float last, float step, float end) =>
        Assert.Equal(end, Dragging.Slide(at, new(first, last), step), 1e-5f);

    [Theory]
    [InlineData(0, 90, 1, 1000, DistributionType.Exponential10, 45, 31.62278f)]
    [InlineData(0, 90, 0, 100, DistributionType.Linear, 45, 50)]
    [InlineData(0, 90, 0, 100, DistributionType.Exponential10, 45, 50)]
    [InlineData(30, 30, 5, 100, DistributionType.Linear, 30, 5)]
    public void ARangeOfTheSceneIsLaidOntoValues(float from, float to, float first, float last, DistributionType distribution, float at, float value) =>
        Assert.Equal(value, new ValueScale(new(from, to), new(first, last), distribution).At(at), 1e-3f);

    [Theory]
    [InlineData(0, 0, 1, true)]
    [InlineData(1, 0, 0, false)]
    [InlineData(0, 0, -1, false)]
    public void ARayMeetsAPlaneOnlyBeforeIt(float x, float y, float z, bool meets) =>
        Assert.Equal(meets, Dragging.MeetsPlane(new(new(0, 0, -1), new(x, y, z)), new("Plane"), default, out _));
}
