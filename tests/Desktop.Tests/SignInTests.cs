using Engine.Rendering;
using LocalServer;

namespace Desktop.Tests;

/// <summary>The built program before a new learner, from the sign-in to the main scene and back.</summary>
public sealed class SignInTests : IDisposable
{
    /// <summary>The school's picture behind the sign-in, seen as it is when everything has faded in.</summary>
    private const int School = 0x4060FF;

    private readonly DirectoryInfo home = Directory.CreateTempSubdirectory("learner");
    private readonly SamplePlatform platform = new() { Recording = true };
    private readonly FileServer files;

    public SignInTests() => files = new(home.FullName);

    public void Dispose()
    {
        files.Dispose();
        platform.Dispose();
        home.Delete(true);
    }

    [Fact]
    public void TheLearnerSignsInLeavesAndSignsInAgain()
    {
        var settings = home.CreateSubdirectory("Player/Persistent/SystemSetting").FullName;
        File.WriteAllText(Path.Combine(settings, "SystemSetting.cff"), $"""
            <Root>
              <ServerStaticUrlRoot>{files.Root}</ServerStaticUrlRoot> <ServerRequestUrlRoot>{platform.Root}</ServerRequestUrlRoot>
              <NetSystemSetting>SystemSetting/SystemSetting.cff</NetSystemSetting>
              <Scenes> <src name="实验室" url="[VLVR]/room[cuss]" /> </Scenes>
            </Root>
            """);
        File.WriteAllText(Path.Combine(home.CreateSubdirectory("SystemSetting").FullName, "SystemSetting.cff"), "<Root> <System> <IndexBG>[VLVR]/school.png</IndexBG> </System> </Root>");
        File.WriteAllBytes(Path.Combine(home.FullName, "school.png"), new Picture(64, 36, [.. Enumerable.Repeat<byte[]>([0x40, 0x60, 0xFF, 0xFF], 64 * 36).SelectMany(pixel => pixel)]).EncodePng());
        PackRoom();
        using var display = VirtualDisplay.Open(1024, 768);
        // Half the size for which the windows are laid out.
        using var program = display.StartProgramFor(home.FullName, "--size", "960x540");
        try
        {
            display.Do("search --sync --onlyvisible --class Desktop windowactivate --sync");
            SignIn();
            for (var tries = 1; !display.Shows(School) || tries == 1; tries++)
            {
                Assert.True(tries < 20, "The way out does not lead back");
                // Nobody tells when the home screen has faded in. Without the question, the last click leads to another page.
                Click(65, 28);
                Click(888, 74);
                Click(574, 296);
                display.Do("sleep 2");
            }
            SignIn();
            Assert.Equal(2, platform.Calls.Count(call => call.Path == "/user/signIn"));
        }
        finally { program.Kill(entireProcessTree: true); }

        // What stands around the learner throws shade, and all of it goes on the way out.
        void PackRoom()
        {
            var room = home.CreateSubdirectory("authored/room[cuss]").FullName;
            File.WriteAllText(Path.Combine(room, "bundle.xml"), """<Bundle> <Scene path="room.xml" /> </Bundle>""");
            File.WriteAllText(Path.Combine(room, "room.xml"), $"<Scene> <Object name=\"Root\"> <CustomSceneSrc /> </Object> {string.Concat(Enumerable.Range(0, 40).Select(i => $"<Object at=\"{i % 8} {i / 8} 2\"> <MeshRenderer mesh=\"box 0.{i + 10}\" /> </Object>"))} </Scene>");
            using var pack = VirtualDisplay.StartUnseen("--pack", room, home.FullName);
            pack.WaitForExit();
        }

        void SignIn()
        {
            display.WaitFor(School);
            Click(818, 214);
            display.Do("key ctrl+a type student");
            Click(818, 263);
            display.Do("key ctrl+a type sample");
            Click(818, 329);
            display.WaitForNo(School);
        }

        void Click(int x, int y)
        {
            // In one call with the search the click would be sent to the window past the mouse.
            display.Do($"search --onlyvisible --class Desktop mousemove --window %1 {x} {y}");
            display.Do("mousedown 1 sleep 0.1 mouseup 1 sleep 0.5");
        }
    }
}
