using Engine.Files;
using Engine.Rendering;
using Engine.Scenes;
using Farweave;
using Player.Bridge;

namespace Player.Tests.Bridge;

/// <summary>What the bridge writes, and what it may delete.</summary>
public sealed class FileOutputTests : PlayerTest
{
    private static string OutFolder => Path.Combine(Folders.Persistent, "FarweaveOut");

    private static T Output<T>(Action<T> setUp) where T : WOutFileBase, new()
    {
        var output = new SceneObject("输出").Add<T>(made =>
        {
            (made.outDirType, made.fileNameWithoutExtName) = (DirType.AppPersistantPath, "读数.1.2");
            setUp(made);
        });
        Frames(2);
        return output;
    }

    private string[] Written => Directory.Exists(OutFolder) ? [.. Directory.GetFiles(OutFolder).Select(path => Path.GetFileName(path)).Where(name => name[0] != '.').Order()] : [];

    [Theory]
    [InlineData("", 1)]
    [InlineData("读数.txt", 2)]
    [InlineData("读数_7.TXT 读数_x.txt 读数_99.png", 8)]
    [InlineData("读数_2147483647.txt", 2147483648)]
    public void ANumberIsOneMoreThanTheHighest(string there, long number)
    {
        foreach (var name in there.Split(' ', StringSplitOptions.RemoveEmptyEntries)) Disk.Write(Path.Combine(OutFolder, name), "");
        Assert.Equal($"{OutFolder.Replace('\\', '/')}/读数_{number}.txt", GeneralUtility.GetTargetFilePath(OutFolder, "读数", SuffixType.Number, "txt"));
    }

    [Fact]
    public void TextsReplaceOneAnotherOrAddLinesAndNeverLoseAFileOfTheSameMoment()
    {
        var texts = Output<WOutTextToTxtFile>(static _ => { });
        texts.Out("旧");
        texts.Out("新");
        texts.Add("加一行");
        Assert.Equal(["读数.txt"], Written);
        Assert.Equal($"新加一行{Environment.NewLine}", File.ReadAllText(Path.Combine(OutFolder, "读数.txt")));
        texts.suffixType = SuffixType.Time;
        for (var i = 0; i < 20; i++) texts.Out("同一毫秒");
        Assert.Equal(21, Written.Length);
        texts.DeleteTargetFile();
        Assert.Equal(20, Written.Length);
    }

    [Fact]
    public void APictureIsWrittenAndTheLearnersCopyTakesThePlaceOfReadOnlyData()
    {
        var pictures = Output<WOutTextureToPngFile>(static made => made.outDirType = DirType.MainSourcePath);
        var events = "";
        pictures.startingEvent.Add(() => events += "(");
        pictures.endedEvent.Add(() => events += ")");
        pictures.Out(null);
        Assert.Equal("", events);
        using var picture = new Texture(new Picture(2, 3));
        pictures.Out(picture);
        Until(() => events == "()");
        Assert.Equal((2, 3), Picture.Decode(Disk.ReadBytes(Path.Combine(Folders.Resources, "FarweaveOut/读数.png"))) is { } read ? (read.Width, read.Height) : default);
        Assert.False(Directory.Exists(Path.Combine(Folders.Resources, "FarweaveOut")));
    }

    [Theory]
    [InlineData(DirType.AppPersistantPath, "FarweaveOut", true)]
    [InlineData(DirType.AppPersistantPath, "a/../FarweaveOut", true)]
    [InlineData(DirType.AppPersistantPath, "", false)]
    [InlineData(DirType.AppPersistantPath, "a/..", false)]
    [InlineData(DirType.AppPersistantPath, "link", false)]
    [InlineData(DirType.AppPersistantPath, "link/inside", false)]
    [InlineData(DirType.AppPersistantPath, "Custom", false)] // the courses that the learner took in
    [InlineData(DirType.Document, "", false)]
    [InlineData(DirType.Absolute, "learner/FarweaveOut", true)]
    [InlineData(DirType.Absolute, "learner/Documents", false)] // one of the folders of every home
    [InlineData(DirType.Absolute, "learner", false)] // and what holds them
    public void OnlyAFolderOfItsOwnIsCleared(DirType type, string path, bool cleared)
    {
        var elsewhere = Directory.CreateDirectory(Path.Combine(LearnerFolder, "elsewhere/inside")).Parent!.FullName;
        File.WriteAllText(Path.Combine(elsewhere, "inside/keep.txt"), "");
        Directory.CreateDirectory(Path.Combine(Folders.Persistent, "Custom"));
        Directory.CreateSymbolicLink(Path.Combine(Folders.Persistent, "link"), elsewhere);
        var output = Output<WOutTextToTxtFile>(made => (made.outDirType, made.middlePath) = (type, type == DirType.Absolute ? path.Replace("learner", LearnerFolder) : path));
        output.Out("x");
        var file = Directory.GetFiles(LearnerFolder, "读数.txt", SearchOption.AllDirectories)[0];
        output.ClearTargetDirectory();
        Assert.Equal(!cleared, File.Exists(file));
        Assert.True(File.Exists(Path.Combine(elsewhere, "inside/keep.txt")));
        Assert.Equal(!cleared, LogLines.Exists(line => line.Text.Contains("不能清空此文件夹")));
    }

    [Fact]
    public void AFolderIsCleared_AlsoIfAWallShowedItsPicturesBefore()
    {
        new SceneObject("墙").Add<DispTexturesDirectoryToRenderers>(static made => made.outDirType = DirType.AppPersistantPath);
        Frames(2);
        var output = Output<WOutTextToTxtFile>(static _ => { });
        output.Out("x");
        output.ClearTargetDirectory();
        Assert.Empty(Written);
    }

    [Fact]
    public void AFolderThatCannotBeMadeOrLiesOutsideIsLoggedAndTheOutputStaysUsable()
    {
        Disk.Write(OutFolder, "a file where the folder should be");
        var ended = 0;
        var blocked = Output<WOutTextToTxtFile>(static _ => { });
        blocked.endedEvent.Add(() => ended++);
        blocked.Out("x");
        File.Delete(OutFolder);
        blocked.Out("y");
        Assert.Equal(["读数.txt"], Written);
        var outside = Output<WOutTextToTxtFile>(static made => made.middlePath = "../outside");
        outside.endedEvent.Add(() => ended++);
        outside.Out("x");
        Assert.False(Directory.Exists(Path.Combine(Folders.Persistent, "../outside")));
        Assert.Equal(3, ended);
    }
}
