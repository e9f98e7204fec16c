using System.Globalization;
using Engine.Base;
using Engine.Files;

namespace Player.Core;

/// <summary>
/// Whether whoever opens a folder with the program has made what lies there. Only he knows: a folder from a stick or an
/// archive looks the same. He is asked once for a folder.
/// </summary>
public static class Authorship
{
    /// <summary>Calls back at once where the answer is known, else when it is given. Who puts the question away is asked again next time.</summary>
    public static void Ask(string folder, Action<bool> answered)
    {
        folder = Path.TrimEndingDirectorySeparator(folder);
        if (IsOfSource(Folders.Application, folder) || Provenance.IsKnown(folder))
        {
            // He may open it again from what he used lately.
            if (!IsHis(folder)) Keep(folder, isAuthor: true);
            answered(true);
            return;
        }
        foreach (var known in (bool[])[true, false])
            if (Preferences.GetText(KeyOf(folder)) == Kept(folder, known))
            {
                answered(known);
                return;
            }
        var box = MsgWinManager.Instance;
        if (box == null)
        {
            answered(false);
            return;
        }
        box.AskAbout($"您是作者吗？\n\n{Consent.OneLine(folder)}\n\n自己制作的课件可以使用旁边文件夹里的文件和这台电脑的设备。如果是别人给您的，请选“不是”。", "是", () => Answer(true), () => Answer(false), "不是", () => answered(false));

        void Answer(bool isAuthor)
        {
            Keep(folder, isAuthor);
            Log.Info($"The learner says that {folder} is {(isAuthor ? "his own" : "somebody else's")}");
            answered(isAuthor);
        }
    }

    /// <summary>Whether he has started the program with the folder as its author, now or earlier.</summary>
    public static bool IsHis(string folder) => Preferences.GetText(KeyOf(folder)) is { Length: > 0 } kept && kept == Kept(folder, isAuthor: true);

    /// <summary>From now on nobody is asked about the folder.</summary>
    public static void Keep(string folder, bool isAuthor) => Preferences.SetText(KeyOf(folder), Kept(folder, isAuthor));

    private static string KeyOf(string folder) => $"Author {folder}";

    /// <summary>Another folder may lie at the same place later. Its author changes what is in it all the time.</summary>
    private static string Kept(string folder, bool isAuthor) => string.Create(CultureInfo.InvariantCulture, $"{Disk.MadeAt(folder)} {(isAuthor ? "yes" : "no")}");

    /// <summary>Whoever has built the program from its source works in the "content" of that. It lies there in "src/Desktop/bin" then, or in that of its tests.</summary>
    public static bool IsOfSource(string program, string folder)
    {
        var way = program.Split(Path.DirectorySeparatorChar);
        var built = Array.FindLastIndex(way, static part => part == "bin");
        return built > 2 && (way[built - 2] is "src" or "tests")
            && Disk.Real(folder).StartsWith(Disk.Real(string.Join(Path.DirectorySeparatorChar, way[..(built - 2)].Append("content"))) + Path.DirectorySeparatorChar, StringComparison.Ordinal);
    }
}
