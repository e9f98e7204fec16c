using System.Numerics;
using Engine.Devices;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>Shows the ray of a headset's controller: a line to what it meets with a mark there, or an arc to the ground with a ring where the learner would stand.</summary>
public sealed class RayLine : Component
{
    public RayInteractor? ray;
    public LineRenderer? line;

    /// <summary>What stands at the end of the ray: on things and windows, and on ground to get to.</summary>
    public SceneObject? mark, ring;

    private Hand? hand;
    private readonly List<Renderer> seen = [];

    protected override void OnStart()
    {
        hand = Owner.GetAbove<Hand>();
        if (line != null) seen.Add(line);
        if (mark != null) seen.AddRange(mark.GetAllBelow<Renderer>(inactiveToo: true));
    }

    // After the hands, so that the line does not trail behind the controller.
    protected override void OnLateUpdate()
    {
        if (ray == null || line == null) return;
        var pointer = ray.Pointer;
        var shown = pointer.Present && (hand == null || hand.handRayLaserVisible);
        var falls = ray.Way.Count > 2 && !pointer.IsOverInterface;
        var end = pointer.IsOverInterface ? pointer.WorldPosition : ray.Way.Count > 0 ? ray.Way[^1] : default;
        line.Enabled = shown;
        // What it meets on a window must not hide it. Where it meets none it may pass behind one, and would strike out what is written there.
        foreach (var part in seen) part.SortingLayer = pointer.IsOverInterface ? "OcuviaPointer" : "Default";
        if (ring != null) ring.Active = shown && falls;
        if (mark != null) mark.Active = shown && !falls && (pointer.IsOverInterface || ray.Hit is not null);
        if (!shown || ray.Way.Count == 0) return;
        line.Points.Clear();
        for (var i = 0; i < (falls ? ray.Way.Count : 1); i++) line.Points.Add(line.Owner.PointToLocal(ray.Way[i]));
        if (!falls) line.Points.Add(line.Owner.PointToLocal(end));
        if (mark != null) mark.Position = end;
        if (ring != null) (ring.Position, ring.Rotation) = (end + Vector3.UnitY * 0.01f, Quaternion.Identity);
        if (hand != null && hand.hitInfoTextTran != null && CtrllerManager.TryGetHead(out var head))
            hand.hitInfoTextTran.Rotation = Angles.LookAlong(hand.hitInfoTextTran.Position - head.Carrier.Position, Vector3.UnitY);
    }
}
