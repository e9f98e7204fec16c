using System.Numerics;
using Engine.Animation;
using Engine.Animation.Tweens;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>
/// Brings what carries a view to its place in so many seconds. With none it is there at once: a tween would first act in the
/// next frame, and whoever is told of the arrival would note the place where the view was before.
/// </summary>
internal static class Glide
{
    public static void Position(SceneObject what, Vector3 to, float seconds)
    {
        if (seconds > 0) Tween.Position(what, to, seconds);
        else Tween.Set(what, Animatable.Position, to);
    }

    public static void LocalPosition(SceneObject what, Vector3 to, float seconds)
    {
        if (seconds > 0) Tween.LocalPosition(what, to, seconds);
        else Tween.Set(what, Animatable.LocalPosition, to);
    }

    public static void Rotation(SceneObject what, Quaternion to, float seconds)
    {
        if (seconds > 0) Tween.Rotation(what, to, seconds);
        else Tween.Set(what, Animatable.Rotation, to);
    }

    public static void Euler(SceneObject what, Vector3 to, float seconds)
    {
        if (seconds > 0) Tween.Euler(what, to, seconds);
        else Tween.Set(what, Animatable.Rotation, Angles.FromEuler(to));
    }

    public static void LocalEuler(SceneObject what, Vector3 to, float seconds)
    {
        if (seconds > 0) Tween.LocalEuler(what, to, seconds);
        else Tween.Set(what, Animatable.LocalAngles, to);
    }

    public static void Scale(SceneObject what, float to, float seconds)
    {
        if (seconds > 0) Tween.Scale(what, to, seconds);
        else Tween.Set(what, Animatable.LocalScale, new(to));
    }

    public static void FieldOfView(Camera camera, float to, float seconds)
    {
        if (seconds > 0) Tween.FieldOfView(camera, to, seconds);
        else Tween.Set(camera, Animatable.FieldOfView, to);
    }
}
