/*
 * Drives the desktop rig with scripted mouse and touch input and checks what the hand does with
 * the thing under the pointer: naming and outlining it, clicking it, turning the view, taking
 * parts apart and grabbing them. A Witness on a cube notes the callbacks it gets, in their order,
 * and Told gives those heard since it was last read. Scripted input is followed by frames before
 * its result is asserted, so that the hand can act on it. Point counts pixels from the middle of a
 * screen 1000 wide, so 300 is 0.6 of the way to the edge.
 */
using System.Numerics;
using Engine.Animation;
using Engine.Hosting;
using Engine.Input;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Tests.Controllers;

public class HandTests : DesktopTest
{
    /// <summary>Places are given as a view of 60 degrees from side to side has them, and this screen is a square.</summary>
    public HandTests() => View.myMainCam!.MeantFor = 0;

    /// <summary>
    /// Knows one pair of field path and fallback and returns the fallback for everything else, so
    /// the lamp gets its translated name only if the hint asks with exactly that path.
    /// </summary>
    private sealed class English : Component, ITranslator
    {
        public string DisplayText(Component component, string fieldPath, string fallback) => (fieldPath, fallback) == ("actorName", "台灯") ? "Lamp" : fallback;
    }

    [Fact]
    public void APointedAtThingIsNamedInTheLearnersLanguage()
    {
        var lesson = new SceneObject("lesson");
        // The translator sits on the parent and not on the lamp, so it has to be found from a
        // thing below it.
        lesson.Add<English>();
        Cube(parent: lesson).Add<Actor>(actor => actor.actorName = "台灯");
        Point(0, 0);
        Frames(2);
        Assert.Equal("Lamp", HoverTips.Instance!.tipsText!.Text);
    }

    [Fact]
    public void APointedAtThingIsNamedAndOutlinedUntilThePointerOrTheThingIsGone()
    {
        var lamp = Cube().Add<Actor>(actor => actor.actorName = "台灯");
        Point(0, 0);
        Frames(2);
        var tips = HoverTips.Instance!;
        Assert.Equal((true, "台灯", true), (tips.tipsRectTran!.Owner.Active, tips.tipsText!.Text, lamp.highlighter!.Enabled));
        // The offset is scaled to pixels before it is compared with the mouse. The lower bound
        // keeps the hint from lying exactly on the pointer, the upper one keeps it near.
        Assert.InRange(Vector2.Distance(tips.tipsRectTran.Offset * tips.Owner.WorldScale.X, Mouse.Position), 1, 40);

        Point(400, 0);
        Frames();
        Assert.False(tips.tipsRectTran.Owner.Active || lamp.highlighter.Enabled);

        Point(0, 0);
        Frames();
        // The pointer stays where it is, so the hint has to go because its thing is gone and not
        // because of a movement.
        lamp.Owner.Destroy();
        Frames();
        Assert.False(tips.tipsRectTran.Owner.Active);

        // A long name never sticks out of the window, not even at first.
        var shelf = Cube(1.02f).Add<Actor>(actor => actor.actorName = "一个名字特别长的实验器材陈列架");
        // The pointer stands at 500 + 460 = 960, which leaves 40 pixels for a long name. Only one
        // frame runs, so the hint must be in its right place the first time it is seen.
        Point(460, 0);
        Frames();
        var box = tips.tipsRectTran.WorldCorners;
        Assert.Equal((true, true), (tips.tipsRectTran.Owner.Active, box.Item3.X <= 1000.5f));
        shelf.Owner.Destroy();

        // Not while the learner looks round, but as soon as he has done so; and not when he points elsewhere.
        var pen = Cube().Add<Actor>();
        Point(-300, 300);
        Frames();
        ScriptedInput.Press();
        Frames();
        for (var i = 0; i <= 10; i++)
        {
            Point(-30 * i, 300 - 30 * i);
            // Takes back the turn of the step before, so that the turns of this long drag do not
            // add up.
            Pivot.Euler = default;
            Frames();
            Assert.False(pen.highlighter!.Enabled);
        }
        // The pointer rests at -300, 0.6 of the half width. At depth 2 the half width is 2 * tan
        // 30° = 1.155, so x = -0.69 puts the pen right under it. It is hit at once, yet its
        // outline waits for the release.
        pen.Owner.Position = Eye.PointToWorld(new(-0.6f * MathF.Tan(MathF.PI / 6) * 2, 0, 2));
        Frames(2);
        Assert.Same(pen.Owner, Hand.hitTran);
        Assert.False(pen.highlighter!.Enabled);
        ScriptedInput.Release();
        Frames();
        Assert.True(pen.highlighter.Enabled);
        ScriptedInput.Leave();
        Frames(2);
        Assert.False(pen.highlighter.Enabled || tips.tipsRectTran.Owner.Active);
    }

