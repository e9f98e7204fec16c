using Engine.Scenes;

namespace Player.Controllers;

/// <summary>Which of several objects must be shown: all, any, or not the first.</summary>
public enum ActiveLogicType { And = 0, Or = 1, Not = 2 }

public static class ActiveLogic
{
    public static bool Holds(this ActiveLogicType type, SceneObject?[] objects) => type switch
    {
        ActiveLogicType.And => Array.TrueForAll(objects, IsShown),
        ActiveLogicType.Or => Array.Exists(objects, IsShown),
        ActiveLogicType.Not => objects.Length > 0 && !IsShown(objects[0]),
        _ => false,
    };

    private static bool IsShown(SceneObject? target) => target != null && target.ActiveInHierarchy;
}
