using Engine.Scenes;

namespace Player.Panorama;

public sealed partial class PanoSourcePlayer
{
    /// <summary>Gives the tour's mission its windows; called without one, too, when the tour is there.</summary>
    [NotAuthored] public Action<SceneObject?>? commonMissionSrcUIInitializingAction;
}
