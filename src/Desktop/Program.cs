using System.Runtime;
using System.Runtime.InteropServices;
using System.Text;
using System.Text.RegularExpressions;
using Engine.Base;
using Engine.Content;
using Engine.Files;
using Engine.Hosting;
using Engine.Rendering;
using Engine.Video;
using LocalServer;
using Player.Core;
using Player.Shell;

namespace Desktop;

/// <summary>The program. What it can be told is listed by <see cref="Arguments.Help"/>.</summary>
internal static class Program
{
    private const string Title = "虚拟仿真资源平台";

    private static readonly string GalleryFolder = Path.Combine(Folders.Resources, "gallery");

    private static bool toldVoiceless;

    private static int Main(string[] args)
    {
        NativeStores.Share();
        if (args is [Rehearsal.Word])
        {
            Rehearsal.Run();
            return 0;
        }
        if (args is ["--pack" or "--pack-courses" or "--pack-update" or "--help" or "-h", ..]) return Print(args);
        var pages = args.Contains("--gallery") ? GalleryPages : [];
        var told = new Arguments(args, pages);
        if (told.Problem is not null || told.ListsPages)
        {
            Terminal.Attach();
            if (told.Problem is not null) Console.Error.WriteLine(told.Problem);
            else foreach (var page in pages) Console.WriteLine(page);
            return told.Problem is null ? 0 : 1;
        }
        // A stick or a share from which it was started can be taken out.
        Directory.SetCurrentDirectory(AppContext.BaseDirectory);
        return Run(told);
    }

