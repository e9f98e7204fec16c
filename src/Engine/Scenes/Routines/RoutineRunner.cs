using Engine.Base;

namespace Engine.Scenes;

/// <summary>All running routines, stepped in the order in which they were started.</summary>
internal static class RoutineRunner
{
    private static readonly List<Routine> Running = [];

    public static int Count => Running.Count;

    public static Routine Start(Component owner, IEnumerator<IWait?> steps)
    {
        var routine = new Routine(owner, steps);
        var isHeld = !owner.Destroyed && owner.Owner.IsHeld;
        if (owner.Destroyed || !owner.Owner.ActiveInHierarchy && !isHeld)
        {
            Log.Warn($"A routine of {owner.GetType().Name} was not started: its object is {(owner.Destroyed ? "destroyed" : "switched off")}", owner);
            routine.Stop();
            return routine;
        }
        (owner.Routines ??= []).Add(routine);
        Running.Add(routine);
        if (!isHeld || owner.Owner.ActiveInHierarchy) routine.Step();
        return routine;
    }

    public static void StopAll(Component owner)
    {
        if (owner.Routines is not { Count: > 0 } routines) return;
        foreach (var routine in routines.ToArray()) routine.Stop();
    }

    public static void Step()
    {
        var count = Running.Count;
        for (var i = 0; i < count; i++)
        {
            var routine = Running[i];
            bool due;
            try { due = routine.IsDue(Time.Frame); }
            catch (Exception e)
            {
                Log.Error("The condition of a wait failed; its routine ends", e);
                routine.Stop();
                continue;
            }
            if (due) routine.Step();
        }
        Running.RemoveAll(static r => r.IsDone);
    }

    /// <summary>Steps those that wait for the picture to be finished.</summary>
    public static void StepEndOfFrame()
    {
        for (int i = 0, count = Running.Count; i < count; i++)
            if (Running[i] is { IsDone: false, IsHeld: false, WaitingFor: EndOfFrame } routine) routine.Step();
    }

    public static void Reset()
    {
        foreach (var routine in Running.ToArray()) routine.Stop();
        Running.Clear();
    }
}
