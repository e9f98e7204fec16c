using System.Numerics;
using Engine.Scenes;

namespace Player.Bridge;

public enum TransformType { LocalPosition, LocalEulerAngle, LocalScale }

/// <summary>Three numbers of an object by their kind, and single ones of them by their axes.</summary>
internal static class TransformValues
{
    public static Vector3 Get(this TransformType kind, SceneObject target) => kind switch
    {
        TransformType.LocalEulerAngle => target.LocalEuler,
        TransformType.LocalScale => target.LocalScale,
        _ => target.LocalPosition,
    };

    public static void Set(this TransformType kind, SceneObject target, Vector3 value)
    {
        if (kind == TransformType.LocalEulerAngle) target.LocalEuler = value;
        else if (kind == TransformType.LocalScale) target.LocalScale = value;
        else target.LocalPosition = value;
    }

    /// <summary>The vector with other numbers on the axes that are meant.</summary>
    public static Vector3 Change(this Axis axis, Vector3 vector, Func<float, float> change)
    {
        if (axis is Axis.X or Axis.XZ or Axis.XY or Axis.All) vector.X = change(vector.X);
        if (axis is Axis.Y or Axis.XY or Axis.YZ or Axis.All) vector.Y = change(vector.Y);
        if (axis is Axis.Z or Axis.XZ or Axis.YZ or Axis.All) vector.Z = change(vector.Z);
        return vector;
    }
}
