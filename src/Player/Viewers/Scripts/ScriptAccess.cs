using Engine.Files;

namespace Player.Viewers;

/// <summary>What scripts of resources may use of the program and of .NET: a type a line, and behind a colon its only members that they may, or with "!" those that they may not.</summary>
public sealed class ScriptAccess
{
    private const string Setting = "SystemSetting/ScriptAccess.txt";

    private readonly Dictionary<string, string[]> types = [];
    private readonly HashSet<string> forCompilers = [];

    private ScriptAccess(IEnumerable<string> lines)
    {
        foreach (var line in lines)
        {
            if (line.Length == 0 || line[0] == '#') continue;
            var parts = line.Split(':', 2, StringSplitOptions.TrimEntries);
            if (parts[0][0] == '~') forCompilers.Add(parts[0] = parts[0][1..]);
            types[parts[0]] = parts.Length == 1 ? [] : parts[1].Split(' ', StringSplitOptions.RemoveEmptyEntries);
        }
    }

    public static ScriptAccess Read() => new(File.ReadLines(Address.Join(Folders.Resources, Setting)));

    /// <summary>Whether only the helpers may use a type that compilers add by themselves.</summary>
    public bool IsForCompilers(string type) => forCompilers.Contains(type);

    public bool Knows(string type) => types.ContainsKey(type);

    public bool Allows(string type, string member) => types.TryGetValue(type, out var members)
        && !members.Contains("!" + member) && (members.Contains(member) || Array.TrueForAll(members, static name => name[0] == '!'));

    /// <summary>Whether the member itself stands in the list, not only its whole type.</summary>
    public bool Names(string type, string member) => types.TryGetValue(type, out var members) && members.Contains(member);
}