    [Fact]
    public void ASecondButtonDuringADragMakesNoClickOfIt()
    {
        // A cube of size 3 stays under the pointer for all 100 pixels, so the click is missing
        // because of the drag and not because the pointer left.
        var cube = Cube(size: 3).Add<Witness>();
        Point(0, 0);
        Frames();
        ScriptedInput.Press();
        Frames();
        Point(100, 0);
        Frames();
        // The second button goes down and up within the drag. If either began the press anew, the
        // last release would look like a click without movement.
        ScriptedInput.Press(1);
        Frames();
        ScriptedInput.Release(1);
        Frames();
        ScriptedInput.Release();
        Frames();
        Assert.Equal("enter down I:down m:down up", cube.Told);
    }

    // A cube lies in the middle, another one to its right; between them and around is nothing.
    [Theory]
    [InlineData(0, 0, "enter down I:down m:down click I:up m:up select", "")]
    [InlineData(0, 150, "enter down I:down m:down exit up", "")]
    [InlineData(0, 350, "enter down I:down m:down exit up", "enter")]
    [InlineData(150, 0, "enter", "")]
    [InlineData(350, 0, "enter", "enter down I:down m:down exit up")]
    public void APressBelongsToWhatWasPressed(float pressX, float releaseX, string first, string second)
    {
        // What is dragged holds the view, so that only the pointer moves.
        var middle = Cube().Add<Witness>(w => w.KeepsView = true);
        // At depth 2 its middle appears at 0.8 / 1.155 * 500 = 346 pixels, so 350 hits it, while
        // 150 falls into the gap between the cubes.
        var right = Cube(0.8f).Add<Witness>(w => w.KeepsView = true);
        View.lockHeadViewViaCamera = true;
        Drag(new(pressX, 0), new(releaseX, 0), steps: 1);
        Assert.Equal((first, second), (middle.Told, right.Told));
        // The middle cube is held just in the rows whose press began on it, wherever the release
        // was; afterwards nothing is held in any row.
        Assert.Equal(pressX == 0, middle.Held > 0);
        Assert.Null(Hand.curHoldActor);
    }

    [Fact]
    public void WhoLooksRoundByDraggingAThingDoesNotClickIt()
    {
        var wall = Cube(size: 1.5f).Add<Witness>();
        Drag(new(0, 0), new(30, 0));
        Assert.Equal("enter down I:down m:down up", wall.Told);
        Assert.NotEqual(default, Pivot.LocalEuler);
        // Four pixels in one step still count as standing still, where thirty turned the view and
        // cost the click. No enter is heard, since the pointer never left the wall.
        Drag(new(0, 0), new(4, 0), steps: 1);
        Assert.Equal("down I:down m:down click I:up m:up select", wall.Told);
    }

    [Fact]
    public void APressOnAWindowNeverReachesTheSceneBehindIt()
    {
        var cube = Cube().Add<Witness>();
        Click(0, 0);
        // Reading Told also empties it, so the record checked after the drags begins with the
        // exit.
        Assert.NotEqual("", cube.Told);
        var window = Panel(-300, -300, 250, 600);
        Frames();
        // Both drags begin on the window, one ending on the cube and one beside it. The cube hears
        // the pointer pass but no down or up, and it stays selected from the click before.
        Drag(new(-200, 0), new(0, 0), steps: 1);
        Drag(new(-200, 0), new(300, 0), steps: 1);
        Assert.Equal("exit enter exit", cube.Told);
        Assert.Same(cube, Hand.curSelectedActor);

        // A window that opens under the pointer takes the release.
        Point(0, 0);
        ScriptedInput.Press();
        Frames();
        // The panel grows under a pointer that does not move. The pressed cube hears exit and up,
        // so it is not left pressed, but it gets no click.
        window.Find("Panel")!.Get<Rect>()!.Width = 600;
        Frames(2);
        ScriptedInput.Release();
        Frames();
        Assert.Equal("enter down I:down m:down exit up", cube.Told);
    }

    [Fact]
    public void ReadyPiecesCanBePointedAtAndARayEndsInItsOwn()
    {
        foreach (var name in (string[])["SolidBox", "SolidSphere"])
        {
            var piece = Engine.Content.Store.Create(name)!;
            piece.LocalScale = new(0.3f);
            Point(0, 0);
            Frames(2);
            Assert.Same(piece, Hand.hitTran);
            piece.Destroy();
        }
        (Hand.myHandRayLaserType, Hand.myTransform) = (HandRayLaserType.Part, new("Palm"));
        // The ray type and the palm are set on the hand before either object is built, and the
        // shape then hangs its hit point on that palm.
        Assert.NotNull(new HandRay(Hand, 0.002f).hitPointGObj!.Find("LaserTran/Ring")!.Get<MeshRenderer>()!.Mesh);
        Assert.Same(Hand.myTransform, new HandShape(Hand).hitPointGObj!.Parent);
        Assert.Empty(Errors);
    }

