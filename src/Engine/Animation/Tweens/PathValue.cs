using System.Numerics;
using Engine.Scenes;

namespace Engine.Animation.Tweens;

/// <summary>An object's local place on straight pieces, from where it stands through one point after the other.</summary>
internal sealed class PathValue : AnimatedValue
{
    private readonly Vector3[] points;

    public PathValue(Vector3[] points)
    {
        this.points = points;
        Root = Animatable.LocalPosition.Root;
    }

    internal override Vector4 Read(object target) => new(((SceneObject)target).LocalPosition, 0);

    internal override void Write(object target, Vector4 value) => ((SceneObject)target).LocalPosition = value.AsVector3();

    internal override Vector4 Between(Vector4 from, Vector4 to, float t)
    {
        var length = 0f;
        var at = from.AsVector3();
        foreach (var point in points) (length, at) = (length + Vector3.Distance(at, point), point);
        var left = length * t;
        at = from.AsVector3();
        foreach (var point in points)
        {
            var piece = Vector3.Distance(at, point);
            if (left <= piece) return new(Vector3.Lerp(at, point, piece > 0 ? left / piece : 1), 0);
            (left, at) = (left - piece, point);
        }
        return to;
    }

    // A round trip ends where it began, and must be made all the same.
    internal override bool Same(Vector4 a, Vector4 b) => false;
}
