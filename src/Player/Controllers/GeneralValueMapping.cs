using Engine.Scenes;

namespace Player.Controllers;

// Kept with the scenes that have them; nothing acts on them.

public sealed class GeneralPoseMapping : Component { public SceneObject? targetPoseRefTran; }

public abstract class GeneralValueMapping : Component;

public sealed class GeneralValueMappingTran2Tran : GeneralValueMapping
{
    public Component? oriComp, drivenComp;
    public string oriPropertyName = "", drivenPropertyName = "";
}
