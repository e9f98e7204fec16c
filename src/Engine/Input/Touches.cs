using System.Numerics;

namespace Engine.Input;

public enum TouchPhase { Began, Moved, Still, Ended, Cancelled }

/// <summary>A finger on the screen.</summary>
public sealed class Touch(long id)
{
    public long Id { get; } = id;
    public TouchPhase Phase { get; internal set; }

    /// <summary>Real pixels from the lower left corner of the window.</summary>
    public Vector2 Position { get; internal set; }
    public Vector2 Delta { get; internal set; }

    /// <summary>Every place that it reported since the frame before; the last one is where it is.</summary>
    internal readonly List<Vector2> Way = [];
}

/// <summary>The fingers on the screen; one that was lifted stays for the frame that says so.</summary>
public static class Touches
{
    private static readonly List<Touch> Down = [];

    public static IReadOnlyList<Touch> All => Down;
    public static int Count => Down.Count;

    internal static bool AnyBegan => Down.Exists(static touch => touch.Phase == TouchPhase.Began);

    internal static void BeginFrame()
    {
        Down.RemoveAll(static touch => touch.Phase is TouchPhase.Ended or TouchPhase.Cancelled);
        foreach (var touch in Down)
        {
            (touch.Phase, touch.Delta) = (TouchPhase.Still, default);
            touch.Way.Clear();
        }
    }

    /// <summary>False when the change has to wait for the next frame.</summary>
    internal static bool Change(in InputEvent happened)
    {
        var id = happened.Number;
        var touch = Down.Find(known => known.Id == id);
        if (happened.Kind == InputKind.TouchDown)
        {
            if (touch is not null) return touch.Phase is not (TouchPhase.Ended or TouchPhase.Cancelled);
            Down.Add(new(id) { Position = happened.Position });
            return true;
        }
        if (touch is null) return true;
        if (happened.Kind == InputKind.TouchMove)
        {
            // A touch counts where it began, not where the finger has got to since.
            if (touch.Phase == TouchPhase.Began && happened.Position != touch.Position) return false;
            touch.Delta += happened.Position - touch.Position;
            touch.Position = happened.Position;
            touch.Way.Add(happened.Position);
            if (touch.Phase == TouchPhase.Still) touch.Phase = TouchPhase.Moved;
            return true;
        }
        if (touch.Phase == TouchPhase.Began) return false;
        touch.Phase = happened.Kind == InputKind.TouchUp ? TouchPhase.Ended : TouchPhase.Cancelled;
        return true;
    }

    /// <summary>Whoever lifts them in another program tells nobody here, and the mouse would rest for good.</summary>
    internal static void Cancel()
    {
        foreach (var touch in Down) touch.Phase = TouchPhase.Cancelled;
    }

    internal static void Reset() => Down.Clear();
}
