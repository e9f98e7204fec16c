using System.Numerics;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>
/// Fits what a camera sees to a screen that stands in the scene, marked at its corners: the scene behind the glass then
/// looks as through a window. The camera looks straight on, however far aside it is.
/// </summary>
public abstract class GlassEyes : Component
{
    public SceneObject? corner_TL, corner_TR, corner_BL, corner_BR;

    // For authors, who have no such drawing here; kept with the templates that set them.
    public bool drawNearCone, drawFrustum;

    protected Camera? theCam { get; private set; }

    protected override void OnStart()
    {
        theCam = Owner.Get<Camera>();
        OnLateUpdate();
    }

    protected override void OnLateUpdate()
    {
        if (theCam != null) Fit(theCam);
    }

    protected abstract void Fit(Camera camera);

    /// <summary>The projection for an eye at this place; none for one that stands in the plane of the glass or behind it.</summary>
    protected Matrix4x4? ProjectionFrom(Vector3 eye, float far) => corner_TL == null || corner_BL == null || corner_BR == null ? null
        : Camera.Through(corner_BL.Position - eye, corner_BR.Position - eye, corner_TL.Position - eye, far);
}

/// <summary>One eye before a screen.</summary>
public sealed class MatrixEyes : GlassEyes
{
    protected override void Fit(Camera camera) => camera.OwnProjection = ProjectionFrom(camera.Owner.Position, camera.Far) ?? camera.OwnProjection;
}

/// <summary>The two eyes of a stereo camera before a screen, each from its own place: both see what lies on the glass at the same place of it.</summary>
public sealed class StereoEyes : GlassEyes
{
    protected override void Fit(Camera camera)
    {
        var aside = camera.Owner.Right * (camera.StereoSeparation / 2 * camera.Owner.WorldScale.X);
        camera.OwnProjection = ProjectionFrom(camera.Owner.Position, camera.Far) ?? camera.OwnProjection;
        camera.LeftProjection = ProjectionFrom(camera.Owner.Position - aside, camera.Far) ?? camera.LeftProjection;
        camera.RightProjection = ProjectionFrom(camera.Owner.Position + aside, camera.Far) ?? camera.RightProjection;
    }
}
