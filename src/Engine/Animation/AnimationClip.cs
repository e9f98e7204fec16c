namespace Engine.Animation;

/// <summary>Movements and other changes over time, of the objects at and below whoever plays the clip.</summary>
public sealed class AnimationClip(string name, float length, ClipTrack[] tracks)
{
    public string Name { get; } = name;

    /// <summary>In seconds; a clip may last longer than its last key.</summary>
    public float Length { get; } = length;

    public ClipTrack[] Tracks { get; } = tracks;
}

/// <summary>One value of one object over time.</summary>
/// <param name="Target">The object: a path of names below the player, or a name found anywhere below it; "" is the player's own.</param>
/// <param name="Member">What changes: "position", "rotation", "scale", "active", or "Component.field".</param>
public sealed record ClipTrack(string Target, string Member, Curve Curve);
