using System.Reflection;
using Engine.Base;

namespace Engine.Scenes;

/// <summary>
/// One listener that an author wired: a public method or property of an object, component or asset, with a fixed
/// argument, none, or the event's own value.
/// </summary>
public sealed class AuthoredCall
{
    private Action? call;
    private Delegate? callWithValue;
    private Type? valueType;

    public AuthoredCall(object? target, string member, object? argument = null, bool passValue = false)
    {
        Target = target;
        Member = member;
        Argument = argument;
        PassValue = passValue;
    }

    public object? Target { get; }

    /// <summary>The name of the method or property.</summary>
    public string Member { get; }

    /// <summary>The fixed argument; null when the method takes none.</summary>
    public object? Argument { get; }

    /// <summary>Whether the event's own value is handed over in place of a fixed argument.</summary>
    public bool PassValue { get; }

    /// <summary>For whoever reads target and name and calls in a way of his own: what he found, for the next time.</summary>
    public object? Found { get; set; }

    /// <summary>Calls the member with its fixed argument.</summary>
    public void Invoke()
    {
        if (!Target.IsAlive() || !EventCircle.Enter(Target, Member)) return;
        try { (call ??= Bind())(); }
        catch (Exception e) { Log.Error($"{Member} of {Target.GetType().Name} failed", e, Target); }
        finally { EventCircle.Leave(); }
    }

    /// <summary>Calls the member with the event's value if it was wired so, else with its fixed argument.</summary>
    public void Invoke<T>(T value)
    {
        if (!PassValue) { Invoke(); return; }
        if (!Target.IsAlive() || !EventCircle.Enter(Target, Member)) return;
        try
        {
            if (callWithValue is null || valueType != typeof(T))
            {
                callWithValue = Members.Action<T>(Target, Member)
                    ?? throw new MissingMethodException($"no public method or property takes a {typeof(T).Name}");
                valueType = typeof(T);
            }
            ((Action<T>)callWithValue)(value);
        }
        catch (Exception e) { Log.Error($"{Member} of {Target.GetType().Name} failed", e, Target); }
        finally { EventCircle.Leave(); }
    }

    internal AuthoredCall For(object? target, object? argument) => new(target, Member, argument, PassValue);

    private Action Bind()
    {
        var target = Target!;
        if (Argument is null && target.GetType().GetMethod(Member, Members.PublicOnes, []) is { } plain)
        {
            if (plain.ReturnType == typeof(void)) return plain.CreateDelegate<Action>(target);
            return () => plain.Invoke(target, null);
        }
        return Argument switch
        {
            bool value => Fixed(value),
            int value => Fixed(value),
            float value => Fixed(value),
            string value => Fixed(value),
            _ => FixedObject(),
        };

        Action Fixed<T>(T value)
        {
            var action = Members.Action<T>(target, Member)
                ?? throw new MissingMethodException($"no public method or property takes a {typeof(T).Name}");
            return () => action(value);
        }

        Action FixedObject()
        {
            var member = Members.Accepting(target.GetType(), Member, Argument?.GetType())
                ?? throw new MissingMethodException("no public method or property of that name fits the argument");
            // Nowhere is still within what was opened: beside it a part would go on while that is put aside.
            var argument = Argument ?? (Member is nameof(SceneObject.Parent) or nameof(SceneObject.Copy) && target is SceneObject { Opening.Outermost: var outermost } ? outermost : null);
            return () => Members.Set(member, target, argument);
        }
    }
}

/// <summary>Finds public methods with one parameter and writable properties by name, as scene events need them.</summary>
internal static class Members
{
    public const BindingFlags PublicOnes = BindingFlags.Public | BindingFlags.Instance | BindingFlags.FlattenHierarchy;

    public static Action<T>? Action<T>(object target, string name)
    {
        switch (Accepting(target.GetType(), name, typeof(T)))
        {
            case MethodInfo method when method.ReturnType == typeof(void) && Fits(method.GetParameters()[0].ParameterType):
                return method.CreateDelegate<Action<T>>(target);
            case PropertyInfo { SetMethod: { } setter } property when Fits(property.PropertyType):
                return setter.CreateDelegate<Action<T>>(target);
            case { } member:
                return value => Set(member, target, value);
            default:
                return null;
        }

        static bool Fits(Type parameter) => parameter == typeof(T) || !typeof(T).IsValueType && parameter.IsAssignableFrom(typeof(T));
    }

    /// <summary>Whether an author can call something of that name; what is generic or takes a type is for code.</summary>
    public static bool Has(Type type, string name) => type.GetProperty(name, PublicOnes) is not null
        || Array.Exists(type.GetMethods(PublicOnes), method => method.Name == name && !method.IsGenericMethod
            && (method.GetParameters() is [] || method.GetParameters() is [var only] && only.ParameterType != typeof(Type)));

    public static IEnumerable<string> NamesOf(Type type) => type.GetMethods(PublicOnes).Where(method => !method.IsSpecialName && method.GetParameters().Length < 2)
        .Select(method => method.Name).Concat(type.GetProperties(PublicOnes).Select(property => property.Name)).Distinct();

    /// <summary>What the methods and the property of that name take, the narrowest types first and text last.</summary>
    public static IEnumerable<Type> ParameterTypes(Type type, string name)
    {
        var types = type.GetMethods(PublicOnes).Where(method => method.Name == name && method.GetParameters().Length == 1)
            .Select(method => method.GetParameters()[0].ParameterType).ToList();
        if (type.GetProperty(name, PublicOnes) is { CanWrite: true } property) types.Add(property.PropertyType);
        return types.OrderBy(t => t == typeof(bool) ? 0 : t == typeof(int) ? 1 : t == typeof(float) ? 2 : t == typeof(string) ? 4 : 3);
    }

    /// <summary>The method or property of that name whose parameter fits the value's type best.</summary>
    public static MemberInfo? Accepting(Type type, string name, Type? valueType)
    {
        MemberInfo? best = null;
        var bestFit = 0;
        foreach (var method in type.GetMethods(PublicOnes))
            if (method.Name == name && method.GetParameters() is [var parameter]) Consider(method, parameter.ParameterType);
        if (type.GetProperty(name, PublicOnes) is { CanWrite: true } property) Consider(property, property.PropertyType);
        return best;

        void Consider(MemberInfo member, Type wanted)
        {
            var fit = Conversions.Fit(valueType, wanted);
            if (fit > bestFit) (best, bestFit) = (member, fit);
        }
    }

    public static void Set(MemberInfo member, object target, object? value)
    {
        switch (member)
        {
            case MethodInfo method: method.Invoke(target, [Conversions.To(value, method.GetParameters()[0].ParameterType)]); break;
            case PropertyInfo property: property.SetValue(target, Conversions.To(value, property.PropertyType)); break;
        }
    }
}
