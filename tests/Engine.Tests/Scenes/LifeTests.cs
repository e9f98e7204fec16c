/*
 * Tests the life of objects and components: the order of the hooks, searches in the world,
 * destruction, and starting over. A Probe notes each of its hooks in the shared list Calls as
 * object name and hook, and the tests compare that list with the expected order. Hooks such as
 * start and update come only when Frames runs, so many tests clear Calls just before the step they
 * look at. The During action lets a test act or throw from within a hook.
 */
using Engine.Base;
using Engine.Scenes;

namespace Engine.Tests.Scenes;

public class LifeTests : EngineTest
{
    /// <summary>
    /// Static, so that all probes of a test write into one order; the constructor empties it, since
    /// xUnit makes a new instance of the class for each test.
    /// </summary>
    private static readonly List<string> Calls = [];

    private class Probe : Component
    {
        public Action<string>? During;

        protected internal override void OnWake() => Note("wake");
        protected internal override void OnEnable() => Note("enable");
        protected internal override void OnStart() => Note("start");
        protected internal override void OnUpdate() => Note("update");
        protected internal override void OnLateUpdate() => Note("late");
        protected internal override void OnDisable() => Note("disable");
        protected internal override void OnDestroy() => Note("destroy");
        protected internal override void OnQuit() => Note("quit");

        private void Note(string hook)
        {
            Calls.Add($"{Owner.Name} {hook}");
            // Runs after the note is taken, so a hook that throws here is still in the list.
            During?.Invoke(hook);
        }
    }

    /// <summary>
    /// The lower number puts this kind before plain probes, even before those on its parent object.
    /// </summary>
    [RunOrder(-10)]
    private sealed class Early : Probe;

    public LifeTests() => Calls.Clear();

    /// <summary>
    /// Builds the objects below a dormant root, so no hook runs until the caller uses EnterWorld. A
    /// parent is looked up by name among the probes already there, so it has to be listed before
    /// its children.
    /// </summary>
    private static SceneObject Tree(params (string Name, string? Parent, Type Kind)[] objects)
    {
        var root = new SceneObject("root", null, dormant: true);
        foreach (var (name, parent, kind) in objects)
            new SceneObject(name, parent is null ? root : root.GetAllBelow<Probe>(true).First(p => p.Owner.Name == parent).Owner).Add(kind);
        return root;
    }

    [Fact]
    public void ATreeWakesWholeBeforeItIsEnabledAndStartsInTheNextStep()
    {
        Tree(("a", null, typeof(Probe)), ("b", "a", typeof(Early)), ("c", null, typeof(Probe))).EnterWorld(null);
        // Object b is below a but of the Early kind, so it leads in every phase. All wakes come
        // before the first enable, and start waits for the next frame.
        Assert.Equal(["b wake", "a wake", "c wake", "b enable", "a enable", "c enable"], Calls);
        Calls.Clear();
        Frames();
        Assert.Equal(["b start", "a start", "c start", "b update", "a update", "c update", "b late", "a late", "c late"], Calls);
    }

    /// <summary>Authors can wire it so, and it would end the program.</summary>
    [Fact]
    public void ObjectsThatSwitchOneAnotherInACircleComeToAnEnd()
    {
        var root = Tree(("a", null, typeof(Probe)), ("b", null, typeof(Probe)));
        root.EnterWorld(null);
        var (a, b) = (root.Child(0), root.Child(1));
        // The tuple assigns from left to right: off, then on. Enabling a switches b, and enabling
        // b switches a again. The limit of 20,000 calls is there so that the test itself ends if
        // the engine does not break the circle.
        a.Get<Probe>()!.During = hook => { if (hook == "enable" && Calls.Count < 20_000) (b.Active, b.Active) = (false, true); };
        b.Get<Probe>()!.During = hook => { if (hook == "enable") (a.Active, a.Active) = (false, true); };
        (a.Active, a.Active) = (false, true);
        // The circle must run some way and then be cut, with a single error for the whole of it.
        Assert.InRange(Calls.Count, 100, 2000);
        Assert.Single(Errors, error => error.Contains("in a circle"));
        (a.Get<Probe>()!.During, b.Get<Probe>()!.During) = (null, null);
        (a.Active, a.Active) = (false, true);
        // With the actions taken away the same switching works as usual, so the cut leaves nothing
        // locked.
        Assert.True(a.ActiveInHierarchy);
    }

