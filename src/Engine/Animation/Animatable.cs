using System.Numerics;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Animation;

/// <summary>What tweens and clips can move. Anything else that a component has can be moved by its name, or with an <see cref="AnimatedValue{TTarget,TValue}"/> of its own.</summary>
public static class Animatable
{
    public static readonly AnimatedValue<SceneObject, Vector3> LocalPosition = new(o => o.LocalPosition, (o, v) => o.LocalPosition = v);
    public static readonly AnimatedValue<SceneObject, Vector3> Position = new(o => o.Position, (o, v) => o.Position = v, LocalPosition);

    public static readonly AnimatedValue<SceneObject, Quaternion> LocalRotation = new(o => o.LocalRotation, (o, v) => o.LocalRotation = v);
    public static readonly AnimatedValue<SceneObject, Quaternion> Rotation = new(o => o.Rotation, (o, v) => o.Rotation = v, LocalRotation);

    public static readonly AnimatedValue<SceneObject, Vector3> LocalScale = new(o => o.LocalScale, (o, v) => o.LocalScale = v);

    /// <summary>Pitch, yaw and roll as numbers of their own: a wheel can turn on and on.</summary>
    public static readonly AnimatedValue<SceneObject, Vector3> LocalAngles = new(o => o.LocalEuler, (o, v) => o.LocalEuler = v, LocalRotation);

    public static readonly AnimatedValue<SceneObject, bool> Active = new(o => o.Active, (o, v) => o.Active = v);

    public static readonly AnimatedValue<Material, Color> MaterialColor = new(material => material.Color, (material, v) => material.Color = v);
    public static readonly AnimatedValue<Material, float> MaterialAlpha = new(material => material.Color.A, (material, v) => material.Color = material.Color.WithAlpha(v), MaterialColor);

    public static readonly AnimatedValue<Camera, float> FieldOfView = new(camera => camera.FieldOfView, (camera, v) => camera.FieldOfView = v);
}
