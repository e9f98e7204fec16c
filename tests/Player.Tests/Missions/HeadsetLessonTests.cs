using System.Numerics;
using Engine.Content;
using Engine.Devices.OpenXr;
using Engine.Files;
using Engine.Hosting;
using Engine.Input;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Engine.Tests.Devices.OpenXr;
using Player.Controllers;
using Player.Core;
using Player.Hub;
using Player.Missions;
using RARadiz;

namespace Player.Tests.Missions;

/// <summary>A lesson worked in a real headset, by ray and trigger, whatever happens to the headset meanwhile.</summary>
public sealed class HeadsetLessonTests : PlayerTest
{
    private const string Trigger = "/user/hand/right/input/trigger/value";

    private readonly Engine.Hosting.Window window = Engine.Hosting.Window.Open("test", 320, 180);
    private Ctrller rig = null!;

    protected override AppOptions Options => base.Options with { Window = window };

    public HeadsetLessonTests()
    {
        ScriptedHeadset.Reset();
        Headset.GetFunction = ScriptedHeadset.GetFunction;
    }

    private void Use(InteractiveType type)
    {
        Launch.Current.Rig = $"{type}";
        Store.Create("DesktopControls");
        Store.Create("SceneWindows");
        Assert.True(CtrllerManager.TryGetRig(out var made));
        rig = made;
        if (!ScriptedHeadset.IsConnected)
        {
            // Its program is started after ours.
            Seconds(5);
            Assert.Equal(HeadsetState.Missing, Headset.State);
            ScriptedHeadset.IsConnected = true;
        }
        Become(Wearing.Worn);
    }

    public override void Dispose()
    {
        base.Dispose();
        window.Dispose();
        Assert.Equal(0, ScriptedHeadset.LiveSessions);
        Assert.Empty(ScriptedHeadset.Faults);
    }

    [Theory]
    [InlineData(InteractiveType.VR)]
    [InlineData(InteractiveType.PicoVR)]
    [InlineData(InteractiveType.ViveVR)]
    [InlineData(InteractiveType.TarpanMR)]
    [InlineData(InteractiveType.TarpanXEdge)]
    public void EveryHeadsetsRigIsWornWithBothEyesAndHands(InteractiveType type)
    {
        ScriptedHeadset.Size = 40;
        Use(type);
        var (eyes, hand) = (rig.head!.Carrier, rig.mainHand!);
        Assert.Equal((1.7f, 1.2f), (MathF.Round(eyes.LocalPosition.Y, 3), MathF.Round(hand.Owner.LocalPosition.Y, 3)));
        Assert.True(hand.IsPresent && rig.secondHand!.IsPresent);
        // The ray begins where the controller points from, and its model lies in the hand.
        ScriptedHeadset.Grip = new(new(0, -0.03f, 0.05f), Quaternion.Identity);
        Frames();
        var model = ((GVRHand)hand).bodyRoot!;
        Assert.True(Vector3.Distance(new(0, -0.03f, -0.05f), hand.Owner.PointToLocal(model.Position)) < 1e-4f);
        Assert.Equal(hand.Owner.Position, ((GVRHand)hand).mainXRRay!.Owner.Position);
        Assert.All(model.GetAllBelow<MeshRenderer>(), part => Assert.False(part.CastsShadows));
        var pictures = ScriptedHeadset.Pictures;
        Frames();
        Assert.Equal(1, ScriptedHeadset.Pictures - pictures);
        // Opening the hand puts a tool back, as the menu key does.
        ScriptedHeadset.Pressed["/user/hand/right/input/squeeze/value"] = 1;
        Frames();
        Assert.True(hand.IsMenuButtonDown());
        ScriptedHeadset.Pressed.Clear();
        Frames();
        Assert.True(hand.IsMenuButtonUp());
        Assert.Empty(Errors);
    }

    [Fact]
    public void WhoeverWearsItSavesHisReportWithoutTakingItOff()
    {
        ScriptedHeadset.IsLit = false;
        Use(InteractiveType.PicoVR);
        var folder = "";
        FileDialog.Ask(new(FileChoice.Folder, "保存报告", "保存"), chosen => folder = chosen);
        Assert.True(World.First<FileWindow>() is var asked && asked != null, "the system asks where he does not see it");
        Seconds(0.5);
        Click(asked.accept!.Owner.Get<Rect>()!);
        Assert.NotEmpty(folder);
        Assert.Empty(Errors);
    }