    [Fact]
    public void SwitchingOffInAWakeLetsTheSameObjectWakeButNothingBelowIt()
    {
        var root = Tree(("a", null, typeof(Probe)), ("b", "a", typeof(Probe)));
        var a = root.Child(0);
        a.Get<Probe>()!.During = hook => { if (hook == "wake") a.Active = false; };
        // A second probe on the same object: it still wakes after the first one has switched the
        // object off, but b below does not, and neither is enabled.
        a.Add<Probe>();
        root.EnterWorld(null);
        Frames();
        Assert.Equal(["a wake", "a wake"], Calls);
        Calls.Clear();
        a.Active = true;
        Frames();
        // The probes of a have already woken and are not woken again; only b wakes now, before all
        // three are enabled. The slice leaves out the updates that follow.
        Assert.Equal(["b wake", "a enable", "a enable", "b enable", "a start", "a start", "b start"], Calls[..7]);
    }

    [Fact]
    public void ComponentsAreFoundInTheOrderOfTheTreeAndSurvivorsLast()
    {
        var (kept, a, b) = (new SceneObject("kept"), new SceneObject("a"), new SceneObject("b"));
        kept.KeepAcrossScenes();
        var inA = new SceneObject("in a", a);
        // The probes are added in an order unlike the tree's, so the result cannot come from the
        // order of adding.
        foreach (var owner in new[] { kept, b, inA, a }) owner.Add<Probe>();
        Assert.Equal("a, in a, b, kept", Found());
        Assert.Equal(a, World.First<Probe>()!.Owner);
        b.SetAsFirstSibling();
        inA.Parent = b;
        // With b moved to the front and "in a" placed below it, both come before a; the kept
        // object is still last.
        Assert.Equal("b, in a, a, kept", Found());
        // No longer kept, it goes back among the ordinary roots, between b and a.
        kept.KeepAcrossScenes(false);
        Assert.Equal("b, in a, kept, a", Found());

        static string Found() => string.Join(", ", World.All<Probe>().Select(probe => probe.Owner.Name));
    }

    [Fact]
    public void TheLatestIsTheOneThatWokeLastWhetherShownOrNot()
    {
        var (late, early, never) = (new SceneObject("late"), new SceneObject("early"), new SceneObject("never"));
        late.Active = never.Active = false;
        var second = late.Add<Probe>();
        var first = early.Add<Probe>();
        never.Add<Probe>();
        // The probe on the inactive object was added first and has not woken yet, so the one on
        // "early" is the latest.
        Assert.Same(first, World.Latest<Probe>());
        // Being active for a moment is enough to wake, and switching off again does not take the
        // place of the latest away.
        late.Active = true;
        late.Active = false;
        Assert.Same(second, World.Latest<Probe>());
        second.Destroy();
        Assert.Same(first, World.Latest<Probe>());
        early.Destroy();
        // The probe on "never" still exists but has never woken, so it does not count.
        Assert.Null(World.Latest<Probe>());
    }

    [Fact]
    public void AListenerOfTheLogThatThrowsBreaksNothingOff()
    {
        var lines = 0;
        Action<LogEntry> bad = _ => throw new InvalidOperationException();
        // The throwing listener is added first on purpose: a plain call of the event would end
        // there and never reach Count.
        Log.Written += bad;
        Log.Written += Count;
        Log.Warn("one");
        Log.Written -= bad;
        Log.Written -= Count;
        Assert.Equal(1, lines);

        void Count(LogEntry entry) => lines++;
    }

    [Fact]
    public void ADestroyedObjectIsNoneAtOnceAndDiesAtTheEndOfTheFrame()
    {
        var parent = new SceneObject("parent");
        var child = new SceneObject("child", parent);
        var probe = child.Add<Probe>();
        // Held as a plain object, where a comparison with null only looks at the reference;
        // IsAlive has to tell that it is destroyed.
        object asObject = probe;
        Frames();
        Calls.Clear();
        child.Destroy();
        Assert.True(child == null && probe == null && !asObject.IsAlive());
        Assert.Equal(0, parent.ChildCount);
        Assert.Null(World.Find("child"));
        Assert.Null(World.First<Probe>(inactiveToo: true));
        // The object is already gone for every search, but its disable and destroy hooks wait for
        // the frame to run.
        Assert.Empty(Calls);
        Frames();
        Assert.Equal(["child disable", "child destroy"], Calls);
        // Code may still hold the references, so writing to them after the end must raise no
        // error.
        child!.Active = false;
        child!.LocalPosition = new(1, 2, 3);
        probe!.Enabled = false;
        Assert.Empty(Errors);
    }

