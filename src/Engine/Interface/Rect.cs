using System.Globalization;
using System.Numerics;
using Engine.Base;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>
/// Makes an object an element of the interface: a rectangle held by its parent's edges. Positions are in the parent's
/// units, x to the right and y up. Most elements say only a size and where they dock.
/// </summary>
public sealed class Rect : Component, IPoseDriver
{
    private Vector2 anchorMin = new(0.5f), anchorMax = new(0.5f), pivot = new(0.5f), offset, sizeDelta = new(100);
    private Vector2 size = new(100);
    private string dock = "";
    private Vector4 margin;

    /// <summary>Goes up when any element comes, goes, is switched or changes its place in a row.</summary>
    internal static int StructureVersion;

    /// <summary>Goes up when any element moves or changes its size.</summary>
    internal static int PlaceVersion;

    /// <summary>The part of the parent, from 0 to 1 on each axis, that the lower left corner is held by.</summary>
    [Authored] public Vector2 AnchorMin { get => anchorMin; set => Change(ref anchorMin, value); }

    /// <summary>The same for the upper right corner.</summary>
    [Authored] public Vector2 AnchorMax { get => anchorMax; set => Change(ref anchorMax, value); }

    /// <summary>The point of the element, from 0 to 1 on each axis, that its position speaks of and that it turns about.</summary>
    [Authored]
    public Vector2 Pivot
    {
        get => pivot;
        set
        {
            if (pivot == value || Refuses(value.X, value.Y)) return;
            pivot = value;
            Refresh(force: true);
        }
    }

    /// <summary>Where the pivot stands, seen from the anchors.</summary>
    [Authored] public Vector2 Offset { get => offset; set => Change(ref offset, value); }

    /// <summary>How much larger the element is than the part of the parent between its anchors.</summary>
    [Authored] public Vector2 SizeDelta { get => sizeDelta; set => Change(ref sizeDelta, value); }

    /// <summary>The width as it is now; setting it keeps the anchors, and tells layouts that this width is wanted.</summary>
    [Authored(Shorthand = true)]
    public float Width
    {
        get => size.X;
        set
        {
            if (Refuses(value)) return;
            WantedWidth = value;
            SetSize(new(value, size.Y));
            ApplyDock();
        }
    }

    [Authored(Shorthand = true)]
    public float Height
    {
        get => size.Y;
        set
        {
            if (Refuses(value)) return;
            WantedHeight = value;
            SetSize(new(size.X, value));
            ApplyDock();
        }
    }

    /// <summary>The size a layout above should give; -1 asks for what the content needs.</summary>
    [Authored] public float WantedWidth { get; set => Ask(ref field, value); } = -1;
    [Authored] public float WantedHeight { get; set => Ask(ref field, value); } = -1;

    [Authored] public float MinWidth { get; set => Ask(ref field, value); }
    [Authored] public float MinHeight { get; set => Ask(ref field, value); }

    /// <summary>An element that fits its content becomes no wider than this; 0 sets no limit.</summary>
    [Authored] public float MaxWidth { get; set => Ask(ref field, value); }

    /// <summary>The element's share of the room that a row or column has left over; with 0 it keeps its size.</summary>
    [Authored] public float Grow { get; set => Ask(ref field, value); }

    /// <summary>Layouts above pass this element over.</summary>
    [Authored] public bool Free { get; set => Ask(ref field, value); }

    /// <summary>
    /// Where the element stands in its parent: "fill", "top" (and as wide as the parent), "bottom", "left", "right",
    /// "center", or two words such as "top right" or "bottom center".
    /// </summary>
    [Authored(Shorthand = true)]
    public string Dock
    {
        get => dock;
        set
        {
            dock = value;
            ApplyDock();
        }
    }

    /// <summary>Distance from the docked edges: one number, "across up-and-down", or "left top right bottom".</summary>
    [Authored(Shorthand = true)]
    public string Margin
    {
        set
        {
            var edges = Edges.Parse(value);
            if (Refuses(edges.X, edges.Y, edges.Z, edges.W)) return;
            margin = edges;
            ApplyDock();
        }
    }

    /// <summary>The element's size in its own units.</summary>
    public Vector2 Size => size;

    /// <summary>The lower left corner in the element's own space, whose origin is the pivot.</summary>
    public Vector2 LocalMin => -pivot * size;
    public Vector2 LocalMax => (Vector2.One - pivot) * size;

    /// <summary>The corners in the world: lower left, upper left, upper right, lower right.</summary>
    public (Vector3 LowerLeft, Vector3 UpperLeft, Vector3 UpperRight, Vector3 LowerRight) WorldCorners
    {
        get
        {
            var (min, max, matrix) = (LocalMin, LocalMax, Owner.LocalToWorld);
            return (Vector3.Transform(new(min, 0), matrix), Vector3.Transform(new(min.X, max.Y, 0), matrix),
                Vector3.Transform(new(max, 0), matrix), Vector3.Transform(new(max.X, min.Y, 0), matrix));
        }
    }

    /// <summary>Changes the size without moving the anchors.</summary>
    public void SetSize(Vector2 value) => SizeDelta = value - ParentSize * (anchorMax - anchorMin);

