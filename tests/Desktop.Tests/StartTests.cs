using System.Text;
using Engine.Files;
using Engine.Hosting;

namespace Desktop.Tests;

public sealed class StartTests
{
    /// <summary>The runtime ends the program over some damage in it, and did so at every start.</summary>
    [Fact]
    public void DamageInWhatWasNotedForTheNextStartIsGoneAfterOne()
    {
        var noted = Path.Combine(Path.GetDirectoryName(Folders.Persistent)!, "Compiled");
        Assert.Equal(0, Start());
        Assert.SkipUnless(File.Exists(noted), "On one core the runtime notes nothing");
        File.WriteAllText(noted, File.ReadAllText(noted, Encoding.Latin1).Replace("PublicKeyToken=b", "PublicKeyToken=="), Encoding.Latin1);
        Start();
        Assert.Equal(0, Start());

        static int Start()
        {
            using var program = VirtualDisplay.StartUnseen("--no-servers", "--gallery", "widgets", "--seconds", "0.5");
            program.WaitForExit();
            return program.ExitCode;
        }
    }

    /// <summary>As on a Linux of some years ago: it was told to install what it had, and the program broke down.</summary>
    [Fact]
    public void ALinuxThatIsTooOldIsToldSo()
    {
        Assert.SkipUnless(OperatingSystem.IsLinux(), "Elsewhere the libraries are others");
        var folder = Directory.CreateTempSubdirectory("old").FullName;
        try
        {
            foreach (var file in Directory.GetFiles(AppContext.BaseDirectory)) File.Copy(file, Path.Combine(folder, Path.GetFileName(file)));
            var library = Path.Combine(folder, "libSDL3.so");
            File.WriteAllText(library, File.ReadAllText(library, Encoding.Latin1).Replace("GLIBC_2.34", "GLIBC_9.99"), Encoding.Latin1);
            using var program = VirtualDisplay.Start(Path.Combine(folder, "Desktop"), "", "--no-servers");
            Assert.Contains("glibc 9.99", program.StandardError.ReadToEnd());
            program.WaitForExit();
            Assert.Equal(1, program.ExitCode);
        }
        finally { Directory.Delete(folder, true); }
    }

    /// <summary>As on thin clients: it said that the machine offers no OpenGL, and waited for a yes to that.</summary>
    [Fact]
    public void AScreenWithoutTheUsualWayToOpenGLIsDrawnOn()
    {
        using var screen = VirtualDisplay.Open(1024, 768, "-extension", "GLX");
        using var program = screen.StartProgram("--no-servers", "--gallery", "widgets", "--seconds", "0.5");
        var ended = program.WaitForExit(60_000);
        if (!ended) program.Kill();
        Assert.True(ended && program.ExitCode == 0, program.StandardError.ReadToEnd());
    }

    /// <summary>The learner did not start that process: it broke down before his eyes where his display or all room was gone.</summary>
    [Theory]
    [InlineData("SDL_VIDEODRIVER=offscreen", true)]
    [InlineData("DISPLAY=:none", false)]
    public void ARehearsalSaysNothing(string place, bool isDone)
    {
        Assert.SkipUnless(OperatingSystem.IsLinux(), "Elsewhere there is none");
        var caches = Directory.CreateTempSubdirectory("caches");
        try
        {
            caches.CreateSubdirectory("Player");
            using var program = VirtualDisplay.Start("env", ":none", $"XDG_CACHE_HOME={caches.FullName}", place, Path.Combine(AppContext.BaseDirectory, "Desktop"), Rehearsal.Word);
            Assert.Equal("", program.StandardError.ReadToEnd());
            program.WaitForExit();
            Assert.Equal((0, isDone), (program.ExitCode, File.Exists(Path.Combine(caches.FullName, "Player", "Rehearsed"))));
        }
        finally { caches.Delete(true); }
    }
}
