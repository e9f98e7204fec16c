/*
 * Takes a running headset through being put aside, losing sight of its parts, crashes, hangs and
 * late connection, and checks what the engine makes of it. A test alters the static
 * ScriptedHeadset, lets frames or seconds pass so that the engine can notice, then reads
 * Headset.State, the tracked parts and the number of pictures. PutOn and Become wait for the
 * expected state and run two more frames, so counts are taken after them. The base class resets
 * the script before each test, and on disposal demands that no session is left open and no fault
 * was recorded.
 */
using System.Numerics;
using Engine.Devices;
using Engine.Devices.OpenXr;
using Engine.Hosting;

namespace Engine.Tests.Devices.OpenXr;

/// <summary>What happens to a headset while somebody learns in it. Whatever it was, he goes on where he was.</summary>
public class HeadsetStateTests : HeadsetTest
{
    /// <summary>
    /// The full path of the key, as the bindings hold it; a shorter name in Pressed would match
    /// nothing.
    /// </summary>
    private const string Trigger = "/user/hand/right/input/trigger/value";

    private static Tracked Right => Tracked.Get(TrackedPart.RightHand);
    private static Tracked Head => Tracked.Get(TrackedPart.Head);

    [Theory]
    [InlineData(Wearing.TakenOff, HeadsetState.Away, false)]
    [InlineData(Wearing.BehindOtherProgram, HeadsetState.Away, false)]
    [InlineData(Wearing.BehindMenu, HeadsetState.Covered, true)]
    public void PutAsideItLeavesTheHandsEmptyAndGoesOnLater(Wearing wearing, HeadsetState state, bool isSeen)
    {
        ScriptedHeadset.Pressed[Trigger] = 1;
        Frames();
        Assert.True(Right.Pressed(0));
        Become(wearing, state);
        // The script still presses the trigger here, so the engine itself has to let go of it.
        Assert.False(Right.Active || Right.Held(0));
        // Counted only after Become, whose frames may still have shown pictures on the way to the
        // new state.
        var pictures = ScriptedHeadset.Pictures;
        Frames(3);
        Assert.Equal(isSeen ? 3 : 0, ScriptedHeadset.Pictures - pictures);

        PutOn();
        Assert.True(Right.Active);
        // The trigger has been down all along. A key that is already down on return must not count
        // until it has been let go and pressed again.
        Assert.False(Right.Held(0), "It was not pressed in the lesson");
        ScriptedHeadset.Pressed.Clear();
        // The release needs a frame of its own; cleared and set again between two frames, the key
        // would seem never to have moved.
        Frames();
        ScriptedHeadset.Pressed[Trigger] = 1;
        Frames();
        Assert.True(Right.Pressed(0));
        Assert.Equal(1, ScriptedHeadset.LiveSessions);
    }

    [Fact]
    public void AControllerOutOfSightLetsGoAndComesBack()
    {
        ScriptedHeadset.Pressed[Trigger] = 1;
        Frames();
        // Index 1 is the right hand. Its pose is kept so that the same hand can be put back later.
        var (at, hand) = (Right.Position, ScriptedHeadset.Hands[1]);
        ScriptedHeadset.Hands[1] = null;
        Frames();
        // Losing the controller counts as a release in that very frame, while the position stays
        // at the last one known.
        Assert.Equal((false, true, at), (Right.Active, Right.Released(0), Right.Position));
        Assert.True(Tracked.Get(TrackedPart.LeftHand).Active);
        ScriptedHeadset.Hands[1] = hand;
        Frames();
        // The trigger is still down in the script, but the hand comes back with nothing held.
        Assert.Equal((true, false), (Right.Active, Right.Held(0)));
    }

    [Fact]
    public void AHeadsetThatIsLostForAMomentKeepsItsPicture()
    {
        var (at, pictures) = (Head.Position, ScriptedHeadset.Pictures);
        ScriptedHeadset.IsTracked = false;
        Frames(2);
        // Pictures go on at one a frame, with the head resting at its last known position.
        Assert.Equal((false, at, 2), (Head.Active, Head.Position, ScriptedHeadset.Pictures - pictures));
        ScriptedHeadset.IsTracked = true;
        Frames();
        Assert.True(Head.Active);
    }

    [Fact]
    public void ARuntimeThatEndsIsWaitedForAndTheOneThatFollowsGoesOn()
    {
        ScriptedHeadset.Crash();
        Frames(2);
        Assert.Equal((HeadsetState.Lost, false, false), (Headset.State, Head.Active, Right.Active));
        // Whoever knocks does so beside the frames.
        Until(() => LogLines.Exists(line => line.Text.StartsWith("Still no headset")));
        // Time alone must not bring the headset back; only Restart does.
        Seconds(10);
        Assert.Equal(HeadsetState.Lost, Headset.State);
        ScriptedHeadset.Restart();
        PutOn();
        Assert.True(Head.Active && Right.Active);
        // Every few seconds somebody knocks, but the log tells it once.
        Assert.Single(LogLines, line => line.Text.StartsWith("Still no headset"));
    }