    [Fact]
    public void ACopyHoldsWhatTheOtherComponentHoldsAndKeepsItsOwnObject()
    {
        var from = new SceneObject("from").Add<FrontDocker>(docker => (docker.Z_Depth, docker.m_HeadTransform) = (7, Eye));
        var copy = (FrontDocker)ComponentUtil.CopyComponent(from, new("to"))!;
        Assert.Equal(("to", 7, Eye), (copy.Owner.Name, copy.m_ZDepth, copy.m_HeadTransform));
        // The copy keeps 7 until it is copied again. The second copying finds the component
        // already on the target, fills it anew and returns the same one instead of adding another.
        from.Z_Depth = 9;
        Assert.Same(copy, ComponentUtil.CopyComponent(from, copy.Owner));
        Assert.Equal(9, copy.Z_Depth);
        // Components of different types give null.
        Assert.Null(ComponentUtil.GetCopyOf(copy, new SceneObject("other").Add<HandShape>()));
        Frames(2);
        Assert.Equal("to", copy.Owner.Name);
    }

    [Fact]
    public void TwoQuickClicksAreADoubleClick()
    {
        var cube = Cube().Add<Witness>();
        Click(0, 0);
        Click(0, 0);
        Assert.EndsWith("double I:double", cube.Told);
        // A pause of 0.3 seconds is enough to make the next click a single one.
        Seconds(0.3);
        Click(0, 0);
        Assert.DoesNotContain("double", cube.Told);

        // On a slow machine a press and a release take a frame each.
        Seconds(1);
        for (var i = 0; i < 2; i++)
        {
            ScriptedInput.Press();
            // The two releases come 0.5 seconds apart, longer than the pause that parted the
            // clicks above, and still have to count as a double click. A limit on the time between
            // releases alone would miss them.
            App.Frame(0.25);
            ScriptedInput.Release();
            App.Frame(0.25);
        }
        Assert.Contains("double", cube.Told);
    }

    [Fact]
    public void WhatIsSwitchedOffHandsNoClickToWhatItBelongsTo()
    {
        var wall = Cube(0, 0, 1, size: 2).Add<Witness>();
        var door = Cube(parent: wall.Owner).Add<Witness>();
        // The switched-off door still lies before the wall and takes the click. It is not handed
        // up to the parent, which would otherwise react to a press on something else.
        door.Enabled = false;
        Click(0, 0);
        Assert.DoesNotContain("click", wall.Told + door.Told);
        // A second Witness on the same object is enabled and gets the click that the first one
        // cannot take.
        var name = door.Owner.Add<Witness>();
        Click(0, 0);
        Assert.Contains("click", name.Told);
        door.Enabled = true;
        Click(0, 0);
        Assert.Contains("click", door.Told);
    }

    [Theory]
    [InlineData(125, true, false)]
    [InlineData(125, false, true)]
    [InlineData(180, true, true)]
    public void ADragThatMissesItsThingByALittleLeavesTheViewAlone(float from, bool isDue, bool turns)
    {
        // A press at 125 pixels goes just beside the cube: if the cube is due, the view stays, and
        // if not, the view turns. At 180 the miss is too wide, and the view turns although the
        // cube is due.
        Cube().Add<Witness>(thing => thing.IsDue = isDue);
        // The table lies behind the cube, so a press that misses the cube has something to hit; it
        // must not be clicked by mistake either.
        var table = Cube(0, 0, 2, size: 3).Add<Witness>();
        var before = Pivot.Rotation;
        Drag(new(from, 0), new(from + 60, 0));
        Assert.Equal(turns, before != Pivot.Rotation);
        Assert.DoesNotContain("click", table.Told);
    }

