using System.Numerics;
using Engine.Base;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>
/// One thing that points: the mouse, a finger or a hand in space. Whoever reads the device sets its state each frame;
/// what it means for the interface is worked out here.
/// </summary>
public sealed class Pointer(int id)
{
    /// <summary>So many real pixels are no click any more. On finer displays they are smaller, and a finger is not.</summary>
    public static float DragDistance => 10 * MathF.Max(1, Screen.Height / 1080f);

    private readonly PointerEvent happening = new() { PointerId = id };
    private readonly List<SceneObject> inside = [];
    private readonly Press?[] presses = new Press?[3];
    private SceneObject? entered;

    /// <summary>Each touch is another pointer, and two of them can be a double click.</summary>
    private readonly LastClick lastClick = id >= 0 ? Pointers.LastTap : new();

    public int Id { get; } = id;

    internal bool IsFinger => Id >= 0;

    /// <summary>False while a finger is lifted or a hand is not tracked.</summary>
    public bool Present { get; set; } = true;

    /// <summary>Where it is on the screen, for pointers that live there.</summary>
    public Vector2 Position { get; set; }

    /// <summary>Every place where it was since the frame before, if whoever moves it knows.</summary>
    internal IReadOnlyList<Vector2> Way { get; set; } = [];

    /// <summary>Where it points in the world; without one, the main camera's ray through its position.</summary>
    public Ray? Ray { get; set; }

    /// <summary>How far it reaches in the world: what stands before a canvas is met first.</summary>
    public float Reach { get; set; } = float.PositiveInfinity;

    /// <summary>Whether each button is down: left, right, middle.</summary>
    public bool[] Buttons { get; } = new bool[3];

    public Vector2 Scroll { get; set; }

    /// <summary>Whether it met the interface in this frame, so the scene below must not react.</summary>
    public bool IsOverInterface => Target != null || Array.Exists(presses, static press => press is { IsSpent: true });

    /// <summary>The topmost element under it.</summary>
    public SceneObject? Target { get; private set; }

    /// <summary>Whether what it met counts before every thing of the scene, also before nearer ones.</summary>
    public bool CoversScene { get; private set; }

    public float Distance => happening.Distance;
    public Vector3 WorldPosition => happening.WorldPosition;

    /// <summary>Forgets what was destroyed: it would hold the whole scene around it.</summary>
    internal void LetGo()
    {
        if (entered == null) entered = null;
        if (Target == null) Target = null;
        if (happening.Target == null) happening.Target = null;
        inside.RemoveAll(static at => at == null);
        lastClick.LetGo();
    }

    /// <summary>Whether its left button went down in this frame.</summary>
    public bool Pressed { get; private set; }

    internal void Update()
    {
        Pressed = presses[PointerEvent.Left] is null && Buttons[PointerEvent.Left] && Present;
        if (Ray is { } ray) Position += Turned(happening.Ray ?? ray, ray, Target != null ? Distance : 1);
        (happening.RayBefore, happening.Ray) = (happening.Ray ?? Ray, Ray);
        happening.Delta = Position - happening.Position;
        (happening.Position, happening.Way) = (Position, Way);
        var hit = Present ? HitTest.Topmost(this) : null;
        (Target, CoversScene) = (hit?.Graphic.Owner, hit is { InFront: true });
        (happening.Target, happening.WorldPosition, happening.Distance) = (Target, hit?.WorldPosition ?? happening.WorldPosition, hit?.Distance ?? 0);
        UpdateHover();
        for (var button = 0; button < presses.Length; button++) UpdateButton(button);
        if (Scroll != default)
        {
            happening.Scroll = Scroll;
            var scrolled = Receiver<IScrollHandler>(Target);
            while (scrolled != null && scrolled.Get<IScrollHandler>() is { TakesScroll: false }) scrolled = Receiver<IScrollHandler>(scrolled.Around);
            Tell<IScrollHandler>(scrolled, static (handler, pointer) => handler.OnScroll(pointer));
            Scroll = default;
        }
    }

    /// <summary>How far a hand has moved, as if it were a mouse before a picture as high as its distance.</summary>
    private static Vector2 Turned(Ray before, Ray now, float distance)
    {
        var right = Maths.Normalize(Vector3.Cross(Vector3.UnitY, now.Direction));
        var moved = now.At(distance) - before.At(distance);
        return new Vector2(Vector3.Dot(moved, right), Vector3.Dot(moved, Vector3.Cross(now.Direction, right))) / MathF.Max(distance, 0.01f) * Screen.Height;
    }

    private void UpdateHover()
    {
        var receiver = Receiver<IPointerEnterHandler>(Target) is var enter && enter != null ? enter : Receiver<IPointerExitHandler>(Target);
        if (receiver != entered || entered == null && receiver != null)
        {
            var left = entered;
            entered = receiver;
            Tell<IPointerExitHandler>(left, static (handler, pointer) => handler.OnPointerExit(pointer));
            Tell<IPointerEnterHandler>(receiver, static (handler, pointer) => handler.OnPointerEnter(pointer));
        }
        for (var i = inside.Count - 1; i >= 0; i--)
        {
            var at = inside[i];
            if (at != null && LiesOn(Target, at)) continue;
            inside.RemoveAt(i);
            Tell<IHoverHandler>(at, static (handler, _) => handler.OnHover(false));
        }
        for (var at = Target; at != null; at = at.Around)
        {
            if (at.Get<IHoverHandler>() is null || inside.Contains(at)) continue;
            inside.Add(at);
            Tell<IHoverHandler>(at, static (handler, _) => handler.OnHover(true));
        }
    }

