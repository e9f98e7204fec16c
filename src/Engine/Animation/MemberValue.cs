using System.Collections.Concurrent;
using System.Linq.Expressions;
using System.Numerics;
using System.Reflection;
using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Animation;

/// <summary>
/// A value found by its name, as authors write it: on the object itself, or "Component.Member" on one of its components,
/// through further members if need be. Names are looked up once a class; after that nothing is searched for or allocated.
/// </summary>
internal sealed class MemberValue : AnimatedValue
{
    private static readonly Dictionary<string, AnimatedValue> OfObjects = new()
    {
        ["at"] = Animatable.LocalPosition,
        ["turn"] = Animatable.LocalAngles,
        ["rotation"] = Animatable.LocalRotation,
        ["scale"] = Animatable.LocalScale,
        ["active"] = Animatable.Active,
    };

    private static readonly ConcurrentDictionary<(Type, string), AnimatedValue> Known = new()
    {
        // What has a value of its own must be known by it, or two tweens would pull at the same thing.
        [(typeof(Camera), "fieldofview")] = Animatable.FieldOfView,
    };

    /// <summary>Says which value a member's name means, in small letters.</summary>
    public static void Name(Type component, string member, AnimatedValue value) => Known[(component, member)] = value;

    private readonly Func<object, Vector4> read;
    private readonly Action<object, Vector4> write;

    /// <summary>Its name passes another object: from there the way is open to all of the program.</summary>
    private bool leadsOn;

    private MemberValue(Func<object, Vector4> read, Action<object, Vector4> write) => (this.read, this.write) = (read, write);

    internal override Vector4 Read(object target) => read(target);

    internal override void Write(object target, Vector4 value) => write(target, value);

    /// <summary>The value and who has it; a <see cref="MissingMemberException"/> says what is wrong with the name.</summary>
    public static (object Target, AnimatedValue Value) Find(SceneObject on, string name)
    {
        if (OfObjects.TryGetValue(name, out var known)) return (on, known);
        var dot = name.IndexOf('.');
        var component = dot < 0 ? null : on.ComponentList.Find(component => component.GetType().Name.Equals(name[..dot], StringComparison.OrdinalIgnoreCase));
        if (component == null)
            throw new MissingMemberException($"{on.Name} has no {name}{Nearest.Hint(dot < 0 ? name : name[..dot], [.. OfObjects.Keys, .. on.ComponentList.Select(c => c.GetType().Name)])}");
        var value = Known.GetOrAdd((component.GetType(), name[(dot + 1)..].ToLowerInvariant()), static key => Make(key.Item1, key.Item2));
        if (value is MemberValue { leadsOn: true } && !Fence.IsFree(on.Origin)) throw new MissingMemberException($"{name} is a value of another object; name that as the target");
        return (component, value);
    }

    private static MemberValue Make(Type type, string path)
    {
        var target = Expression.Parameter(typeof(object));
        var packed = Expression.Parameter(typeof(Vector4));
        Expression at = Expression.Convert(target, type);
        var names = path.Split('.');
        var leadsOn = false;
        for (var i = 0; i < names.Length; i++)
        {
            // A single number of a vector or colour: the rest is written back as it was.
            if (i > 0 && at.Type.IsValueType && i == names.Length - 1 && names[i].Length == 1 && "XYZWRGBA".IndexOf(char.ToUpperInvariant(names[i][0])) is >= 0 and var letter)
            {
                var whole = Make(type, string.Join('.', names[..i]));
                return new MemberValue(o => new(whole.Read(o)[letter % 4], 0, 0, 0), (o, v) =>
                {
                    var all = whole.Read(o);
                    all[letter % 4] = v.X;
                    whole.Write(o, all);
                })
                { leadsOn = whole.leadsOn };
            }
            leadsOn |= i > 0 && typeof(EngineObject).IsAssignableFrom(at.Type);
            at = Expression.MakeMemberAccess(at, Member(at.Type, names[i]));
        }
        if (!Packing.Knows(at.Type)) throw new MissingMemberException($"{path} of {type.Name} is no number, vector, colour or switch");
        if (at is MemberExpression { Member: PropertyInfo { CanWrite: false } or FieldInfo { IsInitOnly: true } })
            throw new MissingMemberException($"{path} of {type.Name} can only be read");
        var packing = typeof(Packing<>).MakeGenericType(at.Type);
        var read = Expression.Lambda<Func<object, Vector4>>(Expression.Call(packing, "Pack", null, at), target).Compile();
        var write = Expression.Lambda<Action<object, Vector4>>(Expression.Assign(at, Expression.Call(packing, "Unpack", null, packed)), target, packed).Compile();
        return new MemberValue(read, write) { leadsOn = leadsOn };
    }

    private static MemberInfo Member(Type type, string name)
    {
        const BindingFlags open = BindingFlags.Public | BindingFlags.Instance | BindingFlags.IgnoreCase | BindingFlags.FlattenHierarchy;
        return type.GetField(name, open) ?? (MemberInfo?)type.GetProperty(name, open)
            ?? throw new MissingMemberException($"{type.Name} has no {name}{Nearest.Hint(name, type.GetMembers(open).Where(m => m is FieldInfo or PropertyInfo).Select(m => m.Name))}");
    }
}
