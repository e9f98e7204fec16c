using System.Runtime.InteropServices;
using Engine.Base;

namespace Engine.Scenes;

/// <summary>When the hooks of components run: waking, switching, starting, updating, dying.</summary>
internal static class Life
{
    private static readonly List<Component> DueStarts = [];
    private static readonly List<Component> Dying = [];
    private static readonly Stack<Opening> Ended = new();
    private static readonly HookList Updates = new(ListMark.Updates);
    private static readonly HookList LateUpdates = new(ListMark.LateUpdates);
    private static long wakeCount;

    /// <summary>So many objects may switch one another within one another, and so many in all: an author can lead them in a circle, which would end the program.</summary>
    private const int DeepestSwitch = 200, MostSwitches = 100_000;

    private static int switchDepth, switches;
    private static bool isCircleTold;

    /// <summary>Whether an object's switch or place in the tree changes what is active; brings everything below in line.</summary>
    /// <param name="held">For how long it was put aside, if it comes back from there.</param>
    public static void RefreshActive(SceneObject changed, double held = 0)
    {
        var nowActive = changed.IsOn && (changed.Parent?.ActiveInHierarchy ?? true);
        if (nowActive == changed.ActiveInHierarchy) return;
        if (switchDepth == 0) (switches, isCircleTold) = (0, false);
        if (switchDepth == DeepestSwitch || switches == MostSwitches)
        {
            if (!isCircleTold) Log.Error($"Objects switch one another on and off in a circle: {changed.Name} is not switched any more", changed);
            isCircleTold = true;
            return;
        }
        switchDepth++;
        switches++;
        try { Refresh(changed, nowActive, held); }
        finally { switchDepth--; }
    }

    private static void Refresh(SceneObject changed, bool nowActive, double held)
    {
        if (!nowActive)
        {
            var off = new List<Component>();
            MarkInactive(changed, off);
            foreach (var component in off)
            {
                Disable(component);
                if (!changed.Aside) RoutineRunner.StopAll(component);
            }
            return;
        }
        var woken = new List<Component>();
        MarkActive(changed, woken);
        foreach (var component in woken) component.HeldTime += held;
        WakeAll(woken);
    }

    /// <summary>Wakes everything active in new trees, all of them together.</summary>
    public static void Activate(ReadOnlySpan<(SceneObject Tree, SceneObject? Parent)> trees)
    {
        var woken = new List<Component>();
        foreach (var (tree, _) in trees)
            if (tree.IsOn && (tree.Parent?.ActiveInHierarchy ?? true)) MarkActive(tree, woken);
        WakeAll(woken);
    }

    private static void MarkInactive(SceneObject at, List<Component> into)
    {
        at.ActiveInHierarchy = false;
        into.AddRange(at.ComponentList);
        foreach (var child in at.Children)
            if (child.ActiveInHierarchy) MarkInactive(child, into);
    }

    private static void MarkActive(SceneObject at, List<Component> into)
    {
        at.ActiveInHierarchy = true;
        into.AddRange(at.ComponentList);
        foreach (var child in at.Children)
            if (child.IsOn) MarkActive(child, into);
    }

    public static void WakeAll(Component added)
    {
        Wake(added);
        Enable(added);
    }

    /// <summary>All wake, early types first, else in the order given; when all have woken, all are enabled.</summary>
    private static void WakeAll(List<Component> components)
    {
        var early = components.Exists(c => c.Traits.Order < 0);
        var ordered = early ? [.. components.OrderBy(c => Math.Min(c.Traits.Order, 0))] : components;
        foreach (var component in ordered)
        {
            // The components of one object wake together, even if one of them switches the object off.
            if (component.Owner.ActiveInHierarchy || component.Owner.WakeBegun) Wake(component);
        }
        foreach (var component in ordered) Enable(component);
    }

    private static void Wake(Component component)
    {
        if (component.Awake || component.Destroyed) return;
        component.Awake = component.Owner.WakeBegun = true;
        component.WakeNumber = ++wakeCount;
        Guard(component, "wake", static c => c.OnWake());
    }

    private static void Enable(Component component)
    {
        if (component.HookedUp || !component.Awake || !component.IsActiveAndEnabled) return;
        component.HookedUp = true;
        if (component.Traits.Updates) Updates.Add(component);
        if (component.Traits.LateUpdates) LateUpdates.Add(component);
        if (!component.Started) DueStarts.Add(component);
        Guard(component, "enable", static c => c.OnEnable());
    }

    private static void Disable(Component component)
    {
        if (!component.HookedUp) return;
        component.HookedUp = false;
        if (component.Traits.Updates) Updates.Remove();
        if (component.Traits.LateUpdates) LateUpdates.Remove();
        Guard(component, "disable", static c => c.OnDisable());
    }

    public static void ComponentSwitched(Component component)
    {
        if (component.Owner is null) return; // still being built
        if (component.Enabled) Enable(component);
        else Disable(component);
    }

    /// <summary>Starts whatever is due, and what that switches on in turn.</summary>
    public static void RunStarts(long firstLateFrame)
    {
        for (var round = 0; DueStarts.Count > 0; round++)
        {
            if (round == 100)
            {
                Log.Error($"{DueStarts[0]} keeps starting new objects in its start; the rest waits for the next frame");
                return;
            }
            var due = DueStarts.ToArray();
            DueStarts.Clear();
            if (Array.Exists(due, c => c.Traits.Order < 0)) due = [.. due.OrderBy(c => Math.Min(c.Traits.Order, 0))];
            foreach (var component in due)
            {
                // Whoever was switched off meanwhile is due again when switched on.
                if (component.Started || !component.HookedUp || component.Destroyed) continue;
                component.Started = true;
                component.FirstLateFrame = firstLateFrame;
                Guard(component, "start", static c => c.OnStart());
            }
        }
    }

