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
}
