using System.Numerics;
using Engine.Scenes;

namespace Engine.Rendering;

/// <summary>
/// Draws a line around things so that they catch the eye. Where other things stand before them, the line shows through
/// in a colour of its own. Switch the component on and off.
/// </summary>
public sealed class Outline : Component
{
    internal static readonly List<Outline> Drawn = [];

    /// <summary>Plain colours by which lessons tell what is chosen or wanted, and what the learner sees: the accent of the interface, and a warm yellow.</summary>
    private static readonly (Vector3 Told, Vector3 Shown)[] ToldColors =
    [
        (new(0, 1, 0), new Vector3(0x62, 0xD5, 0xD1) / 255),
        (new(1, 0.92f, 0.016f), new Vector3(0xFF, 0xD8, 0x4A) / 255),
        (new(1, 1, 0), new Vector3(0xFF, 0xD8, 0x4A) / 255),
    ];

    internal static Vector4 Shown(Color color)
    {
        var told = new Vector3(color.R, color.G, color.B);
        foreach (var (plain, shown) in ToldColors) if (Vector3.Distance(plain, told) < 0.01f) return new(shown, color.A);
        return new(told, color.A);
    }

    /// <summary>What is outlined, as one shape; left empty, everything at and below the object.</summary>
    public List<Renderer> Renderers = [];

    [Authored] public Color FrontColor { get; set; } = new(1, 0.847f, 0.29f);
    [Authored] public Color HiddenColor { get; set; } = new(1, 0.847f, 0.29f, 0.45f);

    /// <summary>How wide the line is, in pixels.</summary>
    [Authored] public float Width { get; set; } = 3;

    /// <summary>The box around all that is outlined.</summary>
    internal Bounds Box
    {
        get
        {
            var box = default(Bounds);
            foreach (var renderer in Renderers) if (renderer != null && renderer.IsActiveAndEnabled) box = box.Union(renderer.Bounds);
            return box;
        }
    }

    protected internal override void OnWake()
    {
        if (Renderers.Count == 0) Renderers.AddRange(Owner.GetAllBelow<Renderer>(inactiveToo: true));
    }

    protected internal override void OnEnable() => Drawn.Add(this);

    protected internal override void OnDisable() => Drawn.Remove(this);
}
