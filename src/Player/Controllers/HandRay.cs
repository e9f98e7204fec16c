using System.Numerics;
using Engine.Content;
using Engine.Physics;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>How the ray of a hand is seen.</summary>
public enum HandRayLaserType
{
    None,

    /// <summary>A thin bar from the hand to what it meets.</summary>
    Solid,
    LineRender,

    /// <summary>A ready-made piece that hangs on the mark at its end.</summary>
    Part,
}

/// <summary>The ray with which a hand finds what it points at, and what the learner sees of it.</summary>
public sealed class HandRay
{
    public const float MaxDistance = 100;

    /// <summary>How far off the mark stands where the ray meets nothing; hidden without it.</summary>
    public float? RestDistance;

    /// <summary>The layers that hands reach.</summary>
    public static readonly int Hittable = Layers.AllBut(Layers.IgnoreRaycast, Layers.GeneralCtrller);

    private readonly Hand hand;
    private readonly float thickness;
    private readonly SceneObject? laserLineTran;
    private readonly LineRenderer? laserLine;
    private readonly List<Renderer> line = [];

    /// <summary>How far the ray may reach because the interface stands in its way; -1 without a limit.</summary>
    private float distanceLimitByUI = -1;

    /// <summary>How far the laser is drawn: the limit of the last cast.</summary>
    private float drawnLimit = -1;

    private RayHit hit;

    public HandRay(Hand hand, float width)
    {
        (this.hand, thickness) = (hand, width);
        if (hand.myHandRayLaserType == HandRayLaserType.None || hand.myRayRootTran == null) return;
        var root = hand.myRayRootTran;
        hitPointGObj = Piece("hitPointGObj", "sphere", "AttachObj/LaserPointMat", root, new(width * 4));
        hitPointGObj.LocalPosition = new(0, 0, 100);
        hitPointGObj.Active = false;
        switch (hand.myHandRayLaserType)
        {
            case HandRayLaserType.Part:
                Store.Create("AttachObj/LaserTran", hitPointGObj);
                break;
            case HandRayLaserType.LineRender:
                laserLine = root.GetBelow<LineRenderer>();
                if (laserLine == null) laserLine = root.Add<LineRenderer>();
                (laserLine.StartWidth, laserLine.EndWidth) = (0, width);
                break;
            case HandRayLaserType.Solid:
                laserLineTran = root.Find("LaserLineTran");
                if (laserLineTran == null)
                    laserLineTran = Piece("LaserLineTran", "box", "AttachObj/SolidLaserLineMat", root, new(width, width, hand.laserLength));
                break;
        }
        // Windows come in front of all things but the hands and what they point with. Buttons lie a hair before their window, and
        // would hide a mark that is only as near as that.
        foreach (var part in root.GetAllBelow<Renderer>(inactiveToo: true)) (part.AlwaysInFront, part.SortingLayer) = (true, "OcuviaPointer");
        if (laserLine != null) line.Add(laserLine);
        if (laserLineTran != null) line.AddRange(laserLineTran.GetAllBelow<Renderer>(inactiveToo: true));
    }

    /// <summary>What it meets on a window must not hide a ray. Where it meets none it may pass behind one, and would strike out what is written there.</summary>
    internal static string LineLayer(Hand hand) => hand.overUI ? "OcuviaPointer" : "Default";

    /// <summary>The ray of this frame.</summary>
    public Ray MyRay { get; private set; }

    /// <summary>The mark where the ray meets something; none for a hand without laser.</summary>
    public SceneObject? hitPointGObj { get; }

