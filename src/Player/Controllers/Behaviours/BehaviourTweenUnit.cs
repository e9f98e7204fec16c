using Engine.Animation.Tweens;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>A ready-made move to be played.</summary>
public sealed class BehaviourTweenUnit
{
    public TweenPlayer? targetTweener;

    public void Play()
    {
        if (targetTweener != null) targetTweener.Play();
    }
}

/// <summary>An object to be moved along a path.</summary>
public sealed class BehaviourTweenPathUnit
{
    public SceneObject? targetTran;
    public TweenPath? targetPath;

    public void Play()
    {
        if (targetTran != null && targetPath != null) Tween.Path(targetTran, [.. targetPath.waypoints], targetPath.duration);
    }
}
