using System.Reflection;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>Copies what one component holds into another. What is referred to is shared, not copied.</summary>
public static class ComponentUtil
{
    private const BindingFlags Declared = BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.Instance | BindingFlags.DeclaredOnly;

    /// <summary>Gives an object a component like this one; one of the same type that it has already is changed.</summary>
    public static Component? CopyComponent(Component component, SceneObject destination)
    {
        var type = component.GetType();
        var copy = Array.Find(destination.Components.ToArray(), each => each.GetType() == type) ?? destination.Add(type);
        if (copy == null) return null;
        foreach (var field in GetAllFields(type))
            if (IsData(field)) field.SetValue(copy, field.GetValue(component));
        foreach (var property in type.GetProperties())
            if (property.Name != "name" && property.SetMethod is { IsPublic: true } && IsData(property)) property.SetValue(copy, property.GetValue(component));
        return copy;
    }

    /// <summary>Takes over what the other one's own type declares; none if the types differ.</summary>
    public static Component? GetCopyOf(Component comp, Component other)
    {
        var type = comp.GetType();
        if (type != other.GetType()) return null;
        foreach (var property in type.GetProperties(Declared))
        {
            if (!property.CanWrite || !IsData(property)) continue;
            try { property.SetValue(comp, property.GetValue(other)); }
            catch (TargetInvocationException) { /* One that cannot be set now keeps no other from it. */ }
        }
        foreach (var field in type.GetFields(Declared))
            if (IsData(field)) field.SetValue(comp, field.GetValue(other));
        return comp;
    }

    /// <summary>The data members of a type and of all that it is based on.</summary>
    public static IEnumerable<FieldInfo> GetAllFields(Type? t) =>
        t is null ? [] : t.GetFields(Declared | BindingFlags.Static).Concat(GetAllFields(t.BaseType));

    /// <summary>Not what the engine keeps about a component: its object, its place in lists, whether it has woken.</summary>
    private static bool IsData(MemberInfo member) => member switch
    {
        FieldInfo field => !field.IsStatic && !field.IsInitOnly && field.DeclaringType!.Assembly != typeof(Component).Assembly,
        PropertyInfo property => property.CanRead && property.GetIndexParameters().Length == 0 && property.DeclaringType != typeof(Component) && property.DeclaringType != typeof(EngineObject),
        _ => false,
    };
}
