using System.Collections.Concurrent;
using System.Reflection;

namespace Engine.Scenes;

/// <summary>A field or property that an author may set.</summary>
internal sealed class AuthoredMember(MemberInfo member)
{
    public string Name => member.Name;
    public Type Type { get; } = member is FieldInfo field ? field.FieldType : ((PropertyInfo)member).PropertyType;

    public FieldInfo? Field => member as FieldInfo;

    /// <summary>Whether its text names a method of a component above.</summary>
    public bool NamesMethod { get; } = member.IsDefined(typeof(MethodNameAttribute));

    public object? Get(object owner) => member is FieldInfo field ? field.GetValue(owner) : ((PropertyInfo)member).GetValue(owner);

    public void Set(object owner, object? value)
    {
        try
        {
            if (member is FieldInfo field) field.SetValue(owner, value);
            else ((PropertyInfo)member).SetValue(owner, value);
        }
        catch (TargetInvocationException e) when (e.InnerException is { } inner) { throw inner; }
    }
}

/// <summary>
/// The authored data of a component or record class: its public fields, and what is marked <see cref="AuthoredAttribute"/> or <see cref="PartAttribute"/>;
/// base classes first, in the order in which they are declared.
/// </summary>
internal sealed class AuthoredMembers
{
    private static readonly ConcurrentDictionary<Type, AuthoredMembers> Known = new();

    private readonly Dictionary<string, AuthoredMember> byName = [];
    private readonly Dictionary<string, AuthoredMember> byLooseName = new(StringComparer.OrdinalIgnoreCase);

    /// <summary>All but the shorthands.</summary>
    public List<AuthoredMember> All { get; } = [];

    /// <summary>Kinds of things that components name but do not own, such as meshes: copies of a component share them.</summary>
    public static ConcurrentDictionary<Type, bool> Shared { get; } = new();

    public static AuthoredMembers Of(Type type) => Known.GetOrAdd(type, static type => new(type));

    private AuthoredMembers(Type type)
    {
        var line = new Stack<Type>();
        for (Type? at = type; at is not null && at != typeof(Component) && at != typeof(EngineObject) && at != typeof(object); at = at.BaseType) line.Push(at);
        foreach (var declaring in line)
            foreach (var member in declaring.GetMembers(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly))
            {
                if (!IsAuthored(member)) continue;
                var authored = new AuthoredMember(member);
                if (byName.ContainsKey(member.Name)) All.RemoveAll(m => m.Name == member.Name);
                if (member.GetCustomAttribute<AuthoredAttribute>() is not { Shorthand: true }) All.Add(authored);
                byName[member.Name] = byLooseName[member.Name] = authored;
            }
    }

    /// <summary>By its exact name, or whatever the case of its letters.</summary>
    public AuthoredMember? Find(string name) =>
        byName.TryGetValue(name, out var member) || byLooseName.TryGetValue(name, out member) ? member : null;

    private static bool IsAuthored(MemberInfo member) => member switch
    {
        FieldInfo field => !field.IsInitOnly && !typeof(Delegate).IsAssignableFrom(field.FieldType)
            && (field.IsPublic && !field.IsDefined(typeof(NotAuthoredAttribute)) || field.IsDefined(typeof(AuthoredAttribute)) || field.IsDefined(typeof(PartAttribute))),
        PropertyInfo property => property.CanWrite && property.IsDefined(typeof(AuthoredAttribute)),
        _ => false,
    };
}
