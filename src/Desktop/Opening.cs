using System.Xml;
using System.Xml.Linq;
using Engine.Base;
using Engine.Content;
using Engine.Hosting;
using Player.Core;
using Player.CourseModel;
using Player.Hub;

namespace Desktop;

/// <summary>Opens the resource with which the program was started in the place of the sign-in.</summary>
internal static class Opening
{
    public static void Open(string path)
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
        var isAuthors = IsAuthors(path);
        if (isAuthors) Launch.Current.AuthorsFolder = path;
        // What its author takes from the server lies beside it here.
        Installation.Current.StaticRoot = Path.GetDirectoryName(path)!;
        BuiltInScenes.AddMain();
        if (isAuthors) ShowMistakes(path);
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
