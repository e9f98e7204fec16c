using System.Runtime.CompilerServices;
using Engine.Base;

namespace Engine.Scenes;

/// <summary>
/// A piece of behaviour or data on a scene object. Override only the hooks that are needed: one that nobody
/// overrides costs nothing. Authored data are the public fields and the properties marked <see cref="AuthoredAttribute"/>.
/// </summary>
public abstract class Component : EngineObject
{
    private bool enabled = true;
    private SceneObject owner = null!;

    internal ComponentKind Traits;
    internal long WakeNumber;
    internal bool Awake, HookedUp, Started;
    internal long FirstLateFrame;
    internal ListMark Lists;
    internal List<Routine>? Routines;

    protected Component() => Traits = ComponentKind.Of(GetType());

    /// <summary>The object that carries this component; set before the first hook and never changed.</summary>
    public SceneObject Owner
    {
        get => owner;
        internal set
        {
            owner = value;
            if (this is IPoseDriver driver) value.Driver = driver;
        }
    }

    /// <summary>The component's own switch; off stops its updates and pointer events, not its routines.</summary>
    public bool Enabled
    {
        get => enabled;
        set
        {
            if (enabled == value || Life.RefuseIfDestroyed(this, "switched")) return;
            enabled = value;
            Life.ComponentSwitched(this);
        }
    }

    /// <summary>For how long its object was put aside until now, in seconds.</summary>
    internal double HeldTime;

    /// <summary>Scaled time in which what it does goes on: it stands still while its object is put aside.</summary>
    public double Now => Time.Now - HeldTime;

    /// <summary>Switched on, on an object that is active with all above it.</summary>
    public bool IsActiveAndEnabled => enabled && !Destroyed && Owner.ActiveInHierarchy;

    /// <summary>Once, when the object is first active; everything of the same tree is built by then.</summary>
    protected internal virtual void OnWake() { }

    /// <summary>Whenever the component becomes active and switched on; paired with <see cref="OnDisable"/>.</summary>
    protected internal virtual void OnEnable() { }

    /// <summary>Once, before the first update, when everything created together has woken.</summary>
    protected internal virtual void OnStart() { }

    protected internal virtual void OnUpdate() { }

    /// <summary>After all updates, routines and tweens of the frame.</summary>
    protected internal virtual void OnLateUpdate() { }

    protected internal virtual void OnDisable() { }

    /// <summary>At the end of the frame in which it was destroyed; its own members can still be read.</summary>
    protected internal virtual void OnDestroy() { }

    /// <summary>When the program ends, before anything is destroyed.</summary>
    protected internal virtual void OnQuit() { }

    /// <summary>
    /// Runs the steps at once up to the first wait, then on in later frames, until they end or the object is switched
    /// off or destroyed.
    /// </summary>
    public Routine StartRoutine(IEnumerator<IWait?> steps) => RoutineRunner.Start(this, steps);

    public void StopRoutine(Routine? routine) => routine?.Stop();

    public void StopAllRoutines() => RoutineRunner.StopAll(this);

    /// <summary>Removes this component; the object stays.</summary>
    public void Destroy() => Life.Destroy(this);

    public override string ToString() => $"{Owner?.Path}:{GetType().Name}";
}

/// <summary>Marks a property (or a field that is not public) as authored data: set from scene files, copied with the object.</summary>
[AttributeUsage(AttributeTargets.Property | AttributeTargets.Field)]
public sealed class AuthoredAttribute : Attribute
{
    /// <summary>A handy way to write what other members hold: set from scene files, but not copied.</summary>
    public bool Shorthand { get; init; }
}

/// <summary>Marks a public field that is no authored data: neither set from scene files nor copied.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class NotAuthoredAttribute : Attribute;

/// <summary>
/// When a type's wakes and updates run: types with a negative number before all others. Without it the number is 0.
/// </summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class RunOrderAttribute(int order) : Attribute
{
    public int Order { get; } = order;
}

/// <summary>
/// Marks a class of which the program has one, such as its settings or its menus. Scenes that come from elsewhere may bring no
/// second one, or they would take the program over. Whoever needs it asks <see cref="World.Latest"/>.
/// </summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class OneInProgramAttribute : Attribute;

/// <summary>
/// Another class has the same name, and scene files mean that one by it. This one is called with the end of its namespace:
/// "Interface.Button".
/// </summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class NamesakeAttribute : Attribute;

/// <summary>What the engine needs to know of a component class, worked out once.</summary>
internal sealed class ComponentKind
{
    private static readonly ConditionalWeakTable<Type, ComponentKind> Known = [];

    public required int Order { get; init; }
    public required bool Updates { get; init; }
    public required bool LateUpdates { get; init; }

    /// <summary>Whether only the program itself may bring it.</summary>
    public required bool OneInProgram { get; init; }

    /// <summary>The fields that named children fill.</summary>
    public required Part[] Parts { get; init; }

    public static ComponentKind Of(Type type) => Known.GetValue(type, static type => new()
    {
        Order = ((RunOrderAttribute?)Attribute.GetCustomAttribute(type, typeof(RunOrderAttribute)))?.Order ?? 0,
        Updates = Overrides(type, nameof(Component.OnUpdate)),
        LateUpdates = Overrides(type, nameof(Component.OnLateUpdate)),
        OneInProgram = Attribute.IsDefined(type, typeof(OneInProgramAttribute)),
        Parts = Part.Of(type),
    });

    private static bool Overrides(Type type, string hook) =>
        type.GetMethod(hook, System.Reflection.BindingFlags.Instance | System.Reflection.BindingFlags.NonPublic | System.Reflection.BindingFlags.Public, [])!
            .DeclaringType != typeof(Component);
}
