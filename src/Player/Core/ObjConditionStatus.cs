using Engine.Scenes;

namespace Player.Core;

/// <summary>Holds when every one of its objects is active exactly if that is wanted.</summary>
public sealed class ObjConditionStatus
{
    public SceneObject?[] targetGObjs = [];
    public bool activeStatusForGettingCondition;
}
