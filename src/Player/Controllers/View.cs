using System.Numerics;
using Engine.Rendering;

namespace Player.Controllers;

/// <summary>Where a camera stood, what it looked at, and how.</summary>
public sealed class View
{
    /// <summary>Empty for views that nobody has named.</summary>
    public string name { get; set; } = "";
    public Vector3 camPos, camEulur, targetPos;
    public float fieldOfView;

    /// <summary>A picture of what was seen, where the learner took the view himself.</summary>
    public Texture? thumbnail { get; set; }

    /// <summary>Whether both show the same from the same place.</summary>
    /// <param name="within">How far apart, in metres, they may stand.</param>
    public bool Shows(View other, float within = 1e-3f) =>
        Vector3.Distance(camPos, other.camPos) < within && Vector3.Distance(targetPos, other.targetPos) < within
        && MathF.Abs(fieldOfView - other.fieldOfView) < 0.01f;
}
