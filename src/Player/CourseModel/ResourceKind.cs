using System.Xml;
using Player.Controllers;

namespace Player.CourseModel;

/// <summary>
/// All that differs from one kind of resource to the next, a row for each. Whoever does something else for some kinds adds a
/// column and asks for it; nobody else compares kinds.
/// </summary>
public sealed record ResourceKind(SrcType Type, string Name, string Icon)
{
    /// <summary>For what has no name or picture of its own.</summary>
    public const string Unnamed = "默认", PlainIcon = "res-file";

    private static readonly ResourceKind[] Rows =
    [
        new(SrcType.Undefine, "未定义", "res-unknown"),
        new(SrcType.Course, "课程", "res-course")
        {
            Cell = new("CourseCell", "_Course"),
            Endings = [".course"], IsCourse = true, TakesParameters = true,
            Class = new(element => new QVCourse(element), address => new QVCourse(address)),
        },
        new(SrcType.Subject, "主题课程", "res-subject")
        {
            Cell = new("SubjectCell", "_Subject"),
            Endings = [".subject"], Element = "subject", IsCourse = true, TakesParameters = true,
            Class = new(element => new QVSubject(element), address => new QVSubject(address)),
        },
        new(SrcType.CourseLine, "课程线", "res-course-line")
        {
            Cell = new("CourseLineCell", "_CourseLine_"),
            Endings = [".courseline"], Element = "courseLine", IsCourse = true, TakesParameters = true,
            Class = new(element => new QVCourseLine(element), address => new QVCourseLine(address)),
        },
        new(SrcType.Picture, "图片", "res-picture")
        {
            Cell = CellTemplate.Source, Window = "Window_Img",
            Endings = [".png", ".jpg"],
            Class = new(element => new QVPicture(element), address => new QVPicture(address)),
        },
        new(SrcType.Pics, "图片集", "res-picture-set")
        {
            Cell = CellTemplate.Source, Window = "Window_PPT", HasPages = true, ListsPages = true,
            Endings = [".pics"],
            Class = new(element => new QVPics(element), address => new QVPics(address)),
        },
        new(SrcType.Text, "文本", "res-text")
        {
            Cell = CellTemplate.Source, Window = "Window_Text",
            Endings = [".txt"],
            Class = new(element => new QVText(element), address => new QVText(address)),
        },
        new(SrcType.Video, "视频", "res-video")
        {
            Cell = CellTemplate.Source, Window = "Window_Video",
            Endings = [".mp4", ".wmv", ".avi"],
            Class = new(element => new QVVideo(element), address => new QVVideo(address)),
        },
        new(SrcType.Audio, "音频", "res-audio")
        {
            Cell = CellTemplate.Source, Window = "Window_Audio",
            Endings = [".mp3", ".wav", ".ogg"],
            Class = new(element => new QVAudio(element), address => new QVAudio(address)),
        },
        new(SrcType.PPT, "静态幻灯片", "res-slides")
        {
            Cell = CellTemplate.Source, Window = "Window_PPT", HasPages = true,
            Endings = [".qvppt"],
            Class = new(element => new QVPPT(element), address => new QVPPT(address)),
        },
        new(SrcType.WebPage, "网页", "res-web")
        {
            Cell = CellTemplate.Source, Window = "Window_Web", SharesWindow = true,
            Class = new(element => new QVWeb(element), address => new QVWeb(address)),
        },
        new(SrcType.InterAni, "原理仿真", "res-interactive")
        {
            Role = SceneRole.Model, Cell = new("InterAniCell", "_InterAni_"),
            Endings = [".iani", ".interani"], Tag = "[iani]", IsBundle = true, TakesParameters = true,
            Class = new(element => new QVInterAni(element), address => new QVInterAni(address)),
        },
        new(SrcType.SimpleAni, "动画仿真", "res-animation")
        {
            Role = SceneRole.Model, Cell = new("SimpleAniCell", "_SimpleAni_"),
            Endings = [".sani", ".simani"], Tag = "[sani]", IsBundle = true, TakesParameters = true,
            Class = new(element => new QVSimpleAni(element), address => new QVSimpleAni(address)),
        },
        new(SrcType.TaskFlow, "实验仿真", "res-task-flow")
        {
            Role = SceneRole.Room, Cell = new("TaskFlowCell", "_taskFlow"),
            Endings = [".qvw", ".taskflow"], Tag = "[qvw]", SideEnding = ".qvwxml", TakesParameters = true,
            Class = new(element => new QVTaskFlow(element), address => new QVTaskFlow(address)),
        },
        new(SrcType.GeneralTaskFlow, "实验仿真", "res-task-flow")
        {
            Role = SceneRole.Scene, Cell = new("GeneralTaskFlowCell", "_generalTaskFlow"),
            Endings = [".gtf"], Tag = "[gtf]", IsBundle = true, TakesParameters = true,
            Class = new(element => new QVGeneralTaskFlow(element), address => new QVGeneralTaskFlow(address)),
        },
        new(SrcType.QuizLib, "电子试题", "res-quiz")
        {
            Cell = new("QuizCell", "_Quiz"),
            Endings = [".quiz", ".qzlib", ".qzx"],
            Class = new(element => new QVQuiz(element), address => new QVQuiz(address)),
        },
        new(SrcType.KMap, "知识地图", "res-knowledge-map")
        {
            Cell = new("KMapCell", "_KMap"),
            IsMap = true, Endings = [".kmap"], Tag = "[kmap]", IsBundle = true, TakesParameters = true,
            Class = new(element => new QVKnowledgeMap(element), address => new QVKnowledgeMap(address)),
        },
        new(SrcType.Struct, "结构仿真", "res-structure")
        {
            Role = SceneRole.Model, Cell = new("StructCell", "_Struct_"),
            Endings = [".struct"], Tag = "[struct]", IsBundle = true, TakesParameters = true,
            Class = new(element => new QVStruct(element), address => new QVStruct(address)),
        },
        new(SrcType.CustomScene, "场景仿真", "res-scene")
        {
            Role = SceneRole.Scene, Cell = new("CustomSceneCell", "_customScene"),
            StaysAround = true, Endings = [".cuss"], Tag = "[cuss]", IsBundle = true, TakesParameters = true,
            Class = new(element => new QVCustomScene(element), address => new QVCustomScene(address)),
        },
        new(SrcType.CustomObj, "物件仿真", "res-object")
        {
            Role = SceneRole.Model, Cell = new("CustomObjCell", "_customObj"),
            Endings = [".cuso"], Tag = "[cuso]", IsBundle = true, TakesParameters = true,
            Class = new(element => new QVCustomObj(element), address => new QVCustomObj(address)),
        },
        new(SrcType.Pano, "全景仿真", "res-panorama")
        {
            Role = SceneRole.Panorama, Cell = new("PanoCell", "_Pano"),
            Endings = [".pano"], FilesFolder = "_PanoSrc", TakesParameters = true,
            Class = new(element => new QVPano(element), address => new QVPano(address)),
        },
        new(SrcType.Url, "外链地址", "res-link")
        {
            Cell = CellTemplate.Source,
            Endings = [".html", ".php", ".asp"], OpensOutside = true, Class = EntryClass.General,
        },
        new(SrcType.EXE, "外部程序", "res-program") { Endings = [".exe"], Stacks = false, IsProgram = true },
        new(SrcType.UPK, "资源包", "res-package") { Endings = [".assetbundle"], Stacks = false },
        new(SrcType.Zip, "压缩包", "res-zip") { Endings = [".rar", ".zip"], Stacks = false },
        new(SrcType.LocalApp, "协议本地外接程序", "res-program")
        {
            Cell = new("LocalAppCell", "_LocalApp"),
            Class = new(element => new QVLocalApp(element), address => new QVLocalApp(address)),
        },
        new(SrcType.PPTXFile, Unnamed, PlainIcon)
        {
            Cell = CellTemplate.Source,
            Endings = [".ppt", ".pptx", ".pps", ".ppsx"],
            OpensOutside = true,
            Class = new(element => new PPTXFileSrc(element), address => new PPTXFileSrc(address)),
        },
        new(SrcType.DOCXFile, Unnamed, PlainIcon)
        {
            Cell = CellTemplate.Source,
            Endings = [".doc", ".docx"],
            OpensOutside = true,
            Class = new(element => new DOCXFileSrc(element), address => new DOCXFileSrc(address)),
        },
        new(SrcType.XLSXFile, Unnamed, PlainIcon)
        {
            Cell = CellTemplate.Source,
            Endings = [".xls", ".xlsx"],
            OpensOutside = true,
            Class = new(element => new XLSXFileSrc(element), address => new XLSXFileSrc(address)),
        },
        new(SrcType.CoursePackage, Unnamed, PlainIcon) { Endings = [".cpk", ".cpkan", ".cpkwin", ".cpkweb"], IsPackage = true },
        new(SrcType.CourseLinePackage, Unnamed, PlainIcon) { Endings = [".clpk", ".clpkan", ".clpkwin", ".clpkweb"], IsPackage = true },
        new(SrcType.SubjectPackage, Unnamed, PlainIcon) { Endings = [".spk", ".spkan", ".spkwin", ".spkweb"], IsPackage = true },
    ];

