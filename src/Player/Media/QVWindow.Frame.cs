using System.Numerics;
using Engine.Animation.Tweens;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Media;

// Size and place. The title bar, which drags it, belongs to the frame that all windows share.
public abstract partial class QVWindow
{
    private const float MoveTime = 0.3f, Gap = 24;

    /// <summary>On most screens the interface is scaled, and what lies side by side is some thousandths of a unit off.</summary>
    private const float Rounding = 0.1f;

    private (Vector2 Low, Vector2 Size) original;
    private Vector2 smallest;
    private Vector2 panelSize;
    private Tween? move;

    /// <summary>Its own edges size it.</summary>
    public bool changeWindowSize = true;

    public bool isMaxWin { get; private set; }

    /// <summary>It becomes no larger than the panel on which it stands.</summary>
    public Vector2 maxWinSize => Panel.Size;

    /// <summary>It becomes no smaller than it was made.</summary>
    public Vector2 minWinSize => Vector2.Min(smallest, maxWinSize);

    internal Rect Panel => Place.Above!;

    /// <summary>The lower left corner, in the panel's space, and the size.</summary>
    internal (Vector2 Low, Vector2 Size) Area
    {
        get => (new Vector2(Owner.LocalPosition.X, Owner.LocalPosition.Y) + Place.LocalMin, Place.Size);
        private set
        {
            Place.SetSize(value.Size);
            Owner.LocalPosition = new(value.Low - Place.LocalMin, Owner.LocalPosition.Z);
        }
    }

    private Rect Place => Owner.Get<Rect>()!;

    public void switchMaxMinWindow()
    {
        if (isMaxWin) resetWin();
        else maxWindow();
    }

    public void maxWindow() => Move(to: (Panel.LocalMin, maxWinSize), max: true);

    /// <summary>Back to the place and size that it was made with.</summary>
    public void resetWin() => Move(to: original, max: false);

    /// <summary>What stands at its place, such as the list from which it was opened, is still worked with and lies in front.</summary>
    private void StandBeside()
    {
        var (low, size) = Area;
        var fromLeft = low.X + size.X / 2 < Panel.LocalMin.X + maxWinSize.X / 2;
        foreach (var other in World.All<Window>())
        {
            // A list that fades out with what it belongs to is open itself.
            if (other.Owner.GetAllAbove<Window>().Exists(static window => !window.IsOpen) || other.InPlace || other.Rank != WindowRank.Content || other.Owner.GetAbove<QVWinManager>() is not null) continue;
            if (other.Owner.Get<Rect>() is not { } place || other.Owner.GetAllAbove<Group>().Exists(static group => group.Alpha == 0 || group is { Interactable: false, BlocksPointers: false })) continue;
            var (otherLow, _, otherHigh, _) = place.WorldCorners;
            var (from, to) = (Panel.Owner.PointToLocal(otherLow), Panel.Owner.PointToLocal(otherHigh));
            var isPage = to.X - from.X > maxWinSize.X / 2;
            if (isPage || to.X <= low.X || from.X >= low.X + size.X || to.Y <= low.Y || from.Y >= low.Y + size.Y) continue;
            var beside = fromLeft ? to.X + Gap : from.X - Gap - size.X;
            if (beside >= Panel.LocalMin.X - Rounding && beside + size.X <= Panel.LocalMin.X + maxWinSize.X + Rounding) low.X = beside;
            // A wide one leaves no room at its side.
            else if (to.Y + Gap + size.Y <= Panel.LocalMin.Y + maxWinSize.Y + Rounding) low.Y = to.Y + Gap;
        }
        Area = (low, size);
    }

    /// <summary>Moves one edge or two; those opposite stay where they are.</summary>
    /// <param name="from">Its area before the edge was taken.</param>
    /// <param name="side">-1 for the left and the lower edge, 1 for the right and the upper one.</param>
    internal void Stretch((Vector2 Low, Vector2 Size) from, Vector2 side, Vector2 by)
    {
        if (move is not null) move.Stop();
        var size = Vector2.Clamp(from.Size + side * by, minWinSize, maxWinSize);
        Area = (from.Low + Vector2.Min(side, default) * (size - from.Size), size);
    }

    /// <summary>Another place and size to stand at, until the learner changes them.</summary>
    protected void StandAt((Vector2 Low, Vector2 Size) area)
    {
        if (move is not null) move.Stop();
        // One that was never opened has no buttons yet.
        if (isMaxWin)
        {
            isMaxWin = false;
            ShowSize();
        }
        Area = original = area;
    }

    private void RememberArea()
    {
        original = Area;
        smallest = original.Size;
        if (!changeWindowSize && Owner.Find("WindowEdges") is var edges && edges != null) edges.Active = false;
    }

    protected override void OnUpdate()
    {
        if (isFull)
        {
            StayFull();
            return;
        }
        // The program's window has another size than when it was last seen.
        if (panelSize == maxWinSize) return;
        panelSize = maxWinSize;
        if (isMaxWin) Area = (Panel.LocalMin, maxWinSize);
        else Area = (Area.Low, Vector2.Min(Area.Size, maxWinSize));
        Owner.Get<WindowFrame>()!.KeepInReach();
    }

    private void ShowSize() => WindowFrame.ShowMaximized(maxWinBtn.Owner, isMaxWin);

    private void Move((Vector2 Low, Vector2 Size) to, bool max)
    {
        isMaxWin = max;
        ShowSize();
        if (move is not null) move.Stop();
        var from = Area;
        move = Tween.Number(Owner, 0, 1, MoveTime, share => Area = (Vector2.Lerp(from.Low, to.Low, share), Vector2.Lerp(from.Size, to.Size, share)));
    }
}
