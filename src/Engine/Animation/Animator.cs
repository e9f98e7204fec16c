using Engine.Base;
using Engine.Scenes;

namespace Engine.Animation;

/// <summary>
/// Moves this object and what lies below it by states: each plays a clip, and changes to the next one when its
/// conditions on the parameters come true.
/// </summary>
public sealed class Animator : Component
{
    private readonly Dictionary<string, float> parameters = [];
    private readonly HashSet<string> triggers = [];

    /// <summary>Later layers move things over the earlier ones.</summary>
    public List<AnimatorLayer> layers = [];

    /// <summary>How fast time passes for all states; 0 stands still.</summary>
    [Authored] public float Speed { get; set => field = float.IsFinite(value) ? value : field; } = 1;

    public void SetFloat(string name, float value) => parameters[name] = value;

    public void SetInteger(string name, int value) => parameters[name] = value;

    public void SetBool(string name, bool value) => parameters[name] = value ? 1 : 0;

    /// <summary>True until a change of state has used it up.</summary>
    public void SetTrigger(string name)
    {
        parameters[name] = 1;
        triggers.Add(name);
    }

    public void ResetTrigger(string name)
    {
        if (triggers.Remove(name)) parameters[name] = 0;
    }

    /// <summary>The parameter's value; 0 for one that was never set.</summary>
    public float GetFloat(string name) => parameters.GetValueOrDefault(name);

    public int GetInteger(string name) => (int)GetFloat(name);

    public bool GetBool(string name) => GetFloat(name) != 0;

    /// <summary>The state that a layer is in, or blends into; none if there is no such layer.</summary>
    public AnimatorState? CurrentState(int layer = 0) => Layer(layer)?.Current;

    /// <summary>How far the current state is: 1 is the end of its clip.</summary>
    public float NormalizedTime(int layer = 0) => CurrentState(layer) is { Length: > 0 } state ? state.Time / state.Length : 0;

    public bool IsInTransition(int layer = 0) => Layer(layer)?.Leaving is not null;

    /// <summary>Is in a state at once, from a part of its clip on (0 to 1). Shown with the next frame or by <see cref="Advance"/>.</summary>
    public void Play(string state, int layer = 0, float normalizedTime = 0) => Play(found => found.Name == state, state, layer, normalizedTime);

    /// <summary>The same by the state's <see cref="AnimatorState.Hash"/>.</summary>
    public void Play(int hash, int layer = 0, float normalizedTime = 0) => Play(found => found.Hash == hash, $"number {hash}", layer, normalizedTime);

    private void Play(Predicate<AnimatorState> wanted, string name, int layer, float normalizedTime)
    {
        if (Layer(layer) is not { } found || found.States.Find(wanted) is not { } state)
        {
            Log.Warn($"There is no state {name} on layer {layer}", this);
            return;
        }
        found.Enter(state, normalizedTime * state.Length);
    }

    /// <summary>Lets time pass and shows the pose at once; with 0 seconds it only shows it.</summary>
    public void Advance(float seconds)
    {
        var stale = false;
        foreach (var layer in layers)
        {
            layer.Pass(this, seconds);
            stale |= layer.Stale;
        }
        // A pose that stands still is set only once: others may then move what it moved.
        if (!stale) return;
        foreach (var layer in layers) layer.Show(Owner);
    }

    protected internal override void OnUpdate() => Advance(Time.Delta * Speed);

    private AnimatorLayer? Layer(int index)
    {
        if (index < 0 || index >= layers.Count) return null;
        layers[index].Begin();
        return layers[index];
    }

    internal bool IsMet(AnimatorExit exit, AnimatorState state)
    {
        if (exit.AtEnd && state.Time < state.Length) return false;
        foreach (var (name, comparison, value) in exit.Conditions)
            if (!(GetFloat(name).CompareTo(value) is var order && comparison switch { '>' => order > 0, '<' => order < 0, '=' => order == 0, _ => order != 0 })) return false;
        foreach (var (name, _, _) in exit.Conditions) ResetTrigger(name);
        return true;
    }
}
