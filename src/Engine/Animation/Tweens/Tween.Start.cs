using System.Numerics;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Animation.Tweens;

public sealed partial class Tween
{
    private static readonly AnimatedValue<Action<float>, float> Setter = new(_ => 0, (set, v) => set(v));

    /// <summary>
    /// Moves any value. If it is on its way there already, that tween is returned; if it is there, the tween does
    /// nothing but end in the next step.
    /// </summary>
    public static Tween To<TTarget, TValue>(TTarget target, AnimatedValue<TTarget, TValue> value, TValue end, float seconds)
        where TTarget : class where TValue : unmanaged => To(target, (AnimatedValue)value, Packing<TValue>.Pack(end), seconds);

    internal static Tween To(object target, AnimatedValue value, Vector4 end, float seconds)
    {
        var running = TweenRunner.Find(target, value.Root);
        if (running is not null && running.value == value && value.Same(running.end, end)) return running;
        running?.Stop();
        var atRest = running is null && value.Same(value.Read(target), end);
        var tween = new Tween(value, target, end, atRest ? 0 : Math.Max(0, seconds)) { atRest = atRest };
        TweenRunner.Add(tween);
        return tween;
    }

    /// <summary>Hands every number on the way to a setter, until the owner is destroyed.</summary>
    public static Tween Number(EngineObject owner, float start, float end, float seconds, Action<float> set)
    {
        var tween = new Tween(Setter, set, new(start, 0, 0, 0), new(end, 0, 0, 0), Math.Max(0, seconds), owner);
        TweenRunner.Add(tween);
        return tween;
    }

    /// <summary>Moves an object's local place along straight pieces through all points.</summary>
    public static Tween Path(SceneObject target, ReadOnlySpan<Vector3> points, float seconds) =>
        To(target, new PathValue(points.ToArray()), new(points[^1], 0), seconds);

    /// <summary>Sets the value at once and ends what moved it.</summary>
    public static void Set<TTarget, TValue>(TTarget target, AnimatedValue<TTarget, TValue> value, TValue to) where TTarget : class where TValue : unmanaged
    {
        TweenRunner.Find(target, value.Root)?.Stop();
        value.Write(target, Packing<TValue>.Pack(to));
    }

    /// <summary>Where the value is going, or where it is when nothing moves it.</summary>
    public static TValue Heading<TTarget, TValue>(TTarget target, AnimatedValue<TTarget, TValue> value) where TTarget : class where TValue : unmanaged =>
        Packing<TValue>.Unpack(EndOf(target, value));

    /// <summary>The same of what <see cref="LocalEuler"/> turns.</summary>
    public static Vector3 HeadingEuler(SceneObject target) => EndOf(target, EulerValue.Local).AsVector3();

    private static Vector4 EndOf(object target, AnimatedValue value) => TweenRunner.Find(target, value.Root) is { } running && running.value == value ? running.end : value.Read(target);

    /// <summary>Stops every tween of that name.</summary>
    public static void Stop(string id) => TweenRunner.ForEach(tween => { if (tween.Id == id) tween.Stop(); });

    /// <summary>Stops everything that moves the object or one of its components.</summary>
    public static void StopAll(SceneObject target) =>
        TweenRunner.ForEach(tween => { if (tween.owner == target || tween.owner is Component part && part.Owner == target) tween.Stop(); });

    /// <summary>Holds every tween of that name where it is.</summary>
    public static void Pause(string id) => TweenRunner.ForEach(tween => tween.Paused |= tween.Id == id);

    /// <summary>Lets every tween of that name go on.</summary>
    public static void Resume(string id) => TweenRunner.ForEach(tween => tween.Paused &= tween.Id != id);

    public static Tween Position(SceneObject target, Vector3 end, float seconds) => To(target, Animatable.Position, end, seconds);

    public static Tween LocalPosition(SceneObject target, Vector3 end, float seconds) => To(target, Animatable.LocalPosition, end, seconds);

    /// <summary>Turns the shortest way to pitch, yaw and roll in the world.</summary>
    public static Tween Euler(SceneObject target, Vector3 end, float seconds) =>
        To(target, EulerValue.World, new(end, 0), seconds);

    public static Tween LocalEuler(SceneObject target, Vector3 end, float seconds) =>
        To(target, EulerValue.Local, new(end, 0), seconds);

    public static Tween Rotation(SceneObject target, Quaternion end, float seconds) => To(target, Animatable.Rotation, end, seconds);

    public static Tween Scale(SceneObject target, Vector3 end, float seconds) => To(target, Animatable.LocalScale, end, seconds);

    public static Tween Scale(SceneObject target, float end, float seconds) => Scale(target, new Vector3(end), seconds);

    public static Tween Alpha(Material target, float end, float seconds) => To(target, Animatable.MaterialAlpha, end, seconds);

    public static Tween Color(Material target, Color end, float seconds) => To(target, Animatable.MaterialColor, end, seconds);

    public static Tween FieldOfView(Camera target, float end, float seconds) => To(target, Animatable.FieldOfView, end, seconds);
}

/// <summary>
/// A turn given by angles: it goes the shortest way, and ends with the very angles that were asked for, so that they
/// can be read back.
/// </summary>
internal sealed class EulerValue : AnimatedValue
{
    public static readonly EulerValue World = new(world: true), Local = new(world: false);

    private readonly bool world;

    private EulerValue(bool world)
    {
        this.world = world;
        Root = Animatable.LocalRotation.Root;
    }

    internal override Vector4 Read(object target) => new(world ? ((SceneObject)target).Euler : ((SceneObject)target).LocalEuler, 0);

    internal override void Write(object target, Vector4 value)
    {
        if (world) ((SceneObject)target).Euler = value.AsVector3();
        else ((SceneObject)target).LocalEuler = value.AsVector3();
    }

    internal override Vector4 Between(Vector4 from, Vector4 to, float t) =>
        new(Angles.ToEuler(Quaternion.Slerp(Angles.FromEuler(from.AsVector3()), Angles.FromEuler(to.AsVector3()), t)), 0);

    internal override bool Same(Vector4 a, Vector4 b) => base.Same(new(Angles.Wrap360(a.AsVector3()), 0), new(Angles.Wrap360(b.AsVector3()), 0));
}