    /// <summary>Puts the element at a place in its parent, measured from the parent's upper left corner.</summary>
    public void PlaceFromUpperLeft(float left, float top, float width, float height)
    {
        if (Refuses(left, top, width, height)) return;
        (anchorMin, anchorMax) = (new(0, 1), new(0, 1));
        offset = new(left + pivot.X * width, -top - (1 - pivot.Y) * height);
        sizeDelta = new(width, height);
        Refresh();
    }

    /// <summary>The element that holds this one by its edges: the one it hangs under, or a window's canvas.</summary>
    public Rect? Above => Owner != null && Owner.Frame is var holder && holder != null ? holder.Driver as Rect : null;

    private Vector2 ParentSize => Above is var above && above != null ? above.size : default;

    /// <summary>Where the part between the anchors has the point that the pivot belongs to, in the parent's space.</summary>
    private Vector2 Held => Above is var above && above != null
        ? above.size * (anchorMin + (anchorMax - anchorMin) * pivot - above.pivot) : default;

    /// <summary>Notes a wish that the layout above has to see to.</summary>
    private void Ask<T>(ref T field, T value) where T : IEquatable<T>
    {
        if (field.Equals(value) || value is float number && Refuses(number)) return;
        field = value;
        if (Above is var above && above != null) Layouts.MarkDirty(above);
    }

    private void Change(ref Vector2 field, Vector2 value)
    {
        if (field == value || Refuses(value.X, value.Y)) return;
        field = value;
        Refresh();
    }

    /// <summary>Whether one of the numbers is none, as after a division by 0, or beyond all reason: one such rectangle would spoil the whole page.</summary>
    private bool Refuses(params ReadOnlySpan<float> numbers)
    {
        foreach (var number in numbers)
            if (!(MathF.Abs(number) <= 1e8f))
            {
                Log.Error($"A place or size of {number} was refused", this);
                return true;
            }
        return false;
    }

    /// <summary>Works out size and position from the anchors, and tells whoever depends on them.</summary>
    private void Refresh(bool force = false)
    {
        if (Owner == null) return;
        var newSize = Vector2.Max(default, ParentSize * (anchorMax - anchorMin) + sizeDelta);
        // Without a parent to be held by, the object stands where it was put.
        if (Above == null && offset == default) offset = new(Owner.LocalPosition.X, Owner.LocalPosition.Y);
        Owner.DriveLocalPosition(new(Held + offset, Owner.LocalPosition.Z));
        if (newSize == size && !force) return;
        size = newSize;
        PlaceVersion++;
        foreach (var child in Owner.Children)
            if (child is { StandsApart: false, Driver: Rect rect }) rect.Refresh();
        foreach (var window in Owner.Guests)
            if (window.Driver is Rect rect) rect.Refresh();
        Layouts.SizeChanged(this);
    }

    private void ApplyDock()
    {
        if (dock.Length == 0) return;
        var words = dock.Split([' ', '-'], StringSplitOptions.RemoveEmptyEntries);
        var across = Has("left") ? 0 : Has("right") ? 1 : Has("center") && words.Length > 0 ? 0.5f : -1;
        var up = Has("top") ? 1 : Has("bottom") ? 0 : Has("middle") || words is ["center"] || Has("center") && (Has("left") || Has("right")) ? 0.5f : -1;
        var width = WantedWidth >= 0 ? WantedWidth : size.X;
        var height = WantedHeight >= 0 ? WantedHeight : size.Y;
        (anchorMin.X, anchorMax.X, pivot.X, offset.X, sizeDelta.X) = Axis(across, margin.X, margin.Z, width);
        (anchorMin.Y, anchorMax.Y, pivot.Y, offset.Y, sizeDelta.Y) = Axis(up, margin.W, margin.Y, height);
        Refresh(force: true);

        bool Has(string word) => Array.IndexOf(words, word) >= 0;

        static (float, float, float, float, float) Axis(float at, float before, float after, float length) =>
            at < 0 ? (0, 1, 0.5f, (before - after) / 2, -before - after) : (at, at, at, at == 0 ? before : at == 1 ? -after : before - after, length);
    }

    protected internal override void OnWake()
    {
        if (dock.Length == 0 && margin != default) Log.Error("A margin does nothing without dock; what stands in a row or a column is moved by the padding and the gap of that", this);
        Refresh();
    }

    void IPoseDriver.PositionWritten() => offset = new Vector2(Owner.LocalPosition.X, Owner.LocalPosition.Y) - Held;

    void IPoseDriver.ParentChanged()
    {
        Refresh();
        StructureVersion++;
    }

    void IPoseDriver.ChildrenChanged()
    {
        StructureVersion++;
        Layouts.MarkDirty(this);
    }

    void IPoseDriver.Moved()
    {
        // A canvas that follows the view every frame moves nothing on it.
        if (Owner.Get<Canvas>() is not { StandsAlone: true }) PlaceVersion++;
    }
}

/// <summary>Four distances as authors write them: left, top, right, bottom.</summary>
internal static class Edges
{
    public static Vector4 Parse(string text)
    {
        var parts = text.Split([' ', ','], StringSplitOptions.RemoveEmptyEntries);
        var n = Array.ConvertAll(parts, part => float.Parse(part, CultureInfo.InvariantCulture));
        return n switch
        {
            [var all] => new(all),
            [var across, var up] => new(across, up, across, up),
            [var left, var top, var right, var bottom] => new(left, top, right, bottom),
            _ => throw new FormatException($"\"{text}\" is not one, two or four numbers"),
        };
    }
}
