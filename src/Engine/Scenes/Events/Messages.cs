using System.Reflection;
using Engine.Base;

namespace Engine.Scenes;

/// <summary>
/// Calls methods by name on every component of an object, whatever their access, unless a stranger's content asks. A message with a value reaches the
/// form whose parameter fits best; the form without parameter only where a component has no other of that name.
/// </summary>
public static class Messages
{
    private delegate void Call(Component receiver, object? value);

    private static readonly Dictionary<(Type Type, string Name, Type? Value, BindingFlags Access), Call?> Known = [];
    private static readonly object NoValue = new();

    /// <summary>Sends a message without a value to all components of one active object.</summary>
    public static bool Send(this SceneObject target, string method, bool receiverRequired = false) =>
        Send(target, method, NoValue, receiverRequired);

    /// <summary>Sends a message with a value to all components of one active object.</summary>
    public static bool Send(this SceneObject target, string method, object? value, bool receiverRequired = false) => Send(target, method, value, receiverRequired, Fence.Everything);

    /// <summary>The same where content names the object or the method.</summary>
    /// <param name="asking">The object on which they are named.</param>
    public static bool Send(this SceneObject target, string method, object? value, SceneObject asking, bool receiverRequired = false)
    {
        if (target != null && Fence.LetsReach(asking.Origin, target)) return Send(target, method, value, receiverRequired, Fence.Callable(asking.Origin));
        if (target != null) Log.Warn($"{asking.Name} may not send {method} to what did not come with it", asking);
        return false;
    }

    private static bool Send(SceneObject target, string method, object? value, bool receiverRequired, BindingFlags access)
    {
        if (target is not { Destroyed: false, ActiveInHierarchy: true }) return false;
        // Most messages reach nobody, some of them in every frame.
        var (heard, received) = (false, false);
        foreach (var component in target.Components) heard |= Find(component.GetType(), method, value, access) is not null;
        // Receivers may add or remove components.
        foreach (var component in heard ? target.Components.ToArray() : [])
        {
            if (component.Destroyed) continue;
            var call = Find(component.GetType(), method, value, access);
            if (call is null) continue;
            received = true;
            try { call(component, ReferenceEquals(value, NoValue) ? null : value); }
            catch (Exception e)
            {
                var cause = e is TargetInvocationException { InnerException: { } inner } ? inner : e;
                Log.Error(cause.Message, component);
            }
        }
        if (!received && receiverRequired) Log.Warn($"Nothing on {target.Name} receives {method}", target);
        return received;
    }

    /// <summary>Sends to the object and then to every one above it.</summary>
    public static void SendUpwards(this SceneObject target, string method, object? value = null)
    {
        for (SceneObject? at = target; at != null; at = at.Parent) at.Send(method, value ?? NoValue);
    }

    /// <summary>What a message with such a value, wired in its own scene, would call on one component: for whoever sends it again and again.</summary>
    public static Action<T>? ReceiverOf<T>(Component receiver, string method) where T : struct
    {
        if (Choose(receiver.GetType(), method, typeof(T), Fence.Callable(receiver.Owner.Origin)) is not { } found) return null;
        if (found.ReturnType == typeof(void) && found.GetParameters() is [{ } only] && only.ParameterType == typeof(T)) return found.CreateDelegate<Action<T>>(receiver);
        var call = Bind(found);
        return value => call(receiver, value);
    }

    private static Call? Find(Type type, string name, object? value, BindingFlags access)
    {
        var valueType = ReferenceEquals(value, NoValue) ? typeof(void) : value?.GetType();
        var key = (type, name, valueType, access);
        if (Known.TryGetValue(key, out var known)) return known;
        return Known[key] = Choose(type, name, valueType, access) is { } method ? Bind(method) : null;
    }

    private static MethodInfo? Choose(Type type, string name, Type? valueType, BindingFlags access)
    {
        MethodInfo? best = null, plain = null;
        var bestFit = 0;
        // From the class up to its bases, since private methods of a base are only seen there.
        for (Type? at = type; at is not null && at != typeof(Component); at = at.BaseType)
            foreach (var method in at.GetMethods(access | BindingFlags.DeclaredOnly))
            {
                if (method.Name != name || method.IsGenericMethodDefinition) continue;
                var parameters = method.GetParameters();
                if (parameters.Length == 0) plain ??= method;
                else if (parameters.Length == 1 && valueType != typeof(void) && Conversions.Fit(valueType, parameters[0].ParameterType) is var fit && fit > bestFit)
                    (best, bestFit) = (method, fit);
            }
        return best ?? (valueType == typeof(void) || !TakesAValue(type, name, access) ? plain : null);
    }

    private static bool TakesAValue(Type type, string name, BindingFlags access)
    {
        for (Type? at = type; at is not null && at != typeof(Component); at = at.BaseType)
            foreach (var method in at.GetMethods(access | BindingFlags.DeclaredOnly))
                if (method.Name == name && method.GetParameters().Length == 1) return true;
        return false;
    }

    private static Call Bind(MethodInfo method)
    {
        var parameters = method.GetParameters();
        if (parameters.Length == 0)
        {
            var invoker = MethodInvoker.Create(method);
            return (receiver, _) => invoker.Invoke(receiver);
        }
        var wanted = parameters[0].ParameterType;
        var withValue = MethodInvoker.Create(method);
        return (receiver, value) => withValue.Invoke(receiver, Conversions.To(value, wanted));
    }
}
