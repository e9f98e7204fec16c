using Engine.Base;

namespace Engine.Scenes;

/// <summary>A piece of work spread over frames, run for a component. Another routine can wait for it.</summary>
public sealed class Routine : IWait
{
    private readonly Component owner;
    private IEnumerator<IWait?> steps;
    private Stack<IEnumerator<IWait?>>? outerSteps;
    private bool stepping;
    private List<Routine>? waiters;
    private long notBefore;
    private double heldBefore;

    internal IWait? WaitingFor;

    internal Routine(Component owner, IEnumerator<IWait?> steps)
    {
        this.owner = owner;
        this.steps = steps;
    }

    /// <summary>True when the steps have ended, failed or been stopped.</summary>
    public bool IsDone { get; private set; }

    /// <summary>Ends the routine: no further step runs, but its `finally` and `using` blocks do.</summary>
    public void Stop()
    {
        if (IsDone) return;
        IsDone = true;
        owner.Routines?.Remove(this);
        // A routine that ends itself is disposed when its step returns.
        if (!stepping) DisposeSteps();
    }

    /// <summary>Its object is put aside: it goes on when that is back.</summary>
    internal bool IsHeld => !owner.Owner.ActiveInHierarchy;

    internal bool IsDue(long frame) => !IsDone && !IsHeld && frame >= notBefore && WaitingFor is not EndOfFrame && (WaitingFor switch
    {
        null => true,
        TimeWait time => Time.Now - (owner.HeldTime - heldBefore) >= time.Until,
        var other => other.IsDone,
    });

    /// <summary>Runs up to the next wait.</summary>
    internal void Step()
    {
        while (!IsDone)
        {
            stepping = true;
            var (more, failed) = (false, false);
            try { more = steps.MoveNext(); }
            catch (Exception e)
            {
                failed = true;
                Log.Error($"A routine of {owner.GetType().Name} failed", e, owner);
            }
            stepping = false;
            if (IsDone) { DisposeSteps(); return; }
            if (!more)
            {
                if (outerSteps is not { Count: > 0 } || failed) { Finish(); return; }
                DisposeSteps(steps);
                steps = outerSteps.Pop();
                continue;
            }
            if (steps.Current is InnerSteps part)
            {
                (outerSteps ??= new()).Push(steps);
                steps = part.Steps;
                continue;
            }

            WaitingFor = steps.Current;
            (notBefore, heldBefore) = (Time.Frame + 1, owner.HeldTime);
            if (WaitingFor is not Routine inner) return;
            if (inner.IsDone) continue;
            // The outer routine goes on in the same step in which the inner one ends.
            (inner.waiters ??= []).Add(this);
            return;
        }
    }

    private void Finish()
    {
        IsDone = true;
        owner.Routines?.Remove(this);
        DisposeSteps();
        if (waiters is null) return;
        foreach (var waiter in waiters)
            if (waiter is { IsDone: false, IsHeld: false } && ReferenceEquals(waiter.WaitingFor, this)) waiter.Step();
    }

    private void DisposeSteps()
    {
        DisposeSteps(steps);
        while (outerSteps is { Count: > 0 }) DisposeSteps(outerSteps.Pop());
    }

    private void DisposeSteps(IEnumerator<IWait?> ended)
    {
        try { ended.Dispose(); }
        catch (Exception e) { Log.Error($"The clean-up of a routine of {owner.GetType().Name} failed", e, owner); }
    }
}