    [Fact]
    public void AFingerClicksAndTurnsTheViewAndASecondOneOrAnotherProgramCallsThePressOff()
    {
        var cube = Cube().Add<Witness>();
        Vector2 middle = new(500, 500), beside = new(600, 500);
        Touch(TouchPhase.Began, 1, middle);
        Touch(TouchPhase.Ended, 1, middle);
        Assert.Contains("click", cube.Told);

        Touch(TouchPhase.Began, 1, middle);
        // The second finger calls off the press of the first. Lifting both then gives no click,
        // though neither has moved.
        Touch(TouchPhase.Began, 2, beside);
        Touch(TouchPhase.Ended, 2, beside);
        Touch(TouchPhase.Ended, 1, middle);
        Assert.DoesNotContain("click", cube.Told);

        Point(0, 0);
        ScriptedInput.Press();
        Frames();
        // Losing the focus ends the press without a click. The full click that follows shows that
        // nothing of the old press is left over.
        ScriptedInput.LoseFocus();
        Frames();
        Assert.DoesNotContain("click", cube.Told);
        Click(0, 0);
        Assert.Contains("click", cube.Told);

        Touch(TouchPhase.Began, 1, new(100, 100));
        for (var x = 110; x <= 400; x += 10) Touch(TouchPhase.Moved, 1, new(x, 100));
        // The finger has gone from 100 to 400, so 300 pixels turn the view by 90 degrees, or 0.3
        // degrees a pixel.
        Assert.Equal(90, Pivot.LocalEuler.Y, 2);
        Touch(TouchPhase.Ended, 1, new(400, 100));

        // No wheel is there to come nearer.
        Touch(TouchPhase.Began, 1, new(400, 100));
        Touch(TouchPhase.Began, 2, new(500, 100));
        var far = View.curViewL;
        for (var x = 510; x <= 600; x += 10) Touch(TouchPhase.Moved, 2, new(x, 100));
        // The fingers were 100 pixels apart and are now 200, and the viewing distance changes by
        // the inverse of that ratio: 100 / 200 leaves half of it.
        Assert.Equal(far / 2, View.curViewL, 0.05 * far);

        // Runs a frame after each event, so that a row of moves arrives as many small steps and
        // not as one jump.
        static void Touch(TouchPhase phase, long finger, Vector2 at)
        {
            ScriptedInput.Touch(phase, finger, at);
            Frames();
        }
    }

    [Fact]
    public void AClickOnNothingUnselects()
    {
        var cube = Cube().Add<Witness>();
        Click(0, 0);
        cube.Heard.Clear();
        Click(300, 300);
        Assert.Equal("exit unselect", cube.Told);
        Assert.Null(Hand.curSelectedActor);
    }

    [Fact]
    public void AThingMayVanishFailOrSwitchItselfOffWhileItIsPressed()
    {
        var gone = Cube().Add<Witness>();
        // The thing destroys itself in its first down callback. The remaining down calls, the up
        // and the click have nobody left to go to and must not be sent.
        gone.WhenPressed = gone.Owner.Destroy;
        Click(0, 0);
        Assert.Equal("enter down", gone.Told);

        var off = Cube().Add<Witness>();
        // Switched off during down, it still hears the rest of the press, the release and its
        // selection; just the click is left out.
        off.WhenPressed = () => off.Enabled = false;
        // The wait keeps this click from pairing with the one before into a double click.
        Seconds(0.3);
        Click(0, 0);
        Assert.Equal("enter down I:down m:down I:up m:up select", off.Told);
        off.Owner.Destroy();

        var broken = Cube().Add<Witness>();
        // The error is reported once and stops nothing: the record is the same as that of an
        // ordinary click.
        broken.WhenPressed = () => throw new InvalidOperationException("broken");
        Seconds(0.3);
        Click(0, 0);
        Assert.Equal("enter down I:down m:down click I:up m:up select", broken.Told);
        Assert.Contains("broken", Assert.Single(Errors));
    }

    [Fact]
    public void APressThatIsRefusedIsNoClick()
    {
        var cube = Cube().Add<Witness>();
        // The hand lets go from within the down callback. The other down calls of this press still
        // come, but the release brings neither up nor click.
        cube.WhenPressed = Hand.ClearCurHoldActor;
        Click(0, 0);
        Assert.Equal("enter down I:down m:down", cube.Told);
        Assert.Equal(0, cube.Held);
    }

    [Fact]
    public void TakingApartMovesAPartWithThePointerAndSendsAllHomeInTheEnd()
    {
        var body = new SceneObject("Body");
        var part = Cube(0.7f, 0, 0, parent: body).Add<Witness>();
        Rig.AllowDisasmActor = true;
        Point(300, 0);
        Frames();
        ScriptedInput.Press();
        Frames(3);
        // Nothing moves before the pointer does, though the part lies off the middle.
        Assert.Equal(0.7f, part.Owner.Position.X, 3);
        Point(300, 100);
        Frames();
        // The pointer rose 100 of 500 pixels, or 0.2 of the half height. At depth 2 that is 0.2 *
        // 1.155 = 0.23, and the range leaves room for the exact depth.
        Assert.InRange(part.Owner.Position.Y, 0.15f, 0.3f);
        ScriptedInput.Release();
        Frames();
        Point(0, 0);
        Frames();
        // Releasing the part and pointing elsewhere leave it where it was dropped, and the drag
        // has not turned the view.
        Assert.InRange(part.Owner.Position.Y, 0.15f, 0.3f);
        Assert.Equal(default, Pivot.LocalEuler);
        // Ending the mode sends the part home. It flies there, so its place can be checked only
        // after a wait.
        Rig.AllowDisasmActor = false;
        Seconds(0.4);
        Assert.Equal(new(0.7f, 0, 0), part.Owner.Position);
        // While things are taken apart, a press moves the part and does not reach its callbacks.
        Assert.DoesNotContain("down", part.Told);

        // A part whose home has gone stays where it is.
        part.Owner.Parent = null;
        body.Destroy();
        part.BackToOri(true);
        Seconds(0.4);
        Assert.Equal(new(0.7f, 0, 0), part.Owner.Position);
    }

