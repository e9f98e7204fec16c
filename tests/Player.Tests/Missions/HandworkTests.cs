using System.Numerics;
using Engine.Base;
using Engine.Content;
using Engine.Input;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Hub;
using Player.Missions;
using Player.Tests.Controllers;

namespace Player.Tests.Missions;

/// <summary>The missions that are done by turning, drawing and fitting, worked from beginning to end on each rig that is not worn on the head.</summary>
public sealed class HandworkTests : RigTest
{
    private RigHands hands = null!;

    /// <summary>Small bolts are too much for a station's stylus that is only played.</summary>
    public static TheoryData<string, InteractiveType> Lessons => [.. from type in RigTests.Types.Select(static row => row.Data) where !Devices.Of(type).IsHeadset
        from lesson in (string[])["gearbox-assembly[iani]", "pump-dismantling[iani]"] where type != InteractiveType.VoxelCtrller || lesson[0] == 'p' select (lesson, type)];

    [Theory]
    [MemberData(nameof(Lessons))]
    public void ALearnerDoesItAllByHand(string folder, InteractiveType type)
    {
        Use(type);
        hands = new(Rig);
        hands.TakeUp();
        Screen.Resize(1366, 749);
        Store.Create("SceneWindows");
        using var bundle = Bundle.OpenFolder(Path.Combine(StationTest.ContentFolder, folder))!;
        var laboratory = bundle.Load<SceneObject>(bundle.AssetNames[0])!.Copy();
        var mission = laboratory.GetBelow<CommonMissionSrc>()!;
        ResourceHost.Show(laboratory);
        var camera = CtrllerUtility.ParsePreCam(laboratory)!;
        Rig.head!.AlignHeadToPreCam(camera, CtrllerUtility.ParsePreCamTarget(camera, 1.3f), null, false, false);
        Seconds(1);
        hands.Click(mission.myCommonStepViewer!.missionStartBtn!);
        foreach (var step in mission.stepsList)
        {
            Seconds(2);
            if (step is WindowStep asked)
            {
                MissionTest.Answer(asked, hands.Click);
                continue;
            }
            Do((CommonStep)step);
            if (mission.FinishedAll || !Rig.Device.HasDesktopMouse) continue;
            // Taken back, everything is as it was, and it can be done again.
            step.Undo();
            Seconds(2);
            Assert.False(step.IsFinished);
            Do((CommonStep)step);
        }
        Assert.Equal((true, 100f), (mission.FinishedAll, mission.Score));
        Assert.Empty(mission.commonDatumsList.Where(datum => !datum.IsRight()).Select(datum => datum.showName));
        Assert.Empty(Errors);
    }

    private void Do(CommonStep step)
    {
        var trigger = (CommonHoldableTrigger)step.stepTrigger!;
        foreach (var tool in trigger.conditionTools) hands.Click(tool!);
        Assert.True(hands.Reach(trigger), $"{step.stepName}: {trigger.Owner.Name} cannot be reached");
        if (trigger is CommonHoldableTriggerForAngle knob) TakeByTheRim(knob);
        var touched = Rig.mainHand!.HitInfo.Point;
        hands.Press();
        Work(trigger, touched);
        hands.Release();
        Seconds(1.5);
        Assert.True(step.IsFinished, $"{step.stepName}: {TipsWinManager.Instance!.tipsString} {string.Join(' ', step.MyCommonMissionSrc()!.commonDatumsList.Select(datum => datum.GetValueString()))}");
    }

    private void Work(CommonHoldableTrigger trigger, Vector3 touched)
    {
        var at = trigger.Owner.Position;
        switch (trigger)
        {
            case CommonHoldableTriggerForTarget part:
                Assert.True(hands.Reach(part.targetPlaces[0]!), $"the place of {part.Owner.Name} cannot be reached");
                break;
            case CommonHoldableTriggerForDuration held:
                for (var i = 0; i < 600 && !held.triggerDatum!.IsRight(); i++) Frames();
                break;
            case CommonHoldableTriggerForAngle knob:
                var limits = knob.limitAngleMinMaxAroundNormal;
                var way = knob.totalOffsetAngle == limits.X ? limits.Y : limits.X;
                for (var i = 1; i <= 40; i++)
                    hands.Point(at + Vector3.Transform(touched - at, Quaternion.CreateFromAxisAngle(-knob.constraintQuadTransform!.Forward, float.DegreesToRadians((way + MathF.Sign(way) * 3) * i / 40))));
                break;
            case CommonHoldableTriggerForPosition drawn:
                var far = drawn.constraintQuadTransform!.VectorToWorld(new(drawn.limitXMinMaxOnConstraintPlane.Y, drawn.limitYMinMaxOnConstraintPlane.Y, 0));
                for (var i = 1; i <= 20; i++) hands.Point(touched + far * i / 20);
                break;
        }
        Frames(2);
    }

    /// <summary>Nobody turns a thing by its middle.</summary>
    private void TakeByTheRim(CommonHoldableTriggerForAngle knob)
    {
        var (middle, quad) = (Rig.mainHand!.HitInfo.Point, knob.constraintQuadTransform!);
        middle -= quad.DirectionToWorld(quad.DirectionToLocal(middle - knob.Owner.Position) with { Z = 0 });
        for (var i = 0; i < 40; i++)
        {
            if (hands.Reach(middle + quad.DirectionToWorld(new(MathF.Sin(i), MathF.Cos(i), 0)) * (0.04f - i * 0.001f), knob)) return;
        }
    }
}
