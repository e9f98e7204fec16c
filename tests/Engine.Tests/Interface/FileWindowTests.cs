/*
 * Works the file window over a temporary folder that holds two visible text files, a picture, a
 * hidden file and a folder within a folder. Show opens a window there and waits for its rows,
 * Choose switches a row on by its name, and the answers gather in one list, with null for a
 * cancelled window. Rows appear some time after a folder is entered, so the tests wait with Until
 * before they read them.
 */
using Engine.Base;
using Engine.Files;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;

namespace Engine.Tests.Interface;

public class FileWindowTests : EngineTest
{
    private readonly string folder = Directory.CreateTempSubdirectory("files").FullName;
    private readonly List<string?> answers = [];

    public FileWindowTests()
    {
        Directory.CreateDirectory(folder + "/课程/更多");
        foreach (var name in new[] { "报告.txt", "表格.csv", "图片.png", ".hidden.txt" }) File.WriteAllText(Path.Combine(folder, name), "");
        Screen.Resize(1920, 1080);
    }

    public override void Dispose()
    {
        base.Dispose();
        Directory.Delete(folder, true);
    }

    private FileWindow Show(FileChoice choice, string name = "")
    {
        // The filter lets .txt and .csv through, so the picture should be missing from the rows
        // wherever this helper is used.
        var window = FileWindow.Show(new(choice, "选择实验报告文件", "确定") { StartFolder = folder, FileName = name, Filters = [new("文本", ".txt", ".csv")] }, (path, _) => answers.Add(path))!;
        Until(() => Rows(window).Length > 0);
        return window;
    }

    private static string[] Rows(FileWindow window) => [.. window.list!.Children.ToArray().Select(row => row.Name)];

    /// <summary>
    /// Switching on the row of a folder enters it, while that of a file only marks it for Accept.
    /// </summary>
    private static void Choose(FileWindow window, string row) => window.list!.Find(row)!.Get<Toggle>()!.IsOn = true;

    [Fact]
    public void AFileIsFoundByItsKindThroughFolders()
    {
        var window = Show(FileChoice.Open);
        // Sorted here because the order of the rows is not what is tested: names without a dot
        // come first, then the files by code point. Neither the picture nor the hidden file may
        // appear.
        Assert.Equal(["课程", "报告.txt", "表格.csv"], Rows(window).OrderBy(row => row.Contains('.')).ThenBy(row => row, StringComparer.Ordinal));
        if (Environment.GetEnvironmentVariable("PICTURES") is { } place)
        {
            Choose(window, "报告.txt");
            Frames(2);
            File.WriteAllBytes(Path.Combine(place, "files.png"), ScreenPicture.Take(new(0.5f, 0.6f, 0.6f)).EncodePng());
        }
        Choose(window, "课程");
        Until(() => Rows(window) is ["更多"]);
        window.GoUp();
        Until(() => Rows(window).Length == 3);
        Choose(window, "报告.txt");
        window.Accept();
        Assert.Equal([Path.Combine(folder, "报告.txt")], answers);
        Frames();
        // The variable still holds the object that was used above, so this comparison asks whether
        // the window has been destroyed.
        Assert.True(window == null);
        Assert.Empty(Errors);
    }

    /// <summary>A report is to go onto a stick, and a headset's learner has no other window.</summary>
    [Fact]
    public void TheOtherDrivesAreFoundAtTheTopOfOne()
    {
        // Drives is static and would stay changed for other tests, so the usual function is kept
        // and put back in finally.
        var (usual, stick) = (FileWindow.Drives, Path.Combine(folder, "课程"));
        try
        {
            FileWindow.Drives = () => [Path.GetPathRoot(folder)!, stick];
            var window = Show(FileChoice.Folder);
            // The stick is an ordinary folder inside the start folder. There its row bears the
            // short name; the full path may appear only at the top, where drives are listed.
            Assert.DoesNotContain(stick, Rows(window));
            while (Path.GetDirectoryName(window.path!.Text) is not null) window.GoUp();
            Until(() => Rows(window).Contains(stick));
            // The drive whose top is shown is not offered again as another one.
            Assert.DoesNotContain(Path.GetPathRoot(folder), Rows(window));
            window.list!.Children.ToArray().Single(row => row.Name == stick).Get<Toggle>()!.IsOn = true;
            Until(() => Rows(window) is ["更多"]);
            window.Accept();
            Assert.Equal([stick], answers);
        }
        finally { FileWindow.Drives = usual; }
    }

