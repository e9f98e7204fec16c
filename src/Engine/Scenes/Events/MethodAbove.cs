using System.Reflection;

namespace Engine.Scenes;

/// <summary>Marks a text that names a public method of the nearest component above that has it.</summary>
[AttributeUsage(AttributeTargets.Property)]
public sealed class MethodNameAttribute : Attribute;

/// <summary>A component at which the search for a method ends: what lies around a window is not its buttons' affair.</summary>
internal interface IMethodSearchEnd;

internal static class MethodAbove
{
    /// <summary>The nearest component from an object upwards that has the method, or where the search ended without one. A stranger's button does not work the windows that its lesson lies in.</summary>
    public static (Component? Receiver, SceneObject End) Find(SceneObject from, string name)
    {
        for (var at = from; ; at = at.Parent)
        {
            // The window's own class comes first: it may have a Close that does more.
            foreach (var component in at.ComponentList)
                if (component is not IMethodSearchEnd && Named(component, name).Any()) return (component, at);
            var end = at.ComponentList.Find(component => component is IMethodSearchEnd);
            if (end != null && Named(end, name).Any()) return (end, at);
            if (end != null || at.Parent == null || !Fence.LetsReach(from.Origin, at.Parent)) return (null, at);
        }
    }

    /// <summary>The methods of that name that a click can call, those with a parameter first.</summary>
    public static IEnumerable<MethodInfo> Named(Component component, string name) =>
        Callable(component).Where(method => method.Name == name).OrderByDescending(method => method.GetParameters().Length);

    /// <summary>For hints: what could have been meant.</summary>
    public static IEnumerable<string> NamesFrom(SceneObject from)
    {
        for (var at = from; at != null; at = at.Parent)
        {
            foreach (var component in at.ComponentList)
                foreach (var method in Callable(component)) yield return method.Name;
            if (at.Get<IMethodSearchEnd>().IsAlive()) yield break;
        }
    }

    private static IEnumerable<MethodInfo> Callable(Component component) =>
        component.GetType().GetMethods(Members.PublicOnes).Where(method =>
            !method.IsSpecialName && !method.IsGenericMethod && method.GetParameters().Length < 2 && method.DeclaringType!.IsSubclassOf(typeof(Component)));
}