    private static readonly Dictionary<SrcType, ResourceKind> ByType = Rows.ToDictionary(kind => kind.Type);

    private static readonly Dictionary<string, ResourceKind> ByEnding =
        Rows.SelectMany(kind => kind.Endings, (kind, ending) => (kind, ending)).ToDictionary(pair => pair.ending, pair => pair.kind);

    /// <summary>In lower case, with their dots.</summary>
    public string[] Endings { get; init; } = [];

    /// <summary>What the name of a whole folder ends with; empty for single files.</summary>
    public string Tag { get; init; } = "";

    /// <summary>The element of a course file that is always of this kind.</summary>
    public string Element { get; init; } = "";

    /// <summary>What makes its entries; none for kinds that are listed but cannot be opened by their address.</summary>
    public EntryClass? Class { get; init; }

    /// <summary>It arrives as a bundle, in a folder for each system.</summary>
    public bool IsBundle { get; init; }

    /// <summary>How the side file of a bundle ends.</summary>
    public string SideEnding { get; init; } = ".xml";

    /// <summary>What it shows lies in a folder beside it, called like it and this.</summary>
    public string FilesFolder { get; init; } = "";

    /// <summary>It opens in the program, above what is open already, and not in the system.</summary>
    public bool Stacks { get; init; } = true;

