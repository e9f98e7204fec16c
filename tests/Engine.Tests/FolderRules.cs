using System.Text.RegularExpressions;

namespace Engine.Tests;

/// <summary>Which folder of a project may know which: those above it in its list, and among them only what it names.</summary>
public static class FolderRules
{
    /// <summary>Each arrow that the rules do not allow, with a file that has it; also folders that the rules forget, and what they allow for nothing.</summary>
    /// <param name="project">Its folder below the solution, such as "src/Engine"; its namespaces begin with the folder's name.</param>
    /// <param name="rules">"Folder: what it may know", in an order in which nobody knows a later one.</param>
    public static IEnumerable<string> Broken(string project, params string[] rules)
    {
        var at = AppContext.BaseDirectory;
        while (!File.Exists(Path.Combine(at, "Player.slnx"))) at = Path.GetDirectoryName(at)!;
        var allowed = rules.Select(rule => rule.Split(':', 2)).ToDictionary(rule => rule[0], rule => rule[1].Split(' ', StringSplitOptions.RemoveEmptyEntries));
        var names = allowed.Keys.ToList();
        foreach (var (folder, known) in allowed)
            foreach (var later in known.Where(other => names.IndexOf(other) is < 0 and var missing || names.IndexOf(other) >= names.IndexOf(folder)))
                yield return $"the rules let {folder} know {later}, which does not stand before it";

        // An arrow is a line with "using", or a name that begins with the folder's.
        var root = Path.GetFileName(project);
        var unused = allowed.SelectMany(rule => rule.Value, (rule, other) => (rule.Key, other)).ToHashSet();
        var arrow = new Regex($@"^using (?:static )?(?:\w+ = )?{root}\.(\w+)|(?<![\w.""])(?:{root}\.)?({string.Join('|', names)})\.[A-Z]", RegexOptions.Multiline);
        foreach (var path in Directory.EnumerateFiles(Path.Combine(at, project), "*.cs", SearchOption.AllDirectories))
        {
            var file = Path.GetRelativePath(Path.Combine(at, project), path).Replace('\\', '/');
            var folder = file.Split('/')[0];
            if (folder is "bin" or "obj" || folder == file) continue;
            if (!allowed.TryGetValue(folder, out var known)) yield return $"{file} lies in a folder without rules";
            else
                foreach (var other in arrow.Matches(File.ReadAllText(path)).Select(match => match.Groups[1].Value + match.Groups[2].Value).Distinct())
                {
                    unused.Remove((folder, other));
                    if (other != folder && !known.Contains(other)) yield return $"{folder} may not know {other}: {file}";
                }
        }
        foreach (var (folder, other) in unused) yield return $"no file of {folder} knows {other}: take it out of the rules, until one does";
    }
}