    /// <summary>Updates of types with a negative order number, or all others.</summary>
    public static void RunUpdates(bool early)
    {
        foreach (var component in Updates.Begin())
        {
            if (component.Traits.Order < 0 != early || !component.Started || !component.HookedUp || component.Destroyed) continue;
            try { component.OnUpdate(); }
            catch (Exception e) { Report(component, "update", e); }
        }
    }

    public static void RunLateUpdates()
    {
        foreach (var component in LateUpdates.Begin())
        {
            if (!component.Started || component.FirstLateFrame > Time.Frame || !component.HookedUp || component.Destroyed) continue;
            try { component.OnLateUpdate(); }
            catch (Exception e) { Report(component, "late update", e); }
        }
    }

    public static void Destroy(SceneObject target)
    {
        if (target.Destroyed) return;
        target.RemoveFromRow();
        var first = Dying.Count;
        MarkDestroyed(target);
        World.Unregister(Dying, first);
        while (Ended.TryPop(out var ended)) ended.End();
        StopRoutines(first);
    }

    private static void MarkDestroyed(SceneObject target)
    {
        target.Destroyed = true;
        if (target.Opening is { } opening && ReferenceEquals(opening.Outermost, target)) Ended.Push(opening);
        if (target.InWorld) World.Unregister(target);
        foreach (var component in target.ComponentList) MarkDestroyed(component);
        foreach (var child in target.Children) MarkDestroyed(child);
    }

    public static void Destroy(Component target)
    {
        if (target.Destroyed) return;
        target.Owner.ComponentList.Remove(target);
        if (ReferenceEquals(target.Owner.Driver, target)) target.Owner.Driver = null;
        var first = Dying.Count;
        MarkDestroyed(target);
        World.Unregister(Dying, first);
        StopRoutines(first);
    }

    private static void MarkDestroyed(Component component)
    {
        if (component.Destroyed) return;
        component.Destroyed = true;
        Dying.Add(component);
    }

    /// <summary>Only when the whole tree is marked: what routines clean up at their end may destroy other parts of it.</summary>
    private static void StopRoutines(int first)
    {
        for (var i = first; i < Dying.Count; i++) RoutineRunner.StopAll(Dying[i]);
    }

    /// <summary>The last hooks of everything destroyed in this frame.</summary>
    public static void Release()
    {
        for (var i = 0; i < Dying.Count; i++)
        {
            var component = Dying[i];
            Disable(component);
            if (component.Awake) Guard(component, "destroy", static c => c.OnDestroy());
        }
        Dying.Clear();
    }

    public static void Quit()
    {
        foreach (var component in World.EveryComponent())
            if (component.Awake && !component.Destroyed) Guard(component, "quit", static c => c.OnQuit());
    }

    /// <summary>Using a destroyed object by mistake changes nothing and is worth a line in the log.</summary>
    public static bool RefuseIfDestroyed(EngineObject target, string what)
    {
        if (!target.Destroyed) return false;
        Log.Warn($"A destroyed object was {what}", target);
        return true;
    }

    public static void Reset()
    {
        DueStarts.Clear();
        Dying.Clear();
        Ended.Clear();
        Updates.Clear();
        LateUpdates.Clear();
        wakeCount = 0;
    }

    private static void Guard(Component component, string hook, Action<Component> call)
    {
        try { call(component); }
        catch (Exception e) { Report(component, hook, e); }
    }

    private static void Report(Component component, string hook, Exception e) =>
        Log.Error($"{component.GetType().Name} failed in its {hook}", e, component);

    /// <summary>
    /// Components in the order of their run: by order number, then by waking. Comings and goings during a run count
    /// from the next run on, except that whoever has gone is passed over.
    /// </summary>
    private sealed class HookList(ListMark mark)
    {
        private readonly List<Component> items = [];
        private readonly List<Component> added = [];
        private bool anyGone;

        public void Add(Component component)
        {
            if (component.Lists.HasFlag(mark)) return; // gone and back before it was taken out
            component.Lists |= mark;
            added.Add(component);
        }

        public void Remove() => anyGone = true;

        public ReadOnlySpan<Component> Begin()
        {
            if (anyGone)
            {
                items.RemoveAll(TakeOut);
                added.RemoveAll(TakeOut);
                anyGone = false;
            }
            if (added.Count > 0)
            {
                items.AddRange(added);
                added.Clear();
                items.Sort(static (a, b) => a.Traits.Order != b.Traits.Order ? a.Traits.Order.CompareTo(b.Traits.Order) : a.WakeNumber.CompareTo(b.WakeNumber));
            }
            return CollectionsMarshal.AsSpan(items);
        }

        public void Clear()
        {
            items.Clear();
            added.Clear();
            anyGone = false;
        }

        private bool TakeOut(Component component)
        {
            if (component.HookedUp) return false;
            component.Lists &= ~mark;
            return true;
        }
    }
}

[Flags]
internal enum ListMark : byte { None = 0, Updates = 1, LateUpdates = 2 }