    [Fact]
    public void WhoeverPutsTheHeadsetOnOrRecentresStandsBeforeHisWorkAndHisWindows()
    {
        ScriptedHeadset.IsLit = false;
        Use(InteractiveType.PicoVR);
        var (windows, eyes) = (MsgWinManager.Instance!.Owner.GetAbove<Canvas>()!.Owner, rig.head!.Owner);
        float Off() => Maths.Angle(windows.Position - eyes.Position, eyes.Forward);
        // The menu key brings them to where he looks aside.
        LookAt(eyes.PointToWorld(new(0.8f, 0, 1)));
        ScriptedHeadset.Pressed["/user/hand/right/input/squeeze/value"] = 1;
        Frames(2);
        ScriptedHeadset.Pressed.Clear();
        Seconds(1);
        Assert.Equal(0, Off(), 0.5f);
        ScriptedHeadset.Recentre();
        Frames(5);
        Assert.Equal(0, Off(), 0.5f);

        // The lesson comes while the headset still lies on the table.
        Become(Wearing.TakenOff);
        ScriptedHeadset.Head = new(new(0.5f, 0.8f, 0.4f), Quaternion.CreateFromYawPitchRoll(1, -0.6f, 0));
        Frames(5);
        var view = new SceneObject("View") { Position = new(0, 1.5f, 3) };
        rig.head.AlignHeadToPreCam(view.Add<Camera>(camera => camera.Enabled = false), null, null, false, false);
        Frames(5);
        var (place, heading) = (eyes.Position, eyes.Forward with { Y = 0 });
        ScriptedHeadset.Head = new(new(0, 1.7f, 0), Quaternion.Identity);
        Become(Wearing.Worn);
        Assert.True(Vector3.Distance(place, eyes.Position) < 0.01f);
        Assert.Equal(0, Maths.Angle(heading, eyes.Forward), 0.5f);
        Assert.Equal(0, Off(), 0.5f);
    }

    [Fact]
    public void APumpIsTakenApartAndTheHeadsetTakenOffBetween()
    {
        ScriptedHeadset.IsLit = false;
        Use(InteractiveType.VR);
        Graphics.CoverScene(rig, true);
        using var bundle = Bundle.OpenFolder(Path.Combine(StationTest.ContentFolder, "pump-dismantling[iani]"))!;
        var laboratory = bundle.Load<SceneObject>(bundle.AssetNames[0])!.Copy();
        var mission = laboratory.GetBelow<CommonMissionSrc>()!;
        ResourceHost.Show(laboratory);
        rig.head!.AlignHeadToPreCam(CtrllerUtility.ParsePreCam(laboratory)!, null, null, false, false);
        Seconds(1);
        Click(mission.myCommonStepViewer!.missionStartBtn!.Owner.Get<Rect>()!);

        Do(mission, 0);
        Assert.Contains(ScriptedHeadset.Vibrations, one => one.Hand == "/user/hand/right");
        var points = mission.Score;
        Assert.True(points > 0);
        Become(Wearing.TakenOff);
        Assert.Contains("戴上头显", Notice());
        Become(Wearing.Worn);
        Assert.Equal("", Notice());

        // The hand is lost while it turns the plug, and comes back with the trigger still pressed.
        Do(mission, 1, () =>
        {
            var hand = ScriptedHeadset.Hands[1];
            ScriptedHeadset.Hands[1] = null;
            Seconds(1.2);
            Assert.Contains("右手柄", Notice());
            Assert.Contains("右手柄", Notice(inHeadset: true));
            ScriptedHeadset.Hands[1] = hand;
            Seconds(0.5);
            Assert.False(rig.mainHand!.IsFuncButtonHold());
            ScriptedHeadset.Pressed.Clear();
            Frames(2);
        });

        var time = mission.PastTime;
        ScriptedHeadset.Crash();
        Seconds(60);
        Assert.Contains("重新启动", Notice());
        Assert.Equal("", Notice(inHeadset: true));
        // Nobody pays for the time in which he could do nothing.
        Assert.Equal(time, mission.PastTime, 0.1f);
        // The mouse answers what he is asked when he leaves.
        var isAnswered = false;
        MsgWinManager.Instance!.ShowMsg("确定离开？", () => isAnswered = true);
        Seconds(0.5);
        var seen = rig.head!.myMainCam!.WorldToScreen(MiddleOf(MsgWinManager.Instance.btn1.Owner.Get<Rect>()!));
        ScriptedInput.Move(seen.X, seen.Y);
        Frames(2);
        ScriptedInput.Press();
        ScriptedInput.Release();
        Frames(3);
        Assert.True(isAnswered);
        ScriptedHeadset.Restart();
        Become(Wearing.Worn);
        Do(mission, 2);
        Assert.True(mission.Score > points);
        Assert.Empty(Errors);
    }