    /// <summary>Casts the ray and tells the hand what it met. A limit by the interface holds for this cast only.</summary>
    public bool JudgeRayCast()
    {
        MyRay = hand.CreateRay();
        var length = distanceLimitByUI >= 0 ? distanceLimitByUI : MaxDistance;
        (drawnLimit, distanceLimitByUI) = (distanceLimitByUI, -1);
        // What the station leaves out before the learner's eyes is not in the stylus's way either.
        var skipped = 0f;
        if (hand.MyCtrller != null && hand.MyCtrller.Device.Kind == DeviceKind.Station && hand.MyCtrller.head != null && hand.MyCtrller.head.myMainCam is var eyes && eyes != null)
        {
            var (depth, ahead) = (Vector3.Dot(MyRay.Origin - eyes.Owner.Position, eyes.Owner.Forward), Vector3.Dot(MyRay.Direction, eyes.Owner.Forward));
            if (ahead > 0.01f) skipped = Math.Clamp((eyes.Near - depth) / ahead, 0, length);
        }
        var met = Colliders.Raycast(new(MyRay.At(skipped), MyRay.Direction), out hit, length - skipped, Hittable);
        if (met) hit = hit with { Distance = hit.Distance + skipped };
        hand.HitInfo = hit;
        return met;
    }

    /// <summary>In place of a cast: the ray ends here, whatever lies before that.</summary>
    public void EndAt(float distance)
    {
        MyRay = hand.CreateRay();
        hand.HitInfo = hit = default;
        (drawnLimit, distanceLimitByUI) = (distance, -1);
    }

    /// <summary>Lets the next cast reach no further than the interface.</summary>
    public void LimitLaserDistance(float distanceToUI)
    {
        if (distanceToUI >= 0) distanceLimitByUI = distanceLimitByUI < 0 ? distanceToUI : MathF.Min(distanceLimitByUI, distanceToUI);
    }

    /// <summary>Draws the laser up to where the ray ends. To be called once a frame, after the cast.</summary>
    public void SetLaserLine() => Draw(thickness * Length / 0.4f);

    /// <summary>The same without sizing a ready-made piece.</summary>
    public void SetLaserLinePart() => Draw(null);

    private float Length => drawnLimit > 0 ? hit.Distance > 0 ? MathF.Min(hit.Distance, drawnLimit) : drawnLimit
        : hit.Distance > 0 ? hit.Distance : RestDistance ?? MaxDistance;

    private void Draw(float? partScale)
    {
        var (length, root, visible) = (Length, hand.myRayRootTran, hand.handRayLaserVisible);
        if (root == null) return;
        var end = hand.CreateRay().At(length);
        foreach (var part in line) part.SortingLayer = LineLayer(hand);
        if (hitPointGObj != null)
        {
            hitPointGObj.Active = visible && length < MaxDistance;
            hitPointGObj.Position = end;
            if (hand.MyCtrller != null && hand.MyCtrller.head != null) hitPointGObj.Rotation = hand.MetWindow ?? hand.MyCtrller.head.Owner.Rotation;
            if (partScale is { } scale && hand.myHandRayLaserType == HandRayLaserType.Part) hitPointGObj.LocalScale = new(scale);
        }
        length = Vector3.Distance(root.Position, end);
        if (laserLine != null)
        {
            laserLine.Enabled = visible;
            laserLine.Points = [Vector3.Zero, new(0, 0, length)];
        }
        if (laserLineTran == null) return;
        laserLineTran.Active = visible;
        var across = hand.MyCtrller != null && hand.MyCtrller.head != null ? hand.MyCtrller.head.Owner.WorldScale.Z : 1;
        var local = length / (across == 0 ? 1 : across);
        laserLineTran.LocalScale = new(thickness, thickness, local);
        laserLineTran.LocalPosition = new(0, 0, local / 2);
    }

    internal static SceneObject Piece(string name, string mesh, string material, SceneObject parent, Vector3 scale)
    {
        var piece = new SceneObject(name, parent) { LocalScale = scale, Layer = Layers.GeneralCtrller };
        piece.Add<MeshRenderer>(renderer =>
        {
            renderer.Mesh = Assets.Load<Mesh>(Store.Source, mesh);
            if (Assets.Load<Material>(Store.Source, material) is { } found) renderer.SharedMaterial = found;
            renderer.CastsShadows = false;
        });
        return piece;
    }
}
