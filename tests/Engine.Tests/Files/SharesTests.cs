/*
 * Checks how Shares recognises Windows network paths and that Disk refuses those which only
 * content names. Of takes the server and share out of a path, IsOpen compares them with known
 * places, and Open allows a place from then on.
 */
using Engine.Files;

namespace Engine.Tests.Files;

public class SharesTests : EngineTest
{
    /// <summary>
    /// The result is at most server and share, with backslashes, whatever strokes or prefixes came
    /// before. Null means that the path is no share, as for drive letters, http addresses or
    /// doubled strokes further inside.
    /// </summary>
    [Theory]
    [InlineData(@"\\server\share\a.png", @"server\share")]
    [InlineData("//server/share/a.png", @"server\share")]
    [InlineData(@"\/server/share\a.png", @"server\share")]
    [InlineData(@" \\server\share", @"server\share")]
    [InlineData(@"\\server", "server")]
    [InlineData("//server@SSL/DavWWWRoot/a", @"server@SSL\DavWWWRoot")]
    [InlineData("file://server/share/a.png", @"server\share")]
    [InlineData(@"FILE:\\server\share\a.png", @"server\share")]
    [InlineData("file:////server/share/a.png", @"server\share")]
    [InlineData(@"file:///\\server\share\a.png", @"server\share")]
    [InlineData(@"\\?\UNC\server\share\a.png", @"server\share")]
    [InlineData(@"\??\unc\server\share\a.png", @"server\share")]
    [InlineData("//./GLOBALROOT/Device/Mup/server/share", "GLOBALROOT")]
    [InlineData(@"C:\lessons\a.png", null)]
    [InlineData("file:///C:/lessons/a.png", null)]
    [InlineData("file://C:/lessons/a.png", null)]
    [InlineData(@"\\?\C:\lessons\a.png", null)]
    [InlineData("/lessons/a.png", null)]
    [InlineData(@"lessons\\a.png", null)]
    [InlineData("http://server/share/a.png", null)]
    [InlineData("", null)]
    public void AShareIsKnownHoweverItIsWritten(string path, string? share) => Assert.Equal(share, Shares.Of(path));

    /// <summary>
    /// Server and share must both match, but the case of letters does not count: a known path on
    /// the same server with another share opens nothing.
    /// </summary>
    [Theory]
    [InlineData(@"\\School\Lessons\program", true)]
    [InlineData(@"\\?\UNC\school\lessons", true)]
    [InlineData(@"\\school\private", false)]
    [InlineData(@"C:\school\lessons", false)]
    public void WhatLiesBesideTheProgramOrCourseIsOpen(string known, bool isOpen) => Assert.Equal(isOpen, Shares.IsOpen(@"school\lessons", [known]));

    /// <summary>Here such a path leads to this machine, so that what is found shows what would have been asked.</summary>
    [Fact]
    public void WhatOnlyContentNamesIsNotEvenLookedFor()
    {
        var folder = Directory.CreateTempSubdirectory().FullName;
        // The added stroke makes two at the start, so that "/tmp/x/a.txt" is taken for the share
        // tmp\x, though Unix still finds the same file.
        var path = "/" + Path.Combine(folder, "a.txt");
        File.WriteAllText(path, "text");
        // Switches on the rules for Windows on any system. The field is static, so the finally
        // block has to set it back.
        Shares.OfWindows = true;
        try
        {
            // The file is there, so null and false can only mean that the path was refused.
            Assert.Equal((null, false), (Disk.Find(path), Disk.Exists(path.Replace('/', '\\'))));
            Assert.ThrowsAny<IOException>(() => Disk.ReadText(path));
            Assert.ThrowsAny<IOException>(() => Disk.Write(path, ""));
            Assert.Empty(Disk.Names("/" + folder));
            // Opening the folder is enough for the files in it, and the read that failed before
            // now succeeds.
            Shares.Open("/" + folder);
            Assert.Equal("text", Disk.ReadText(path));
        }
        finally
        {
            Shares.OfWindows = OperatingSystem.IsWindows();
            Directory.Delete(folder, true);
        }
    }
}