    [Fact]
    public void WhatALessonHasRemovedDoesNotComeBackWhenTakingApartEnds()
    {
        var thing = Cube(0.7f, 0, 0);
        var plug = Cube(parent: thing).Add<Actor>();
        var part = thing.Add<Actor>();
        // The plug is closed to hands before its parent is first taken, and it is checked again
        // after several rounds. Ending the mode must bring back the state it found and not open
        // everything.
        plug.SetColliderActive(false);
        TakeApart(300);
        Rig.AllowDisasmActor = false;
        Seconds(0.4);
        // A step has laid it aside, and something else is taken apart.
        part.Owner.Position = new(-0.7f, 0, 0);
        // Nobody touches the part in this round. If the end of the mode moved it, it would go by a
        // place remembered from the round before, at 0.7.
        Rig.AllowDisasmActor = true;
        Frames(2);
        Rig.AllowDisasmActor = false;
        Seconds(0.4);
        Assert.Equal(new(-0.7f, 0, 0), part.Owner.Position);

        // Taken from there, it goes back there.
        TakeApart(-300);
        Rig.AllowDisasmActor = false;
        Seconds(0.4);
        Assert.Equal(new(-0.7f, 0, 0), part.Owner.Position);

        // A tap is turned where it stands; and what was closed to hands on it still is.
        part.SetCurPoseToOriPose();
        // The pose has just been made the home pose, and the turn comes after it. Going back to
        // the home pose would lose the 90 degrees, so the pose at the moment of taking has to
        // count.
        part.Owner.LocalEuler = new(0, 0, 90);
        TakeApart(-300);
        Rig.AllowDisasmActor = false;
        Seconds(0.4);
        Assert.Equal((new(-0.7f, 0, 0), new(0, 0, 90), false), (part.Owner.Position, part.Owner.LocalEuler, plug.IsActive()));

        // While it is apart, a step turns it and closes it to hands.
        TakeApart(-300);
        // The hand changed the position and the step changed the angle. The first is undone and
        // the second kept.
        part.Owner.LocalEuler = new(0, 0, 45);
        part.SetColliderActive(false);
        Rig.AllowDisasmActor = false;
        Seconds(0.4);
        Assert.Equal((new(-0.7f, 0, 0), new(0, 0, 45)), (part.Owner.Position, part.Owner.LocalEuler));

        // The step is done for him while it is apart, and leaves it open to hands.
        part.SetColliderActive(true);
        TakeApart(-300);
        // This place is neither where the part was taken from nor where the hand dropped it, so it
        // must come from a step, and the end of the mode leaves it alone.
        part.Owner.Position = new(0, 0.5f, 0);
        Rig.AllowDisasmActor = false;
        Seconds(0.4);
        Assert.Equal(new(0, 0.5f, 0), part.Owner.Position);

        // The step that had laid it aside is taken back while it is apart.
        part.Owner.Position = new(0.7f, 0, 0);
        TakeApart(300);
        // The part was taken from 0.7, but its home pose lies at -0.7. Sending it home meanwhile
        // replaces the place it would return to.
        part.BackToOri(false);
        Rig.AllowDisasmActor = false;
        Seconds(0.4);
        Assert.Equal(new(-0.7f, 0, 0), part.Owner.Position);

        // Whoever takes it on its way does not leave it there.
        part.Owner.Position = new(-0.6f, 0, 0);
        part.BackToOri(true);
        // The part is flying from -0.6 to -0.7 when the press catches it. It has to end at the
        // goal of that flight and not at the point in the air where it was taken.
        Rig.AllowDisasmActor = true;
        Point(-300, 0);
        Frames();
        ScriptedInput.Press();
        Frames(2);
        ScriptedInput.Release();
        Frames();
        Rig.AllowDisasmActor = false;
        Seconds(0.4);
        Assert.Equal(new(-0.7f, 0, 0), part.Owner.Position);

        // Takes the part at x pixels, 300 for a part at 0.7 and -300 for one at -0.7, and drops it
        // about 0.23 higher. The mode stays on, so the caller can act before ending it. The range
        // check proves that the part was really caught; without it, a missed grip would let the
        // tests of the way back pass for nothing.
        void TakeApart(int x)
        {
            Rig.AllowDisasmActor = true;
            Point(x, 0);
            Frames();
            ScriptedInput.Press();
            Frames(2);
            Point(x, 100);
            Frames(2);
            ScriptedInput.Release();
            Frames();
            Assert.InRange(part.Owner.Position.Y, 0.15f, 0.3f);
        }
    }

