using Engine.Animation;

namespace Player.Controllers;

/// <summary>A clip to be played; the usual one if none is named.</summary>
public sealed class BehaviourAnimationUnit
{
    public ClipPlayer? animation;
    public string clipName = "";

    public void Play()
    {
        if (animation == null) return;
        if (clipName.Length == 0) animation.Play();
        else animation.Play(clipName);
    }
}