    /// <summary>As with accounts that a directory service lends: the window stayed empty, and no way led out of it.</summary>
    [Fact]
    public void WhoHasNoHomeBeginsAtTheTop()
    {
        var home = Environment.GetEnvironmentVariable("HOME");
        try
        {
            // The home now names a folder that does not exist. The variable belongs to the whole
            // process, so finally restores it.
            Environment.SetEnvironmentVariable("HOME", Path.Combine(folder, "gone"));
            // Without this the window could begin at a folder chosen by an earlier test, and the
            // missing home would never be tried.
            FileWindow.ForgetFolder();
            var window = FileWindow.Show(new(FileChoice.Folder, "", ""), (_, _) => { })!;
            Until(() => Rows(window).Length > 0);
        }
        finally { Environment.SetEnvironmentVariable("HOME", home); }
    }

    [Fact]
    public void AFileIsReplacedOnlyAfterASecondYes()
    {
        var window = Show(FileChoice.Save, "报告.txt");
        var (low, _, high, _) = window.accept!.Owner.Get<Rect>()!.WorldCorners;
        ScriptedInput.Move((low.X + high.X) / 2, (low.Y + high.Y) / 2);
        Frames();
        // Who double-clicks has not read the question yet.
        for (var half = 0; half < 2; half++)
        {
            // The first press raises the question and the second comes two frames later, too soon
            // to count as its answer. So the error is still shown and nothing has been answered.
            ScriptedInput.Press();
            ScriptedInput.Release();
            Frames(2);
        }
        Assert.Contains("同名", window.nameField!.Error);
        Assert.Empty(answers);
        // This later Accept is the second yes and hands over the path.
        window.Accept();
        // A name with a slash in it is refused with an error, and the window stays open until it
        // is cancelled.
        window = Show(FileChoice.Save, "a/b");
        window.Accept();
        Assert.NotEmpty(window.nameField!.Error);
        window.Cancel();
        window = Show(FileChoice.Folder);
        Choose(window, "课程");
        window.Accept();
        // In order: the file replaced, null from the cancelled window, and the folder chosen in
        // the third.
        Assert.Equal([Path.Combine(folder, "报告.txt"), null, Path.Combine(folder, "课程")], answers);
        // Who names no folder begins where one was chosen.
        Assert.Equal(answers[^1], FileWindow.Show(new(FileChoice.Folder, "", ""), (_, _) => { })!.path!.Text);
    }

    [Fact]
    public void AmongInstalledFilesTheLearnersOwnShowToo()
    {
        // The start folder now counts as the one of the installed files, and the learner's file is
        // written through Disk. The window has to list both kinds together.
        Folders.Resources = folder;
        Disk.Write(Path.Combine(folder, "我的.txt"), "");
        FileDialog.Ask(new(FileChoice.Open, "选择课程", "打开") { StartFolder = folder, Filters = [new("文本", ".txt")] }, answers.Add);
        // Ask returns no window, so it is looked up in the World once it has rows.
        Until(() => World.First<FileWindow>() is { } shown && Rows(shown).Length > 0);
        var window = World.First<FileWindow>()!;
        Assert.Equal(["课程", "报告.txt", "我的.txt"], Rows(window).OrderBy(row => row.Contains('.')).ThenByDescending(row => row, StringComparer.Ordinal));
        Choose(window, "我的.txt");
        window.Accept();
        Frames(2);
        Assert.Equal([Path.Combine(folder, "我的.txt")], answers);
    }
}
