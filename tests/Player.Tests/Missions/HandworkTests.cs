using System.Numerics;
using Engine.Base;
using Engine.Content;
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

    public static TheoryData<string, InteractiveType> Lessons => [.. from type in RigTests.Types.Select(static row => row.Data) where !Devices.Of(type).IsHeadset
        from lesson in (string[])["gearbox-assembly[iani]", "pump-dismantling[iani]"] select (lesson, type)];

    [Theory]
    [MemberData(nameof(Lessons))]
    public void ALearnerDoesItAllByHand(string folder, InteractiveType type)
    {
        Use(type);
        hands = new(Rig);
        var mission = Begin(folder, out var laboratory);
        var before = new Stack<string[]>();
        foreach (var step in mission.stepsList)
        {
            Seconds(2);
            before.Push(Seen(laboratory));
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
            if (((CommonStep)step).stepTrigger is CommonHoldableTriggerForAngle turned) Assert.Equal(0, turned.totalValue);
            Do((CommonStep)step);
        }
        Assert.Equal((true, 100f), (mission.FinishedAll, mission.Score));
        Assert.Empty(mission.commonDatumsList.Where(datum => !datum.IsRight()).Select(datum => datum.showName));
        // Who takes back one after the other stands each time before what he had found there.
        for (var i = mission.stepsList.Count - 1; i >= 0 && Rig.Device.HasDesktopMouse; i--)
        {
            mission.stepsList[i].Undo();
            Seconds(2);
            Assert.Equal(before.Pop(), Seen(laboratory));
        }
        Assert.Empty(Errors);
    }

    /// <summary>Bolts are on a cover, and a nut is on an impeller: who has the right wrench in his hand may click the larger thing.</summary>
    [Theory]
    [InlineData("pump-dismantling[iani]", "cover-bolts", "Pump/FrontCover")]
    [InlineData("pump-dismantling[iani]", "impeller-nut", "Pump/Impeller")]
    [InlineData("gearbox-assembly[iani]", "output-bearing", "Gearbox/OutputShaftAssembly/OutputShaft")]
    public void WhatAStepIsDoneOnCostsNothing(string folder, string name, string thing)
    {
        Use(InteractiveType.MouseCtrller3rdPSAtNormalPC);
        hands = new(Rig);
        var mission = Begin(folder, out var laboratory);
        foreach (var done in mission.stepsList.TakeWhile(step => step.Owner.Name != name))
        {
            Seconds(2);
            Do((CommonStep)done);
        }
        Seconds(2);
        var step = (CommonStep)mission.stepsList.Find(each => each.Owner.Name == name)!;
        foreach (var tool in step.stepTrigger!.conditionTools) hands.Click(tool!);
        Seconds(1);
        var seen = RARadiz.GeneralUtility.GetBounds(laboratory.Find(thing)!);
        for (var x = -0.8f; x < 1; x += 0.4f)
            for (var y = -0.8f; y < 1; y += 0.4f)
            {
                hands.Point(seen.Center + seen.Size / 2 * new Vector3(0, y, x));
                hands.Press();
                hands.Release();
                Seconds(1);
            }
        Assert.Equal("", string.Join(' ', mission.stepsList.Where(each => each.minusScoreOfStep > 0).Select(each => each.Owner.Name)));
    }

    private CommonMissionSrc Begin(string folder, out SceneObject laboratory)
    {
        Screen.Resize(1366, 749);
        Store.Create("SceneWindows");
        using var bundle = Bundle.OpenFolder(Path.Combine(StationTest.ContentFolder, folder))!;
        laboratory = bundle.Load<SceneObject>(bundle.AssetNames[0])!.Copy();
        var mission = laboratory.GetBelow<CommonMissionSrc>()!;
        ResourceHost.Show(laboratory);
        var camera = CtrllerUtility.ParsePreCam(laboratory)!;
        Rig.head!.AlignHeadToPreCam(camera, CtrllerUtility.ParsePreCamTarget(camera, 1.3f), null, false, false);
        Seconds(1);
        hands.Click(mission.myCommonStepViewer!.missionStartBtn!);
        return mission;
    }

    /// <summary>What there is of a lesson, and where it lies.</summary>
    private static string[] Seen(SceneObject laboratory) =>
        [.. laboratory.GetAllBelow<Component>().Where(static part => part.Owner.ActiveInHierarchy).Select(static part => $"{part.Owner.Path} {part.Owner.Position:F2}").Distinct()];

    private void Do(CommonStep step)
    {
        var trigger = (CommonHoldableTrigger)step.stepTrigger!;
        foreach (var tool in trigger.conditionTools) hands.Click(tool!);
        Assert.True(hands.Reach(trigger), $"{step.stepName}: {trigger.Owner.Name} cannot be reached");
        // Rings, too, are taken by their middle.
        if (Rig.Device.HasDesktopMouse && trigger.Owner.Name is ("OutputGear" or "OutputBearing1")) Assert.True(hands.Reach(Handwork.PlacesOf(trigger).First(), trigger), $"{trigger.Owner.Name} is not met in its middle");
        // By the first place of the rim that can be met, if it has one.
        _ = Handwork.RimOf(trigger, Rig.mainHand!.HitInfo.Point).Any(place => hands.Reach(place, trigger));
        var touched = Rig.mainHand.HitInfo.Point;
        hands.Press();
        if (trigger is CommonHoldableTriggerForTarget part) Assert.True(hands.Reach(part.targetPlaces[0]!), $"the place of {part.Owner.Name} cannot be reached");
        foreach (var place in Handwork.WayOf(trigger, touched)) hands.Point(place);
        Frames(2);
        hands.Release();
        Seconds(1.5);
        Assert.True(step.IsFinished, $"{step.stepName}: {TipsWinManager.Instance!.tipsString} {string.Join(' ', step.MyCommonMissionSrc()!.commonDatumsList.Select(datum => datum.GetValueString()))}");
    }
}
