using Engine.Scenes;

namespace Player.Controllers;

/// <summary>Tells every frame whether objects are shown: all of them, any of them, or not the first.</summary>
public sealed class GeneralUpdateLogicActivesBehaviourGroup : Component
{
    public SceneObject?[] sourceGObjs = [];
    public ActiveLogicType activeLogicType;
    public SceneEvent trueEvent = new(), falseEvent = new();

    protected override void OnUpdate() => (activeLogicType.Holds(sourceGObjs) ? trueEvent : falseEvent).Invoke();
}
