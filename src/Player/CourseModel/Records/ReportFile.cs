using Engine.Base;
using Engine.Files;
using Engine.Hosting;
using Player.Core;

namespace Player.CourseModel.Records;

/// <summary>Reports as files in a folder that the learner chooses.</summary>
public static class ReportFile
{
    /// <param name="failed">Gets an empty reason when no folder was chosen.</param>
    public static void AskForFolder(Action<string> chosen, Action<string>? failed = null) =>
        FileDialog.Ask(new(FileChoice.Folder, Wording.Of("保存报告"), Wording.Of("保存")) { StartFolder = Folders.Desktop }, folder =>
        {
            if (folder is null) failed?.Invoke("");
            else chosen(folder);
        });

    /// <summary>A title as a file can be called on every system.</summary>
    public static string NameOf(string title) => string.Concat(title.Select(letter => "<>:\"/\\|?*".Contains(letter) || letter < ' ' ? '_' : letter));

    /// <summary>How the workbook beside a table is called.</summary>
    public static string WorkbookOf(string table) => Path.ChangeExtension(table, ".xlsx");

    /// <summary>Writes a report and shows the folder; says so if that cannot be done.</summary>
    /// <param name="workbook">The same as a workbook, which is put beside it.</param>
    public static void Save(string report, string file, Action? done = null, Action<string>? failed = null, byte[]? workbook = null)
    {
        try
        {
            Disk.Write(file, report);
            if (workbook is not null) Disk.Write(WorkbookOf(file), workbook);
            TellSaved(file, done);
            Launcher.Open(Path.GetDirectoryName(file)!);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error($"The report cannot be written to {file}", e);
            TellFailed(Reason.Of(e), failed);
        }
    }

    public static void TellSaved(string file, Action? done)
    {
        TipsWinManager.Tell("报告已保存：" + Path.GetFileName(file), TipsKind.Success);
        done?.Invoke();
    }

    public static void TellFailed(string reason, Action<string>? failed)
    {
        TipsWinManager.Tell("保存失败：" + reason, TipsKind.Error);
        failed?.Invoke("保存失败：" + reason);
    }
}
