using Engine.Scenes;

namespace Player.Bridge;

/// <summary>What the targets of a display were like before it changed them, each for itself: a display may be given another one.</summary>
internal sealed class Originals<TTarget, TValue>(Func<TTarget, TValue> read, Action<TTarget, TValue> write) where TTarget : EngineObject
{
    private readonly Dictionary<TTarget, TValue> known = [];
    private readonly HashSet<TTarget> changed = [];

    /// <summary>The target is about to be changed.</summary>
    public void Keep(TTarget target)
    {
        Note(target);
        changed.Add(target);
    }

    /// <summary>What a target was like when that was first asked.</summary>
    public TValue Note(TTarget target)
    {
        if (known.TryGetValue(target, out var value)) return value;
        if (known.Count > 64)
            foreach (var gone in known.Keys.Where(static target => !target.IsAlive()).ToArray())
            {
                known.Remove(gone);
                changed.Remove(gone);
            }
        return known[target] = read(target);
    }

    /// <summary>What the display has not changed stays as it is; before it has changed anything its target goes back, too.</summary>
    public void Restore()
    {
        foreach (var (target, value) in known)
            if (target.IsAlive() && (changed.Count == 0 || changed.Contains(target))) write(target, value);
    }
}
