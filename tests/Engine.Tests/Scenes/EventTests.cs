/*
 * Tests how code is reached by name: messages sent to an object, listeners wired to events, and
 * paths to fields. The receiver writes every call into Got, so the tests compare which form was
 * called, with what value and in what order. Failures inside a called method are expected in
 * Errors and not as exceptions in the test.
 */
using Engine.Scenes;

namespace Engine.Tests.Scenes;

public class EventTests : EngineTest
{
    private class Base : Component
    {
        public readonly List<string> Got = [];

        /// <summary>
        /// Private and declared in the base class, to show that a message finds it on the derived
        /// receiver too.
        /// </summary>
        private void Hidden() => Got.Add("hidden");
    }

    private sealed class Receiver : Base
    {
        public int Count { get; set; }

        public void Show() => Got.Add("show");
        public void Show(float value) => Got.Add($"show {value}");
        public void Take(int value) => Got.Add($"int {value}");
        public void Take(string value) => Got.Add($"text {value}");
        public SceneEvent? Rings;
        public void Ring() => Rings?.Invoke();
        public void Only() => Got.Add("only");
        public void Fail() => throw new InvalidOperationException("failed");
    }

    private readonly Receiver receiver = new SceneObject("receiver").Add<Receiver>();

    [Fact]
    public void AMessageReachesTheFormThatFitsItsValueBest()
    {
        var target = receiver.Owner;
        target.Send("Show");
        target.Send("Show", 2f);
        // Show has a form without a value and one for a float; text fits neither, so nothing is
        // added to Got.
        target.Send("Show", "no such form");
        target.Send("Take", 3);
        target.Send("Take", "x");
        // Only takes no value, yet it is called and the 1 is dropped.
        target.Send("Only", 1);
        target.Send("Hidden");
        Assert.Equal(["show", "show 2", "int 3", "text x", "only", "hidden"], receiver.Got);
        Assert.False(target.Send("Nothing"));
        // A method that throws still counts as reached: Send returns true and the exception goes
        // to Errors.
        Assert.True(target.Send("Fail"));
        Assert.Equal(["failed"], Errors);
        target.Active = false;
        Assert.False(target.Send("Show"));
    }

    /// <summary>Each way round leads to two more: they would outlast whoever waits.</summary>
    [Fact]
    public void EventsThatLeadBackToThemselvesTwiceEnd()
    {
        var changed = new SceneEvent();
        receiver.Rings = changed;
        // Ring invokes the same event again, so with two listeners the calls would double at each
        // level: 2, 4, 8 and so on.
        changed.Wire(new(receiver, "Ring"));
        changed.Wire(new(receiver, "Ring"));
        changed.Invoke();
        Assert.Equal(2, Errors.Count());
        // A fresh event must still reach its listener, which shows that the breaking off left no
        // lasting block.
        var next = new SceneEvent();
        next.Wire(new(receiver, "Only"));
        next.Invoke();
        Assert.Equal(["only"], receiver.Got);
    }

    [Fact]
    public void AuthoredListenersComeFirstAndAFailingOneStopsNoOther()
    {
        var changed = new SceneEvent<int>();
        Assert.False(changed.IsSet);
        changed.Add(value => receiver.Got.Add($"code {value}"));
        changed.Wire(new(receiver, "Take", passValue: true));
        changed.Wire(new(receiver, "Fail"));
        changed.Wire(new(receiver, "Missing"));
        changed.Wire(new(receiver, "Take", "fixed"));
        changed.Wire(new(receiver, "Count", 7));
        // This switches the receiver's object off before the added listener runs, yet "code 5"
        // still arrives.
        changed.Wire(new(receiver.Owner, "SetActive", false));
        changed.Invoke(5);
        // The passed value 5 goes to the int form and the wired text to the string form. The added
        // listener comes last although it was added first. The two errors are from Fail and from
        // Missing.
        Assert.Equal(["int 5", "text fixed", "code 5"], receiver.Got);
        Assert.Equal((7, false), (receiver.Count, receiver.Owner.Active));
        Assert.Equal(2, Errors.Count());

        // This takes only listeners added by code; the six wired ones stay until ClearAll.
        changed.ClearAdded();
        Assert.Equal(6, changed.Authored.Count);
        changed.ClearAll();
        Assert.False(changed.IsSet);
    }

    [Fact]
    public void ListenersMayLeaveWhileTheyAreCalled()
    {
        var happened = new SceneEvent();
        // Once removes itself during the call. The second listener must not be skipped in that
        // round, and in the next one it is called alone.
        happened.Add(Once);
        happened.Add(() => receiver.Got.Add("second"));
        happened.Invoke();
        happened.Invoke();
        Assert.Equal(["once", "second", "second"], receiver.Got);

        void Once()
        {
            receiver.Got.Add("once");
            happened.Remove(Once);
        }
    }
}

public class FieldPathTests
{
    private class Record { private protected List<int[]> rows = [[1, 2], [3]]; public int Sum => rows.Sum(row => row.Sum()); }
    private sealed class Derived : Record { public string text = "a"; public Record? none = null; }

    [Fact]
    public void PathsReachFieldsOfAnyAccess()
    {
        var record = new Derived();
        Assert.True(Engine.Scenes.FieldPath.TryGet(record, "rows[0][1]", out var two) && two is 2);
        Assert.True(Engine.Scenes.FieldPath.TrySet(record, "rows[1][0]", "7"));
        // The rows sum to 6 at first. The text "7" is converted to an int and replaces the 3, so 1
        // + 2 + 7 gives 10.
        Assert.Equal(10, record.Sum);
        // An index past the end, an index that is no number, an unknown name, a null on the way, a
        // path beyond a text's length and an empty path must all return false without throwing.
        foreach (var nowhere in new[] { "rows[2]", "rows[x]", "gone", "none.text", "text.Length.x", "" })
            Assert.False(Engine.Scenes.FieldPath.TrySet(record, nowhere, "x"));
    }
}
