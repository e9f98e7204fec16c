namespace Desktop.Tests;

/// <summary>The built program with a scene, looked at with a real mouse and real keys. What can be seen tells what they did.</summary>
public sealed class ControlsTests : IDisposable
{
    private const int Ahead = 0x4060FF, Aside = 0xFFC020, Level = 0xFF2060, NameTag = 0xF1F6F5, StartButton = 0x62D5D1;

    private readonly DirectoryInfo folder = Directory.CreateTempSubdirectory("controls");

    public void Dispose() => folder.Delete(true);

    [Fact]
    public void TheLearnerPointsTurnsComesNearerAndStepsIntoTheScene()
    {
        // The camera looks down at a cube. A ball beside it is out of sight, another one far off at the height of the eyes.
        var place = Scene($"""
            <Scene>
              <Object name="Camera" tag="MainCamera" at="0 3 -4" turn="36.87 0 0"> <Camera background="0 0 0" /> <Object name="Cube" at="0 0 5" /> </Object>
              <Object name="Floor" at="0 -0.5 0"> <BoxCollider size="100 1 100" /> </Object>
              <Object name="Cube" at="0 0.2 0"> <MeshRenderer mesh="box 1" material="{Ahead:X6}" /> <BoxCollider size="1 1 1" /> <Actor actorName="立方体" /> </Object>
              <Object name="Aside" at="-9 0 0"> <MeshRenderer mesh="sphere 1" material="{Aside:X6}" /> </Object>
              <Object name="Level" at="0 2 60"> <MeshRenderer mesh="sphere 3" material="{Level:X6}" /> </Object>
            </Scene>
            """);
        using var display = VirtualDisplay.Open(1024, 768);
        using var program = display.StartProgram(place, "--size", "800x500");
        try
        {
            display.WaitFor(Ahead);
            display.Do("search --sync --onlyvisible --class Desktop windowactivate --sync mousemove --window %1 400 250");
            display.WaitFor(NameTag);
            // Until the learner stands where the scene's camera does.
            display.WaitForRest();
            Assert.False(display.Shows(Aside) || display.Shows(Level));

            display.Do("mousedown 1 sleep 0.1 mousemove_relative -- -100 0 sleep 0.1 mousemove_relative -- -130 0 sleep 0.1 mouseup 1");
            display.WaitFor(Aside);
            display.Do("mousedown 1 sleep 0.1 mousemove_relative 130 0 sleep 0.1 mousemove_relative 100 0 sleep 0.1 mouseup 1");
            display.WaitForNo(Aside);
            display.Do("key --delay 50 ctrl+shift+w");
            display.WaitFor(Level);
        }
        finally { program.Kill(); }
    }

    [Fact]
    public void TheLearnerClicksThingsButNotThroughWindowsAndIsBroughtToAPortal()
    {
        // Each thing shows a ball when it is clicked. From the portal a higher one can be seen, and near to it not the one at the edge.
        var place = Scene($"""
            <Scene>
              <Object name="Camera" tag="MainCamera" at="0 0 -5"> <Camera background="0 0 0" /> <Object name="Middle" at="0 0 5" /> </Object>
              <Object name="Free" at="-1.5 0 0"> <BoxCollider size="1 1 1" /> <GeneralEventActor> <clickEvent> <Call target="Ball" member="SetActive" value="true" /> </clickEvent> </GeneralEventActor>
                <Object name="Ball" at="1.2 1 0" active="false"> <MeshRenderer mesh="sphere 0.5" material="{Ahead:X6}" /> </Object> </Object>
              <Object name="Covered" at="1.5 0 0"> <BoxCollider size="1 1 1" /> <GeneralEventActor> <clickEvent> <Call target="Ball" member="SetActive" value="true" /> </clickEvent> </GeneralEventActor>
                <Object name="Ball" at="-1.8 1.6 0" active="false"> <MeshRenderer mesh="sphere 0.5" material="{Aside:X6}" /> </Object> </Object>
              <Object name="Portal" at="-1.5 -1.6 0"> <BoxCollider size="0.8 0.8 0.8" /> <PortalPoint /> </Object>
              <Object name="High" at="-1.5 3.7 0"> <MeshRenderer mesh="sphere 0.5" material="{Level:X6}" /> </Object>
              <Element name="Screen"> <Canvas /> <Panel name="Window" dock="fill" margin="1152 0 0 0" fill="ink0" /> </Element>
            </Scene>
            """);
        using var display = VirtualDisplay.Open(1024, 768);
        using var program = display.StartProgram(place, "--size", "800x500");
        try
        {
            display.WaitFor(0x0D1519);
            // Until the learner stands where the scene's camera does.
            display.WaitForRest();
            display.Do("search --sync --onlyvisible --class Desktop windowactivate --sync mousemove --window %1 530 250 sleep 0.3 mousedown 1 sleep 0.1 mouseup 1");
            // Pressed, but let go beside it; then the view turns back.
            display.Do("mousemove_relative -- -260 0 sleep 0.3 mousedown 1 sleep 0.2 mousemove_relative 100 0 sleep 0.2 mouseup 1 sleep 0.2 mousedown 1 sleep 0.2 mousemove_relative -- -100 0 sleep 0.2 mouseup 1 sleep 0.5");
            Assert.False(display.Shows(Ahead));
            // On a busy machine a click may miss.
            for (var i = 0; i < 20 && !display.Shows(Ahead); i++) display.Do("mousedown 1 sleep 0.1 mouseup 1 sleep 1");
            display.WaitFor(Ahead);
            Assert.False(display.Shows(Aside) || display.Shows(Level));

            display.Do("mousemove_relative 0 139 sleep 0.5 mousedown 1 sleep 0.04 mouseup 1 sleep 0.04 mousedown 1 sleep 0.04 mouseup 1");
            display.WaitFor(Level);
            for (var i = 0; i < 20; i++) display.Do("click 4 sleep 0.03");
            display.WaitForNo(Level);
        }
        finally { program.Kill(); }
    }