    /// <summary>What opens no window.</summary>
    private static int Print(string[] args)
    {
        Terminal.Attach();
        try
        {
            switch (args)
            {
                case ["--pack", _, _, ..]: return Packing.Pack(args[1..]);
                case ["--pack-courses", var courses, var target]: return Packing.PackCourses(courses, target);
                case ["--pack-update", var key, var published]: return Packing.PackUpdate(key, published);
                default:
                    Console.WriteLine(Arguments.Help.ReplaceLineEndings());
                    return args[0].StartsWith("--pack") ? 1 : 0;
            }
        }
        // The target's share is away, or another program holds a course.
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Console.Error.WriteLine("Error: " + e.Message);
            return 1;
        }
    }

    private static void ShowIcon(Window window)
    {
        using var icon = typeof(Program).Assembly.GetManifestResourceStream("Player.ico")!;
        window.SetIcon(icon);
    }

    private static int Run(Arguments told)
    {
        Terminal.Leave();
        RememberCompiled();
        Log.ToConsole = false;
        Log.Written += Terminal.Tell;
        using var log = new LogFile();
        // Other threads end the program without passing the handler below.
        AppDomain.CurrentDomain.UnhandledException += (_, e) => TellEnd((Exception)e.ExceptionObject, log);
        using var servers = new SampleServers(Path.Combine(AppContext.BaseDirectory, "content"), Terminal.Say, Path.Combine(Folders.Persistent, "SampleServers", "accounts.json")) { Voiceless = () => MainThread.Post(TellVoiceless) };
        if (WhyNothingDraws() is { } reason)
        {
            TellEnd(reason, log);
            return 1;
        }
        // While the window opens, other cores prepare what is needed next.
        Store.ReadAhead(told.Page is null ? BuiltInScenes.PathOf(told.IsResource ? 1 : 0) : $"gallery/{told.Page}.xml");
        if (told.IsResource && Opening.IsAuthors(told.First)) Bundle.ReadAhead(told.First);
        Task.Run(() => Engine.Interface.Fonts.Face(isBold: false));
        // What is opened from a folder lies here.
        if (told is { ProvidesServers: true, Page: null, IsResource: false })
        {
            Task.Run(() =>
            {
                SystemSetting.ProvideServersEarly(servers.Provide);
                servers.AnswerOnce();
            });
        }
        try
        {
            using var window = Window.Open(Title, told.Size.Width, told.Size.Height);
            if (!OperatingSystem.IsWindows()) ShowIcon(window);
            App.Start(new() { Window = window });
            using var ends = new SystemEnd();
            if (told.ProvidesServers) Launch.Current.ProvideServers = servers.Provide;
            WebCamera.Filmed = told.Film;
            Launch.Current.Rig = told.Rig;
            if (!told.IsResource) SystemSetting.Args = told.First;
            if (told.Page is not null) SceneLoad.Start(Store.Source, $"gallery/{told.Page}.xml");
            else if (told.IsResource) Opening.Open(told.First);
            else BuiltInScenes.Load(0);
            if (double.IsPositiveInfinity(told.Seconds) && !told.EndsAtFirstPage) Rehearsal.Begin();
            if (told.EndsAtFirstPage) RunToFirstPage();
            else App.Run(told.Seconds);
            if (told.Picture is { } file && (told.SceneWidth > 0 ? Graphics.CaptureScene(told.SceneWidth) : Graphics.Capture()) is { } last)
            {
                Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(file))!);
                File.WriteAllBytes(file, Address.Ending(file).ToLowerInvariant() is ".jpg" or ".jpeg" ? last.EncodeJpeg(85) : last.EncodePng());
            }
            App.Stop();
            return 0;
        }
        catch (Exception e)
        {
            TellEnd(e, log);
            return 1;
        }
    }

    /// <summary>
    /// The runtime notes what it has to compile though it was compiled ahead. The next run does that beside the rest, before it is
    /// needed: in the frame in which a scene wakes it took a third of the time.
    /// </summary>
    private static void RememberCompiled()
    {
        const string name = "Compiled";
        var folder = Path.GetDirectoryName(Folders.Persistent)!;
        try
        {
            Directory.CreateDirectory(folder);
            ProfileOptimization.SetProfileRoot(folder);
            ProfileOptimization.StartProfile(name);
            // It is in memory now, and written anew. Some damage ends the program, which would never start again.
            File.Delete(Path.Combine(folder, name));
            // Else that comes only when the program ends, and many machines are switched off with it open.
            Task.Delay(TimeSpan.FromMinutes(10)).ContinueWith(static _ => ProfileOptimization.StartProfile(null));
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { /* It only takes longer. */ }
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

    /// <summary>Why a Linux cannot load what draws: a bare one lacks libraries, and an old one has them, but too old.</summary>
    private static MissingException? WhyNothingDraws()
    {
        if (!OperatingSystem.IsLinux()) return null;
        try
        {
            // The first one needs nothing but what is never missing.
            foreach (var name in new[] { "SDL3", "libSkiaSharp", "libHarfBuzzSharp" }) NativeLibrary.Load(name, typeof(Program).Assembly, null);
            return null;
        }
        catch (DllNotFoundException e) when (e.Message.Contains("GLIBC_"))
        {
            // It says only which version was missed first.
            var needed = Directory.GetFiles(AppContext.BaseDirectory, "lib*.so").SelectMany(static file => Regex.Matches(File.ReadAllText(file, Encoding.Latin1), @"GLIBC_(\d+\.\d+)"))
                .Max(static found => Version.Parse(found.Groups[1].Value));
            return new($"这台电脑的 Linux 太旧，不能运行这个程序：需要 glibc {needed} 或更新的版本。", $"The Linux of this machine is too old for the player, which needs glibc {needed} or newer.");
        }
        catch (DllNotFoundException)
        {
            // A message without a Chinese font ends at the first Chinese letter, and the folder's path may have some. Whoever has the sources is told by `play`.
            return new("这台电脑缺少程序需要的库，请按程序文件夹里的 README.txt 安装。", "This machine lacks libraries that the player needs. README.txt in its folder names them.");
        }
    }

    private static void TellEnd(Exception e, LogFile log)
    {
        // What the machine lacks is told in words for the learner.
        var missing = e as MissingException;
        if (missing is null) Log.Error("The program ends", e);
        else Terminal.Say(missing.English);
        var (chinese, english) = (missing?.Message ?? $"程序出错，需要关闭：{e.Message}", missing?.English ?? $"The program has to close because of an error: {e.Message}");
        Window.ShowProblem((Title, $"{chinese}\n\n日志：{log.Path}"), ("Player", $"{english}\n\nLog: {log.Path}"));
    }

    private static string[] GalleryPages =>
        [.. Directory.GetFiles(GalleryFolder, "*.xml", SearchOption.AllDirectories).Order().Select(page => Path.GetRelativePath(GalleryFolder, page)[..^4].Replace('\\', '/'))];
}
