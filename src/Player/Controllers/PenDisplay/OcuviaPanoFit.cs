using System.Numerics;
using System.Runtime.CompilerServices;
using Engine.Animation.Tweens;
using Engine.Devices;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>
/// No eyes can fuse a panorama that is far behind the glass. While one is shown, its sphere stands just behind the glass, with
/// its marks and all that stands in it inside; afterwards everything is as it was.
/// </summary>
[RunOrder(1100)]
public sealed class OcuviaPanoFit : Component
{
    public const float RadiusPerUnitScale = 20, RadiusOverViewDistance = 1.4f, HotspotRadiusFraction = 0.8f;

    private sealed record Pose(SceneObject Thing)
    {
        private readonly Vector3 position = Thing.LocalPosition, scale = Thing.LocalScale;
        private readonly Quaternion rotation = Thing.LocalRotation;

        public Vector3 Position => position;
        public Vector3 Scale => scale;

        public void Restore()
        {
            if (Thing == null) return;
            Thing.SetLocalPose(position, rotation);
            Thing.LocalScale = scale;
        }
    }

    private static OcuviaPanoFit? current;

    /// <summary>Where what stands in the panorama ends: just before the picture.</summary>
    private const float ThingsRadiusFraction = 0.95f;

    private readonly List<Pose> marks = [];

    /// <summary>With how much smaller each is. Seen from the eye, nothing changes.</summary>
    private readonly List<(Pose Thing, float Factor)> things = [];
    private readonly List<(ParticleSystem Cloud, ScalingMode Mode)> clouds = [];
    private Pose? screen;

    private sealed record Glass(Pose Place, float Scale)
    {
        /// <summary>How the learner looked round when something else came to the front, and what had turned him before.</summary>
        public (Quaternion Look, (int, Quaternion) Turned)? Behind { get; set; }
    }

    /// <summary>The glass as it was before the learner came here, by his way out. What he opens out of the panorama moves it as well.</summary>
    private readonly ConditionalWeakTable<object, Glass> glasses = [];
    private object? wayOut;
    private (int, Quaternion) turned;
    private Vector3 center;
    private float radius;

    private static IPanorama? Shown => CtrllerManager.instance is var manager && manager != null && manager.Device.HasPen
        && CtrllerManager.TryGetHead(out var head) && head.LockTranslating ? World.First<IPanorama>() : null;

    /// <summary>Whether a panorama is shown on such a display: the view then only turns.</summary>
    public static bool Active => current != null && current.screen is not null || Shown.IsAlive();

    /// <summary>How far a ray reaches from inside the sphere.</summary>
    public static bool TryInnerSphereHit(Ray ray, out float distance)
    {
        distance = 0;
        if (current == null || current.screen is null || current.radius < 0.05f) return false;
        var from = ray.Origin - current.center;
        var outside = from.LengthSquared() - current.radius * current.radius;
        if (outside >= 0 || ray.Direction.LengthSquared() < 1e-8f) return false;
        var along = Vector3.Dot(from, Vector3.Normalize(ray.Direction));
        distance = MathF.Sqrt(along * along - outside) - along;
        return distance >= 0.01f;
    }

    /// <summary>Where a mark is on all other displays, as far off as its panorama has it.</summary>
    public static Vector3 PlaceOf(SceneObject mark) =>
        current != null && current.marks.Find(known => known.Thing == mark) is { } before && mark.Parent != null ? mark.Parent.PointToWorld(before.Position) : mark.Position;

    // After the eye has been placed.
    protected override void OnLateUpdate() => Fit();

