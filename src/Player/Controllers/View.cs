using System.Numerics;
using Engine.Rendering;
using Engine.Scenes;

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

    /// <summary>Leads to the picture of a panorama that was seen, and then calls.</summary>
    internal Action<Action>? Way { get; set; }

    /// <summary>What each camera showed of the world, and how.</summary>
    private (Camera Camera, LayerMask Mask, Color Background, CameraQuality Quality)[] looks = [];

    internal void NoteLooks(IEnumerable<Camera> cameras) => looks = [.. cameras.Select(static camera =>
    {
        var quality = new CameraQuality();
        if (camera.Quality is { } own) quality.TakeOver(own, effects: false);
        return (camera, camera.Mask, camera.Background, quality);
    })];

    /// <summary>A resource's preset cameras may have shown nothing but a part of it.</summary>
    internal void RestoreLooks()
    {
        foreach (var (camera, mask, background, quality) in looks)
        {
            if (camera == null) continue;
            // The assistant's window hides its figure from all of them meanwhile.
            (camera.Mask, camera.Background) = (mask | camera.Mask & Layers.Mask(Layers.Character), background);
            camera.Quality?.TakeOver(quality, effects: false);
        }
    }

    /// <summary>Whether both show the same from the same place.</summary>
    /// <param name="within">How far apart, in metres, they may stand.</param>
    public bool Shows(View other, float within = 1e-3f) =>
        Vector3.Distance(camPos, other.camPos) < within && Vector3.Distance(targetPos, other.targetPos) < within
        && MathF.Abs(fieldOfView - other.fieldOfView) < 0.01f;
}
