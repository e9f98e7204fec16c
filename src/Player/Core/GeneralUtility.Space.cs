using System.Numerics;
using Engine.Audio;
using Engine.Rendering;
using Engine.Scenes;

namespace RARadiz;

// Where things are and how much room they take.
public static partial class GeneralUtility
{
    /// <summary>Where a line meets a plane; not finite if they are parallel.</summary>
    public static Vector3 GetIntersectWithLineAndPlane(Vector3 point, Vector3 direct, Vector3 planeNormal, Vector3 planePoint)
    {
        direct = direct.Length() > 1e-5f ? Vector3.Normalize(direct) : Vector3.Zero;
        return point + direct * (Vector3.Dot(planePoint - point, planeNormal) / Vector3.Dot(direct, planeNormal));
    }

    /// <summary>The box around everything visible at and below an object. The first renderer counts even if it is switched off.</summary>
    /// <param name="inactiveToo">Whether objects count that are not active.</param>
    public static Bounds GetBounds(SceneObject? target, bool inactiveToo = false)
    {
        if (target == null) return default;
        var renderers = target.GetAllBelow<Renderer>(inactiveToo);
        var box = renderers.Count == 0 ? default : renderers[0].Bounds;
        foreach (var renderer in renderers)
            if (renderer.Enabled) box = box.Union(renderer.Bounds);
        return box;
    }

    /// <summary>The box around those of several objects that have a surface.</summary>
    public static Bounds GetBounds(SceneObject?[]? targets, bool inactiveToo = false)
    {
        var box = default(Bounds);
        foreach (var target in targets ?? [])
            if (target != null && target.GetBelow<MeshRenderer>(inactiveToo) is not null) box = box.Union(GetBounds(target, inactiveToo));
        return box;
    }

    /// <summary>Makes a camera a mark of a view that neither draws nor hears.</summary>
    public static void Silence(Camera camera)
    {
        camera.Enabled = false;
        if (camera.Owner.Get<AudioListener>() is { } listener) listener.Destroy();
    }

    /// <summary>Lifts an object that reaches below the ground until it stands so far above it.</summary>
    public static void BackToGroundIfBeUnderGround(SceneObject target, float offset)
    {
        var box = GetBounds(target);
        if (box.Min.Y < 0) target.Position = target.Position with { Y = box.Size.Y / 2 + offset };
    }
}
