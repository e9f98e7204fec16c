using Engine.Scenes;

namespace Engine.Rendering;

/// <summary>
/// The light that comes from all around, and what metal and glass mirror: a room with lamps at its ceiling and windows
/// on the right (+x). A scene has one where the usual light does not suit it.
/// </summary>
public sealed class Surroundings : Component
{
    private static readonly Surroundings Usual = new();
    private static readonly List<Surroundings> All = [];

    /// <summary>What surfaces see that look up, to the side and down.</summary>
    [Authored] public Color Above { get; set; } = new(0.94f, 0.96f, 0.97f);
    [Authored] public Color Around { get; set; } = new(0.90f, 0.91f, 0.91f);
    [Authored] public Color Below { get; set; } = new(0.68f, 0.68f, 0.67f);

    /// <summary>How strong the light from all around is: 0.8 suits a thing in the sun, 1.1 a bright room.</summary>
    [Authored] public float Intensity { get; set; } = 0.8f;

    /// <summary>How bright lamps and windows shine in mirroring surfaces.</summary>
    [Authored] public float Lamps { get; set; } = 1.6f;

    /// <summary>The brightness of the whole picture.</summary>
    [Authored] public float Exposure { get; set; } = 1;

    /// <summary>The newest one that is switched on, or the usual light.</summary>
    internal static Surroundings Present => All.Count > 0 ? All[^1] : Usual;

    protected internal override void OnEnable() => All.Add(this);

    protected internal override void OnDisable() => All.Remove(this);

    internal static void Reset() => All.Clear();
}
