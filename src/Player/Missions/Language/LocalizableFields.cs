using System.Collections;
using System.Reflection;
using Engine.Audio;
using Engine.Scenes;

namespace Player.Missions;

/// <summary>The paths of everything on a component that is marked as translatable.</summary>
internal static class LocalizableFields
{
    /// <summary>Records in lists of records; deeper than that nobody writes texts, but a list may hold itself.</summary>
    private const int Deepest = 6;

    public static List<string> Of(Component component)
    {
        List<string> paths = [];
        Collect(component, "", 0, paths);
        return paths;
    }

    private static void Collect(object? holder, string prefix, int depth, List<string> paths)
    {
        if (holder is null || depth > Deepest) return;
        foreach (var field in FieldsOf(holder.GetType()))
        {
            var path = prefix + field.Name;
            var value = field.GetValue(holder);
            var marked = field.IsDefined(typeof(LocalizableAttribute));
            if (field.FieldType == typeof(string) || field.FieldType == typeof(AudioClip))
            {
                if (marked) paths.Add(path);
            }
            else if (value is IList list && ItemOf(field.FieldType) is { } item)
            {
                var plain = item == typeof(string) || item == typeof(AudioClip);
                if (plain ? !marked : !item.IsClass || item.IsAbstract || typeof(EngineObject).IsAssignableFrom(item)) continue;
                for (var i = 0; i < list.Count; i++)
                {
                    if (plain) paths.Add($"{path}[{i}]");
                    else Collect(list[i], $"{path}[{i}].", depth + 1, paths);
                }
            }
        }
    }

    private static Type? ItemOf(Type type) => type.IsArray ? type.GetElementType() : type.IsGenericType ? type.GetGenericArguments()[0] : null;

    /// <summary>Of the base class first, as authors see them.</summary>
    private static IEnumerable<FieldInfo> FieldsOf(Type type)
    {
        var levels = new Stack<Type>();
        for (var at = type; at is not null && at != typeof(Component) && at != typeof(object); at = at.BaseType) levels.Push(at);
        return levels.SelectMany(level => level.GetFields(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly))
            .Where(field => !field.Name.Contains('<') && !field.IsDefined(typeof(NotAuthoredAttribute)));
    }
}
