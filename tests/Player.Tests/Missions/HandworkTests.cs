using System.Numerics;
using Engine.Base;
using Engine.Content;
using Engine.Input;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Hub;
using Player.Missions;

namespace Player.Tests.Missions;

/// <summary>
/// The missions that are done by turning, drawing and fitting, worked from beginning to end with the pointer. Whoever is examined knows
/// the work, but looks round before each step by dragging whatever is there, and double-clicks everything.
/// </summary>
public class HandworkTests : MissionTest
{
    [Theory]
    [InlineData("gearbox-assembly[iani]")]
    [InlineData("pump-dismantling[iani]")]
    public void ALearnerDoesItAllByHand(string folder)
    {
        Screen.Resize(1366, 749);
        Store.Create("SceneWindows");
        using var bundle = Bundle.OpenFolder(Path.Combine(ContentFolder, folder))!;
        var laboratory = bundle.Load<SceneObject>(bundle.AssetNames[0])!.Copy();
        var mission = laboratory.GetBelow<CommonMissionSrc>()!;
        ResourceHost.Show(laboratory);
        var camera = CtrllerUtility.ParsePreCam(laboratory)!;
        View.FollowingPreCam(camera, CtrllerUtility.ParsePreCamTarget(camera, 1.3f));
        Seconds(0.5);
        Press(mission.myCommonStepViewer!.isExamToggle);
        DoubleClick(mission.myCommonStepViewer.missionStartBtn);
        foreach (var step in mission.stepsList)
        {
            Seconds(2);
            foreach (var other in mission.stepsList.OfType<CommonStep>())
                if (other != step) LookRound(other.stepTrigger!);
            step.AlignCameraToPreset(step.tipCamera);
            Seconds(1);
            if (step is WindowStep asked)
            {
                Answer(asked);
                continue;
            }
            Do((CommonStep)step);
            if (mission.FinishedAll) continue;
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
        foreach (var tool in trigger.conditionTools) DoubleClick(tool!);
        DoubleClick(trigger);
        Seconds(0.5);
        // A click leaves a thing as it was, and who is asked goes on.
        if (MsgWinManager.Instance!.isOpen) Answer("取消");
        Seconds(0.5);
        // One that was taken back may stand right already.
        if (step.IsFinished) return;
        Assert.True(Reach(trigger), $"{step.stepName}: {trigger.Owner.Name} cannot be reached");
        if (trigger is CommonHoldableTriggerForAngle knob) TakeByTheRim(knob);
        var touched = Aimed()!.Value.Point;
        ScriptedInput.Press();
        Frames(2);
        Work(trigger, touched);
        ScriptedInput.Release();
        Seconds(1.5);
        Assert.True(step.IsFinished, $"{step.stepName}: {TipsWinManager.Instance!.tipsString} {string.Join(' ', step.MyCommonMissionSrc()!.commonDatumsList.Select(datum => datum.GetValueString()))}");
    }

    private void Work(CommonHoldableTrigger trigger, Vector3 touched)
    {
        var at = trigger.Owner.Position;
        switch (trigger)
        {
            case CommonHoldableTriggerForTarget part:
                Assert.True(Reach(part.targetPlaces[0]!), $"the place of {part.Owner.Name} cannot be reached");
                break;
            case CommonHoldableTriggerForDuration held:
                for (var i = 0; i < 600 && !held.triggerDatum!.IsRight(); i++) Frames();
                break;
            case CommonHoldableTriggerForAngle knob:
                var limits = knob.limitAngleMinMaxAroundNormal;
                var way = knob.totalOffsetAngle == limits.X ? limits.Y : limits.X;
                for (var i = 1; i <= 40; i++)
                    Point(at + Vector3.Transform(touched - at, Quaternion.CreateFromAxisAngle(-knob.constraintQuadTransform!.Forward, float.DegreesToRadians((way + MathF.Sign(way) * 3) * i / 40))));
                break;
            case CommonHoldableTriggerForPosition drawn:
                var far = drawn.constraintQuadTransform!.VectorToWorld(new(drawn.limitXMinMaxOnConstraintPlane.Y, drawn.limitYMinMaxOnConstraintPlane.Y, 0));
                for (var i = 1; i <= 20; i++) Point(touched + far * i / 20);
                break;
        }
        Frames(2);
    }

    /// <summary>Nobody turns a thing by its middle.</summary>
    private void TakeByTheRim(CommonHoldableTriggerForAngle knob)
    {
        var (middle, quad) = (Aimed()!.Value.Point, knob.constraintQuadTransform!);
        middle -= quad.DirectionToWorld(quad.DirectionToLocal(middle - knob.Owner.Position) with { Z = 0 });
        for (var i = 0; i < 40; i++)
        {
            Point(middle + quad.DirectionToWorld(new(MathF.Sin(i), MathF.Cos(i), 0)) * (0.04f - i * 0.001f));
            if (IsAimedAt(knob)) return;
        }
    }
}

public sealed class HandworkByFingerTests : HandworkTests
{
    protected override bool ByFinger => true;
}
