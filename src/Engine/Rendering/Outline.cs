using Engine.Scenes;

namespace Engine.Rendering;

/// <summary>
/// Draws a line around things so that they catch the eye. Where other things stand before them, the line shows through
/// in a colour of its own. Switch the component on and off.
/// </summary>
public sealed class Outline : Component
{
    internal static readonly List<Outline> Drawn = [];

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
