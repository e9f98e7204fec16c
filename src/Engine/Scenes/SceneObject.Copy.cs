using System.Collections;

namespace Engine.Scenes;

public sealed partial class SceneObject
{
    /// <summary>
    /// A copy of this object and all below it, with its present authored values, under the given parent. References
    /// inside the copied tree point into the copy. What is active in it has woken when this returns. A lesson that has made
    /// too many gets one that is destroyed already.
    /// </summary>
    public SceneObject Copy(SceneObject? under = null)
    {
        if (Origin.Length > 0 && (!Crowd.HasRoom(Origin, CountTree()) || under is not null && !under.HasRoomBelow(CountLevels()))) return new(name, null, dormant: true) { Destroyed = true };
        var copy = CopyDormant();
        copy.EndsWorld = EndsWorld;
        if (copy.Origin.Length > 0 && copy.Opening is null) copy.Join(Opening.Around(under) ?? new(copy));
        if (under is not null && Life.RefuseIfDestroyed(under, $"given a copy of {name}")) copy.Destroy();
        else copy.EnterWorld(under);
        return copy;
    }

    /// <summary>A copy outside the world, which can still be changed before it wakes.</summary>
    internal SceneObject CopyDormant()
    {
        var map = new Dictionary<object, object>(ReferenceEqualityComparer.Instance);
        var copy = CopyTree(null, map);
        foreach (var (source, target) in map.ToArray())
            if (source is Component) CopyData(source, target, map);
        return copy;
    }

    private SceneObject CopyTree(SceneObject? under, Dictionary<object, object> map)
    {
        var copy = new SceneObject(name, under, dormant: under is null)
        {
            active = active,
            layer = layer,
            Tag = Tag,
            Origin = Origin,
            Opening = Opening,
            localPosition = localPosition,
            localRotation = localRotation,
            localScale = localScale,
            writtenLocalEuler = writtenLocalEuler,
        };
        map[this] = copy;
        foreach (var component in ComponentList)
        {
            var twin = (Component)Activator.CreateInstance(component.GetType(), nonPublic: true)!;
            twin.Owner = copy;
            twin.Enabled = component.Enabled;
            copy.ComponentList.Add(twin);
            map[component] = twin;
        }
        foreach (var child in children) child.CopyTree(copy, map);
        return copy;
    }

    private static void CopyData(object source, object target, Dictionary<object, object> map)
    {
        foreach (var member in AuthoredMembers.Of(source.GetType()).All)
            if (member.Get(source) is var value && CanCopy(member.Type, value)) member.Set(target, CopyValue(value, map));
    }

    // What is neither authored data nor an asset, such as a dictionary, is the component's own affair.
    private static bool CanCopy(Type type, object? value) => value is not IDictionary && !typeof(IDictionary).IsAssignableFrom(type);

    private static object? CopyValue(object? value, Dictionary<object, object> map)
    {
        switch (value)
        {
            case null or string or ValueType: return value;
            case EngineObject reference: return reference.Destroyed ? null : map.GetValueOrDefault(reference, reference);
            case SceneEventBase happening: return happening.CopyWired(target => CopyValue(target, map));
        }
        var type = value.GetType();
        if (map.TryGetValue(value, out var known)) return known;
        if (value is Array array)
        {
            var copy = (Array)array.Clone();
            map[value] = copy;
            if (!type.GetElementType()!.IsPrimitive && array.Rank == 1)
                for (var i = 0; i < copy.Length; i++) copy.SetValue(CopyValue(copy.GetValue(i), map), i);
            return copy;
        }
        if (AuthoredMembers.Shared.ContainsKey(type) || type.GetConstructor([]) is null) return value;
        var twin = Activator.CreateInstance(type)!;
        map[value] = twin;
        if (value is IList list && type.IsGenericType)
            foreach (var item in list) ((IList)twin).Add(CopyValue(item, map));
        else CopyData(value, twin, map);
        return twin;
    }
}
