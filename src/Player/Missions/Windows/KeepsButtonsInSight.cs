using Engine.Interface;
using Engine.Scenes;

namespace Player.Missions;

/// <summary>On the scroll view of a window that grows with its texts: the view becomes lower before the window would reach below the picture, so that the buttons under it can be pressed.</summary>
public sealed class KeepsButtonsInSight : Component
{
    private const float Least = 120, Margin = 24;

    private float most = -1, above;
    private Rect? shown;
    private int shownFor;

    /// <summary>Shows a part that was hidden, and moves the view to where it begins.</summary>
    public static void Show(SceneObject part)
    {
        part.Active = true;
        if (part.GetAbove<KeepsButtonsInSight>() is { } view) (view.shown, view.shownFor) = (part.Get<Rect>(), 0);
    }

    protected override void OnUpdate()
    {
        var view = Owner.Get<ScrollView>()!;
        var window = Owner.GetAbove<Window>()!.Owner.Get<Rect>()!;
        if (window.Above == null) return;
        if (most < 0)
        {
            most = view.MaxHeight;
            // Where it came; the learner may drag it elsewhere.
            above = window.AnchorMin.Y == 1 ? -window.Offset.Y : Margin;
        }
        var others = window.Size.Y - Owner.Get<Rect>()!.Size.Y;
        view.MaxHeight = Math.Clamp(window.Above.Size.Y - above - Margin - others, Least, most);
        // It has its place when it has been laid out.
        if (shown == null || ++shownFor < 3) return;
        view.Reveal(shown);
        // Of one that is longer than the view, the beginning.
        view.Reveal(shown);
        shown = null;
    }
}
