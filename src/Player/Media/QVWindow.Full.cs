using System.Numerics;
using Engine.Base;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;

namespace Player.Media;

// The content alone over the whole program, for the projector.
public abstract partial class QVWindow
{
    /// <summary>Before everything but questions and tips.</summary>
    private const int FullOrder = 90;

    /// <summary>So many seconds after the pointer has rested, the way back is no longer seen.</summary>
    private const float Rest = 2;

    private readonly List<SceneObject> bars = [];
    private (Vector2 Low, Vector2 Size) before;
    private int order;
    private SceneObject? wayBack;
    private Vector2 pointer;
    private double moved;

    /// <summary>When a window that filled the program made way for what comes next.</summary>
    private static long closedFull = -1;

    public bool isFull => wayBack != null;

    /// <summary>The next slides or film of a row fill the program as those before did.</summary>
    private bool HandedOn => closedFull == Time.Frame && winType is (WindowType.PptWindow or WindowType.VideoWindow);

    /// <summary>Escape leads back, and the button that comes with the pointer.</summary>
    public void ShowFull()
    {
        if (isFull) return;
        if (move is not null) move.Stop();
        before = isMaxWin ? (Panel.LocalMin, maxWinSize) : Area;
        foreach (var bar in (SceneObject?[])[Owner.Find("TitleBar"), Owner.Find("WindowEdges"), Owner.Find("Body/Bottom"), Owner.Find("Body/TurnBar"), Owner.Find("Body/Pages/PreviewPanel")])
        {
            if (bar == null || !bar.Active) continue;
            bar.Active = false;
            bars.Add(bar);
        }
        var ground = Ground;
        (order, ground.Order) = (ground.Order, FullOrder);
        wayBack = Store.Create("LeaveFullBtn", Owner);
        Projection.Current.IsFull = true;
        moved = Time.Now;
        StayFull();
    }

    public void LeaveFull()
    {
        if (!isFull) return;
        wayBack!.Destroy();
        wayBack = null;
        Projection.Current.IsFull = false;
        foreach (var bar in bars) bar.Active = true;
        bars.Clear();
        Ground.Order = order;
        Area = before;
    }

    protected override void OnDisable() => LeaveFull();

    /// <summary>What it stands on in the end, with all that lies beside its panel.</summary>
    private Canvas Ground => Owner.GetAllAbove<Canvas>()[^1];

    private void StayFull()
    {
        var (low, _, high, _) = Ground.Owner.Get<Rect>()!.WorldCorners;
        var (from, to) = (Panel.Owner.PointToLocal(low), Panel.Owner.PointToLocal(high));
        Area = (new(from.X, from.Y), new(to.X - from.X, to.Y - from.Y));
        // Nobody holds a hand still in space, and who has only that has no Escape key, either.
        if (Vector2.Distance(Pointers.Pointing, pointer) > Pointer.DragDistance) (pointer, moved) = (Pointers.Pointing, Time.Now);
        wayBack!.Get<Group>()!.Alpha = Time.Now - moved < Rest ? 1 : 0;
    }
}
