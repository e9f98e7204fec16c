using System.Numerics;
using Engine.Base;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>
/// What was clicked last, by which the next press is judged: many learners double-click everything, and mean it once.
/// </summary>
internal sealed class LastClick
{
    private const double DoubleClickTime = 0.3;

    /// <summary>Seconds in which nobody has seen that something else has come to stand there. Systems call that a double click, too.</summary>
    internal const double TimeToSee = 0.5;

    /// <summary>What the first half begins may hold the frames up, while the second one waits to be heard.</summary>
    private const int Frames = 2;

    private SceneObject? on;
    private Vector2 at;
    private Ray? ray;
    private double time;
    private long frame;
    private int count;

    /// <summary>Nothing of the interface was there: it went to the scene.</summary>
    private bool inScene;

    public void Note(Pointer pointer, SceneObject? clicked, int clicks) =>
        (on, inScene, at, ray, time, frame, count) = (clicked, clicked == null, pointer.Position, pointer.Ray, Time.Real, Time.Frame, clicks);

    /// <summary>Forgets what was destroyed: it would hold the whole scene around it.</summary>
    public void LetGo()
    {
        if (on == null) on = null;
    }

    /// <summary>The number of clicks in quick succession that a press now belongs to.</summary>
    /// <param name="pressed">What the press would click.</param>
    /// <returns>0 for the second half of a double click on something else, which is not meant for what has come to light under the first, or before it.</returns>
    public int CountWith(Pointer pointer, SceneObject? pressed)
    {
        var isSame = on != null && on == pressed;
        if (count == 0 || Time.Real - time >= (isSame ? DoubleClickTime : TimeToSee) && Time.Frame - frame > Frames) return 1;
        // A finger does not meet the same place twice.
        if (Vector2.Distance(at, pointer.Position) >= Pointer.DragDistance * (pointer.IsFinger ? 3 : 1)) return 1;
        // What a click in the scene opens may come to stand under it. Where nothing has, the click had just missed what is pressed now.
        if (inScene) return pressed == null || HitTest.Topmost(at, ray, pointer.Reach) is null ? 1 : 0;
        if (isSame) return count + 1;
        // Where it can still be clicked, the press is meant for its neighbour.
        return on != null && HitTest.Topmost(at, ray, pointer.Reach) is { } hit && Pointer.Receiver<IPointerClickHandler>(hit.Graphic.Owner) == on ? 1 : 0;
    }
}
