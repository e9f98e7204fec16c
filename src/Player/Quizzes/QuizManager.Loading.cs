using System.Xml;
using Engine.Base;
using Engine.Net;
using Engine.Scenes;
using Player.Core;
using Player.Media;

namespace Player.Quizzes;

// From the address of a quiz to its questions and the files that they show.
public sealed partial class QuizManager
{
    /// <summary>Whose files lie in the folder of a library, by its name.</summary>
    private readonly Dictionary<string, QuizSheet> unpacked = [];

    /// <summary>They come one after the other, so that what was opened last lies in the folder.</summary>
    private Task<Exception?> unpacking = Task.FromResult<Exception?>(null);

    /// <summary>Goes on when another quiz covers this one.</summary>
    private IEnumerator<IWait?> Load(QuizSheet sheet)
    {
        var (place, list) = (sheet.Address, "");
        if (place.EndsWith(".qzlib", StringComparison.OrdinalIgnoreCase))
        {
            yield return Wait.For(Unpack(sheet, renew: false, text => list = text));
            place = sheet.Trouble.Length == 0 ? $"{QuizUtils.FolderOf(sheet.Name)}/{sheet.Name}.qzx" : "";
        }
        if (place.Length > 0 && list.Length > 0) Read(sheet, list);
        else if (place.Length > 0)
        {
            Log.Info("加载试题：" + place);
            using var load = ResManager.Instance.LoadText(place);
            yield return load;
            if (load.Take() is { } text) Read(sheet, text);
            else
            {
                var rightName = sheet.Archive.Length > 0 ? QuizUtils.NameWithin(sheet.Archive) : null;
                sheet.Trouble = rightName is null ? load.Reason : $"试题文件的名称应为“{rightName}.qzlib”";
                Log.Error($"The questions of {place} cannot be read: {load.Reason}");
            }
        }
        sheet.IsRead = true;
        if (Sheet == sheet) ShowSheet();
    }

    /// <summary>Unpacks a library, over another one of its name if need be. The sheet says if there is trouble.</summary>
    /// <param name="renew">What was kept of a server's library is damaged.</param>
    private IEnumerator<IWait?> Unpack(QuizSheet sheet, bool renew, Action<string>? read = null)
    {
        var (isWeb, archive) = (WebAddress.IsWeb(sheet.Address), sheet.Address);
        if (isWeb)
        {
            using var download = MediaFile.GetMediaFromCache(this, sheet.Address, renew);
            yield return download;
            archive = download.Take() ?? "";
            sheet.Trouble = download.Reason;
        }
        if (archive.Length == 0) yield break;
        // Films and sounds take their time.
        var own = unpacking = unpacking.ContinueWith(_ => QuizUtils.Unpack(archive, sheet.Name, read), TaskScheduler.Default);
        yield return Wait.For(own);
        GameData.Forget(sheet.Name);
        (sheet.Archive, unpacked[sheet.Name]) = (archive, sheet);
        if (own.Result is InvalidDataException && isWeb && !renew) yield return Wait.For(Unpack(sheet, renew: true, read));
        else sheet.Trouble = own.Result switch { null => "", InvalidDataException or NotSupportedException => "试题文件已损坏", var problem => Reason.Of(problem) };
    }

    private static void Read(QuizSheet sheet, string text)
    {
        try { (sheet.List, sheet.PassMark) = (QuizUtils.ParseQuizListInLibFromXml(text), QuizUtils.PassMarkOf(text)); }
        catch (XmlException e)
        {
            sheet.Trouble = "试题文件已损坏";
            Log.Error($"The questions of {sheet.Address} are no usable XML", e);
        }
    }

    /// <summary>Another quiz of the same name lies where this one's pictures were.</summary>
    private IEnumerator<IWait?> BringBack(QuizSheet sheet)
    {
        sheet.IsRead = false;
        yield return Wait.For(Unpack(sheet, renew: false));
        sheet.IsRead = true;
        if (Sheet == sheet) ShowSheet();
    }
}
