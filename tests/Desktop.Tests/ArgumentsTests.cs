namespace Desktop.Tests;

/// <summary>What the program says of its arguments, without a window.</summary>
public sealed class ArgumentsTests
{
    [Theory]
    [InlineData(0, "--pack-courses FOLDER TARGET", "--help")]
    [InlineData(0, "widgets", "--gallery")]
    [InlineData(1, "did you mean --rig?", "--rigg", "PicoVR")]
    [InlineData(1, "PicoVR", "--rig", "Pico")]
    [InlineData(1, "What comes after --camera is missing", "--camera", "--no-servers")]
    [InlineData(1, "such as 1600x900", "--size", "1600")]
    [InlineData(1, "There is no page widget; did you mean widgets?", "--gallery", "widget")]
    public void WhatIsAskedForOrWrongIsPrinted(int code, string printed, params string[] arguments)
    {
        var (ended, told) = Run(arguments);
        Assert.Contains(printed, told);
        Assert.Equal(code, ended);
    }

    [Fact]
    public void AFileMayBeCalledLikeWhatAPlatformHandsOver()
    {
        var folder = Directory.CreateTempSubdirectory("arguments");
        try
        {
            var picture = Path.Combine(folder.FullName, "new", "seen.png");
            File.WriteAllText(Path.Combine(folder.FullName, "F=ma&x=1.txt"), "力等于质量乘以加速度");
            var (ended, told) = Run("--no-servers", Path.Combine(folder.FullName, "F=ma&x=1.txt"), "--size", "1024x600", "--seconds", "3", "--picture", Path.GetRelativePath(Path.GetTempPath(), picture));
            Assert.Equal((0, true), (ended, File.Exists(picture)));
            Assert.DoesNotContain("Warning", told);
        }
        finally { folder.Delete(true); }
    }

    private static (int Code, string Told) Run(params string[] arguments)
    {
        using var program = VirtualDisplay.StartUnseen(arguments);
        var errors = program.StandardError.ReadToEndAsync();
        var text = program.StandardOutput.ReadToEnd() + errors.Result;
        program.WaitForExit();
        return (program.ExitCode, text);
    }
}
