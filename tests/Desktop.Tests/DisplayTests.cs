using System.Diagnostics;
using Engine.Rendering;

namespace Desktop.Tests;

/// <summary>The built program in a real window: what is done with mouse and keys looks like the same written in the scene.</summary>
public sealed class DisplayTests : IDisposable
{
    /// <summary>The last is the frame of a field that can be typed into.</summary>
    private const int Ready = 0x4060FF, Lamp = 0xFFC020, Focused = 0x62D5D1;

    private readonly DirectoryInfo folder = Directory.CreateTempSubdirectory("display");

    public void Dispose()
    {
        if (Environment.GetEnvironmentVariable("PICTURES") is { } place)
            foreach (var picture in folder.GetFiles("*.png")) picture.CopyTo(Path.Combine(place, picture.Name), true);
        folder.Delete(true);
    }

    [Fact]
    public void ClicksAndTypedLettersReachTheProgramUntilItsWindowIsClosed()
    {
        using var display = VirtualDisplay.Open(1024, 768);
        using var used = display.StartProgram(Write("used", "", lamp: false), "--size", "800x500", "--picture", PictureOf("used"));
        display.WaitFor(Ready);
        display.Do("search --sync --onlyvisible --class Desktop windowactivate --sync");
        Click(300, 250);
        display.WaitFor(Focused);
        display.Do("key --delay 50 A b x BackSpace 1");
        Click(660, 250);
        display.WaitFor(Lamp);
        Click(400, 50);
        display.WaitForRest();
        display.Do("key alt+F4");
        End(used);

        using var written = VirtualDisplay.StartUnseen(Write("written", "Ab1", lamp: true), "--size", "800x500", "--picture", PictureOf("written"), "--seconds", "8");
        End(written);
        var (seen, expected) = (Picture.Decode(File.ReadAllBytes(PictureOf("used")))!, Picture.Decode(File.ReadAllBytes(PictureOf("written")))!);
        Assert.Equal((expected.Width, expected.Height), (seen.Width, seen.Height));
        // Tolerates a driver that rounds colours otherwise.
        Assert.Equal(0, seen.Pixels.Zip(expected.Pixels).Count(pair => Math.Abs(pair.First - pair.Second) > 8));

        void Click(int x, int y)
        {
            // In one call with the search the click would be sent to the window past the mouse.
            display.Do($"search --onlyvisible --class Desktop mousemove --window %1 {x} {y}");
            display.Do("mousedown 1 sleep 0.1 mouseup 1 sleep 0.1");
        }
    }

    [Fact]
    public void AShortClickCountsOnce()
    {
        WorkSwitch(display =>
        {
            display.Do("search --onlyvisible --class Desktop mousemove --window %1 400 250");
            // The window manager is only sometimes too late for a click.
            for (var i = 0; i < 10; i++)
            {
                display.Do("click 1");
                display.WaitFor(Lamp);
                // Of a double click only the first half counts.
                Thread.Sleep(400);
                display.Do("click 1");
                display.WaitForNo(Lamp);
                Thread.Sleep(400);
            }
        });
    }

    [Fact]
    public void TheFirstClickCountsAfterADragThatEndedInAnotherProgram()
    {
        WorkSwitch(display =>
        {
            display.Do("search --onlyvisible --class Desktop mousemove --window %1 200 100");
            display.Do("sleep 0.2 mousedown 1 sleep 0.2 mousemove_relative 20 10 sleep 0.2");
            display.Do("search --onlyvisible --class Desktop windowminimize --sync");
            display.Do("mouseup 1 sleep 0.2");
            display.Do("search --class Desktop windowactivate --sync");
            display.WaitFor(Ready);
            display.Do("search --onlyvisible --class Desktop mousemove --window %1 400 250");
            display.Do("sleep 0.5 mousedown 1 sleep 0.1 mouseup 1");
            display.WaitFor(Lamp);
        });
    }

    /// <summary>A window with a switch in its middle that lights the lamp.</summary>
    private void WorkSwitch(Action<VirtualDisplay> work)
    {
        var place = Write("switch", lamp: false, """
            <Switch dock="center"> <Set path="."> <Toggle> <onValueChanged> <Call target="../Lamp" member="SetActive" pass="true" /> </onValueChanged> </Toggle> </Set> </Switch>
            """);
        using var display = VirtualDisplay.Open(1024, 768);
        using var program = display.StartProgram(place, "--size", "800x500");
        try
        {
            display.WaitFor(Ready);
            display.Do("search --sync --onlyvisible --class Desktop windowactivate --sync");
            work(display);
        }
        finally { program.Kill(); }
    }

    private string PictureOf(string name) => Path.Combine(folder.FullName, name + ".png");

    private string Write(string name, string text, bool lamp) => Write(name, lamp, $"""
        <Row dock="center" width="600" height="60" gap="10">
          <InputField name="Field" grow="1"> <Set path="."> <InputField text="{text}" /> </Set> </InputField>
          <Button name="Ok" label="提交">
            <Set path="."> <Button> <onClick> <Call target="../../Lamp" member="SetActive" value="true" /> </onClick> </Button> </Set>
          </Button>
        </Row>
        """);

    /// <summary>A page with a mark that tells when it shows, a lamp that is lit or not, and something to work with.</summary>
    private string Write(string name, bool lamp, string controls)
    {
        var place = folder.CreateSubdirectory(name + "/page[cuss]").FullName;
        File.WriteAllText(Path.Combine(place, "bundle.xml"), """<Bundle> <Scene path="a.xml" /> </Bundle>""");
        Directory.CreateDirectory(place + "/side");
        File.WriteAllText(place + "/side/page.xml", "<customSceneSrc />");
        File.WriteAllText(Path.Combine(place, "a.xml"), $"""
            <Scene>
              <Element name="Screen">
                <Canvas referenceSize="800 500" /> <CustomSceneSrc />
                {controls}
                <Panel dock="bottom left" width="100" height="100"> <Set path="."> <Box fill="#{Ready:X6}" /> </Set> </Panel>
                <Panel name="Lamp" dock="bottom right" width="100" height="100" active="{(lamp ? "true" : "false")}"> <Set path="."> <Box fill="#{Lamp:X6}" /> </Set> </Panel>
              </Element>
            </Scene>
            """);
        return place;
    }

    private static void End(Process program)
    {
        var said = program.StandardError.ReadToEndAsync();
        if (!program.WaitForExit(60_000)) program.Kill();
        Assert.True(program.ExitCode == 0, $"The program ended with code {program.ExitCode}: {said.Result}");
        Assert.DoesNotContain("Error:", said.Result);
    }
}
