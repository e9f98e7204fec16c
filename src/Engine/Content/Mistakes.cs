using System.Xml.Linq;
using Engine.Base;

namespace Engine.Content;

/// <summary>Tells an author what is wrong, with file and line.</summary>
internal static class Mistakes
{
    /// <summary>What stands before each file: where many lessons are packed one after the other, "Lesson.xml" alone says nothing.</summary>
    [ThreadStatic] public static string? Folder;

    public static void Tell(string file, XObject at, string problem, bool mayBeMeant = false)
    {
        if (mayBeMeant) Log.Warn($"{Folder}{file}({SceneFile.Line(at)}): {problem}");
        else Tell(file, SceneFile.Line(at), problem);
    }

    public static void Tell(string file, int line, string problem) => Log.Error($"{Folder}{file}({line}): {problem}");
}
