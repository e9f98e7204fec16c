using System.Numerics;
using Engine.Animation.Tweens;
using Engine.Base;
using Engine.Scenes;

namespace Player.Controllers;

// Parts that the learner takes: in grab mode one turns in the hand until the release, in take-apart mode it is moved
// about and stays where it was dropped until the mode ends.
public abstract partial class Hand
{
    private const float GrabTurnSpeed = 30;

    public Actor? curGrabPartActorTemp { get; private set; }
    public Actor? curDisasmPartActorTemp { get; private set; }

    private float curDisasmPartActorDistance;
    private Vector3 curDisasmPartOffsetOriPos;

    /// <summary>Every part that was ever taken apart with this hand.</summary>
    public List<Actor> CurDisasmPartActorsList { get; } = [];

    /// <summary>The tool that the hand holds.</summary>
    public Actor? curGrabActor { get; private set; }

    public void SetCurGrabActor(Actor? tool) => curGrabActor = tool;

    /// <summary>Lets go of a tool, unless the hand holds another one by now.</summary>
    public void UnsetCurGrabActor(Actor tool)
    {
        if (curGrabActor != tool) return;
        curGrabActor = null;
        // Whoever puts it back himself knows that it is gone.
        if (!IsMenuButtonUp()) emptiedAt = Time.Now;
    }

    private double emptiedAt = double.NegativeInfinity;

    /// <summary>Sends the part in the hand home.</summary>
    public void ResetCurGrabPartActor()
    {
        if (curGrabPartActorTemp != null) curGrabPartActorTemp.GoBack();
        curGrabPartActorTemp = null;
    }

    /// <summary>Sends every part that is apart home.</summary>
    public void ResetCurDisasmPartActorsList()
    {
        curDisasmPartActorTemp = null;
        foreach (var part in CurDisasmPartActorsList)
            if (part != null) part.GoBack();
    }

    /// <summary>An animation looks for what it moves, and finds it only at home.</summary>
    internal static void GiveBackTo(SceneObject player)
    {
        foreach (var hand in World.All<Hand>())
            if (hand.curGrabPartActorTemp is var part && part != null && part.BelongsBelow(player)) part.GiveBack();
    }

    private bool TakePart(Actor? met)
    {
        if (MyCtrller == null || !MyCtrller.AllowGrabActor && !MyCtrller.AllowDisasmActor) return false;
        var part = met == null ? null : met.AsPart;
        if (part == null) return true;
        part.NoteTaken();
        if (MyCtrller.AllowGrabActor)
        {
            // Passed from hand to hand, it is in one of them.
            var other = MyCtrller.mainHand == this ? MyCtrller.secondHand : MyCtrller.mainHand;
            if (other != null && other.curGrabPartActorTemp == part) other.curGrabPartActorTemp = null;
            curGrabPartActorTemp = part;
            AlignGameObjectAheadOfHand(part.Owner, 0.25f, 0.025f, null);
            part.NoteLeft();
            return true;
        }
        curDisasmPartActorTemp = part;
        if (!CurDisasmPartActorsList.Contains(part)) CurDisasmPartActorsList.Add(part);
        // Along the ray, not by depth: a part off the middle of the picture would jump.
        curDisasmPartActorDistance = DistanceTo(HitInfo.Point);
        curDisasmPartOffsetOriPos = part.Owner.Position - GetPoint(curDisasmPartActorDistance);
        return true;
    }

    /// <summary>The distance at which the hand's own point is at a place: devices measure from different places, and a learner made small in small metres.</summary>
    private float DistanceTo(Vector3 place)
    {
        var (begin, way) = (GetPoint(0), GetPoint(1) - GetPoint(0));
        return Vector3.Dot(place - begin, way) / MathF.Max(way.LengthSquared(), 1e-9f);
    }

    private bool MovePart()
    {
        if (MyCtrller == null) return false;
        if (MyCtrller.AllowGrabActor)
        {
            if (curGrabPartActorTemp == null) return true;
            // The resource that it was taken from has been closed.
            if (curGrabPartActorTemp.HasLostHome) curGrabPartActorTemp.Owner.Destroy();
            else if (!curGrabPartActorTemp.IsInHand) ResetCurGrabPartActor();
            else if (curGrabPartActorTemp.IsMovedByOthers) curGrabPartActorTemp.GiveBack();
            else curGrabPartActorTemp.Owner.RotateAboutWorldAxis(Vector3.UnitY, GrabTurnSpeed * Time.Delta);
            return true;
        }
        if (!MyCtrller.AllowDisasmActor) return false;
        if (curDisasmPartActorTemp == null) return true;
        curDisasmPartActorTemp.NoteMoved();
        curDisasmPartActorTemp.Owner.Position = GetPoint(curDisasmPartActorDistance) + curDisasmPartOffsetOriPos;
        curDisasmPartActorTemp.NoteLeft();
        return true;
    }

    private bool ReleasePart()
    {
        if (MyCtrller == null) return false;
        if (MyCtrller.AllowGrabActor) ResetCurGrabPartActor();
        else if (MyCtrller.AllowDisasmActor) curDisasmPartActorTemp = null;
        else return false;
        return true;
    }

    /// <summary>Brings an object before the hand, so small that its longest side fits there, and says when it has arrived.</summary>
    public virtual void AlignGameObjectAheadOfHand(SceneObject target, float distance, float yBias, Action? loadedAction)
    {
        Log.Info($"将物体移动到手前方：{Owner.Name}");
        var root = myRayRootTran == null ? Owner : myRayRootTran;
        var bounds = CtrllerUtility.GetBounds(target);
        var (position, scale) = (target.Position, target.WorldScale);
        target.Parent = root;
        var factor = 1f;
        if (MyCtrller != null && MyCtrller.Device.IsFlat && MyCtrller.head != null && MyCtrller.head.myMainCam != null)
            factor = MyCtrller.head.myMainCam.HalfHeight * MyCtrller.head.Carrier.WorldScale.Z;
        var aim = root.PointToWorld(new(0, yBias, distance));
        var largest = MathF.Max(bounds.Size.X, MathF.Max(bounds.Size.Y, bounds.Size.Z));
        // Something that cannot be seen has no size to fit: it only comes along.
        var k = largest > 0 ? factor * distance / largest : 1;
        var center = largest > 0 ? bounds.Center : position;
        Tween.LocalPosition(target, root.PointToLocal(aim + k * (position - center)), 0.3f);
        if (largest > 0) Tween.Scale(target, k * scale, 0.3f);
        if (loadedAction is not null) CtrllerUtility.After(0.3f, this, loadedAction);
    }
}