    [Fact]
    public void TheLearnerDoesAWholeMissionInPractice()
    {
        // Each thing goes when its step is done. The second comes into sight only when the learner steps into the scene, and lights a lamp beside the report.
        var place = Scene($"""
            <Scene>
              <Object name="Camera" tag="MainCamera" at="0 3 -4" turn="36.87 0 0"> <Camera background="0 0 0" /> <Object name="Target" at="0 0 5" /> </Object>
              <Object name="Floor" at="0 -0.5 0"> <BoxCollider size="100 1 100" /> </Object>
              <Object name="CussRoot">
                <CustomSceneSrc />
                <CommonMissionSrc nameOfMission="练习" groupSortSeriously="true" defaultIsLockView="false" />
                <Object name="Near" at="0 0.2 0"> <MeshRenderer mesh="box 1" material="{Ahead:X6}" /> <BoxCollider size="1 1 1" />
                  <CommonClickableStepTrigger actorName="近处" responseBehaviourWhenTrigger="." /> <CommonResponseBehaviour behaviourTime="0.1" /> </Object>
                <Object name="Far" at="0 2 40"> <MeshRenderer mesh="sphere 4" material="{Level:X6}" /> <SphereCollider radius="2" />
                  <CommonClickableStepTrigger actorName="远处" responseBehaviourWhenTrigger="." /> <CommonResponseBehaviour behaviourTime="0.1" /> </Object>
                <Object name="Done" at="-10 2 30" active="false"> <MeshRenderer mesh="sphere 4" material="{Aside:X6}" /> </Object>
                <Object name="Group"> <CommonStepGroup groupName="练习" stepSortSeriously="true" />
                  <Object name="First"> <CommonStep stepName="近处" stepTrigger="../../Near"> <finishEvent> <Call target="../../Near" member="SetActive" value="false" /> </finishEvent> </CommonStep> </Object>
                  <Object name="Second"> <CommonStep stepName="远处" stepTrigger="../../Far"> <finishEvent> <Call target="../../Far" member="SetActive" value="false" /> <Call target="../../Done" member="SetActive" value="true" /> </finishEvent> </CommonStep> </Object>
                </Object>
              </Object>
            </Scene>
            """);
        using var display = VirtualDisplay.Open(1024, 768);
        using var program = display.StartProgram(place, "--size", "1000x700");
        try
        {
            display.WaitFor(Ahead);
            display.Do("search --sync --onlyvisible --class Desktop windowactivate --sync");
            display.ClickAway(StartButton);
            display.ClickAway(Ahead);
            display.Do("key --delay 50 ctrl+shift+w");
            display.ClickAway(Level);
            display.WaitFor(Aside);
        }
        finally { program.Kill(); }
    }

    /// <summary>Writes a scene as an author does, with a plain material for each colour.</summary>
    private string Scene(string text)
    {
        var place = folder.CreateSubdirectory("a[cuss]").FullName;
        File.WriteAllText(Path.Combine(place, "bundle.xml"), """<Bundle> <Scene path="a.xml" /> </Bundle>""");
        Directory.CreateDirectory(Path.Combine(place, "materials"));
        foreach (var color in new[] { Ahead, Aside, Level })
            File.WriteAllText(Path.Combine(place, "materials", $"{color:X6}.xml"), $"""<Material shader="Universal Render Pipeline/Unlit" color="#{color:X6}" />""");
        File.WriteAllText(Path.Combine(place, "a.xml"), text.Replace("</Scene>", "<Object name=\"Root\"> <CustomSceneSrc /> </Object> </Scene>"));
        return place;
    }
}
