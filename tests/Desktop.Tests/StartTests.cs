using System.Text;
using Engine.Files;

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
}
