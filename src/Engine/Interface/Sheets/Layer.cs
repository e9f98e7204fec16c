using System.Numerics;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>
/// A part of a canvas that moves, fades and is cut off as one: a canvas, a group or a clip. What it holds is drawn
/// into sheets in its own space, so moving or fading it draws nothing anew.
/// </summary>
internal sealed class Layer(SceneObject root)
{
    public SceneObject Root { get; } = root;
    public Layer? Above;
    public Group? Group;

    /// <summary>Where it is cut off, in its own units (y up); none where nothing cuts.</summary>
    public (Vector2 Min, Vector2 Max)? Cut;

    /// <summary>Its sheets from back to front; other layers may lie between them.</summary>
    public readonly List<Sheet> Sheets = [];
    public int SheetsUsed;
    public int Seen;

    public float Alpha => (Group != null ? Group.Alpha : 1) * (Above?.Alpha ?? 1);

    /// <summary>The outermost group around it that is seen through: all of that fades as one picture.</summary>
    public Layer? Fading => Above?.Fading ?? (Group != null && Group.Alpha < 1 ? this : null);

    public bool Interactable => (Group == null || Group.Interactable) && (Above?.Interactable ?? true);
    public bool BlocksPointers => (Group == null || Group.BlocksPointers) && (Above?.BlocksPointers ?? true);
}
