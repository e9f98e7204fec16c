using System.Numerics;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;

namespace Player.Missions;

/// <summary>Moves a window at the foot of the scene aside as long as the mission window would cover it.</summary>
public sealed class StandsBeside : Component
{
    /// <summary>What it rises by meanwhile, where the tool row is below it.</summary>
    public float rise;

    private Vector2? usualPlace;

    protected override void OnUpdate()
    {
        if (Owner.Get<Rect>() is not { } rect) return;
        usualPlace ??= rect.Offset;
        var shift = TipsWinManager.ShiftBesideWindow(rect);
        rect.Offset = usualPlace.Value + (shift != 0 ? new(shift, rise) : Vector2.Zero);
    }
}
