using System.Globalization;
using System.Xml;
using System.Xml.Linq;
using Engine.Base;
using Engine.Content;
using Engine.Files;
using Engine.Hosting;
using Engine.Rendering;
using Engine.Video;
using LocalServer;
using Player.Controllers;
using Player.Core;
using Player.CourseModel;
using Player.Hub;
using Player.Shell;

namespace Desktop;

/// <summary>
/// Arguments: launch arguments such as "ext=ilabx&amp;src=123", or a bundle, or an author's folder with a bundle.xml, to
/// open in place of the start scene; --gallery widgets shows what the interface is made of, --gallery alone lists all
/// such pages; --no-servers leaves the sample servers off;
/// --camera FILM shows a film in place of the machine's cameras;
/// --rig NAME gives it other hardware than its scenes are set up for, the names being those of InteractiveType;
/// --size 1600x900; --seconds N ends the program by itself; --picture FILE saves its last frame;
/// --first-page prints "ready" and ends as soon as the start screen, or a page of the gallery, can be used.
/// "--pack FOLDER... TARGET" only packs bundles, "--pack-courses FOLDER TARGET" the sample courses.
/// </summary>
internal static class Program
{
    private const string Title = "虚拟仿真资源平台";

    private static readonly string GalleryFolder = Path.Combine(Folders.Resources, "gallery");

    private static bool toldVoiceless;

    private static int Main(string[] args)
    {
        Terminal.Attach();
        if (args.FirstOrDefault() == "--pack") return Pack(args[1..]);
        if (args is ["--gallery"]) return ListGallery();
        if (args is ["--pack-courses", var courses, var target]) return PackCourses(courses, target);
        var seconds = double.Parse(After("--seconds") ?? "Infinity", CultureInfo.InvariantCulture);
        var first = args.FirstOrDefault() is { } argument && !argument.StartsWith("--") ? argument : "";
        var hardware = InteractiveType.None;
        // Scenes know "None", too: without a rig nobody sees anything.
        if (After("--rig") is { } rig && (!Enum.TryParse(rig, out hardware) || hardware == InteractiveType.None))
        {
            Console.Error.WriteLine($"There is no rig {rig}. There are: {string.Join(", ", Enum.GetNames<InteractiveType>().Where(static name => name != nameof(InteractiveType.None)))}");
            return 1;
        }
        var page = After("--gallery");
        if (page is not null && !File.Exists(Path.Combine(GalleryFolder, page + ".xml")))
        {
            Console.Error.WriteLine($"There is no page {page}; --gallery alone lists them");
            return 1;
        }
        // Several screens share one window, as wide as all of them.
        var size = (After("--size") ?? (hardware != InteractiveType.None && Devices.Of(hardware).Displays is > 1 and var displays ? $"1500x{1500 * 9 / 16 / displays}" : "1600x900")).Split('x');
        Log.ToConsole = false;
        Log.Written += Terminal.Tell;
        using var log = new LogFile();
        // Other threads end the program without passing the handler below.
        AppDomain.CurrentDomain.UnhandledException += (_, e) => TellEnd((Exception)e.ExceptionObject, log);
        using var servers = new SampleServers(Path.Combine(AppContext.BaseDirectory, "content"), Terminal.Say, Path.Combine(Folders.Persistent, "SampleServers", "accounts.json")) { Voiceless = () => MainThread.Post(TellVoiceless) };
        var provides = !args.Contains("--no-servers");
        // While the window opens, other cores prepare what is needed next.
        var isResource = page is null && first != "" && !first.Contains('=');
        if (isResource) first = Path.TrimEndingDirectorySeparator(Path.GetFullPath(first));
        Store.ReadAhead(page is null ? BuiltInScenes.PathOf(isResource ? 1 : 0) : $"gallery/{page}.xml");
        if (isResource && Directory.Exists(first)) Bundle.ReadAhead(first);
        Task.Run(() => Engine.Interface.Fonts.Face(isBold: false));
        // What is opened from a folder lies here.
        if (provides && page is null && !isResource)
        {
            Task.Run(() =>
            {
                SystemSetting.ProvideServersEarly(servers.Provide);
                servers.AnswerOnce();
            });
        }
        try
        {
            using var window = Window.Open(Title, int.Parse(size[0]), int.Parse(size[1]));
            App.Start(new() { Window = window });
            if (provides) Launch.Current.ProvideServers = servers.Provide;
            WebCamera.Filmed = After("--camera");
            Launch.Current.Rig = After("--rig") ?? "";
            if (first.Contains('=')) SystemSetting.Args = first;
            if (page is not null) SceneLoad.Start(Store.Source, $"gallery/{page}.xml");
            else if (first == SystemSetting.Args) BuiltInScenes.Load(0);
            else Open(first);
            if (args.Contains("--first-page")) RunToFirstPage();
            else App.Run(seconds);
            if (After("--picture") is { } file) File.WriteAllBytes(file, Graphics.Capture()!.EncodePng());
            App.Stop();
            return 0;
        }
        catch (Exception e)
        {
            TellEnd(e, log);
            return 1;
        }

        string? After(string option) => Array.IndexOf(args, option) is >= 0 and var at && at + 1 < args.Length ? args[at + 1] : null;
    }

    private static void RunToFirstPage()
    {
        while (!App.QuitRequested && !IsThere()) App.Run(double.Epsilon);
        Console.WriteLine("ready");

        static bool IsThere()
        {
            var cover = PlatformLoadingUI.Instance;
            return SceneLoad.Current != "" && !Graphics.IsSceneArriving && (cover == null || !cover.uiGObj.Active || !cover.canvasGroup.BlocksPointers);
        }
    }

