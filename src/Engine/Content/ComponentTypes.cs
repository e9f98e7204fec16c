using System.Reflection;
using Engine.Scenes;

namespace Engine.Content;

/// <summary>The component classes that scene files can name, found in every loaded assembly that builds on the engine.</summary>
public static class ComponentTypes
{
    private static readonly Lock Gate = new();
    private static readonly HashSet<Assembly> Scanned = [];
    private static readonly Dictionary<string, List<Type>> ByName = [];

    /// <summary>Something was loaded since the last look. Builders ask thousands of times for names that are no classes.</summary>
    private static volatile bool isOld = true;

    static ComponentTypes() => AppDomain.CurrentDomain.AssemblyLoad += static (_, _) => isOld = true;

    /// <summary>The class of a name, with the end of its namespace ("Interface.Button") where the bare name exists twice; none if there is no such class.</summary>
    public static Type? Find(string name)
    {
        lock (Gate)
        {
            if (Look(name) is { } known) return known;
            return Scan() ? Look(name) : null;
        }
    }

    /// <summary>All classes that a bare name can mean.</summary>
    public static IReadOnlyList<Type> Named(string name)
    {
        lock (Gate)
        {
            Scan();
            return ByName.TryGetValue(name, out var types) ? types.FindAll(IsMeant) : [];
        }
    }

    internal static IEnumerable<string> Names
    {
        get
        {
            lock (Gate)
            {
                Scan();
                return ByName.Keys.ToArray();
            }
        }
    }

    /// <summary>The classes with which a bundle of a kind opens, the present one first.</summary>
    internal static List<Type> Opening(string kind)
    {
        lock (Gate)
        {
            Scan();
            return [.. from type in ByName.Values.SelectMany(types => types) let opens = type.GetCustomAttribute<OpensKindAttribute>() where opens?.Kind == kind orderby opens.IsOlder select type];
        }
    }

    /// <summary>How an author writes it: a namesake with the last part of its namespace.</summary>
    internal static string NameOf(Type type) => IsMeant(type) ? type.Name : $"{type.Namespace![(type.Namespace!.LastIndexOf('.') + 1)..]}.{type.Name}";

    private static Type? Look(string name)
    {
        var dot = name.LastIndexOf('.');
        if (!ByName.TryGetValue(name[(dot + 1)..], out var types)) return null;
        return dot < 0 ? types.Find(IsMeant) : types.Find(type => type.FullName is { } full && full.EndsWith(name, StringComparison.Ordinal) && (full.Length == name.Length || full[^(name.Length + 1)] == '.'));
    }

    private static bool IsMeant(Type type) => !type.IsDefined(typeof(NamesakeAttribute), inherit: false);

    private static bool Scan()
    {
        if (!isOld) return false;
        LoadOwn();
        isOld = false;
        var engine = typeof(Component).Assembly;
        var any = false;
        foreach (var assembly in AppDomain.CurrentDomain.GetAssemblies())
        {
            // One that can be unloaded never would be, if it were kept here.
            if (assembly.IsDynamic || assembly.IsCollectible || !Scanned.Add(assembly)) continue;
            if (assembly != engine && !Array.Exists(assembly.GetReferencedAssemblies(), name => name.Name == engine.GetName().Name)) continue;
            any = true;
            foreach (var type in TypesOf(assembly))
            {
                if (type.IsAbstract || type.IsGenericTypeDefinition || !type.IsSubclassOf(typeof(Component))) continue;
                if (!ByName.TryGetValue(type.Name, out var types)) ByName[type.Name] = types = [];
                types.Add(type);
            }
        }
        return any;
    }

    /// <summary>The runtime loads a part of the program when its code is first reached; a scene may name its classes before that.</summary>
    private static void LoadOwn()
    {
        foreach (var name in Assembly.GetEntryAssembly()?.GetReferencedAssemblies() ?? [])
            if (File.Exists(Path.Combine(AppContext.BaseDirectory, $"{name.Name}.dll"))) Assembly.Load(name);
    }

    private static IEnumerable<Type> TypesOf(Assembly assembly)
    {
        try { return assembly.GetTypes(); }
        catch (ReflectionTypeLoadException e) { return e.Types.OfType<Type>(); }
    }
}
