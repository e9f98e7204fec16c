/*
 * Puts questions to FileDialog while a ScriptedFileDialog gives prepared answers in turn. Ask
 * takes a callback, and the tests run frames before they look at what it was given.
 */
using Engine.Files;

namespace Engine.Tests.Files;

public class FileDialogTests : EngineTest
{
    private static readonly FileQuestion Save = new(FileChoice.Save, "保存报告", "保存")
    {
        Filters = [new("文本", ".txt"), new("表格", ".csv")],
    };

    private readonly string folder = Directory.CreateTempSubdirectory().FullName;

    public override void Dispose()
    {
        base.Dispose();
        Directory.Delete(folder, true);
    }

    [Fact]
    public void ASavedFileGetsItsEndingAndNeverReplacesWhatNobodyAgreedTo()
    {
        File.WriteAllText(Path.Combine(folder, "old.txt"), "");
        // Four questions use up five answers. "old" gets the ending .txt and so names a file that
        // exists, which makes the dialog ask again; the repeated "old.txt" then counts as
        // agreement. The null stands for a question that is given up.
        var dialog = new ScriptedFileDialog(folder + "/new", folder + "/table.CSV", folder + "/old", folder + "/old.txt", null);
        FileDialog.Driver = dialog;
        var answers = new List<string?>();
        for (var i = 0; i < 4; i++)
        {
            FileDialog.Ask(Save, answers.Add);
            // The callback must not run inside Ask: after the first Ask the count is still 0 and
            // the dialog is open.
            Assert.Equal((i, true), (answers.Count, FileDialog.IsOpen));
            Frames(2);
        }
        Assert.Equal([folder + "/new.txt", folder + "/table.CSV", folder + "/old.txt", null], answers);
        Assert.Equal((folder, "old.txt"), (dialog.Questions[3].StartFolder, dialog.Questions[3].FileName));
        if (OperatingSystem.IsWindows()) return;
        // Here the system has not asked about the file that would be written over.
        FileDialog.Driver = dialog = new(folder + "/OLD.txt", null);
        // OLD.txt differs from the existing file only in its letters, yet it is asked about again
        // under the name old.txt, and the null then ends it.
        FileDialog.Ask(Save, answers.Add);
        Frames(2);
        Assert.Equal(("old.txt", null), (dialog.Questions[^1].FileName, answers[^1]));
    }

    [Fact]
    public void EveryQuestionIsAnsweredOnceEvenWhenItIsDropped()
    {
        // The second Ask drops the first question, which is answered with null. Its "/a" is used
        // up all the same, so the folder question gets "/b".
        FileDialog.Driver = new ScriptedFileDialog("/a", "/b", "/c");
        var answers = new List<string?>();
        FileDialog.Ask(Save, answers.Add);
        FileDialog.Ask(new(FileChoice.Folder, "", ""), answers.Add);
        Frames();
        Assert.Equal([null, "/b"], answers);
        FileDialog.Ask(Save, answers.Add);
        FileDialog.Close();
        Frames();
        Assert.Equal([null, "/b", null], answers);
    }
}