    /// <summary>It lists other resources: a course, or a part of one in a file of its own.</summary>
    public bool IsCourse { get; init; }

    /// <summary>Its entry reads the parameters behind the address; what is shown as it is has none.</summary>
    public bool TakesParameters { get; init; }

    /// <summary>What it is to the scene in which the learner stands, while it is open.</summary>
    public SceneRole Role { get; init; }

    /// <summary>What shows it in the row of open resources; none as long as nothing here can.</summary>
    public CellTemplate? Cell { get; init; }

    /// <summary>The content window that shows it; empty without one.</summary>
    public string Window { get; init; } = "";

    /// <summary>One window shows all that are open, with a label for each.</summary>
    public bool SharesWindow { get; init; }

    /// <summary>It has pages, whose number is known only when it has been read.</summary>
    public bool HasPages { get; init; }

    /// <summary>Its pages are looked through beside each other, and not shown one after the other as large as can be.</summary>
    public bool ListsPages { get; init; }

    /// <summary>Another program shows it while its cell stands in the row.</summary>
    public bool OpensOutside { get; init; }

    /// <summary>It shows where the resources of a course stand in its matter.</summary>
    public bool IsMap { get; init; }

    /// <summary>A scene that stays around what is opened from it.</summary>
    public bool StaysAround { get; init; }

    /// <summary>Somebody hands it over as one file, to be taken in.</summary>
    public bool IsPackage { get; init; }

    /// <summary>Something stands behind its address, as far as that tells.</summary>
    public bool IsKnown => Type != SrcType.Undefine;

    /// <summary>Another program shows it, whether or not a cell stands for it meanwhile.</summary>
    public bool LeavesProgram => OpensOutside || !Stacks;

    /// <summary>It does on this machine what it likes, so the learner is asked before.</summary>
    public bool IsProgram { get; init; }

    /// <summary>The row of a kind; numbers that a later version has stored count as undefined.</summary>
    public static ResourceKind Of(SrcType type) => ByType.GetValueOrDefault(type) ?? new(type, Unnamed, PlainIcon);

    /// <summary>By the ending of a file, in whatever letters it is written.</summary>
    public static ResourceKind? OfEnding(string ending) => ByEnding.GetValueOrDefault(ending.ToLowerInvariant());

    /// <summary>By the tag that a folder's name ends with.</summary>
    public static ResourceKind? OfTag(string folder) => Array.Find(Rows, kind => kind.Tag.Length > 0 && folder.EndsWith(kind.Tag, StringComparison.Ordinal));

    /// <summary>What something is called that nobody has named. The folder of a bundle has its tag where a file has its ending.</summary>
    public static string NameOf(string url)
    {
        var name = Engine.Files.Address.NameWithoutEnding(url);
        return OfTag(name) is { } kind ? name[..^kind.Tag.Length] : name;
    }

    /// <summary>What an address seems to be.</summary>
    public static ResourceKind OfAddress(string address) => Of(CourseSrcUtility.ParseType(address));

    /// <summary>The kind of what authors hang on parts and tasks, which is no entry.</summary>
    public static ResourceKind OfMedia(object media) => Of(media switch
    {
        ExtText or ExtTextContainer => SrcType.Text,
        ExtPicture or ExtPictureContainer => SrcType.Picture,
        ExtPictures or ExtPicturesContainer => SrcType.Pics,
        ExtAudio or ExtAudioContainer => SrcType.Audio,
        ExtMedia or ExtVideoContainer => SrcType.Video,
        _ => SrcType.Undefine,
    });

    public static ResourceKind? OfElement(string name) => Array.Find(Rows, kind => kind.Element.Length > 0 && kind.Element == name);
}

/// <summary>What an open resource is to the scene: nothing but windows, something in it, or all of it.</summary>
public enum SceneRole
{
    None,

    /// <summary>Comes before the view. Nobody walks about meanwhile.</summary>
    Model,

    /// <summary>Brings a room of its own.</summary>
    Room,

    /// <summary>Takes the place of the scene, which comes back afterwards.</summary>
    Scene,

    /// <summary>Stands around the view.</summary>
    Panorama,
}

/// <summary>The template of a cell, and how its copies are called behind their number.</summary>
public sealed record CellTemplate(string Name, string Suffix)
{
    /// <summary>For all that opens in a window.</summary>
    public static readonly CellTemplate Source = new("SourceCell", "_Source_");
}

/// <summary>Makes the entries of a kind: from an element of a course file, or from an address.</summary>
public sealed record EntryClass(Func<XmlElement, QVSrcCell> FromElement, Func<string, QVSrcCell> FromAddress)
{
    public static readonly EntryClass General = new(element => new QVGeneralSrc(element), address => new QVGeneralSrc(address));
}
