using System.Text.RegularExpressions;

namespace Desktop.Tests;

/// <summary>What the texts for newcomers name is there.</summary>
public sealed partial class DocsTests
{
    private static readonly string Root = FindRoot();

    private static readonly Lazy<string> Help = new(() =>
    {
        using var program = VirtualDisplay.StartUnseen("--help");
        return program.StandardOutput.ReadToEnd();
    });

    [GeneratedRegex(@"\]\(([^)\s]+)\)")]
    private static partial Regex Link();

    [GeneratedRegex("`([^`]+)`|\"([^\"]+)\"")]
    private static partial Regex Quoted();

    [GeneratedRegex(@"^#+ (.+)$", RegexOptions.Multiline)]
    private static partial Regex Heading();

    public static TheoryData<string> Texts => [.. Directory.GetFiles(Path.Combine(Root, "docs"), "*.md").Append(Path.Combine(Root, "README.md")).Select(file => Path.GetRelativePath(Root, file))];

    [Theory]
    [MemberData(nameof(Texts))]
    public void WhatATextNamesIsThere(string name)
    {
        // Whole blocks of commands are read like one.
        var text = File.ReadAllText(Path.Combine(Root, name)).Replace("```", "`");
        var folder = Path.GetDirectoryName(Path.Combine(Root, name))!;
        var missing = new List<string>();
        foreach (Match link in Link().Matches(text))
        {
            if (link.Groups[1].Value.Split('#') is not [var file, .. var place] || file.Contains("://")) continue;
            var target = file.Length == 0 ? Path.Combine(Root, name) : Path.Combine(folder, file);
            if (!Path.Exists(target) || place is [var heading] && !Heading().Matches(File.ReadAllText(target)).Any(found => Anchor(found.Groups[1].Value) == heading)) missing.Add(link.Value);
        }
        var folders = Directory.GetDirectories(Root).Select(known => Path.GetFileName(known) + "/").ToHashSet();
        foreach (Match quoted in Quoted().Matches(text))
            foreach (var word in (quoted.Groups[1].Value + quoted.Groups[2].Value).Split(' ').Select(static word => word.Trim('"')))
                // What the build makes, and what stands for a name, is not there yet.
                if (folders.Contains(word.Split('/')[0] + "/") && !word.StartsWith("out/", StringComparison.Ordinal) && !word.Contains('…') && !Path.Exists(Path.Combine(Root, word))) missing.Add(word);
        var told = Quoted().Matches(text).Select(static quoted => quoted.Groups[1].Value.Trim()).Where(static code => code.StartsWith("./play") || code.StartsWith("--"));
        missing.AddRange(told.SelectMany(static code => code.Split(' ', '\n')).Where(word => word.StartsWith("--") && !Help.Value.Contains(word + " ")));
        Assert.Equal("", string.Join(" ", missing));
    }

    private static string Anchor(string heading) => string.Concat(heading.Trim().ToLowerInvariant().Where(static sign => char.IsLetterOrDigit(sign) || sign is ' ' or '-' or '_')).Replace(' ', '-');

    private static string FindRoot()
    {
        var at = AppContext.BaseDirectory;
        while (!File.Exists(Path.Combine(at, "Player.slnx"))) at = Path.GetDirectoryName(at)!;
        return at;
    }
}
