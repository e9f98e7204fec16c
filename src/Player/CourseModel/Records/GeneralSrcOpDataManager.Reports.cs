using Engine.Base;
using Engine.Files;
using Engine.Hosting;
using Player.Core;

namespace Player.CourseModel.Records;

// Reports as PDF documents. They are made of what the page shows at the call; frames go on meanwhile.
public sealed partial class GeneralSrcOpDataManager
{
    /// <summary>Writes a report to a file, and opens it.</summary>
    public static void GeneralPdfReportFileForPC(string filePath, Capture report, Action? doneAction, Action<string>? failedAction) =>
        GeneralReportBytes(report, bytes =>
        {
            Disk.Write(filePath, bytes);
            Log.Info("PDF generated successfully!");
            doneAction?.Invoke();
            Launcher.Open(filePath);
        }, failedAction);

    public static async void GeneralReportBytes(Capture report, Action<byte[]> doneAction, Action<string>? failedAction)
    {
        try
        {
            using (report) doneAction(await Task.Run(() => PDFUtility.CreatePDFBytes(report)));
        }
        catch (Exception e)
        {
            Log.Error("A report cannot be made into a PDF", e);
            failedAction?.Invoke(e is IOException or UnauthorizedAccessException ? Reason.Of(e) : "报告无法生成");
        }
    }
}
