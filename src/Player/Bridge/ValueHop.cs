using System.Reflection;
using Engine.Base;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>
/// Hands a value to whoever an author wired to an event. Of each listener only the target and the name of its method count,
/// not the argument that the event itself would pass; who is switched off is left out.
/// </summary>
internal static class ValueHop
{
    private static readonly Action<string?> None = static _ => { };
    [ThreadStatic] private static int depth;

    /// <summary>A value is being handed on: whatever is called now was not done by the learner's own hand.</summary>
    public static bool IsOn => depth > 0;

    /// <returns>Whether anybody was called.</returns>
    public static bool Text(SceneEvent? driven, string? text)
    {
        var called = false;
        if (driven is null) return called;
        var listeners = driven.Authored;
        for (var i = 0; i < listeners.Count; i++)
        {
            var listener = listeners[i];
            if (listener.Member.Length == 0 || !listener.Target.IsAlive()) continue;
            if (listener.Target is not Component target)
            {
                Log.Warn($"{listener.Member}的目标不是组件，没有传值", listener.Target);
                continue;
            }
            if (!target.Owner.ActiveInHierarchy)
            {
                Log.Info($"{target.Owner.Name}物体未激活，没有调用{listener.Member}", target);
                continue;
            }
            if (!EventCircle.Enter(target, listener.Member)) return called;
            called = true;
            // The event may have carried a value of another kind before.
            if (listener.Found is not Action<string?> method) listener.Found = method = MethodForText(target, listener.Member);
            depth++;
            try
            {
                if (ReferenceEquals(method, None)) target.Owner.Send(listener.Member, text, target.Owner, receiverRequired: true);
                else method(text);
            }
            catch (Exception e) { Log.Error($"{listener.Member} of {target.Owner.Name} failed", e, target); }
            finally
            {
                depth--;
                EventCircle.Leave();
            }
        }
        return called;
    }

    /// <summary>For displays that stand in a list of their own.</summary>
    /// <returns>Whether it is there to show anything.</returns>
    public static bool Show(DispBoolToEvent? display, bool value)
    {
        if (display == null || !display.Owner.ActiveInHierarchy) return false;
        depth++;
        try { display.Show(value); }
        finally { depth--; }
        return true;
    }

    /// <summary>Whether there are listeners, and all of them are only hidden.</summary>
    public static bool IsHidden(SceneEvent driven)
    {
        var isHidden = false;
        var listeners = driven.Authored;
        for (var i = 0; i < listeners.Count; i++)
        {
            if (listeners[i].Member.Length == 0 || listeners[i].Target is not Component target || target == null) continue;
            if (target.Owner.ActiveInHierarchy) return false;
            isHidden = true;
        }
        return isHidden;
    }

    /// <returns>Always true: these values do not tell whether anybody took them.</returns>
    public static bool Value<T>(SceneEvent? driven, T value) where T : struct
    {
        if (driven is null) return true;
        var listeners = driven.Authored;
        for (var i = 0; i < listeners.Count; i++)
        {
            var listener = listeners[i];
            if (listener.Target is not Component target || target == null || !target.Owner.ActiveInHierarchy) continue;
            if (listener.Found is not Receivers<T> receivers || !receivers.AreThoseOf(target.Owner))
                listener.Found = receivers = new(target.Owner, listener.Member);
            if (!EventCircle.Enter(target, listener.Member)) break;
            depth++;
            try { receivers.Call(value); }
            finally
            {
                depth--;
                EventCircle.Leave();
            }
        }
        return true;
    }

    /// <summary>The same for things that are handed over.</summary>
    public static bool Thing(SceneEvent? driven, object? thing)
    {
        if (driven is null) return true;
        foreach (var listener in driven.Authored)
        {
            if (listener.Target is not Component target || target == null || !target.Owner.ActiveInHierarchy) continue;
            if (target.GetType().GetProperty(listener.Member) is { SetMethod.IsPublic: true } property && property.PropertyType.IsInstanceOfType(thing)) property.SetValue(target, thing);
            else target.Owner.Send(listener.Member, thing, target.Owner, receiverRequired: true);
        }
        return true;
    }

    /// <summary>Whoever gets a message on an object, as long as it has the same components.</summary>
    private sealed class Receivers<T>(SceneObject owner, string method) where T : struct
    {
        private readonly Component[] components = owner.Components.ToArray();
        private readonly Action<T>?[] calls = [.. owner.Components.ToArray().Select(component => Messages.ReceiverOf<T>(component, method) ?? Setter<T>(component, method))];

        public bool AreThoseOf(SceneObject target) => target.Components.SequenceEqual(components);

        public void Call(T value)
        {
            var received = false;
            for (var i = 0; i < calls.Length; i++)
            {
                if (calls[i] is not { } call || components[i] == null) continue;
                received = true;
                try { call(value); }
                catch (Exception e) { Log.Error($"{method} of {owner.Name} failed", e, components[i]); }
            }
            if (received) return;
            var wanted = components.Where(static component => component != null).SelectMany(component => component.GetType().GetMethods())
                .Where(known => known.Name == method && known.GetParameters().Length == 1).Select(known => KindOf(known.GetParameters()[0].ParameterType)).Distinct().ToArray();
            Log.Warn(wanted.Length > 0 ? $"{owner.Name}的{method}需要{string.Join("或", wanted)}，收到的是{KindOf(typeof(T))}，没有传值" : $"Nothing on {owner.Name} receives {method}", owner);
        }
    }

    /// <summary>As authors call what a method takes.</summary>
    private static string KindOf(Type type) => type == typeof(string) ? "文本" : type == typeof(int) ? "整数" : type == typeof(float) ? "小数" : type == typeof(bool) ? "是否" : type.Name;

    /// <summary>The nearest method of the class or its bases that takes a text and returns nothing, whatever its access if its scene may call that.</summary>
    private static Action<string?> MethodForText(Component target, string name)
    {
        var own = Fence.Callable(target.Owner.Origin) | BindingFlags.DeclaredOnly;
        for (var type = target.GetType(); type is not null; type = type.BaseType)
            if (type.GetMethod(name, own, [typeof(string)]) is { } method && method.ReturnType == typeof(void))
                return method.CreateDelegate<Action<string?>>(target);
        return Setter<string?>(target, name) ?? None;
    }

    /// <summary>What an author wires can be a property, too. A device without its sensor sends "nan": lamps, steam and cameras keep what they had.</summary>
    private static Action<T>? Setter<T>(Component target, string name)
    {
        if (target.GetType().GetProperty(name, typeof(T)) is not { SetMethod: { IsPublic: true } setter }) return null;
        var set = setter.CreateDelegate<Action<T>>(target);
        return typeof(T) == typeof(float) && target.GetType().Assembly == typeof(Component).Assembly ? Finite : set;

        void Finite(T value)
        {
            if (value is float number && float.IsFinite(number)) set(value);
        }
    }
}
