using System.Numerics;
using Engine.Base;
using Engine.Scenes;
using RARadiz;

namespace Player.Panorama;

public static partial class PanoUtility
{
    /// <summary>Puts an object somewhere, and makes it as large as fits into a box.</summary>
    public static void BoundTransformToTargetSpace(SceneObject target, Vector3 position, Vector3 localEuler, Vector3 boxSize)
    {
        (target.Position, target.LocalEuler) = (position, localEuler);
        var size = GeneralUtility.GetBounds(target, inactiveToo: true).Size;
        if (size == default) Log.Warn("目标对象没有渲染器组件，无法计算边界框");
        else if (size is { X: > 0, Y: > 0, Z: > 0 }) target.LocalScale *= MathF.Min(boxSize.X / size.X, MathF.Min(boxSize.Y / size.Y, boxSize.Z / size.Z));
    }
}
