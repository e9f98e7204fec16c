using System.Numerics;
using Engine.Input;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>One finger turns the view; two move it aside, and come nearer when they spread.</summary>
[OneInProgram]
public sealed class Simple3ndPSHeadByTouch : OrbitHead
{
    public static Simple3ndPSHeadByTouch? Instance => World.Latest<Simple3ndPSHeadByTouch>();

    private int fingers;
    private Vector2 middle;
    private float spread;

    protected override Vector2 TurnFactors => new(100, 5);

    /// <summary>The finger that stays after a pinch presses nothing, but goes on with the view.</summary>
    protected override Grip ReadGrip()
    {
        var grip = base.ReadGrip();
        return IsDragging && !IsFirstPerson ? grip with { Held = grip.Held || Touches.All.Any(static touch => touch.Phase is not (TouchPhase.Ended or TouchPhase.Cancelled)) } : grip;
    }

    protected override void UpdateThirdPersonHead()
    {
        var (count, sum, apart) = (0, Vector2.Zero, 0f);
        var first = Vector2.Zero;
        for (var i = 0; i < Touches.Count; i++)
        {
            var touch = Touches.All[i];
            if (touch.Phase is TouchPhase.Ended or TouchPhase.Cancelled) continue;
            if (count++ == 0) first = touch.Position;
            else apart = Vector2.Distance(first, touch.Position);
            sum += touch.Position;
        }
        var now = count == 0 ? default : sum / count;
        // With another number of fingers the middle is elsewhere, though none has moved.
        if (count == fingers && IsEffective && IsDragging)
        {
            var moved = now - middle;
            if (count == 1 && moved != default) Turn(moved);
            if (count == 2)
            {
                TranslateXY(-moved.X / 10, -moved.Y / 10, DragFrame);
                TranslateL((apart - spread) / 5);
            }
        }
        (fingers, middle, spread) = (count, now, apart);
    }
}

/// <summary>Lets the mouse play the finger where this is tried without a tablet.</summary>
public sealed class SimulatedFinger : Component
{
    protected override void OnEnable() => MouseFinger.IsPlayed = true;

    protected override void OnDisable() => MouseFinger.IsPlayed = false;
}
