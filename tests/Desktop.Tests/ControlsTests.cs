namespace Desktop.Tests;

/// <summary>The built program with a scene, looked at with a real mouse and real keys. What can be seen tells what they did.</summary>
public sealed class ControlsTests : IDisposable
{
    private const int Ahead = 0x4060FF, Aside = 0xFFC020, Level = 0xFF2060, NameTag = 0xF1F6F5;

    private readonly DirectoryInfo folder = Directory.CreateTempSubdirectory("controls");

    public void Dispose() => folder.Delete(true);

    [Fact]
    public void TheLearnerPointsTurnsComesNearerAndStepsIntoTheScene()
    {
        var place = folder.CreateSubdirectory("a[cuss]").FullName;
        File.WriteAllText(Path.Combine(place, "bundle.xml"), """<Bundle> <Scene path="a.xml" /> </Bundle>""");
        Directory.CreateDirectory(Path.Combine(place, "materials"));
        foreach (var color in new[] { Ahead, Aside, Level })
            File.WriteAllText(Path.Combine(place, "materials", $"{color:X6}.xml"), $"""<Material shader="Universal Render Pipeline/Unlit" color="#{color:X6}" />""");
        // The camera looks down at a cube. A ball beside it is out of sight, another one far off at the height of the eyes.
        File.WriteAllText(Path.Combine(place, "a.xml"), $"""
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
}