    /// <summary>Brings the panorama that is shown to where the eye can fuse it, or back.</summary>
    public void Fit()
    {
        var panorama = Shown;
        if (!panorama.IsAlive())
        {
            Restore();
            return;
        }
        var (display, head) = (StereoDisplay.Current, OcuviaHead.Instance);
        if (display == null || display.Eye == null || head == null || head.ViewWin() is not { } window || head.rootObj == null) return;
        if (screen is null)
        {
            if ((wayOut = panorama.WayOut) is null) return;
            (current, screen, radius) = (this, new(panorama.Screen), 0);
            turned = default;
            if (glasses.GetValue(wayOut, _ => new(new(window.Owner), window.ViewerScale)).Behind is var (look, before))
            {
                turned = before;
                Tween.StopAll(window.Owner);
                head.PlaceBeforeEye(head.rootObj.Position, look);
                display.Place();
            }
        }
        // A node says where to look first by turning what the display stands on; the glass has to look straight ahead then.
        var now = (panorama.Turned, head.rootObj.Rotation);
        if (turned != now)
        {
            turned = now;
            head.PlaceBeforeEye(head.rootObj.Position, head.rootObj.Rotation);
            display.Place();
        }
        center = display.Eye.Position;
        if (radius < 0.05f) radius = RadiusOverViewDistance * Vector3.Distance(center, window.Owner.Position);
        if (radius < 0.05f) return;
        Fit(screen.Thing, radius / RadiusPerUnitScale);
        if (panorama.Marks != null) FitMarks(panorama.Marks);
        FitThings(panorama.Things);
    }

    private void Fit(SceneObject sphere, float scale)
    {
        sphere.LocalScale = new(scale / (sphere.Parent == null ? 1 : MathF.Max(sphere.Parent.WorldScale.X, 1e-4f)));
        sphere.Position = center;
    }

    private void FitMarks(SceneObject holder)
    {
        marks.RemoveAll(static mark => mark.Thing == null);
        foreach (var mark in holder.Children)
        {
            if (marks.Exists(known => known.Thing == mark)) continue;
            marks.Add(new(mark));
            foreach (var cloud in mark.GetAllBelow<ParticleSystem>(inactiveToo: true)) clouds.Add((cloud, cloud.Scaling));
        }
        foreach (var mark in marks)
        {
            var direction = Maths.Normalize(holder.DirectionToWorld(mark.Position));
            if (direction == default) continue;
            mark.Thing.SetPose(center + direction * (HotspotRadiusFraction * radius), Angles.LookAlong(direction, Vector3.UnitY));
            mark.Thing.LocalScale = mark.Scale * (radius / RadiusPerUnitScale);
        }
        foreach (var (cloud, _) in clouds)
            if (cloud != null) cloud.Scaling = ScalingMode.Hierarchy;
    }

    private void FitThings(IEnumerable<SceneObject> shown)
    {
        things.RemoveAll(static known => known.Thing.Thing == null);
        foreach (var thing in shown)
        {
            if (things.Exists(known => known.Thing.Thing == thing)) continue;
            var bounds = CtrllerUtility.GetBounds(thing);
            if (!bounds.IsEmpty) things.Add((new(thing), ThingsRadiusFraction * radius / (Vector3.Distance(center, bounds.Center) + bounds.Size.Length() / 2)));
        }
        foreach (var (thing, factor) in things)
        {
            var place = thing.Thing.Parent == null ? thing.Position : thing.Thing.Parent.PointToWorld(thing.Position);
            thing.Thing.Position = center + (place - center) * factor;
            thing.Thing.LocalScale = thing.Scale * factor;
        }
    }

    /// <summary>The panorama is left or waits. The learner may be led elsewhere, or into another one, before the frame is over.</summary>
    public static void Leave()
    {
        if (current != null) current.Restore();
    }

    private void Restore()
    {
        if (screen is null || wayOut is null || !glasses.TryGetValue(wayOut, out var glass)) return;
        var (place, scale) = glass;
        var isLeft = !(World.First<IPanorama>() is var panorama && panorama.IsAlive() && panorama.WayOut == wayOut);
        var look = place.Thing == null ? Quaternion.Identity : place.Thing.Rotation;
        screen.Restore();
        // The way back from what was opened may still lead it on.
        if (isLeft && place.Thing != null) Tween.StopAll(place.Thing);
        if (OcuviaHead.Instance is var head && head != null && head.ViewWin() is { } window && window.ViewerScale != scale) head.SetViewWinScale(scale, 0);
        place.Restore();
        // Behind a film the picture is still seen, and the learner comes back to it.
        if (!isLeft && head != null)
        {
            glass.Behind = (look, turned);
            head.PlaceBeforeEye(center, look);
        }
        foreach (var mark in marks) mark.Restore();
        foreach (var (thing, _) in things) thing.Restore();
        foreach (var (cloud, mode) in clouds)
            if (cloud != null) cloud.Scaling = mode;
        marks.Clear();
        things.Clear();
        clouds.Clear();
        (screen, current, radius) = (null, null, 0);
    }

    protected override void OnDisable() => Restore();
}