    /// <summary>Said once: every sentence of an answer is read by itself.</summary>
    private static void TellVoiceless()
    {
        if (!toldVoiceless) TipsWinManager.Tell("这台电脑上没有朗读用的语音，这个回答只有文字");
        toldVoiceless = true;
    }

    private static void TellEnd(Exception e, LogFile log)
    {
        Log.Error("The program ends", e);
        // What the machine lacks is told in words for the learner.
        var missing = e as MissingException;
        var (chinese, english) = (missing?.Message ?? $"程序出错，需要关闭：{e.Message}", missing?.English ?? $"The program has to close because of an error: {e.Message}");
        Window.ShowProblem((Title, $"{chinese}\n\n日志：{log.Path}"), ("Player", $"{english}\n\nLog: {log.Path}"));
    }

    private static int ListGallery()
    {
        foreach (var page in Directory.GetFiles(GalleryFolder, "*.xml", SearchOption.AllDirectories).Order()) Console.WriteLine(Path.GetRelativePath(GalleryFolder, page)[..^4].Replace('\\', '/'));
        return 0;
    }

    private static void Open(string path)
    {
        var isThere = Path.Exists(path);
        if (!ResourceKind.OfAddress(path).IsKnown || !isThere)
        {
            var start = BuiltInScenes.Load(0);
            while (!start.IsDone && !App.QuitRequested) App.Frame();
            App.Frame();
            TipsWinManager.Tell(isThere ? $"“{Path.GetFileName(path)}”不是可以打开的资源" : $"没有找到“{Path.GetFileName(path)}”", TipsKind.Warning, seconds: 8);
            Log.Warn(isThere ? $"This cannot be opened: {path}" : $"There is nothing at {path}");
            return;
        }
        Launch.Current.IsBoundLocally = true;
        if (Directory.Exists(path)) Launch.Current.AuthorsFolder = path;
        // What its author takes from the server lies beside it here.
        Installation.Current.StaticRoot = Path.GetDirectoryName(path)!;
        BuiltInScenes.AddMain();
        if (Directory.Exists(path)) ShowMistakes(path);
        if (ResourceKind.OfAddress(path).IsPackage) CourseSrcUtility.instance!.ImportCustomPackage(path, Show, null);
        else Show(path);

        static void Show(string address)
        {
            var hub = ActiveSrcListManager.Instance!;
            hub.LoadSrcByUrlName(address, NameOf(address), "", null, null);
            // What these list lies beside them, unless they say where.
            if (hub.CurActiveSrcCell is (QVSubject or QVCourseLine) and var list) list.SetUrlPrefix(Path.GetDirectoryName(address)!);
        }
    }

    /// <summary>Whoever works on a lesson looks at its window, not at the terminal.</summary>
    private static void ShowMistakes(string folder)
    {
        const int most = 10, letters = 800;
        var mistakes = new List<string>();
        void Take(LogEntry entry)
        {
            if (entry.Level == LogLevel.Error && !mistakes.Contains(entry.Text)) mistakes.Add(entry.Text);
        }
        Log.Written += Take;
        try { Packer.Check(folder, opensNext: true); }
        finally { Log.Written -= Take; }
        if (mistakes.Count == 0 || MsgWinManager.Instance == null) return;
        // The window grows with its text, and its button must stay on the screen.
        var (shown, left) = (new List<string>(), letters);
        foreach (var mistake in mistakes.Take(most))
        {
            if (shown.Count > 0 && mistake.Length > left) break;
            shown.Add(mistake.Length > left ? mistake[..left] + " …" : mistake);
            left -= mistake.Length;
        }
        var more = mistakes.Count > shown.Count ? $"\n…… {mistakes.Count - shown.Count}" : "";
        MsgWinManager.Instance.ShowMsg(string.Join('\n', shown) + more);
    }

    /// <summary>What an author calls the lesson in his folder; without that it is called like the folder.</summary>
    private static string NameOf(string path)
    {
        try { return (string?)XElement.Load(Path.Combine(path, "bundle.xml")).Attribute("name") ?? ""; }
        catch (Exception e) when (e is IOException or XmlException) { return ""; }
    }

    /// <summary>
    /// Courses, their maps, which are bundles beside the folder of the courses, and a package of each course with its lessons.
    /// </summary>
    private static int PackCourses(string courses, string target)
    {
        var authored = new AuthoredCourses(courses, text => Log.Error(text));
        SampleCourses.Pack(authored, target);
        var bundles = Path.GetDirectoryName(Path.GetFullPath(target))!;
        var maps = Directory.CreateTempSubdirectory("maps").FullName;
        try
        {
            var result = Pack([.. SampleMaps.Write(authored, maps), .. authored.Lessons.Where(lesson => IsOlder(Path.Combine(bundles, Path.GetFileName(lesson)), Path.GetDirectoryName(lesson)!)), bundles]);
            SampleCourses.WritePackages(authored, target, Console.WriteLine);
            return authored.Mistakes > 0 ? 1 : result;
        }
        finally { Directory.Delete(maps, recursive: true); }
    }

    /// <summary>Whether a packed lesson is missing or older than anything that it may be made of. The build has just packed all of them.</summary>
    private static bool IsOlder(string packed, string content) =>
        !Directory.Exists(packed) || Newest(packed) < Newest(content);

    private static DateTime Newest(string folder) => Directory.EnumerateFiles(folder, "*", SearchOption.AllDirectories).Where(file => !file.Contains("/obj/") && !file.Contains("\\obj\\")).Max(File.GetLastWriteTimeUtc);

    private static int Pack(string[] folders)
    {
        App.Start(new());
        var mistakes = folders[..^1].Sum(folder => Packer.Pack(folder, folders[^1]));
        App.Stop();
        return mistakes == 0 ? 0 : 1;
    }
}