    [Fact]
    public void ATitrationBringsAllPointsWhateverBecomesOfTheHeadset()
    {
        ScriptedHeadset.IsLit = ScriptedHeadset.IsConnected = false;
        Use(InteractiveType.PicoVR);
        Graphics.CoverScene(rig, true);
        MissionTest.WorkTitration(rig, part =>
        {
            if (part is Actor thing)
            {
                LookAt(GeneralUtility.GetBounds(thing.Owner).Center);
                Reach(thing);
                Click();
            }
            else
            {
                // He looks at the thing that opened the window, and sees this without a search.
                var element = part.Owner.Get<Rect>()!;
                var seen = rig.head!.Carrier.PointToLocal(MiddleOf(element));
                Assert.True(seen.Z > 0 && MathF.Abs(seen.X) < seen.Z && MathF.Abs(seen.Y) < seen.Z / 2, $"{part.Owner.Name} is out of sight: {seen}");
                LookAt(MiddleOf(element));
                Click(element);
            }
        }, number =>
        {
            if (number is 2 or 11) Recentre(number * 20);
            if (number is 4 or 6) LoseRuntime(hangsFirst: number == 6);
        });
        Assert.Empty(Errors);

        static void Recentre(float degrees)
        {
            ScriptedHeadset.Head *= new ScriptedHeadset.Place(new(0.3f, 0, 0.2f), Quaternion.CreateFromAxisAngle(Vector3.UnitY, float.DegreesToRadians(degrees)));
            Frames(5);
            ScriptedHeadset.Recentre();
            Frames(5);
        }

        static void LoseRuntime(bool hangsFirst)
        {
            if (hangsFirst) ScriptedHeadset.HangsIn = "xrWaitFrame";
            Frames(3);
            Assert.Equal(hangsFirst, Headset.State == HeadsetState.Lost);
            ScriptedHeadset.Crash();
            Seconds(30);
            ScriptedHeadset.HangsIn = "";
            ScriptedHeadset.Restart();
            Become(Wearing.Worn);
        }
    }

    /// <summary>Works a step; on the way of the hand something may come between, after which it begins anew.</summary>
    private void Do(CommonMissionSrc mission, int number, Action? between = null)
    {
        Seconds(2);
        var step = (CommonStep)mission.stepsList[number];
        var trigger = (CommonHoldableTrigger)step.stepTrigger!;
        foreach (var tool in trigger.conditionTools)
        {
            Reach(tool!);
            Click();
        }
        for (; ; between = null)
        {
            Reach(trigger);
            var (touched, at, already) = (rig.mainHand!.HitInfo.Point, trigger.Owner.Position, trigger is CommonHoldableTriggerForAngle turned ? turned.totalOffsetAngle : 0);
            Press();
            for (var share = 0f; share <= 1.05f && (between is null || share < 0.3f); share += 0.025f) Aim(Way(trigger, touched, at, already, share));
            if (between is null) break;
            between();
            Assert.False(step.IsFinished);
        }
        Release();
        Seconds(1.5);
        Assert.True(step.IsFinished, step.stepName);
    }