    /// <summary>Every thread that the runtime is asked from can be held, at any call.</summary>
    [Theory]
    [InlineData("xrPollEvent")]
    [InlineData("xrSyncActions")]
    [InlineData("xrAcquireSwapchainImage")]
    [InlineData("xrEndFrame")]
    public void WhatTheLearnerHasIsKeptWhileARuntimeHangsAndHeIsToldWhichProgramToEnd(string call)
    {
        var told = "";
        // The answer comes in two steps: this body runs first, and the action it returns adds the
        // runtime's name. Their order shows in the text that is compared below.
        HangWatch.Hangs = () =>
        {
            told += "kept ";
            return () => told += Headset.Runtime;
        };
        Seconds(3);
        // A look while nothing hangs must call neither step, and no time may count as lost.
        HangWatch.Look(inHurry: true);
        Assert.Equal(("", 0), (told, Headset.SecondsLost));
        ScriptedHeadset.HangsIn = call;
        // The watcher needs a thread of its own, because the frames run by Until below get stuck
        // in the held call. It waits for IsHanging, so that it never looks too early.
        var watcher = Task.Run(() =>
        {
            while (!ScriptedHeadset.IsHanging) Thread.Sleep(1);
            HangWatch.Look(inHurry: true);
            // A second look at the same hang must not tell anything twice; the expected text holds
            // each part once.
            HangWatch.Look(inHurry: true);
            // A call that nobody watches would hold the test, too.
            ScriptedHeadset.Crash();
        }, TestContext.Current.CancellationToken);
        Until(() => watcher.IsCompleted);
        Assert.Equal("kept a scripted runtime", told);
        Seconds(10);
        // The ten seconds without a runtime are counted as lost, rounded because the count is not
        // exact.
        Assert.Equal((HeadsetState.Lost, 10), (Headset.State, Math.Round(Headset.SecondsLost)));
        ScriptedHeadset.HangsIn = "";
        ScriptedHeadset.Restart();
        PutOn();
        var lost = Headset.SecondsLost;
        Seconds(2);
        // Once the headset is worn again the count stands still, though two more seconds pass.
        Assert.Equal(lost, Headset.SecondsLost);
    }

    [Fact]
    public void WhileItsNextFrameNeverComesTheProgramGoesOnWithout()
    {
        // Here no watcher helps. Frames must return although this call is held, so the engine may
        // not wait for it within a frame.
        ScriptedHeadset.HangsIn = "xrWaitFrame";
        Frames(3);
        Assert.Equal((HeadsetState.Lost, false), (Headset.State, Head.Active));
        ScriptedHeadset.Crash();
        // The held call has to be left before the runtime restarts, or it would still be inside
        // while a new session begins.
        Until(() => !ScriptedHeadset.IsHanging);
        ScriptedHeadset.HangsIn = "";
        ScriptedHeadset.Restart();
        PutOn();
        Assert.True(Head.Active);
    }

    [Fact]
    public void AHeadsetThatIsSwitchedOnLaterIsTakenWithTheWayInWhichItMixesPictures()
    {
        App.Stop();
        (ScriptedHeadset.IsConnected, ScriptedHeadset.Blends) = (false, [3, 1]);
        Assert.False(Begin());
        Seconds(10);
        Assert.Equal(HeadsetState.Missing, Headset.State);
        ScriptedHeadset.IsConnected = true;
        // Nothing calls Connect again: the engine has to find the headset by itself while PutOn
        // waits.
        PutOn();
        Assert.True(Head.Active && Right.Active && ScriptedHeadset.Pictures > 0);
    }

    [Fact]
    public void WithoutAHeadsetOneLineSaysWhy()
    {
        App.Stop();
        ScriptedHeadset.IsConnected = false;
        Assert.False(Begin());
        // Asking a second time fails in the same way, and the latest line still gives the reason.
        Assert.False(Headset.Connect());
        Assert.Equal(["No headset: a scripted runtime sees none; is it plugged in and switched on? (the given runtime)"], LogLines.TakeLast(1).Select(line => line.Text));
        Frames();
        Assert.Equal((HeadsetState.Missing, null), (Headset.State, Head.Driver));
    }

    [Fact]
    public void AFrameThatEndsInAnExceptionLeavesNoneOut()
    {
        // Begins a frame without ending it, as an exception in between would. The frames that
        // follow must still pair up, which the fault check on disposal also covers.
        Headset.BeginFrame();
        Frames(2);
        Assert.Equal(HeadsetState.Worn, Headset.State);
    }

