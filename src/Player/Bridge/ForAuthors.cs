using System.Runtime.CompilerServices;
using Engine.Content;
using Engine.Scenes;
using Player.Core;

namespace Player.Bridge;

/// <summary>The component classes that lessons of strangers may bring: the first list of Components.txt.</summary>
internal static class ForAuthors
{
    private static readonly Lazy<HashSet<Type>> Classes = new(Read);

#pragma warning disable CA2255 // a lesson can be opened before anything else of the program runs
    [ModuleInitializer]
#pragma warning restore CA2255
    internal static void TellEngine() => Bundle.Allowed = static origin => Provenance.IsTrusted(origin) ? null : Classes.Value;

    private static HashSet<Type> Read()
    {
        using var file = new StreamReader(typeof(ForAuthors).Assembly.GetManifestResourceStream("Components.txt")!);
        var found = new HashSet<Type>();
        var isFor = false;
        while (file.ReadLine() is { } line)
        {
            if (line.StartsWith('[')) isFor = line == "[authors]";
            else if (isFor && line.Split(": ") is [var space, var names])
                foreach (var name in names.Split(' '))
                    if ((typeof(ForAuthors).Assembly.GetType($"{space}.{name}") ?? typeof(Component).Assembly.GetType($"{space}.{name}")) is { } type) found.Add(type);
        }
        return found;
    }
}
