using System.Collections;
using System.Globalization;
using System.Reflection;

namespace Engine.Scenes;

/// <summary>
/// Reads and writes fields of any access by a path such as "chatItemInfoList[1].answerOptions[0]", inherited ones
/// included; properties too where there is no such field.
/// </summary>
public static class FieldPath
{
    /// <summary>Whether the path leads somewhere; a null on the way is nowhere.</summary>
    public static bool TryGet(object root, string path, out object? value)
    {
        value = root;
        foreach (var step in Steps(path))
        {
            if (value is null || !TryStep(value, step, out value)) return false;
        }
        return true;
    }

    /// <summary>Writes a value, converted to the field's type where that loses no sense; false if the path leads nowhere.</summary>
    public static bool TrySet(object root, string path, object? value)
    {
        var steps = Steps(path);
        if (steps.Count == 0) return false;
        object? holder = root;
        for (var i = 0; i < steps.Count - 1; i++)
            if (holder is null || !TryStep(holder, steps[i], out holder)) return false;
        if (holder is null) return false;
        var last = steps[^1];
        try
        {
            if (last.Index is { } index)
            {
                if (holder is not IList list || index < 0 || index >= list.Count) return false;
                var item = holder.GetType().IsArray ? holder.GetType().GetElementType()! : holder.GetType().GetGenericArguments().FirstOrDefault() ?? typeof(object);
                list[index] = Conversions.To(value, item);
                return true;
            }
            switch (Find(holder.GetType(), last.Name))
            {
                case FieldInfo { IsInitOnly: false } field:
                    field.SetValue(holder, Conversions.To(value, field.FieldType));
                    return true;
                case PropertyInfo { CanWrite: true } property:
                    property.SetValue(holder, Conversions.To(value, property.PropertyType));
                    return true;
                default:
                    return false;
            }
        }
        catch (Exception e) when (e is ArgumentException or FormatException or InvalidCastException or OverflowException) { return false; }
    }

    /// <summary>Whether an author sets the member of that name on a component or on a record of its own; what components share is no such record.</summary>
    public static bool IsAuthored(object holder, string name) =>
        holder is not SceneEventBase && !AuthoredMembers.Shared.ContainsKey(holder.GetType()) && AuthoredMembers.Of(holder.GetType()).Find(name)?.Name == name;

    private static bool TryStep(object holder, (string Name, int? Index) step, out object? value)
    {
        value = null;
        if (step.Index is { } index)
        {
            if (holder is not IList list || index < 0 || index >= list.Count) return false;
            value = list[index];
            return true;
        }
        switch (Find(holder.GetType(), step.Name))
        {
            case FieldInfo field: value = field.GetValue(holder); return true;
            case PropertyInfo { CanRead: true } property: value = property.GetValue(holder); return true;
            default: return false;
        }
    }

    private static MemberInfo? Find(Type type, string name)
    {
        const BindingFlags any = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;
        for (Type? at = type; at is not null; at = at.BaseType)
            if (at.GetField(name, any) is { } field) return field;
        for (Type? at = type; at is not null; at = at.BaseType)
            if (at.GetProperty(name, any) is { } property && property.GetIndexParameters().Length == 0) return property;
        return null;
    }

    private static List<(string Name, int? Index)> Steps(string path)
    {
        var steps = new List<(string, int?)>();
        foreach (var part in path.Split('.'))
        {
            var bracket = part.IndexOf('[');
            if (bracket != 0) steps.Add((bracket < 0 ? part : part[..bracket], null));
            while (bracket >= 0)
            {
                var end = part.IndexOf(']', bracket);
                if (end < 0 || !int.TryParse(part.AsSpan(bracket + 1, end - bracket - 1), NumberStyles.None, CultureInfo.InvariantCulture, out var index)) return [("", null)];
                steps.Add(("", index));
                bracket = part.IndexOf('[', end);
            }
        }
        return steps;
    }
}