    [Fact]
    public void TheHeadsetsOwnMenuEndsTheProgramUnlessItAsks()
    {
        var asked = 0;
        // Refuses the first time and agrees the second: asked goes to 1, which is not above 1,
        // then to 2.
        App.MayQuit = () => ++asked > 1;
        ScriptedHeadset.Wearing = Wearing.Ended;
        Until(() => asked == 1);
        Assert.False(App.QuitRequested);
        // The question stands before his eyes.
        PutOn();
        ScriptedHeadset.Wearing = Wearing.Ended;
        Until(() => App.QuitRequested);
    }

    /// <summary>
    /// The last value lists every name that reads 1, in sorted order. In these cases b also acts as
    /// the menu key where that hand has none, as on the right touch controller; the hp one has its
    /// own menu key, so there b stays single.
    /// </summary>
    [Theory]
    [InlineData("oculus/touch_controller", "left", "menu/click", "MenuButton")]
    [InlineData("oculus/touch_controller", "right", "b/click", "MenuButton SecondaryButton")]
    [InlineData("oculus/touch_controller", "left", "x/click", "PrimaryButton")]
    [InlineData("valve/index_controller", "left", "b/click", "MenuButton SecondaryButton")]
    [InlineData("valve/index_controller", "right", "squeeze/value", "Grip GripButton")]
    [InlineData("khr/simple_controller", "right", "select/click", "Trigger TriggerButton")]
    [InlineData("htc/vive_controller", "right", "menu/click", "MenuButton")]
    [InlineData("bytedance/pico4_controller", "right", "a/click", "PrimaryButton")]
    [InlineData("hp/mixed_reality_controller", "right", "b/click", "SecondaryButton")]
    public void KeysAreWhereEachControllerHasThem(string profile, string hand, string key, string expected)
    {
        ScriptedHeadset.Profile = profile;
        ScriptedHeadset.Pressed[$"/user/hand/{hand}/input/{key}"] = 1;
        Frames();
        string[] all = ["Trigger", "TriggerButton", "Grip", "GripButton", "MenuButton", "PrimaryButton", "SecondaryButton"];
        var part = Tracked.Get(hand == "left" ? TrackedPart.LeftHand : TrackedPart.RightHand);
        // All seven names are asked, so a key that sets one too many fails as well as one that
        // sets too few.
        Assert.Equal(expected, string.Join(' ', all.Where(name => part.Axis(name) == 1).Order()));
    }

    [Fact]
    public void TheStickLeansAndTheHandShakes()
    {
        ScriptedHeadset.Leaning["/user/hand/left/input/thumbstick"] = new(0.5f, -1);
        Frames();
        var left = Tracked.Get(TrackedPart.LeftHand);
        // Both directions arrive with their sign unchanged.
        Assert.Equal((0.5f, -1f), (left.Axis("Primary2DAxis_Horizontal"), left.Axis("Primary2DAxis_Vertical")));
        left.Vibrate(0);
        // Strength 0 still reaches the controller, and the stronger call lasts longer.
        left.Vibrate(2);
        Assert.Equal(["/user/hand/left", "/user/hand/left"], ScriptedHeadset.Vibrations.Select(one => one.Hand));
        Assert.True(ScriptedHeadset.Vibrations[0].Nanoseconds < ScriptedHeadset.Vibrations[1].Nanoseconds);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void HeStandsOnHisOwnFloorAndBeginsAnewWhereHeLikes(bool hasFloor)
    {
        if (!hasFloor) ScriptedHeadset.Floor = null;
        App.Stop();
        // Set before Begin, since the place where he starts is taken from the head at that time.
        ScriptedHeadset.Head = new(new(2, 1.45f, 1), Quaternion.CreateFromYawPitchRoll(1, 0.2f, 0));
        Begin();
        PutOn();
        // With a floor the scripted height of 1.45 counts; without one the engine assumes 1.6,
        // whatever the script says.
        var height = hasFloor ? 1.45f : 1.6f;
        Near(new(0, height, 0), Head.Position);
        // The turn of 1 radian is taken out as well as the place, so he starts looking straight
        // ahead.
        Assert.Equal(0, Head.Rotation.Y, 0.01f);
        // Half a metre ahead.
        ScriptedHeadset.Head *= new ScriptedHeadset.Place(default, Quaternion.CreateFromYawPitchRoll(0, -0.2f, 0)) * new ScriptedHeadset.Place(new(0, 0, -0.5f), Quaternion.Identity);
        Frames();
        // A step of -0.5 along the room's Z comes out as +0.5, because ahead is +Z in the engine.
        // The pitch was undone before the step, or it would have raised the head by about 0.1.
        Near(new(0, height, 0.5f), Head.Position);
        ScriptedHeadset.Recentre();
        Frames();
        Near(new(0, height, 0), Head.Position);

        static void Near(Vector3 expected, Vector3 found) => Assert.True(Vector3.Distance(expected, found) < 0.01f, $"expected {expected}, found {found}");
    }
}
