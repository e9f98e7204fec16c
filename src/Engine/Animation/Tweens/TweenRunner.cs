using System.Runtime.CompilerServices;

namespace Engine.Animation.Tweens;

/// <summary>All running tweens, stepped once a frame in the order in which they began.</summary>
internal static class TweenRunner
{
    private static readonly List<Tween> Running = [];
    private static readonly Dictionary<(object Target, object Value), Tween> ByValue = new(new ByReference());

    public static int Count => Running.Count;

    public static void Add(Tween tween)
    {
        Running.Add(tween);
        ByValue[tween.Key] = tween;
    }

    /// <summary>The tween that moves a value, in whichever form.</summary>
    public static Tween? Find(object target, object value) => ByValue.GetValueOrDefault((target, value));

    public static void Forget(Tween tween) => ByValue.Remove(tween.Key);

    public static void ForEach(Action<Tween> action)
    {
        for (var i = 0; i < Running.Count; i++)
            if (!Running[i].IsDone) action(Running[i]);
    }

    public static void Step(float delta)
    {
        // What a callback starts begins in the next step.
        var count = Running.Count;
        var kept = 0;
        for (var i = 0; i < count; i++)
        {
            var tween = Running[i];
            bool goesOn;
            try { goesOn = tween.Step(delta); }
            catch (Exception e)
            {
                tween.Fail(e);
                goesOn = true; // once more, for those who wait in any case
            }
            if (goesOn) Running[kept++] = tween;
        }
        if (kept < count) Running.RemoveRange(kept, count - kept);
    }

    public static void Reset()
    {
        Running.Clear();
        ByValue.Clear();
    }

    private sealed class ByReference : IEqualityComparer<(object Target, object Value)>
    {
        public bool Equals((object Target, object Value) a, (object Target, object Value) b) =>
            ReferenceEquals(a.Target, b.Target) && ReferenceEquals(a.Value, b.Value);

        public int GetHashCode((object Target, object Value) key) =>
            RuntimeHelpers.GetHashCode(key.Target) * 31 + RuntimeHelpers.GetHashCode(key.Value);
    }
}
