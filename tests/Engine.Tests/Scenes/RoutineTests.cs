/*
 * Checks when routines started on a component run, wait, end and clean up. Steps and the local
 * iterators write to notes as they go, so the order in that list shows which step ran when, while
 * Frames and Seconds move the time on. A note from a finally block tells that an iterator has
 * ended, whether it ran out or was stopped.
 */
using Engine.Base;
using Engine.Hosting;
using Engine.Scenes;

namespace Engine.Tests.Scenes;

public class RoutineTests : EngineTest
{
    private sealed class Host : Component;

    private readonly List<string> notes = [];
    private readonly Host host = new SceneObject("host").Add<Host>();

    /// <summary>
    /// Notes the name before each wait, so one wait gives "a", then "a end" and "a cleaned". No
    /// code of an iterator runs before its first step, so a routine that never begins leaves no
    /// note at all.
    /// </summary>
    private IEnumerator<IWait?> Steps(string name, params IWait?[] waits)
    {
        try
        {
            foreach (var wait in waits)
            {
                notes.Add(name);
                yield return wait;
            }
            notes.Add(name + " end");
        }
        finally { notes.Add(name + " cleaned"); }
    }

    [Fact]
    public void ARoutineRunsAtOnceToItsFirstWaitAndOnInTheNextFrame()
    {
        Frames();
        host.StartRoutine(Steps("a", [null]));
        Assert.Equal(["a"], notes);
        Frames();
        Assert.Equal(["a", "a end", "a cleaned"], notes);
    }

    [Fact]
    public void AfterAMonthTheFramesAreStillAsLong()
    {
        // At 2,592,000 seconds a float moves in steps of 0.25, so a clock kept in one would lose
        // the 0.01.
        App.Frame(30 * 24 * 3600);
        var before = Time.Now;
        App.Frame(0.01);
        Assert.Equal(0.01, Time.Now - before, 1e-6);
    }

    [Fact]
    public void SecondsCountScaledTime()
    {
        host.StartRoutine(Steps("a", Wait.Seconds(1)));
        Seconds(0.9);
        Assert.Single(notes);
        // At scale 0 the five seconds add nothing; the 0.9 from before and the 0.2 after it carry
        // the wait past 1.
        Time.Scale = 0;
        Seconds(5);
        Assert.Single(notes);
        Time.Scale = 1;
        Seconds(0.2);
        Assert.Contains("a end", notes);
    }

    [Fact]
    public void WaitingForARoutineDoesNotOwnIt()
    {
        Routine? inner = null;
        var outer = host.StartRoutine(Outer());
        // Stopping runs the finally block of outer at once, before inner's 0.1 seconds are over,
        // and inner goes on by itself.
        outer.Stop();
        Seconds(0.2);
        Assert.Equal(["inner", "outer cleaned", "inner end", "inner cleaned"], notes);

        IEnumerator<IWait?> Outer()
        {
            try { yield return inner = host.StartRoutine(Steps("inner", Wait.Seconds(0.1f))); }
            finally { notes.Add("outer cleaned"); }
        }
    }

    [Fact]
    public void HidingTheObjectEndsItsRoutinesButCleansUp()
    {
        host.StartRoutine(HidesItself());
        host.StartRoutine(Steps("b", null, null));
        // The first routine hides the object in the middle of its own step: b is cleaned up right
        // there, while the running one gets to its next yield before it ends.
        Frames();
        Assert.Equal(["b", "b cleaned", "after hiding", "a cleaned"], notes);
        host.Owner.Active = true;
        Frames(3);
        Assert.Equal(4, notes.Count);
        // On a hidden object not even the first step runs, so the count stays at 4.
        host.Owner.Active = false;
        host.StartRoutine(Steps("c"));
        Assert.Equal(4, notes.Count);

        IEnumerator<IWait?> HidesItself()
        {
            try
            {
                yield return null;
                host.Owner.Active = false;
                notes.Add("after hiding");
                yield return null;
                notes.Add("never");
            }
            finally { notes.Add("a cleaned"); }
        }
    }

    [Fact]
    public void AFailingRoutineStopsNoOther()
    {
        host.StartRoutine(Fails());
        host.StartRoutine(Steps("b", Wait.Until(() => throw new InvalidOperationException("bad condition"))));
        host.StartRoutine(Steps("c", [null]));
        Frames(2);
        Assert.Contains("c end", notes);
        Assert.Equal(2, Errors.Count());

        static IEnumerator<IWait?> Fails()
        {
            yield return null;
            throw new InvalidOperationException("bad step");
        }
    }

    [Fact]
    public void PartsRunInsideTheirRoutineAndEndWithIt()
    {
        // The end of a part leads on within the same frame, so one frame brings both "a end" and
        // "b". Stopping unwinds from the inside: the part is cleaned up before outer.
        var outer = host.StartRoutine(Outer());
        Frames();
        Assert.Equal(["a", "a end", "a cleaned", "between", "b"], notes);
        outer.Stop();
        Frames();
        Assert.Equal(["b cleaned", "outer cleaned"], notes[5..]);

        IEnumerator<IWait?> Outer()
        {
            try
            {
                yield return Wait.For(Steps("a", [null]));
                notes.Add("between");
                yield return Wait.For(Steps("b", [null]));
                notes.Add("never");
            }
            finally { notes.Add("outer cleaned"); }
        }
    }
}
