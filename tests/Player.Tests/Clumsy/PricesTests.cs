using Engine.Scenes;
using Player.Missions;
using Player.TaskFlow;

namespace Player.Tests.Clumsy;

/// <summary>
/// What costs points when somebody clicks it out of turn, step by step. Each is a real mistake there: what a learner may click for a
/// good reason, since the step names it or since he only looks at it, is no trigger meanwhile.
/// </summary>
public sealed class PricesTests : ClumsyTest
{
    private const string Titration = """
        leak-check: BaseBurette Pipette
        rinse: BaseBuretteTap Flask Pipette
        fill: BaseBuretteTap Flask Pipette
        bubble: Pipette
        pipette: BaseBuretteTap
        indicator: BaseBuretteTap
        reading: BaseBuretteTap
        """;

    private const string Pump = """
        lock-out: CouplingGuard CouplingSpider CoverBolt1 DrainPlug FrontCover Impeller ImpellerNut MechanicalSeal SuctionPipe
        drain: CouplingGuard CouplingSpider CoverBolt1 FrontCover Impeller ImpellerNut MechanicalSeal SuctionPipe
        guard: CouplingSpider FrontCover Impeller ImpellerNut MechanicalSeal SuctionPipe
        coupling: FrontCover Impeller ImpellerNut MechanicalSeal SuctionPipe
        inlet: Impeller ImpellerNut MechanicalSeal
        cover-bolts: Impeller ImpellerNut MechanicalSeal
        front-cover: Impeller ImpellerNut MechanicalSeal
        impeller-nut: MechanicalSeal
        impeller: MechanicalSeal
        """;

    private const string Gearbox = """
        clean-housing: InputShaftAssembly MiddleShaftAssembly OutputBearing1 OutputGear OutputShaftAssembly UpperHousing
        oil-plug: InputShaftAssembly MiddleShaftAssembly OutputBearing1 OutputGear OutputShaftAssembly UpperHousing
        output-gear: InputShaftAssembly MiddleShaftAssembly OutputBearing1 OutputShaftAssembly UpperHousing
        output-bearing: InputShaftAssembly MiddleShaftAssembly OutputShaftAssembly UpperHousing
        output-shaft: InputShaftAssembly MiddleShaftAssembly UpperHousing
        middle-shaft: InputShaftAssembly UpperHousing
        input-shaft: UpperHousing
        mesh-check: OutputCover1 UpperHousing
        backlash: OutputCover1 UpperHousing
        upper-housing: OutputCover1
        housing-bolts: OutputCover1
        """;

    private const string Robot = """
        ClearArea: EmergencyStop MainSwitch
        PressStop: MainSwitch
        MainSwitch: EmergencyStop
        SelfTest: MainSwitch
        Reset: MainSwitch
        Speed: EmergencyStop MainSwitch
        Enable: EmergencyStop MainSwitch
        Home: EmergencyStop MainSwitch
        """;

    private const string Boiler = """
        ReadLevel: HandWheel ModeKnob Slider StartButton
        FeedWater: HandWheel
        GaugeZero: HandWheel ModeKnob Slider StartButton
        ValveClosed: HandWheel ModeKnob Slider StartButton
        Mode: HandWheel Slider StartButton
        Purge: HandWheel ModeKnob Slider
        Flame: HandWheel ModeKnob Slider StartButton
        RaisePressure: HandWheel ModeKnob Slider StartButton
        Recheck: HandWheel ModeKnob Slider StartButton
        Supply: ModeKnob Slider StartButton
        """;

    [Theory]
    [InlineData("titration[iani]", Titration)]
    [InlineData("pump-dismantling[iani]", Pump)]
    [InlineData("gearbox-assembly[iani]", Gearbox)]
    [InlineData("robot-power-up[gtf]", Robot)]
    [InlineData("boiler-start[gtf]", Boiler)]
    public void OnlyMistakesCost(string address, string prices)
    {
        OpenSample(address);
        var lines = new List<string>();
        if (World.First<CommonMissionSrc>() is { } mission)
        {
            Click(mission.myCommonStepViewer!.missionStartBtn);
            while (mission.stepsList.Find(static step => step.IsActiveStep && !step.IsFinished) is { } step)
            {
                Seconds(0.2);
                var before = Names(Wrong(mission));
                Note(step.Owner, before);
                step.FinishSelf();
                if (!step.undoEvent.IsSet || !mission.MayUndo(step) || mission.FinishedAll) continue;
                step.Undo();
                Seconds(0.2);
                // Nor does anything else cost when it is done once more.
                Assert.Subset(before.ToHashSet(), Names(Wrong(mission)).ToHashSet());
                step.FinishSelf();
            }
        }
        else
        {
            var viewer = World.First<TaskStepViewer>()!;
            Click(viewer.myMissionStatusWin.startBtn);
            while (viewer.MyTaskFlowSrc!.CurStep() is { IsFinished: false } step)
            {
                Seconds(0.2);
                Note(step.Owner, Names(World.All<OperableTrigger>().Where(static trigger => trigger.IsActive() && !trigger.IsInTargetStep())));
                step.FinishSelf();
                Seconds(2);
            }
        }
        Assert.Equal(prices, string.Join('\n', lines));

        void Note(SceneObject step, string[] names)
        {
            if (names.Length > 0) lines.Add($"{step.Name}: {string.Join(' ', names)}");
        }

        static string[] Names(IEnumerable<Component> triggers) =>
            [.. triggers.Where(static trigger => trigger.IsActiveAndEnabled).Select(static trigger => trigger.Owner.Name).Order(StringComparer.Ordinal)];

        static IEnumerable<Component> Wrong(CommonMissionSrc mission)
        {
            var open = mission.stepsList.OfType<CommonStep>().Where(static each => !each.IsFinished).ToLookup(static each => each.IsActiveStep, static each => each.stepTrigger);
            return open[false].Except(open[true]).Where(static trigger => trigger!.IsActive())!;
        }
    }
}
