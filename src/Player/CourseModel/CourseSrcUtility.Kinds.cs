using System.Xml;
using Engine.Base;
using Engine.Files;

namespace Player.CourseModel;

public sealed partial class CourseSrcUtility
{
    private static readonly string[] ProgramSchemes = ["qvexe://", "vlvr://", "krvr://", "dnvr://"];

    /// <summary>Kinds with their endings, their tags for whole folders, their Chinese names and their icons.</summary>
    private static readonly (SrcType Type, string Endings, string Tag, string Name, string Icon)[] Kinds =
    [
        (SrcType.Undefine, "", "", "未定义", "res-unknown"),
        (SrcType.Course, ".course", "", "课程", "res-course"),
        (SrcType.Subject, ".subject", "", "主题课程", "res-subject"),
        (SrcType.CourseLine, ".courseline", "", "课程线", "res-course-line"),
        (SrcType.Picture, ".png .jpg", "", "图片", "res-picture"),
        (SrcType.Pics, ".pics", "", "图片集", "res-picture-set"),
        (SrcType.Text, ".txt", "", "文本", "res-text"),
        (SrcType.Video, ".mp4 .wmv .avi", "", "视频", "res-video"),
        (SrcType.Audio, ".mp3 .wav .ogg", "", "音频", "res-audio"),
        (SrcType.PPT, ".qvppt", "", "静态幻灯片", "res-slides"),
        (SrcType.WebPage, "", "", "网页", "res-web"),
        (SrcType.InterAni, ".iani .interani", "[iani]", "原理仿真", "res-interactive"),
        (SrcType.SimpleAni, ".sani .simani", "[sani]", "动画仿真", "res-animation"),
        (SrcType.TaskFlow, ".qvw .taskflow", "[qvw]", "实验仿真", "res-task-flow"),
        (SrcType.GeneralTaskFlow, ".gtf", "[gtf]", "实验仿真", "res-task-flow"),
        (SrcType.QuizLib, ".quiz .qzlib .qzx", "", "电子试题", "res-quiz"),
        (SrcType.KMap, ".kmap", "[kmap]", "知识地图", "res-knowledge-map"),
        (SrcType.Struct, ".struct", "[struct]", "结构仿真", "res-structure"),
        (SrcType.CustomScene, ".cuss", "[cuss]", "场景仿真", "res-scene"),
        (SrcType.CustomObj, ".cuso", "[cuso]", "物件仿真", "res-object"),
        (SrcType.Pano, ".pano", "", "全景仿真", "res-panorama"),
        (SrcType.Url, ".html .php .asp", "", "外链地址", "res-link"),
        (SrcType.EXE, ".exe", "", "外部程序", "res-program"),
        (SrcType.UPK, ".assetbundle", "", "资源包", "res-package"),
        (SrcType.Zip, ".rar .zip", "", "压缩包", "res-zip"),
        (SrcType.LocalApp, "", "", "协议本地外接程序", "res-program"),
        (SrcType.PPTXFile, ".ppt .pptx .pps .ppsx", "", Unnamed, Plain),
        (SrcType.DOCXFile, ".doc .docx", "", Unnamed, Plain),
        (SrcType.XLSXFile, ".xls .xlsx", "", Unnamed, Plain),
        (SrcType.CoursePackage, ".cpk .cpkan .cpkwin .cpkweb", "", Unnamed, Plain),
        (SrcType.CourseLinePackage, ".clpk .clpkan .clpkwin .clpkweb", "", Unnamed, Plain),
        (SrcType.SubjectPackage, ".spk .spkan .spkwin .spkweb", "", Unnamed, Plain),
    ];

    private const string Unnamed = "默认", Plain = "res-folder";

    private static readonly Dictionary<string, SrcType> ByEnding =
        Kinds.SelectMany(kind => kind.Endings.Split(' ', StringSplitOptions.RemoveEmptyEntries), (kind, ending) => (ending, kind.Type)).ToDictionary(pair => pair.ending, pair => pair.Type);

    /// <summary>The kind of whatever an address names.</summary>
    public static SrcType ParseType(string path)
    {
        if (path.EndsWith(']') && path.Contains('['))
            return Array.Find(Kinds, kind => kind.Tag.Length > 0 && path.EndsWith(kind.Tag, StringComparison.Ordinal)).Type;
        // A program's address may end like a file that it is given.
        if (Array.Exists(ProgramSchemes, scheme => path.StartsWith(scheme, StringComparison.Ordinal))) return SrcType.LocalApp;
        var name = path;
        if (Address.IsContent(path))
        {
            Log.Info("识别Android本地ASF地址：" + path);
            name = Address.Name(path);
            Log.Info($"{path}的文件名是：{name}，文件类型是：{Address.Ending(name).ToLowerInvariant()}");
        }
        if (ByEnding.TryGetValue(Address.Ending(name).ToLowerInvariant(), out var type)) return type;
        return path.StartsWith("http://", StringComparison.Ordinal) || path.StartsWith("https://", StringComparison.Ordinal) ? SrcType.Url : SrcType.Undefine;
    }

    public static SrcType ParseType(XmlElement element) => element.Name switch
    {
        "subject" => SrcType.Subject,
        "courseLine" => SrcType.CourseLine,
        _ => SrcType.Undefine,
    };

    /// <summary>The name of the line icon for an entry; a thumbnail stands for whose product it is.</summary>
    public static string GetIcon(SrcType type, string? thumbnail) => thumbnail?.ToLowerInvariant() switch
    {
        null or "" => (int)type < Kinds.Length ? Kinds[(int)type].Icon : Plain,
        "qv" => "shield",
        "vl" => "star",
        _ => Plain,
    };

    public static string GetIcon(string url) => GetIcon(ParseType(url), "");

    public static string GetTypeName(SrcType type, string? thumbnail) => thumbnail?.ToLowerInvariant() switch
    {
        null or "" => (int)type < Kinds.Length ? Kinds[(int)type].Name : Unnamed,
        "qv" => "Tolvaro",
        "vl" => "Veltrano",
        _ => "其它",
    };

    public static string GetTypeName(string url) => GetTypeName(ParseType(url), "");

    /// <summary>Whether it arrives as a bundle in a folder for each system.</summary>
    public static bool IsBundleSrc(string url) => ParseType(url) is SrcType.InterAni or SrcType.SimpleAni or SrcType.GeneralTaskFlow
        or SrcType.KMap or SrcType.Struct or SrcType.CustomScene or SrcType.CustomObj;

    /// <summary>Whether it opens in the program, not in the system.</summary>
    public static bool IsStackSrc(QVSrcCell cell) => cell.Type is not (SrcType.EXE or SrcType.UPK or SrcType.Zip);

    public static bool IsCoursesTypeSrc(string url) => ParseType(url) is SrcType.Course or SrcType.Subject or SrcType.CourseLine;

    /// <summary>Gives words in an address their signs back, which would otherwise part its parameters.</summary>
    internal static string ReplaceSpecialCharacter(string url) => url.Replace("#equal#", "=").Replace("#split#", "&");
}
