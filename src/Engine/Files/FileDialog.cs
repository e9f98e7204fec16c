using Engine.Base;

namespace Engine.Files;

/// <summary>Asks the learner for a file or a folder, one question at a time; frames go on meanwhile.</summary>
public static class FileDialog
{
    private static Action<string?>? waiting;

    /// <summary>Who shows it; a test puts a <see cref="ScriptedFileDialog"/> here.</summary>
    public static IFileDialog Driver { get => field ?? System; set; } = null!;

    /// <summary>The system's own dialog.</summary>
    internal static IFileDialog System { get; set; } = null!;

    public static bool IsOpen => waiting is not null;

    /// <summary>
    /// Calls back once, in a later frame: with the path, or with none when the learner thought better of it or the
    /// question was dropped for another.
    /// </summary>
    public static void Ask(FileQuestion question, Action<string?> answered)
    {
        Close();
        // One of its own for each question, so that late answers to earlier ones are told apart.
        Action<string?> mine = path => answered(path);
        waiting = mine;
        Driver.Show(question, (path, filter) => MainThread.Post(() =>
        {
            if (waiting != mine) return;
            waiting = null;
            if (path is not null) Shares.Open(path);
            if (path is not null && question.Choice == FileChoice.Save)
            {
                var whole = WithEnding(path, question, filter);
                // The learner agreed to replace what has exactly the name that he gave at most, not "pump.txt" for "Pump": ask again with this one.
                if (Path.GetFileName(Disk.Find(whole)) is { } there && there != Path.GetFileName(path))
                {
                    Ask(question with { StartFolder = Path.GetDirectoryName(whole) ?? "", FileName = there }, answered);
                    return;
                }
                path = whole;
            }
            answered(path);
        }));
    }

    /// <summary>Drops the question: it is answered with none, and what the learner still chooses has no effect.</summary>
    public static void Close()
    {
        if (waiting is not { } dropped) return;
        waiting = null;
        Driver.Close();
        MainThread.Post(() => dropped(null));
    }

    internal static void Reset()
    {
        waiting = null;
        Driver = System;
    }

    private static string WithEnding(string path, FileQuestion question, FileFilter? chosen)
    {
        var kinds = chosen is null ? question.Filters : [chosen];
        var endings = kinds.SelectMany(kind => kind.Endings).ToArray();
        return endings.Length == 0 || endings.Any(ending => path.EndsWith(ending, StringComparison.OrdinalIgnoreCase)) ? path : path + endings[0];
    }
}