    /// <summary>As the boiler's hand wheel, which its valve moves along.</summary>
    [Fact]
    public void WhatAValueMovesAlongAnAxisGoesBackOnTheOthers()
    {
        var valve = new SceneObject("Valve").Add<Player.Missions.CommonFloatDatum>();
        var wheel = Cube();
        wheel.Add<Actor>();
        // Values from 0 to 100 become 0 to 0.1 along Z, so 50 stands for 0.05.
        wheel.Add<Player.Missions.CommonDatumDrivePosition>(drive =>
            (drive.myDatum, drive.refAxis, drive.datumMinMax, drive.targetMinMax, drive.drivingAnyTime) = (valve, Player.Missions.AxisType.Z, new(0, 100), new(0, 0.1f), true));
        Rig.AllowDisasmActor = true;
        Drag(new(0, 0), new(0, 100));
        Frames(2);
        // The wheel is taken a second time from where it was dropped. The place it had before the
        // first drag still counts as the one to return to.
        Drag(new(0, 100), new(100, 100));
        // The value changes while the wheel is apart. At the end X and Y go back to 0, but Z has
        // to be 0.05 and not the 0 it was taken at.
        valve.value = 50;
        Frames(2);
        Assert.InRange(wheel.Position.Y, 0.15f, 0.3f);
        Rig.AllowDisasmActor = false;
        Seconds(0.4);
        Assert.Equal(new(0, 0, 0.05f), wheel.Position, (a, b) => Vector3.Distance(a, b) < 1e-3f);
    }

    [Fact]
    public void WhatAStepLaysAsideWhileAHandHasItStaysThere()
    {
        var guard = Cube().Add<Actor>();
        var bench = new SceneObject("Bench") { Position = new(0.6f, -0.4f, 0.3f) };
        Rig.AllowDisasmActor = true;
        Point(0, 0);
        Frames();
        ScriptedInput.Press();
        Frames(2);
        // The step moves the guard while the button is still down. The pointer then moves, the
        // button goes up and the mode ends, and none of these may pull the guard off the bench.
        guard.GoTo(bench);
        Seconds(0.6);
        Point(0, 100);
        Frames(2);
        ScriptedInput.Release();
        Frames();
        Rig.AllowDisasmActor = false;
        Seconds(0.4);
        Assert.Equal(bench.Position, guard.Owner.Position, (a, b) => Vector3.Distance(a, b) < 1e-3f);
    }

    /// <summary>It lies on the floor by then, unless a step has fitted it somewhere.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void WhatFallsGoesBackToo(bool isFitted)
    {
        Cube(0, -0.5f, 0);
        // Its top lies at -3 + 4 / 2 = -1. A nut dragged off the small cube falls onto it and
        // rests with its middle a little higher, between -0.9 and -0.6.
        Cube(0, -3, 0, size: 4);
        var nut = Cube();
        nut.Add<Engine.Physics.RigidBody>();
        nut.Add<Actor>();
        // Lets the nut settle first, so that the place noted is one where it can rest.
        Seconds(0.5);
        var before = nut.Position;
        Rig.AllowDisasmActor = true;
        Drag(new(0, 0), new(300, 50));
        Seconds(1);
        Assert.InRange(nut.Position.Y, -0.9f, -0.6f);
        var box = new SceneObject("Box") { Position = new(-0.7f, -0.75f, 0) };
        // Fitting gives the nut a new parent as well as a new place. It then stays in the box,
        // while a nut that merely fell returns to where it rested before.
        if (isFitted) (nut.Parent, nut.Position) = (box, box.Position);
        Rig.AllowDisasmActor = false;
        Seconds(1);
        Assert.Equal(isFitted ? box.Position : before, nut.Position, (a, b) => Vector3.Distance(a, b) < 0.02f);
    }