    private static Vector3 Way(CommonHoldableTrigger trigger, Vector3 touched, Vector3 at, float already, float share)
    {
        if (trigger is CommonHoldableTriggerForAngle knob)
        {
            var limits = knob.limitAngleMinMaxAroundNormal;
            var way = (knob.totalOffsetAngle == limits.X ? limits.Y : limits.X) - already;
            return at + Vector3.Transform(touched - at, Quaternion.CreateFromAxisAngle(-knob.constraintQuadTransform!.Forward, float.DegreesToRadians(way * share)));
        }
        var drawn = (CommonHoldableTriggerForPosition)trigger;
        return touched + drawn.constraintQuadTransform!.VectorToWorld(new(drawn.limitXMinMaxOnConstraintPlane.Y, drawn.limitYMinMaxOnConstraintPlane.Y, 0)) * share;
    }

    /// <summary>Points at an actor, wherever the ray meets it.</summary>
    private void Reach(Actor actor)
    {
        var bounds = GeneralUtility.GetBounds(actor.Owner);
        for (var i = 0; i < 225; i++)
        {
            Aim(bounds.Min + bounds.Size * new Vector3((i % 15 * 7 + 7) % 15 / 15f + 0.033f, (i / 15 * 7 + 7) % 15 / 15f + 0.033f, 0.5f));
            if (rig.mainHand!.hitTran != null && rig.mainHand.hitTran.GetAbove<Actor>() == actor && !IsMiddle(actor, rig.mainHand.HitInfo.Point)) return;
        }
        Assert.Fail($"{actor.Owner.Name} cannot be reached");
    }

    /// <summary>Nobody turns a thing by its middle.</summary>
    private static bool IsMiddle(Actor actor, Vector3 point) => actor is CommonHoldableTriggerForAngle knob
        && Vector3.Cross(point - knob.Owner.Position, knob.constraintQuadTransform!.Forward).Length() < 0.005f;

    /// <summary>Holds the right controller before an eye, so that it reaches what is seen, and points at a place of the scene.</summary>
    private void Aim(Vector3 place)
    {
        var space = rig.head!.Owner.Parent!;
        var (target, held) = (space.PointToLocal(place), new Vector3(0, 1.65f, 0));
        ScriptedHeadset.Hands[1] = Towards(target, held);
        Frames();
    }

    /// <summary>Turns the head to a place of the scene.</summary>
    private void LookAt(Vector3 place)
    {
        var eyes = rig.head!.Owner;
        ScriptedHeadset.Head = Towards(eyes.Parent!.PointToLocal(place), eyes.LocalPosition);
        Frames(2);
    }

    /// <summary>Something held in the learner's space and turned to a place there, as the headset tells it.</summary>
    private static ScriptedHeadset.Place Towards(Vector3 target, Vector3 held)
    {
        var turn = Angles.LookAlong(target - held, Vector3.UnitY);
        // Seen from where he began; there z runs the other way.
        var start = new ScriptedHeadset.Place(ScriptedHeadset.Start.Position with { Y = 0 }, ScriptedHeadset.Start.Rotation);
        return start * new ScriptedHeadset.Place(held with { Z = -held.Z }, new(-turn.X, -turn.Y, turn.Z, turn.W));
    }

    private static Vector3 MiddleOf(Rect element)
    {
        var (lower, _, upper, _) = element.WorldCorners;
        return (lower + upper) / 2;
    }

    private void Click(Rect element)
    {
        Aim(MiddleOf(element));
        Frames(2);
        Click();
    }

    private static void Click()
    {
        Press();
        Release();
    }

    private static void Press()
    {
        ScriptedHeadset.Pressed[Trigger] = 1;
        Frames(2);
    }

    private static void Release()
    {
        ScriptedHeadset.Pressed.Clear();
        Frames(2);
    }

    private static void Become(Wearing wearing)
    {
        ScriptedHeadset.Wearing = wearing;
        Until(() => Headset.State == (wearing == Wearing.Worn ? HeadsetState.Worn : HeadsetState.Away));
        Seconds(1.2);
    }

    private static string Notice(bool inHeadset = false) => World.All<HeadsetNotice>().Find(notice => notice.inHeadset == inHeadset)!.Owner.GetBelow<Label>() is { } said ? said.Text : "";
}
