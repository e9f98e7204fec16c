using System.Reflection;
using Player.Core;

namespace Player.Tests;

public class FixedNamesTests
{
    /// <summary>Only what the list names is looked for; it need not be complete.</summary>
    [Fact]
    public void WhatIsReliedOnFromOutsideIsStillThere()
    {
        var at = AppContext.BaseDirectory;
        while (!File.Exists(Path.Combine(at, "Player.slnx"))) at = Path.GetDirectoryName(at)!;
        var types = typeof(SystemSetting).Assembly.GetExportedTypes().ToLookup(type => type.Name.Split('`')[0]);
        var gone = new List<string>();
        foreach (var line in File.ReadLines(Path.Combine(at, "src/Player/FixedNames.txt")).Where(line => line.Length > 0 && line[0] != '#'))
        {
            var (name, members) = line.Split(':', 2) is [var before, var after] ? (before, after.Split(' ', StringSplitOptions.RemoveEmptyEntries)) : (line.Trim(), []);
            if (!types.Contains(name)) gone.Add(name);
            else gone.AddRange(members.Where(member => !types[name].Any(type => Has(type, member))).Select(member => $"{name}.{member}"));
        }
        Assert.True(gone.Count == 0, $"""
            Courses, scenes, scripts or servers use these names, and they are gone: {string.Join(", ", gone)}.
            Bring them back, a line that passes the call on will do. If nobody outside ever knew one, take it out of src/Player/FixedNames.txt.
            """);

        static bool Has(Type type, string member) => type.GetMember(member, BindingFlags.Public | BindingFlags.Instance | BindingFlags.Static | BindingFlags.FlattenHierarchy).Length > 0;
    }
}
