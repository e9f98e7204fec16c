using System.Numerics;
using Engine.Base;
using Engine.Input;
using Engine.Interface;
using Engine.Physics;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Devices;

/// <summary>A tracked device that is not there: scripts say where it is and what is pressed, or mouse and keys move it.</summary>
public sealed class SimulatedDevice : ITracked
{
    private const float MetresPerSecond = 0.5f, MetresANotch = 0.02f, FarthestAim = 5;

    private static readonly Pointer Looker = new(int.MinValue);
    private static readonly List<RayHit> Things = [];

    /// <summary>The one that mouse and keys move, where a key chooses among several.</summary>
    private static SimulatedDevice? chosen;

    public bool Active { get; set; } = true;
    public Vector3 Position { get; set; }
    public Quaternion Rotation { get; set; } = Quaternion.Identity;
    public bool[] Buttons { get; } = new bool[3];

    /// <summary>The mouse aims it and presses its buttons; A and D, S and W, J and K move it right, forward and up.</summary>
    public bool ByHand { get; set; }

    /// <summary>Pressing this key lays it aside, and takes it up again.</summary>
    public Key Dropper { get; set; }

    /// <summary>False where the keys mean something else.</summary>
    public bool KeysMove { get; set; } = true;

    /// <summary>Pressing this key takes it in hand, in place of the others that have such a key.</summary>
    public Key Chooser { get; set; }

    /// <summary>How many degrees it turns while the mouse crosses the window from top to bottom.</summary>
    public float Sweep { get; set; } = 60;

    /// <summary>
    /// Width and height of a glass before which it is held, in metres. It then slides along the glass with the mouse,
    /// pointing at what lies under it, and the wheel pushes it nearer.
    /// </summary>
    public Vector2 Glass { get; set; }

    /// <summary>The object in whose space it is tracked, for one that is to point at whatever the mouse covers.</summary>
    public SceneObject? Space { get; set; }

    /// <summary>The viewer's ray through the mouse, where the main camera cannot tell it.</summary>
    public Func<Ray?>? Look { get; set; }

    /// <summary>Where its ray begins, seen from where it is held.</summary>
    public Vector3 Muzzle { get; set; }

    /// <summary>How far its ray is seen where it meets nothing, in its own space.</summary>
    public float Beam { get; set; }

    /// <summary>What it moves with, as hands do with a head.</summary>
    public SimulatedDevice? CarriedBy { get; set; }

    /// <summary>How often it was shaken, and how the last time.</summary>
    public (int Times, int Mode) Vibrations { get; private set; }

    private Vector3 place;
    private Vector2 turn, turnedAt;
    private float covered = FarthestAim;

    /// <summary>What was under the mouse before the press. It can no longer be hit while it is carried.</summary>
    private Collider? pressed;
    private bool inHand, begun;

    /// <summary>The part of a window that was under the mouse before the press.</summary>
    private SceneObject? window;

    /// <summary>How far a hand is raised: low down, something would stand between it and what the mouse covers.</summary>
    private float raised;
    private static readonly float[] Heights = [0, 0.3f, 0.6f, 0.8f, BehindEyes, 3, 9];

    /// <summary>Into a housing the eyes may see past an edge that is still in the way beside them: it then points from behind them. A higher one passes so many times closer to them.</summary>
    private const float BehindEyes = 1;
    private Quaternion held = Quaternion.Identity;

    public void Read()
    {
        if (!ByHand) return;
        if (Dropper != Key.None && Keyboard.PressedRaw(Dropper)) Active = !Active;
        if (!begun) (begun, place) = (true, Position);
        if (Chooser != Key.None && Keyboard.PressedRaw(Chooser)) chosen = this;
        var mine = Chooser == Key.None || chosen == this;
        var aim = (Mouse.Position - Screen.Size / 2) / Screen.Height * Sweep;
        // A view would jump if it were to look where the mouse is by now.
        if (mine && !inHand) turnedAt = Chooser != Key.None ? aim - turn : default;
        inHand = mine;
        if (mine)
        {
            turn = aim - turnedAt;
            var way = Vector3.Transform(new(Way(Key.A, Key.D), 0, Way(Key.S, Key.W)), Angles.FromEuler(new(0, turn.X, 0)));
            if (KeysMove) place += (way + new Vector3(0, Way(Key.J, Key.K), 0)) * MetresPerSecond * Time.UnscaledDelta;
        }
        if (Glass != default)
        {
            if (mine) place.Z += Mouse.Wheel.Y * MetresANotch;
            // A display with its eyes side by side shows both what is under the mouse.
            var under = new Vector3(StereoDisplay.Current != null ? StereoDisplay.OnGlass(Mouse.Position) : (Mouse.Position / Screen.Size - new Vector2(0.5f)) * Glass, 0);
            if (mine)
            {
                Position = under + place;
                Rotation = Space == null ? Angles.LookAlong(-place, Vector3.UnitY) : AimAtCovered(Space, Angles.LookAlong(-place, Vector3.UnitY));
            }
        }
        else
        {
            (Position, Rotation) = (place, Angles.FromEuler(new(Math.Clamp(-turn.Y, -89, 89), turn.X, 0)));
            if (Space != null && CarriedBy is null) Rotation = AimAtCovered(Space, Rotation);
        }
        if (CarriedBy is { } body)
        {
            var heading = Angles.FromEuler(new(0, Angles.ToEuler(body.Rotation).Y, 0));
            Position = body.Position + Vector3.Transform(place, heading);
            // Not before the eyes, where it would cover the view.
            var beside = body.Position + Vector3.Transform(new(place.X, -0.06f, 0), heading);
            if (mine) held = Quaternion.Inverse(heading) * (Space == null ? Quaternion.Identity : AimAtCovered(Space, heading, beside));
            else Position = Vector3.Lerp(Position, beside, raised >= BehindEyes ? 0 : raised);
            Rotation = heading * held;
        }
        for (var i = 0; i < 3; i++) Buttons[i] = mine && Mouse.Held(i);
    }

