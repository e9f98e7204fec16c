using System.Reflection;
using Engine.Base;

namespace Engine.Scenes;

/// <summary>
/// Marks a field that a named child fills, at whatever depth it lies: the child called like the field unless another
/// name, or a path such as "Bottom/OkBtn", is given. A missing child is an error where the template is read, unless the
/// field may be null.
/// </summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class PartAttribute(string? name = null) : Attribute
{
    public string? Name { get; } = name;
}

/// <summary>A field of a component class that a named child fills.</summary>
internal sealed class Part(AuthoredMember member, string name, bool optional)
{
    public static Part[] Of(Type type)
    {
        var nulls = new NullabilityInfoContext();
        var parts = new List<Part>();
        foreach (var member in AuthoredMembers.Of(type).All)
            if (member.Field is { } field && field.GetCustomAttribute<PartAttribute>() is { } mark)
                parts.Add(new(member, mark.Name ?? field.Name, nulls.Create(field).ReadState == NullabilityState.Nullable));
        return [.. parts];
    }

    /// <summary>Fills all fields that are still empty, and tells what is missing.</summary>
    public static void Fill(Component component, Action<string> missing)
    {
        foreach (var part in component.Traits.Parts)
            if (part.Fill(component) is { } problem) missing(problem);
    }

    private string? Fill(Component component)
    {
        if (member.Get(component) is { } set && set.IsAlive()) return null;
        List<SceneObject> found = [component.Owner];
        foreach (var step in name.Split('/')) found = [.. found.SelectMany(from => Below(from, step))];
        foreach (var child in found)
        {
            object? value = member.Type == typeof(SceneObject) ? child : child.ComponentList.Find(member.Type.IsInstanceOfType);
            if (value is null) continue;
            member.Set(component, value);
            return null;
        }
        return optional ? null : found.Count > 0 ? $"{name} in {component.Owner.Name} has no {member.Type.Name}, which {component.GetType().Name} needs"
            : $"{component.Owner.Name} has no {name}, which {component.GetType().Name} needs{Nearest.Hint(name, component.Owner.GetAllBelow<Component>(inactiveToo: true).Select(part => part.Owner.Name))}";
    }

    /// <summary>The objects of a name below another one, the nearest first.</summary>
    private static IEnumerable<SceneObject> Below(SceneObject from, string name)
    {
        var waiting = new Queue<SceneObject>([from]);
        while (waiting.TryDequeue(out var at))
            foreach (var child in at.Children.ToArray())
            {
                if (child.Name.Equals(name, StringComparison.OrdinalIgnoreCase)) yield return child;
                waiting.Enqueue(child);
            }
    }
}
