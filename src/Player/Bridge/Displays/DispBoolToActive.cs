using Engine.Scenes;

namespace Player.Bridge;

/// <summary>Switches objects on with yes and off with no, or the other way round.</summary>
public sealed class DispBoolToActive : DisplayBase
{
    public bool inverse;
    public SceneObject?[] targetGameObjects = [];

    public void Show(bool value)
    {
        OnStartShow();
        if (targetGameObjects.Length == 0) Warn(" 未配置 targetGameObjects");
        for (var i = 0; i < targetGameObjects.Length; i++)
        {
            var target = targetGameObjects[i];
            if (target != null) target.Active = value != inverse;
            else Warn($".targetGameObjects[{i}] 为空");
        }
        OnEndShow();
    }
}
