using System.Numerics;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>
/// What a canvas shows, from back to front: worked out anew only when an element came, went or moved. Drawing and the
/// pointer both read it.
/// </summary>
internal sealed class CanvasContent(Canvas canvas) : IDisposable
{
    private readonly Dictionary<SceneObject, Layer> layers = new(ReferenceEqualityComparer.Instance);
    private readonly List<SceneObject> gone = [];
    private int stamp;
    private float density;

    public Canvas Canvas { get; } = canvas;

    /// <summary>Sheets and live graphics in drawing order.</summary>
    public readonly List<(Sheet? Sheet, Graphic? Live, Layer Layer)> Items = [];

    /// <summary>All graphics in drawing order, with the layer that says whether they can be met.</summary>
    public readonly List<(Graphic Graphic, Layer Layer)> Graphics = [];

    /// <summary>What throws a shadow on the scene: the grounds of windows, lists and bars.</summary>
    public readonly List<(Box Ground, Layer Layer)> Panels = [];

    /// <summary>Windows that hold the keyboard's focus, those in front last.</summary>
    public readonly List<FocusScope> Scopes = [];

    /// <summary>Canvases inside this one that are ordered by their own number.</summary>
    public readonly List<Canvas> Apart = [];

    public void Rebuild()
    {
        stamp++;
        // A destroyed one would be shown until its last hook.
        foreach (var (sheet, live, _) in Items) if (sheet is null) live!.Place.Live?.Hide();
        Items.Clear();
        Graphics.Clear();
        Panels.Clear();
        Apart.Clear();
        Scopes.Clear();
        density = Canvas.InWorld ? 1 : Canvas.Factor;
        var root = LayerOf(Canvas.Owner, null);
        root.Group = Canvas.Owner.Get<Group>() is { Enabled: true } group ? group : null;
        Visit(Canvas.Owner, Matrix3x2.Identity, root, isRoot: true);
        foreach (var (_, layer) in layers)
        {
            if (layer.Seen != stamp) gone.Add(layer.Root);
            for (var i = 0; i < layer.Sheets.Count; i++)
                if (layer.Seen == stamp && i < layer.SheetsUsed) layer.Sheets[i].End();
                else layer.Sheets[i].Clear();
        }
        foreach (var root2 in gone) layers.Remove(root2);
        gone.Clear();
    }

    public void Dispose()
    {
        foreach (var layer in layers.Values)
            foreach (var sheet in layer.Sheets) sheet.Clear();
        layers.Clear();
    }

    private void Visit(SceneObject at, Matrix3x2 toLayer, Layer layer, bool isRoot = false)
    {
        var inner = at.Get<Canvas>();
        if (!isRoot)
        {
            var (group, clip) = (at.Get<Group>(), at.Get<Clip>());
            if (inner != null && inner.Enabled && inner.StandsAlone)
            {
                Apart.Add(inner);
                return;
            }
            if (at.StandsApart || group != null && group.Enabled || clip != null && clip.Enabled)
            {
                var own = LayerOf(at, layer);
                own.Group = group != null && group.Enabled ? group : null;
                own.Cut = CutOf(at, clip, toLayer, at.StandsApart ? null : layer);
                (layer, toLayer) = (own, Matrix3x2.Identity);
            }
        }
        if (at.Get<FocusScope>() is { } scope) Scopes.Add(scope);
        if (at.Driver is Rect rect)
            foreach (var component in at.ComponentList)
                if (component is Graphic { Enabled: true } graphic) Add(graphic, rect, toLayer, layer);
        foreach (var child in at.Children)
            if (child is { Active: true, StandsApart: false }) Visit(child, LocalMatrix(child) * toLayer, layer);
        if (inner == null) return;
        foreach (var window in inner.Windows)
            if (window.IsActiveAndEnabled) Visit(window.Owner, Matrix3x2.Identity, LayerAround(window.Owner.Parent!));
    }

    /// <summary>The layer that an object lies in, which may not have been visited yet: a window hears what groups above it say.</summary>
    private Layer LayerAround(SceneObject at)
    {
        if (ReferenceEquals(at, Canvas.Owner)) return LayerOf(at, null);
        if (at.Get<Group>() is not { Enabled: true } group) return LayerAround(at.Parent!);
        var layer = LayerOf(at, LayerAround(at.Parent!));
        layer.Group = group;
        return layer;
    }

    private void Add(Graphic graphic, Rect rect, in Matrix3x2 toLayer, Layer layer)
    {
        Graphics.Add((graphic, layer));
        if (graphic is Box { Shadow: ShadowKind.Window or ShadowKind.Behind or ShadowKind.PopUp } ground) Panels.Add((ground, layer));
        if (graphic.Live is not null)
        {
            // Also for those who draw it without the card, as for a report.
            (graphic.Place.Matrix, graphic.Place.Size, graphic.Place.Min) = (toLayer, rect.Size, rect.LocalMin);
            Items.Add((null, graphic, layer));
            return;
        }
        // Whatever lies between two graphics of a layer parts them into two sheets.
        var sheet = Items.Count > 0 && Items[^1].Sheet is { } last && last.Layer == layer ? last : null;
        if (sheet is null)
        {
            if (layer.SheetsUsed == layer.Sheets.Count) layer.Sheets.Add(new(layer));
            sheet = layer.Sheets[layer.SheetsUsed++];
            sheet.Begin(density);
            Items.Add((sheet, null, layer));
        }
        sheet.Add(graphic, toLayer, rect);
    }

    private Layer LayerOf(SceneObject root, Layer? above)
    {
        if (!layers.TryGetValue(root, out var layer)) layers[root] = layer = new(root);
        if (layer.Seen != stamp) (layer.Seen, layer.SheetsUsed) = (stamp, 0);
        layer.Above = above;
        return layer;
    }

    /// <summary>Where a layer is cut off: by its own clip and by those above it, in its own units.</summary>
    private static (Vector2, Vector2)? CutOf(SceneObject root, Clip? clip, in Matrix3x2 toAbove, Layer? above)
    {
        (Vector2 Min, Vector2 Max)? cut = null;
        if (above?.Cut is { } outer && Matrix3x2.Invert(toAbove, out var inverse))
        {
            Vector2 a = Vector2.Transform(outer.Min, inverse), b = Vector2.Transform(outer.Max, inverse);
            cut = (Vector2.Min(a, b), Vector2.Max(a, b));
        }
        if (clip == null || !clip.Enabled || root.Driver is not Rect rect) return cut;
        return cut is { } c ? (Vector2.Max(c.Min, rect.LocalMin), Vector2.Max(Vector2.Max(c.Min, rect.LocalMin), Vector2.Min(c.Max, rect.LocalMax))) : (rect.LocalMin, rect.LocalMax);
    }

    private static Matrix3x2 LocalMatrix(SceneObject at)
    {
        var (position, scale, rotation) = (at.LocalPosition, at.LocalScale, at.LocalRotation);
        var matrix = Matrix3x2.CreateScale(scale.X, scale.Y);
        if (rotation.Z != 0) matrix *= Matrix3x2.CreateRotation(2 * MathF.Atan2(rotation.Z, rotation.W));
        matrix.Translation = new(position.X, position.Y);
        return matrix;
    }
}
