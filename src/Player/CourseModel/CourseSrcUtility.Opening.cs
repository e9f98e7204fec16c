using System.Xml;
using Engine.Files;
using Engine.Hosting;
using Engine.Routines;
using Player.Core;

namespace Player.CourseModel;

public sealed partial class CourseSrcUtility
{
    /// <summary>The entry for an element: its class follows its kind.</summary>
    /// <param name="oriUrl">Tells the kind of an element without an address.</param>
    public static QVSrcCell MakeSrcCell(XmlElement element, string oriUrl)
    {
        if (ReplaceSpecialCharacter(element.GetAttribute("url")) is { Length: > 0 } own) oriUrl = own;
        var type = oriUrl.Length > 0 ? ParseType(oriUrl.Replace('\\', '/')) : ParseType(element);
        return type switch
        {
            SrcType.Course => new QVCourse(element),
            SrcType.Subject => new QVSubject(element),
            SrcType.CourseLine => new QVCourseLine(element),
            SrcType.Picture => new QVPicture(element),
            SrcType.Pics => new QVPics(element),
            SrcType.Text => new QVText(element),
            SrcType.Video => new QVVideo(element),
            SrcType.Audio => new QVAudio(element),
            SrcType.PPT => new QVPPT(element),
            SrcType.WebPage => new QVWeb(element),
            SrcType.InterAni => new QVInterAni(element),
            SrcType.SimpleAni => new QVSimpleAni(element),
            SrcType.TaskFlow => new QVTaskFlow(element),
            SrcType.GeneralTaskFlow => new QVGeneralTaskFlow(element),
            SrcType.QuizLib => new QVQuiz(element),
            SrcType.KMap => new QVKnowledgeMap(element),
            SrcType.Struct => new QVStruct(element),
            SrcType.CustomScene => new QVCustomScene(element),
            SrcType.CustomObj => new QVCustomObj(element),
            SrcType.Pano => new QVPano(element),
            SrcType.LocalApp => new QVLocalApp(element),
            SrcType.PPTXFile => new PPTXFileSrc(element),
            SrcType.DOCXFile => new DOCXFileSrc(element),
            SrcType.XLSXFile => new XLSXFileSrc(element),
            _ => new QVGeneralSrc(element),
        };
    }

    /// <summary>The entry for a thing of the library, made once for each id.</summary>
    public QVSrcCell MakeSrcCell(string url, string id, string name, string intro)
    {
        if (dicFromIDToSrcCell.TryGetValue(id, out var known) && known is not null) return known;
        var document = new XmlDocument();
        var element = document.CreateElement("src");
        document.AppendChild(element);
        element.SetAttribute("id", id);
        element.SetAttribute("name", name);
        element.SetAttribute("url", url);
        if (intro.Length > 0) element.AppendChild(document.CreateElement("intro"))!.InnerText = intro;
        var made = MakeSrcCell(element, "");
        dicFromIDToSrcCell[id] = made;
        return made;
    }

    /// <summary>Opens whatever an address names.</summary>
    public static void GeneralLoad(string targetSrcUrl, string targetSrcPara = "")
    {
        if (string.IsNullOrEmpty(targetSrcUrl))
        {
            Log.Info("string .IsNullOrEmpty ( targetSrcUrl)");
            return;
        }
        var address = $"{targetSrcUrl}|{targetSrcPara}";
        var type = ParseType(targetSrcUrl);
        QVSrcCell? cell = type switch
        {
            SrcType.Course => new QVCourse(address),
            SrcType.Subject => new QVSubject(address),
            SrcType.CourseLine => new QVCourseLine(address),
            SrcType.InterAni => new QVInterAni(address),
            SrcType.SimpleAni => new QVSimpleAni(address),
            SrcType.TaskFlow => new QVTaskFlow(address),
            SrcType.GeneralTaskFlow => new QVGeneralTaskFlow(address),
            SrcType.KMap => new QVKnowledgeMap(address),
            SrcType.Struct => new QVStruct(address),
            SrcType.CustomScene => new QVCustomScene(address),
            SrcType.CustomObj => new QVCustomObj(address),
            SrcType.Pano => new QVPano(address),
            SrcType.Picture => new QVPicture(targetSrcUrl),
            SrcType.Pics => new QVPics(targetSrcUrl),
            SrcType.Text => new QVText(targetSrcUrl),
            SrcType.Video => new QVVideo(targetSrcUrl),
            SrcType.Audio => new QVAudio(targetSrcUrl),
            SrcType.PPT => new QVPPT(targetSrcUrl),
            SrcType.QuizLib => new QVQuiz(targetSrcUrl),
            SrcType.Url => new QVGeneralSrc(targetSrcUrl),
            SrcType.LocalApp => new QVLocalApp(targetSrcUrl),
            SrcType.PPTXFile => new PPTXFileSrc(targetSrcUrl),
            SrcType.DOCXFile => new DOCXFileSrc(targetSrcUrl),
            SrcType.XLSXFile => new XLSXFileSrc(targetSrcUrl),
            _ => null,
        };
        if (cell is not null)
        {
            GeneralSourceViewAPI.Instance.OpenQVSrcCell(cell, null, null);
            return;
        }
        TipsWinManager.Tell("暂时不支持该类型的资源");
        Log.Info($"暂时不支持该类型的资源： {type}");
    }

    /// <summary>Hands an entry to the system that the program does not open itself.</summary>
    public static void OpenUnstackSrc(QVSrcCell entry) =>
        Launcher.Open(Address.Resolve(Folders.Resources, entry.Url));

    public static void OpenUnstackSrc(string srcUrl)
    {
        TipsWinManager.Tell("资源已在外部打开。");
        Launcher.Open(Address.Resolve(Folders.Resources, srcUrl));
    }

    /// <summary>Runs an action in the next frame, whoever asked for it may be gone by then.</summary>
    public static IEnumerator<IWait?> InvokeAction(Action? action)
    {
        yield return null;
        action?.Invoke();
        yield return null;
    }
}