    /// <summary>From where it is to what the mouse covers for the viewer, at any distance.</summary>
    /// <param name="beside">A place beside the eyes, towards which it may be raised.</param>
    private Quaternion AimAtCovered(SceneObject space, Quaternion otherwise, Vector3? beside = null)
    {
        var display = StereoDisplay.Current;
        var camera = display != null ? display.EyeUnder(Mouse.Position) : Camera.Main;
        if ((Look is not null ? Look() : camera == null ? null : camera.ScreenToRay(Mouse.Position)) is not { } sight) return otherwise;
        var (low, at) = (Position, Covered(sight));
        // What is dragged stays as far from it as it was.
        if (!IsPressed) raised = Heights.FirstOrDefault(height => (height is 0 or >= BehindEyes || beside is not null) && Reaches(space, Held(height), at), Heights[^1]);
        Position = Held(raised);
        return TurnTo(space.PointToLocal(at), Position);

        Vector3 Held(float height) => height >= BehindEyes ? Behind(space.PointToLocal(sight.Origin), space.PointToLocal(at), height)
            : beside is { } above ? Vector3.Lerp(low, above, height) : low;
    }

    /// <summary>So far behind that neither the hand nor what it carries covers the view, with its ray passing close to the eyes.</summary>
    private Vector3 Behind(Vector3 eyes, Vector3 at, float closer)
    {
        var passed = eyes + Vector3.Transform(new Vector3(MathF.CopySign(0.07f, place.X), -0.06f, 0) / closer, Angles.LookAlong(at - eyes, Vector3.UnitY));
        return passed + Maths.Normalize(passed - at) * 0.5f - Muzzle;
    }

    private Quaternion TurnTo(Vector3 at, Vector3 from)
    {
        var (aim, turned) = (at - from, Angles.LookAlong(at - from, Vector3.UnitY));
        // The ray's beginning moves with each turn, which counts where the place is near.
        for (var i = 0; i < 4; i++) turned = Angles.LookAlong(aim - Vector3.Transform(Muzzle, turned), Vector3.UnitY);
        return turned;
    }

    /// <summary>Whether nothing stands between a place where it may be held and what the mouse covers.</summary>
    private bool Reaches(SceneObject space, Vector3 from, Vector3 at)
    {
        var begin = space.PointToWorld(from + Vector3.Transform(Muzzle, TurnTo(space.PointToLocal(at), from)));
        var way = at - begin;
        var ray = new Ray(begin, Maths.Normalize(way));
        (Looker.Ray, Looker.Reach) = (ray, way.Length() * 0.98f);
        // Windows before the scene are met from anywhere.
        if (HitTest.Topmost(Looker) is { } met) return window != null && met.InFront && met.Distance > Looker.Reach;
        // At its edge a thing may be missed from there.
        return window != null || pressed == null ? !Colliders.Raycast(ray, out _, Looker.Reach, Pointable) : Colliders.Raycast(ray, out var hit, 100, Pointable) && hit.Collider == pressed;
    }

    private static readonly int Pointable = Layers.AllBut(Layers.IgnoreRaycast, Layers.GeneralCtrller);

    private static bool IsPressed => Enumerable.Range(0, 3).Any(static button => Mouse.Held(button) || Mouse.Released(button)) || Keyboard.HeldRaw(Key.F11) || Keyboard.ReleasedRaw(Key.F11);

    /// <summary>What the viewer sees under the mouse.</summary>
    private Vector3 Covered(Ray ray)
    {
        // From beside a slider its handle would run ahead of the mouse.
        if (IsPressed && window != null && HitTest.Local(window, default, ray) is { } slid) return ray.At(slid.Distance);
        // While something is dragged it moves at one distance, and not towards itself; but what is carried goes to the place for it.
        // The release still belongs to it, and wands are pressed by keys.
        if (IsPressed && (pressed == null || pressed.IsActiveAndEnabled)) return ray.At(covered);
        Colliders.RaycastAll(ray, Things, 100, Pointable);
        var at = Things.FindIndex(static thing => thing.Object.GetAbove<SimulatedPart>() is null);
        if (IsPressed) return at >= 0 && Things[at].Collider.IsTrigger ? Things[at].Point : ray.At(covered);
        pressed = at < 0 ? null : Things[at].Collider;
        (Looker.Ray, Looker.Reach) = (ray, at < 0 ? Farthest(ray) : Things[at].Distance);
        var top = HitTest.Topmost(Looker);
        (covered, window) = (top?.Distance ?? Looker.Reach, top?.Graphic.Owner);
        return ray.At(covered);
    }

    /// <summary>Where its own ray is seen to end when it meets nothing, on the way of the viewer's: the mark there is to lie under the mouse.</summary>
    private float Farthest(Ray ray)
    {
        if (Space == null || Beam == 0) return FarthestAim;
        var (from, reach) = (ray.Origin - Space.PointToWorld(Position), Beam * Space.WorldScale.X);
        var along = Vector3.Dot(from, ray.Direction);
        return MathF.Sqrt(MathF.Max(0, along * along - from.LengthSquared() + reach * reach)) - along;
    }

    private static float Way(Key back, Key on) => (Keyboard.Held(on) ? 1 : 0) - (Keyboard.Held(back) ? 1 : 0);

    public bool Button(int number) => Buttons[number];

    public void Vibrate(int mode) => Vibrations = (Vibrations.Times + 1, mode);

    /// <summary>Takes it in hand as its key does.</summary>
    public void Choose() => chosen = this;
}
