using Engine.Animation.Tweens;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Media;

/// <summary>Moves a row of equally wide labels by whole ones, step by step or by dragging.</summary>
public sealed class ScrollRectDragCtrl : Component, IDragHandler
{
    private const float MoveTime = 0.3f;

    private Tween? move;

    /// <summary>From one label to the next.</summary>
    public float childWidth = 100;

    private ScrollView View => Owner.Get<ScrollView>()!;

    private float Range => MathF.Max(0, View.content!.Size.X - View.viewport!.Size.X);

    /// <summary>A press while it still moves is not meant.</summary>
    public void Step(int labels)
    {
        if (move is null or { IsDone: true }) MoveTo(labels);
    }

    public void OnDragBegin(PointerEvent pointer)
    {
        if (move is not null) move.Stop();
    }

    public void OnDrag(PointerEvent pointer) { }

    public void OnDragEnd(PointerEvent pointer) => MoveTo(0);

    private void MoveTo(int further)
    {
        if (Range <= 0) return;
        var label = MathF.Round(View.HorizontalPosition * Range / childWidth) + further;
        move = Tween.Number(Owner, View.HorizontalPosition, Math.Clamp(label * childWidth / Range, 0, 1), MoveTime, to => View.HorizontalPosition = to);
    }
}
