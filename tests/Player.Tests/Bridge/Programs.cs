namespace Player.Tests.Bridge;

/// <summary>Programs of the machine that play the other side.</summary>
internal static class Programs
{
    /// <summary>Skips the test where one is missing.</summary>
    public static void Need(string program)
    {
        var folders = (Environment.GetEnvironmentVariable("PATH") ?? "").Split(Path.PathSeparator);
        Assert.SkipUnless(folders.Any(folder => File.Exists(Path.Combine(folder, program))), "This machine has no " + program);
    }
}
