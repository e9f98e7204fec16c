using Engine.Devices;

namespace Player.Controllers;

/// <summary>The buttons of a station's stylus.</summary>
public sealed class VoxelInput : GeneralInput
{
    /// <summary>How far the stylus moves, in metres, counts like so many pixels of a mouse.</summary>
    private const float PixelsPerMetre = 1000;

    public override void ParseInputStatus()
    {
        var stylus = Tracked.Get(TrackedPart.Stylus);
        TakeButtons(stylus, func: 0, menu: 2, middle: 1);
        FollowPointer(new System.Numerics.Vector2(stylus.Position.X, stylus.Position.Y) * PixelsPerMetre);
    }
}
