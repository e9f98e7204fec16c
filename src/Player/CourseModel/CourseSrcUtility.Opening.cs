using System.Xml;
using Engine.Base;
using Engine.Files;
using Engine.Hosting;
using Engine.Scenes;
using Player.Core;

namespace Player.CourseModel;

public sealed partial class CourseSrcUtility
{
    /// <summary>The kinds that can be opened by their address; any other entry is a `QVGeneralSrc` for lists.</summary>
    private static readonly Dictionary<SrcType, (Func<XmlElement, QVSrcCell> FromElement, Func<string, QVSrcCell> FromAddress)> Classes = new()
    {
        [SrcType.Course] = (element => new QVCourse(element), address => new QVCourse(address)),
        [SrcType.Subject] = (element => new QVSubject(element), address => new QVSubject(address)),
        [SrcType.CourseLine] = (element => new QVCourseLine(element), address => new QVCourseLine(address)),
        [SrcType.Picture] = (element => new QVPicture(element), address => new QVPicture(address)),
        [SrcType.Pics] = (element => new QVPics(element), address => new QVPics(address)),
        [SrcType.Text] = (element => new QVText(element), address => new QVText(address)),
        [SrcType.Video] = (element => new QVVideo(element), address => new QVVideo(address)),
        [SrcType.Audio] = (element => new QVAudio(element), address => new QVAudio(address)),
        [SrcType.PPT] = (element => new QVPPT(element), address => new QVPPT(address)),
        [SrcType.WebPage] = (element => new QVWeb(element), address => new QVWeb(address)),
        [SrcType.InterAni] = (element => new QVInterAni(element), address => new QVInterAni(address)),
        [SrcType.SimpleAni] = (element => new QVSimpleAni(element), address => new QVSimpleAni(address)),
        [SrcType.TaskFlow] = (element => new QVTaskFlow(element), address => new QVTaskFlow(address)),
        [SrcType.GeneralTaskFlow] = (element => new QVGeneralTaskFlow(element), address => new QVGeneralTaskFlow(address)),
        [SrcType.QuizLib] = (element => new QVQuiz(element), address => new QVQuiz(address)),
        [SrcType.KMap] = (element => new QVKnowledgeMap(element), address => new QVKnowledgeMap(address)),
        [SrcType.Struct] = (element => new QVStruct(element), address => new QVStruct(address)),
        [SrcType.CustomScene] = (element => new QVCustomScene(element), address => new QVCustomScene(address)),
        [SrcType.CustomObj] = (element => new QVCustomObj(element), address => new QVCustomObj(address)),
        [SrcType.Pano] = (element => new QVPano(element), address => new QVPano(address)),
        [SrcType.Url] = (element => new QVGeneralSrc(element), address => new QVGeneralSrc(address)),
        [SrcType.LocalApp] = (element => new QVLocalApp(element), address => new QVLocalApp(address)),
        [SrcType.PPTXFile] = (element => new PPTXFileSrc(element), address => new PPTXFileSrc(address)),
        [SrcType.DOCXFile] = (element => new DOCXFileSrc(element), address => new DOCXFileSrc(address)),
        [SrcType.XLSXFile] = (element => new XLSXFileSrc(element), address => new XLSXFileSrc(address)),
    };

    /// <summary>The entry for an element: its class follows its kind.</summary>
    /// <param name="oriUrl">Tells the kind of an element without an address.</param>
    public static QVSrcCell MakeSrcCell(XmlElement element, string oriUrl)
    {
        if (ReplaceSpecialCharacter(element.GetAttribute("url")) is { Length: > 0 } own) oriUrl = own;
        var type = oriUrl.Length > 0 ? ParseType(oriUrl.Replace('\\', '/')) : ParseType(element);
        return Classes.TryGetValue(type, out var made) ? made.FromElement(element) : new QVGeneralSrc(element);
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
        var type = ParseType(targetSrcUrl);
        if (Classes.TryGetValue(type, out var made))
        {
            var address = TakesParameters(type) ? $"{targetSrcUrl}|{targetSrcPara}" : targetSrcUrl;
            GeneralSourceViewAPI.Instance.OpenQVSrcCell(made.FromAddress(address), null, null);
            return;
        }
        TipsWinManager.Tell("暂时不支持该类型的资源");
        Log.Info($"暂时不支持该类型的资源： {type}");
    }

    /// <summary>Courses and 3D resources read their parameters; what is shown as it is has none.</summary>
    private static bool TakesParameters(SrcType type) =>
        type is SrcType.Course or SrcType.Subject or SrcType.CourseLine or SrcType.InterAni or SrcType.SimpleAni or SrcType.TaskFlow
            or SrcType.GeneralTaskFlow or SrcType.KMap or SrcType.Struct or SrcType.CustomScene or SrcType.CustomObj or SrcType.Pano;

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
