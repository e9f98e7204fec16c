using System.Security.Cryptography;
using System.Xml;
using System.Xml.Linq;
using Engine.Base;
using Engine.Content;
using Engine.Files;
using Engine.Hosting;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using Player.CourseModel.Records;
using Player.Hub;
using Player.Worlds;

namespace Desktop;

/// <summary>Opens the resource with which the program was started in the place of the sign-in.</summary>
internal static class Opening
{
    public static void Open(string path)
    {
        Shares.Open(path);
        var isThere = Path.Exists(path);
        if (!ResourceKind.OfAddress(path).IsKnown || !isThere)
        {
            var start = BuiltInScenes.Load(0);
            while (!start.IsDone && !App.QuitRequested) App.Frame();
            App.Frame();
            var name = Path.GetFileName(path);
            var (chinese, english) = !isThere ? ($"没有找到“{name}”", $"There is nothing at {path}")
                : File.Exists(Path.Combine(path, "bundle.xml")) ? ($"“{name}”的名称没有说明它是什么，请改成例如“{name}[iani]”", $"The folder's name does not say what it is; call it {name}[iani], for example")
                : ($"“{name}”不是可以打开的资源", $"This cannot be opened: {path}");
            TipsWinManager.Tell(chinese, TipsKind.Warning, seconds: 8);
            Log.Warn(english);
            return;
        }
        Launch.Current.IsBoundLocally = true;
        BuiltInScenes.AddMain();
        // Lessons ask the servers, too: those that answer, listen and speak.
        var settings = new SceneObject("SystemSetting", ResManager.Instance.Owner.Parent).Add<SystemSetting>();
        // Where the school has no platform of its own, a lesson that was handed on may count at a national one.
        settings.Owner.Add<GeneralSrcOpDataManager>();
        SystemSetting.mainSceneLoaded = true;
        var kind = ResourceKind.OfAddress(path);
        if (kind.IsPackage)
        {
            settings.StartRoutine(OpenPackage(settings, path));
            return;
        }
        // What its author takes from the server lies beside it here; a server has its courses in a folder of their own.
        var server = Path.GetDirectoryName(path)!;
        if (kind.IsCourse && Path.GetFileName(server) == "courses") server = Path.GetDirectoryName(server)!;
        Installation.Current.StaticRoot = server;
        settings.StartRoutine(KeepServer());
        if (IsAuthors(path)) Authorship.Ask(path, ShowFolder);
        else Show(path);

        void ShowFolder(bool isAuthor)
        {
            if (isAuthor)
            {
                Launch.Current.AuthorsFolder = path;
                ShowMistakes(path);
            }
            Show(path);
        }

        IEnumerator<IWait?> KeepServer()
        {
            while (!settings.loaded) yield return null;
            Installation.Current.StaticRoot = server;
            if (kind.IsCourse) ShowSurroundings();
        }
    }

    /// <summary>Takes a package in as the home screen does, with an icon there. One that is taken in already only opens.</summary>
    private static IEnumerator<IWait?> OpenPackage(SystemSetting settings, string package)
    {
        while (!settings.loaded) yield return null;
        ShowSurroundings();
        var sum = Task.Run(() =>
        {
            using var file = File.OpenRead(package);
            return Convert.ToHexString(SHA256.HashData(file));
        });
        yield return Wait.For(sum);
        if (sum.IsCompletedSuccessfully && CourseSrcUtility.TakenFrom(sum.Result) is { } taken) Show(taken);
        else CourseSrcUtility.instance!.ImportCustomPackage(package, Take, GoBack);

        void Take(string address)
        {
            if (sum.IsCompletedSuccessfully) CourseSrcUtility.NoteOrigin(address, sum.Result);
            Player.Shell.Desktop.ShowImportedLater(address, Address.NameWithoutEnding(package));
            Show(address);
        }

        static void GoBack() => BuiltInScenes.StartAgain();
    }

    /// <summary>A course is a window; around it stands what the settings name first.</summary>
    private static void ShowSurroundings()
    {
        if (CussesManager.Instance is var scenes && scenes != null && Installation.Current.Scenes.Count > 0) scenes.BackMainSceneUnit(true);
    }

    private static void Show(string address)
    {
        var hub = ActiveSrcListManager.Instance!;
        hub.LoadSrcByUrlName(address, NameOf(address), "", null, null);
        // What these list lies beside them, unless they say where.
        if (hub.CurActiveSrcCell is (QVSubject or QVCourseLine) and var list) list.SetUrlPrefix(Path.GetDirectoryName(address)!);
    }

    /// <summary>Whether a lesson lies there as its author works on it, and not packed.</summary>
    public static bool IsAuthors(string path) =>
        Directory.Exists(path) && (File.Exists(Path.Combine(path, "bundle.xml")) || !Directory.GetDirectories(path).Any(static folder => Platform.IsSystemFolder(Path.GetFileName(folder))));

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
}
