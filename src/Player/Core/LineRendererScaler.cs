using System.Numerics;
using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Core;

/// <summary>Lets a line grow thicker and thinner with its object.</summary>
public sealed class LineRendererScaler : Component
{
    [NotAuthored] public LineRenderer? lineRenderer;
    [NotAuthored] public Vector3 oriLossyScale;
    [NotAuthored] public float oriWidth;

    private int seenPose;

    protected override void OnWake()
    {
        lineRenderer = Owner.Get<LineRenderer>();
        if (lineRenderer == null) return;
        (oriLossyScale, oriWidth, seenPose) = (Owner.WorldScale, lineRenderer.WidthFactor, Owner.PoseVersion);
        Log.Info("oriStartWidth:" + oriWidth, this);
    }

    protected override void OnUpdate()
    {
        // What had no size at first gives nothing to compare with.
        if (seenPose == Owner.PoseVersion || lineRenderer == null || oriLossyScale.X == 0) return;
        seenPose = Owner.PoseVersion;
        lineRenderer.WidthFactor = oriWidth * (Owner.WorldScale.X / oriLossyScale.X);
    }
}