    [Fact]
    public void APlaceThatCoversAShaftIsTakenApartWithIt()
    {
        var shaft = Cube(size: 0.2f).Add<Actor>();
        var seat = Cube(parent: shaft.Owner).Add<Player.Missions.CommonHoldableTriggerForTargetTargetPlace>();
        // The seat is a child of the shaft. If its local place is unchanged while the shaft rises,
        // the two have moved as one.
        var onShaft = seat.Owner.LocalPosition;
        Rig.AllowDisasmActor = true;
        Drag(new(0, 0), new(0, 100));
        Assert.InRange(shaft.Owner.Position.Y, 0.15f, 0.3f);
        Assert.Equal(onShaft, seat.Owner.LocalPosition);

        // So is a hole in that place.
        var hole = Cube(0, 0.2f, -0.3f, parent: seat.Owner).Add<Player.Missions.CommonHoldableTriggerForTargetTargetPlace>();
        Drag(new(0, 100), new(0, 0));
        Assert.Equal((onShaft, true), (seat.Owner.LocalPosition, shaft.Owner.Position.Y < 0.1f));
        Drag(new(0, 0), new(0, 100));
        hole.Owner.Destroy();

        // One that belongs to nothing stays.
        seat.Owner.Parent = null;
        // The drag starts where the seat now is and ends in the middle. Without a parent the seat
        // does not follow and keeps its height of about 0.23.
        Drag(new(0, 100), new(0, 0));
        Assert.InRange(seat.Owner.Position.Y, 0.15f, 0.3f);
    }

    /// <summary>As the pump's guard in one hand, while the other one has its step done.</summary>
    [Fact]
    public void WhatAStepLaysAsideLeavesTheHand()
    {
        var guard = Cube().Add<Actor>();
        guard.Owner.Add<MeshRenderer>(shown => shown.Mesh = Engine.Content.Assets.Load<Mesh>(Engine.Content.Store.Source, "box 1 0.5 0.5"));
        var bench = new SceneObject("Bench") { Position = new(0.6f, -0.4f, 0.3f) };
        Rig.AllowGrabActor = true;
        Point(0, 0);
        Frames();
        ScriptedInput.Press();
        Seconds(0.4);
        // The grab has changed the scale by now; otherwise finding a scale of one at the end would
        // prove nothing.
        Assert.NotEqual(Vector3.One, guard.Owner.WorldScale);
        // The step takes the guard out of the hand with the button still down. Its size and angle
        // must be restored too, and the later release may not send it back to where it was
        // grabbed.
        guard.GoTo(bench);
        Seconds(1);
        ScriptedInput.Release();
        Seconds(0.5);
        Assert.Equal((Vector3.One, Vector3.Zero), (guard.Owner.WorldScale, guard.Owner.Euler));
        Assert.Equal(bench.Position, guard.Owner.Position, (a, b) => Vector3.Distance(a, b) < 1e-3f);
    }

    /// <summary>As when the other hand does the step that lifts it. It was not found, or flew about the hand, and went back to where it had been.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void WhatAnAnimationMovesLeavesTheHand(bool isKnown)
    {
        var machine = new SceneObject("Machine");
        var cover = Cube(parent: machine).Add<Actor>().Owner;
        cover.Name = "Cover";
        cover.Add<MeshRenderer>(shown => shown.Mesh = Engine.Content.Assets.Load<Mesh>(Engine.Content.Store.Source, "box 1 0.5 0.5"));
        // The track finds its target by name and raises it by 1 within 0.5 seconds.
        var player = machine.Add<ClipPlayer>(made => made.clip = new() { Name = "Lift", Tracks = [new() { Target = "Cover", Keys = "0: 0 0 0; 0.5: 0 1 0" }] });
        // The two cases differ in whether the player has dealt with the clip before the grab takes
        // the cover out from under the machine.
        if (isKnown) player.Rewind("Lift");
        Rig.AllowGrabActor = true;
        Point(0, 0);
        Frames();
        ScriptedInput.Press();
        Seconds(0.4);
        Assert.NotEqual(machine, cover.Parent);
        player.Play();
        // This is longer than the clip, so the cover has reached its height of 1 before the button
        // goes up, and the release must leave it there.
        Seconds(0.7);
        ScriptedInput.Release();
        Seconds(0.5);
        Assert.Equal((machine, new Vector3(0, 1, 0), Vector3.One), (cover.Parent, cover.LocalPosition, cover.LocalScale));
    }

