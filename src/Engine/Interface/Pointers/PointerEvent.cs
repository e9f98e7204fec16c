using System.Numerics;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>What a pointer did, as its receivers see it.</summary>
public sealed class PointerEvent
{
    public const int Left = 0, Right = 1, Middle = 2;

    /// <summary>Which pointer: -1 the mouse, 0 and above the fingers, -2 and below the hands.</summary>
    public int PointerId { get; internal set; }

    public int Button { get; internal set; }

    /// <summary>Where it is on the screen, in real pixels from the lower left.</summary>
    public Vector2 Position { get; internal set; }

    /// <summary>How far it moved since the frame before.</summary>
    public Vector2 Delta { get; internal set; }

    public Vector2 PressPosition { get; internal set; }

    // The same for a hand in space.
    internal Ray? Ray, RayBefore, PressRay;

    /// <summary>The place it points at, on the element that was hit.</summary>
    public Vector3 WorldPosition { get; internal set; }

    public float Distance { get; internal set; }

    /// <summary>Notches turned: y positive away from the user.</summary>
    public Vector2 Scroll { get; internal set; }

    /// <summary>Clicks in quick succession at the same place: 2 for a double click.</summary>
    public int Clicks { get; internal set; } = 1;

    /// <summary>The topmost element hit, which may lie below the receiver.</summary>
    public SceneObject? Target { get; internal set; }

    /// <summary>The place in an element's own space, also beside the element: its pivot is (0, 0), y is up.</summary>
    public Vector2 In(Rect rect) => Place(rect, Position, Ray);

    /// <summary>Where the button went down, in the same measure.</summary>
    public Vector2 PressedIn(Rect rect) => Place(rect, PressPosition, PressRay);

    /// <summary>How far the pointer moved since the frame before, in the same measure.</summary>
    public Vector2 MovedIn(Rect rect) => In(rect) - Place(rect, Position - Delta, RayBefore);

    internal IReadOnlyList<Vector2> Way = [];

    /// <summary>Every place where it was since the frame before, in the same measure: a quick hand leaves long gaps between frames.</summary>
    public IEnumerable<Vector2> WayIn(Rect rect) => Ray is null && Way.Count > 0 ? Way.Select(place => Place(rect, place, null)) : [In(rect)];

    private Vector2 Place(Rect rect, Vector2 position, Ray? ray)
    {
        var canvas = rect.Owner.GetAbove<Canvas>();
        if (HitTest.Local(rect.Owner, position, canvas != null && canvas.InWorld ? HitTest.RayOf(position, ray) : null) is { } place) return place.Point;
        var last = rect.Owner.PointToLocal(WorldPosition);
        return new(last.X, last.Y);
    }
}

public interface IPointerEnterHandler { void OnPointerEnter(PointerEvent pointer); }

/// <summary>Also told while a button is held.</summary>
public interface IPointerExitHandler { void OnPointerExit(PointerEvent pointer); }

public interface IPointerDownHandler { void OnPointerDown(PointerEvent pointer); }

/// <summary>Told when the button that was pressed here is released, wherever that is.</summary>
public interface IPointerUpHandler { void OnPointerUp(PointerEvent pointer); }

/// <summary>Pressed and released on the same receiver.</summary>
public interface IPointerClickHandler { void OnPointerClick(PointerEvent pointer); }

/// <summary>Gets the pointer once it has moved more than ten pixels while held; a button below then loses its press.</summary>
public interface IDragHandler
{
    /// <summary>Follows a press on itself from the first pixel on, as the grip of a slider does.</summary>
    bool DragsAtOnce => false;

    void OnDragBegin(PointerEvent pointer);
    void OnDrag(PointerEvent pointer);
    void OnDragEnd(PointerEvent pointer);
}

public interface IScrollHandler
{
    /// <summary>False while there is nothing to scroll, so that the wheel moves what lies around it.</summary>
    bool TakesScroll => true;

    void OnScroll(PointerEvent pointer);
}

/// <summary>Told whether any pointer is over this element or anything below it, as a row is lit while its button is used.</summary>
public interface IHoverHandler { void OnHover(bool inside); }
