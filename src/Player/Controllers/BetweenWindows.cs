using System.Numerics;
using Engine.Base;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using RARadiz;

namespace Player.Controllers;

/// <summary>
/// Stands on a model that was brought before the view: keeps it in the part of the screen that windows, lists and bars leave
/// free, whenever one of them comes, goes, is moved or gets another size. How near the learner has come to it stays his.
/// </summary>
public sealed class BetweenWindows : Component
{
    /// <summary>How much of the free part it fills.</summary>
    private const float Filled = 0.92f;

    /// <summary>Below this share of the screen's height nothing would be recognised: the model stays as it is, behind what covers it.</summary>
    private const float Least = 0.2f;

    /// <summary>The corners of all its parts, seen from the place that the view turns about.</summary>
    private readonly List<Vector3> corners = [];

    private OrbitHead? head;
    private FreeArea area;

    /// <summary>The height of the screen that the area was found on.</summary>
    private float height;

    /// <summary>How wide the view was then: in a window that gets another shape both change at once.</summary>
    private float opening;
    private Vector3 place;
    private float aspect = 1, missing = 1;
    private int glides;
    private bool isGliding;

    /// <summary>Brings the view to the model, which may still be growing on its way to its place.</summary>
    /// <param name="growth">By how much it will have grown.</param>
    internal void Show(OrbitHead view, Vector3 middle, float growth)
    {
        // Without anything to be seen there is no distance either: the view would stand in the middle of it, and nothing would lead out.
        if (!Owner.GetAllBelow<Renderer>().Exists(static renderer => renderer.Enabled && !renderer.Bounds.IsEmpty)) return;
        (head, place, missing) = (view, middle, 1);
        Measure(growth);
        (area, height, opening) = (Find(), Screen.Height, Opening);
        Glide();
    }

    /// <summary>Its parts stand elsewhere now.</summary>
    public void ShowAgain()
    {
        if (head != null) Show(head, GeneralUtility.GetBounds(Owner).Center, 1);
    }

    protected override void OnLateUpdate()
    {
        if (head == null || head.myMainCam == null || corners.Count == 0) return;
        var (now, opened) = (Find(), Opening);
        if (now != area)
        {
            missing *= Distance(now, Screen.Height, opened) / Distance(area, height, opening);
            (area, height) = (now, Screen.Height);
            if (isGliding) Glide();
        }
        opening = opened;
        var step = 1 - MathF.Exp(-8 * Time.Delta);
        var aim = head.IsWalking ? default : area.Center / Screen.Size * 2 - Vector2.One;
        foreach (var camera in head.Cameras) camera.Aim = Vector2.Distance(camera.Aim, aim) < 1e-3f ? aim : Vector2.Lerp(camera.Aim, aim, step);
        if (isGliding || head.IsWalking || missing == 1) return;
        var part = MathF.Abs(missing - 1) < 1e-3f ? missing : MathF.Pow(missing, step);
        head.Owner.LocalPosition *= part;
        missing = part == missing ? 1 : missing / part;
    }

    protected override void OnDisable()
    {
        if (head == null) return;
        foreach (var camera in head.Cameras) camera.Aim = default;
        head.FreeShare = 1;
    }

    private void Glide()
    {
        var mine = ++glides;
        (isGliding, missing) = (true, 1);
        head!.GlideTo(place, Distance(area, height, Opening), () => isGliding &= mine != glides);
    }

    private void Measure(float growth)
    {
        corners.Clear();
        var middle = GeneralUtility.GetBounds(Owner).Center;
        foreach (var renderer in Owner.GetAllBelow<Renderer>())
        {
            // The box of a turned part is smaller as the part has it.
            var (box, turned) = renderer is MeshRenderer { Mesh: { } mesh } ? (mesh.Bounds, renderer.Owner.LocalToWorld) : (renderer.Bounds, Matrix4x4.Identity);
            if (!renderer.Enabled || box.IsEmpty) continue;
            var (min, max) = (box.Min, box.Max);
            for (var i = 0; i < 8; i++)
                corners.Add((Vector3.Transform(new((i & 1) == 0 ? min.X : max.X, (i & 2) == 0 ? min.Y : max.Y, (i & 4) == 0 ? min.Z : max.Z), turned) - middle) * growth);
        }
        var size = default(Vector2);
        foreach (var corner in Seen()) size = Vector2.Max(size, new(MathF.Abs(corner.X), MathF.Abs(corner.Y)));
        aspect = size.Y > 0 ? Math.Clamp(size.X / size.Y, 0.2f, 5) : 1;
    }

    private FreeArea Find()
    {
        var found = FreeArea.Find(aspect);
        var room = MathF.Min(found.Size.X / aspect, found.Size.Y) / Screen.Height;
        if (room < Least) return area == default ? new(default, Screen.Size) : area;
        head!.FreeShare = MathF.Min(1, MathF.Min(found.Size.X, found.Size.Y) / Screen.Height);
        return found;
    }

    /// <summary>From how far off all of it is seen within a part of the screen.</summary>
    private float Distance(FreeArea within, float height, float opening)
    {
        var open = within.Size * (Filled * opening / height);
        var far = 0f;
        foreach (var corner in Seen()) far = MathF.Max(far, MathF.Max(MathF.Abs(corner.X) / open.X, MathF.Abs(corner.Y) / open.Y) - corner.Z);
        return far;
    }

    private float Opening => head!.myMainCam!.HalfHeight;

    /// <summary>The corners as the view stands now: to the right, up and away from it.</summary>
    private IEnumerable<Vector3> Seen()
    {
        var turn = Quaternion.Conjugate(head!.Carrier.Rotation);
        foreach (var corner in corners) yield return Vector3.Transform(corner, turn);
    }
}