    [Fact]
    public void AGrabbedPartComesToTheHandAndGoesHomeOnRelease()
    {
        var part = Cube(size: 1);
        part.Add<MeshRenderer>(shown => shown.Mesh = Engine.Content.Assets.Load<Mesh>(Engine.Content.Store.Source, "box 1 0.5 0.5"));
        part.Add<Actor>();
        Rig.AllowGrabActor = true;
        Point(0, 0);
        Frames();
        ScriptedInput.Press();
        Seconds(0.4);
        // Half the width of the view at a distance of 0.25 is 0.25 * tan 30° = 0.144. The longest
        // side of the box is 1, so this is also the scale that makes it fill half the view.
        var fit = MathF.Tan(float.DegreesToRadians(30)) * 0.25f;
        Assert.Equal(fit, part.WorldScale.X, 3);
        Assert.Equal(new Vector3(0, 0.025f, 0.25f), Eye.PointToLocal(part.Position), (a, b) => Vector3.Distance(a, b) < 1e-3f);
        ScriptedInput.Release();
        Seconds(0.4);
        Assert.Equal((default, Vector3.One, (SceneObject?)null), (part.Position, part.WorldScale, part.Parent));

        // A step has laid it aside: it goes back there, and not into its machine.
        var bench = new SceneObject("Bench") { Position = new(0, 0.1f, 0) };
        part.Parent = bench;
        part.Position = new(0, 0.1f, 0.2f);
        // The bars of a chart have their values in their order.
        _ = new SceneObject("Next", bench);
        // The part now has a sibling after it. Put back as the last child it would have index 1,
        // and the check below asks for 0.
        ScriptedInput.Press();
        Seconds(0.4);
        Assert.NotEqual(bench, part.Parent);
        // Its lesson still moves it, and he takes it again while it flies.
        part.LocalPosition = default;
        ScriptedInput.Release();
        // After 0.1 seconds the part is still on its way back when it is taken again. The place
        // from before the first grab has to remain its goal, not the point in the air.
        Seconds(0.1);
        ScriptedInput.Press();
        Seconds(0.1);
        ScriptedInput.Release();
        Seconds(0.4);
        Assert.Equal((new Vector3(0, 0.1f, 0.2f), Vector3.One, bench, 0), (part.Position, part.WorldScale, part.Parent, part.SiblingIndex));

        // A step is taken back, and he takes it while it flies home.
        part.Get<Actor>()!.SetCurPoseToOriPose();
        (part.LocalPosition, part.LocalEuler, part.LocalScale) = (new(0, 0.05f, 0.2f), new(0, 0, 90), new(0.5f));
        // The home pose is unturned, at full size and at a height of 0.1, and the step's pose
        // differs in all three. After the interrupted flight each of them has to be the home value
        // again.
        part.Get<Actor>()!.BackToOri(true);
        Seconds(0.1);
        ScriptedInput.Press();
        Seconds(0.4);
        ScriptedInput.Release();
        Seconds(0.5);
        Assert.Equal((new Vector3(0, 0.1f, 0.2f), Vector3.One, Vector3.Zero), (part.Position, part.WorldScale, part.LocalEuler));

        // What was taken from a resource that closes meanwhile goes with it.
        var resource = new SceneObject("Resource");
        part.Parent = resource;
        part.Get<Actor>()!.SetCurPoseToOriPose();
        ScriptedInput.Press();
        Frames(3);
        // The part is in the hand and no longer under the resource, so destroying the resource
        // does not take it along by itself. The hand has to notice that the place of return is
        // gone.
        resource.Destroy();
        Frames();
        // The variable still holds its reference, so the comparison itself has to count a
        // destroyed object as null. Assert.Null would look at the reference and fail.
        Assert.True(part == null);
    }

    [Fact]
    public void AModeThatBeginsInMidPressKeepsNoReleaseFromThePressed()
    {
        var cube = Cube().Add<Witness>();
        Point(0, 0);
        ScriptedInput.Press();
        Frames();
        // The mode begins while the button is down. The cube hears up, so that it does not stay
        // pressed, but no click.
        Rig.AllowDisasmActor = true;
        Frames();
        ScriptedInput.Release();
        Frames();
        Assert.Equal("enter down I:down m:down up", cube.Told);
        // And one that ends in mid-press makes no click of it.
        ScriptedInput.Press();
        Frames();
        Rig.AllowDisasmActor = false;
        ScriptedInput.Release();
        Frames();
        Assert.Equal("", cube.Told);
    }

    [Fact]
    public void SomethingWithoutASurfaceIsBroughtAlongInItsOwnSize()
    {
        var marker = new SceneObject("Marker") { Position = new(3, 0, 0) };
        var arrived = 0;
        Hand.AlignGameObjectAheadOfHand(marker, 0.25f, 0, () => arrived++);
        Frames();
        // The callback comes at the end of the flight, so one frame is too early for it.
        Assert.Equal(0, arrived);
        Seconds(0.3);
        // Without a mesh there is no size to fit into the view, so the scale stays at one.
        Assert.Equal((1, Vector3.One), (arrived, marker.WorldScale));
        Assert.Equal(0.25f, Eye.PointToLocal(marker.Position).Z, 3);

        // Whoever waits hears of the end even if the thing is gone by then.
        Hand.AlignGameObjectAheadOfHand(marker, 0.25f, 0, () => arrived++);
        marker.Destroy();
        // The marker is destroyed before it arrives, yet the count goes from 1 to 2: code that
        // waits for the callback is not left waiting.
        Seconds(0.4);
        Assert.Equal(2, arrived);
    }
}