    [Fact]
    public void NothingComesBelowADestroyedObject()
    {
        var (gone, free) = (new SceneObject("Gone"), new SceneObject("Free"));
        gone.Destroy();
        // Leaves only the lines of the three attempts below: making a child, copying and moving
        // under the destroyed object. Each is refused with one line, and Free stays a root.
        LogLines.Clear();
        Assert.True(new SceneObject("Child", gone) == null);
        Assert.True(free.Copy(gone) == null);
        free.Parent = gone;
        Frames();
        Assert.Equal([free], World.Roots.ToArray());
        Assert.Equal(3, LogLines.Count);
    }

    [Fact]
    public void ARoutineThatCleansUpInADyingTreeMayDestroyOtherPartsOfIt()
    {
        var root = new SceneObject("root");
        var (a, b) = (new SceneObject("a", root), new SceneObject("b", root));
        var (first, second, third) = (a.Add<Probe>(), a.Add<Probe>(), b.Add<Probe>());
        first.StartRoutine(Hold());
        Frames();
        Calls.Clear();
        root.Destroy();
        Frames();
        // The cleanup destroys a second probe and an object that are dying anyway. Each must still
        // get its disable and destroy exactly once.
        Assert.Equal(["a disable", "a destroy", "a disable", "a destroy", "b disable", "b destroy"], Calls);
        Assert.Equal(0, World.ObjectCount);

        IEnumerator<IWait?> Hold()
        {
            try
            {
                while (true) yield return null;
            }
            finally
            {
                second.Destroy();
                third.Owner.Destroy();
            }
        }
    }

    [Fact]
    public void AFailingHookStopsNothingElse()
    {
        var root = Tree(("a", null, typeof(Probe)), ("b", null, typeof(Probe)));
        root.Child(0).Get<Probe>()!.During = hook => throw new InvalidOperationException("no " + hook);
        root.EnterWorld(null);
        Frames(2);
        root.Destroy();
        Frames();
        // Object b gets its full life over two frames although a throws in every hook.
        Assert.Equal(["wake", "enable", "start", "update", "late", "update", "late", "disable", "destroy"],
            Calls.Where(call => call[0] == 'b').Select(call => call[2..]));
        // One error for each hook of a: wake, enable, start, two updates, two lates, disable and
        // destroy.
        Assert.Equal(9, Errors.Count());
    }

    [Fact]
    public void WhoLosesHisStartGetsItWhenActiveAgain()
    {
        var a = new SceneObject("a");
        a.Add<Probe>();
        // Switched off before the first frame, so the start that was due does not come.
        a.Active = false;
        Frames();
        Assert.DoesNotContain("a start", Calls);
        a.Active = true;
        a.Active = false;
        a.Active = true;
        Frames();
        // Switching on, off and on again before the frame must not queue a second start.
        Assert.Equal(1, Calls.Count(call => call == "a start"));
        Assert.Equal(1, Calls.Count(call => call == "a update"));
    }

    [Fact]
    public void StartingAndStopping50TimesLeavesNothingBehind()
    {
        for (var i = 0; i < 50; i++)
        {
            var probe = new SceneObject("a").Add<Probe>();
            // The routine never ends by itself, so only Stop can bring the count of routines to
            // zero.
            probe.StartRoutine(Endless());
            Frames(2);
            Engine.Hosting.App.Stop();
            Assert.Equal(0, World.ObjectCount);
            Assert.Equal(0, Engine.Scenes.RoutineRunner.Count);
            // A reference kept from the stopped world must count as destroyed.
            Assert.True(probe == null);
            Engine.Hosting.App.Start(Options);
        }

        static IEnumerator<Engine.Scenes.IWait?> Endless()
        {
            while (true) yield return null;
        }
    }
}