    private void UpdateButton(int button)
    {
        happening.Button = button;
        var (press, down) = (presses[button], Buttons[button] && Present);
        if (press is null && down)
        {
            (happening.PressPosition, happening.PressRay) = (Position, Ray);
            var (pressed, click, drag) = (Receiver<IPointerDownHandler>(Target), Receiver<IPointerClickHandler>(Target), Receiver<IDragHandler>(Target));
            var clicks = button == PointerEvent.Left ? lastClick.CountWith(this, click) : 1;
            if (clicks == 0)
            {
                presses[button] = new(null, null, null, null, Position, Ray) { IsSpent = true };
                return;
            }
            // What one finger holds a second one neither presses nor pulls; it still moves the list around.
            presses[button] = press = pressed != null && Pointers.AnyOtherHolds(this, pressed) ? new(null, null, null, drag == pressed ? null : drag, Position, Ray)
                : new(pressed, click, Receiver<IPointerUpHandler>(Target), drag, Position, Ray, clicks);
            press.IsInScene = Target == null;
            // The second half of a double click does not take the focus from where the first has put it.
            if (button == PointerEvent.Left && clicks == 1) Focus.PointerPressed(Target);
            Tell<IPointerDownHandler>(press.Down, static (handler, pointer) => handler.OnPointerDown(pointer));
        }
        if (press is null) return;
        (happening.PressPosition, happening.PressRay) = (press.At, press.Ray);
        // Where it is let go belongs to a drag as well.
        var atOnce = press.Drag != null && press.Drag == press.Down && press.Drag.Get<IDragHandler>() is { DragsAtOnce: true };
        if (down || press.Dragging || atOnce && Present) Pull(press, atOnce);
        if (down) return;
        presses[button] = null;
        if (!press.Dragging || press.Up == press.Drag) Tell<IPointerUpHandler>(press.Up, static (handler, pointer) => handler.OnPointerUp(pointer));
        if (press.Dragging) Tell<IDragHandler>(press.Drag, static (handler, pointer) => handler.OnDragEnd(pointer));
        if (button == PointerEvent.Left && press is { IsInScene: true, WentFar: false }) lastClick.Note(this, null, 1);
        if (press.Dragging && press.WentFar || press.Click == null || Receiver<IPointerClickHandler>(Target) != press.Click) return;
        if (button == PointerEvent.Left) lastClick.Note(this, press.Click, press.Clicks);
        happening.Clicks = press.Clicks;
        Tell<IPointerClickHandler>(press.Click, static (handler, pointer) => handler.OnPointerClick(pointer));
    }

    private void Pull(Press press, bool atOnce)
    {
        var moved = Vector2.Distance(Position, press.At);
        press.WentFar |= moved > DragDistance;
        if (!press.Dragging && press.Drag != null && (press.WentFar || moved > 0 && atOnce))
        {
            press.Dragging = true;
            // Whoever was pressed below loses the press to the drag.
            if (press.Up != press.Drag) Tell<IPointerUpHandler>(press.Up, static (handler, pointer) => handler.OnPointerUp(pointer));
            Tell<IDragHandler>(press.Drag, static (handler, pointer) => handler.OnDragBegin(pointer));
        }
        if (press.Dragging && happening.Delta != default) Tell<IDragHandler>(press.Drag, static (handler, pointer) => handler.OnDrag(pointer));
    }

    internal bool Holds(SceneObject pressed) => Array.Exists(presses, press => press is not null && press.Down == pressed);

    /// <summary>The element hit or the first one above it that has a receiver.</summary>
    internal static SceneObject? Receiver<T>(SceneObject? from) where T : class
    {
        for (var at = from; at != null; at = at.Around)
            foreach (var component in at.ComponentList)
                if (component is T && component.Enabled) return at;
        return null;
    }

    private static bool LiesOn(SceneObject? element, SceneObject ground)
    {
        for (var at = element; at != null; at = at.Around)
            if (at == ground) return true;
        return false;
    }

    private void Tell<T>(SceneObject? target, Action<T, PointerEvent> call) where T : class
    {
        if (target == null) return;
        foreach (var component in target.ComponentList.ToArray())
        {
            if (component is not T handler || !component.IsActiveAndEnabled) continue;
            try { call(handler, happening); }
            catch (Exception e) { Log.Error($"{component.GetType().Name} failed on a pointer", e, component); }
        }
    }

    private sealed class Press(SceneObject? down, SceneObject? click, SceneObject? up, SceneObject? drag, Vector2 at, Ray? ray, int clicks = 1)
    {
        public readonly SceneObject? Down = down, Click = click, Up = up, Drag = drag;
        public readonly Vector2 At = at;
        public readonly Ray? Ray = ray;
        public readonly int Clicks = clicks;
        public bool Dragging, WentFar;

        /// <summary>The second half of a double click on what is gone: nor is it meant for the scene.</summary>
        public bool IsSpent;

        /// <summary>Nothing of the interface was there.</summary>
        public bool IsInScene;
    }
}
