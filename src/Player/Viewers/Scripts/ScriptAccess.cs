using Engine.Files;

namespace Player.Viewers;

/// <summary>What scripts of resources may use of the program and of .NET: a type a line, and behind a colon its only members that they may, or with "!" those that they may not.</summary>
public sealed class ScriptAccess
{
    private const string Setting = "SystemSetting/ScriptAccess.txt";

    private readonly Dictionary<string, string[]> types = [];

    private ScriptAccess(IEnumerable<string> lines)
    {
        foreach (var line in lines)
        {
            if (line.Length == 0 || line[0] == '#') continue;
            var parts = line.Split(':', 2, StringSplitOptions.TrimEntries);
            types[parts[0]] = parts.Length == 1 ? [] : parts[1].Split(' ', StringSplitOptions.RemoveEmptyEntries);
        }
    }

    public static ScriptAccess Read() => new(File.ReadLines(Address.Join(Folders.Resources, Setting)));

    public bool Knows(string type) => types.ContainsKey(type);

    public bool Allows(string type, string member) => types.TryGetValue(type, out var members)
        && !members.Contains("!" + member) && (members.Contains(member) || Array.TrueForAll(members, static name => name[0] == '!'));

    /// <summary>Whether the member itself stands in the list, not only its whole type.</summary>
    public bool Names(string type, string member) => types.TryGetValue(type, out var members) && members.Contains(member);
}
