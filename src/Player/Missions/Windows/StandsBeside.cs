using System.Numerics;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;

namespace Player.Missions;

/// <summary>Moves a window at the foot of the scene aside as long as the mission window would cover it, and above a row of tools.</summary>
public sealed class StandsBeside : Component
{
    private const float AboveTools = 68;

    /// <summary>What it rises by beside the mission window, where the scene's own tools are below it.</summary>
    public float rise;

    private Vector2? usualPlace;

    protected override void OnUpdate()
    {
        if (Owner.Get<Rect>() is not { } rect) return;
        usualPlace ??= rect.Offset;
        var shift = TipsWinManager.ShiftBesideWindow(rect);
        var above = FootBar.Above(AboveTools);
        var place = usualPlace.Value + new Vector2(shift, above > 0 ? above : shift != 0 ? rise : 0);
        if (place == rect.Offset) return;
        Fades.Begin(Owner, 0.3f);
        rect.Offset = place;
    }
}
