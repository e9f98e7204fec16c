using Engine.Scenes;

namespace Engine.Rendering;

public enum AntiAliasing { None, Fast, Smooth }

public enum AntiAliasingQuality { Low, Medium, High }

/// <summary>
/// What an author says of a camera's picture, kept as data so that one camera can take it over from another. Shadows are
/// drawn by it; smooth edges are a matter of the machine, see <see cref="Graphics.Samples"/>, and the rest has no
/// counterpart here.
/// </summary>
public sealed class CameraQuality
{
    public AntiAliasing AntiAliasing;
    public AntiAliasingQuality AntiAliasingQuality = AntiAliasingQuality.High;
    public bool PostProcessing;
    public bool StopNaN;
    public bool Dithering;
    public bool Shadows = true;
    public LayerMask VolumeMask = Layers.Mask(Layers.Default);
    public SceneObject? VolumeTrigger;

    /// <summary>Becomes like another camera's; where effects reach stays as it is unless asked for.</summary>
    public void TakeOver(CameraQuality other, bool effects)
    {
        (AntiAliasing, AntiAliasingQuality, PostProcessing) = (other.AntiAliasing, other.AntiAliasingQuality, other.PostProcessing);
        (StopNaN, Dithering, Shadows) = (other.StopNaN, other.Dithering, other.Shadows);
        if (effects) (VolumeMask, VolumeTrigger) = (other.VolumeMask, other.VolumeTrigger);
    }
}
