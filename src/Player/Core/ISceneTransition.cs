using Engine.Content;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Core;

/// <summary>What the learner sees while one scene takes the place of another.</summary>
public interface ISceneTransition
{
    /// <summary>Puts a portal before the view, with a picture of the scene that it leads to; none without a view.</summary>
    SceneObject? LoadTransitionScene(Texture? thumbnail);

    /// <summary>Sends the portal away, if that has not been done.</summary>
    void CloseTransition(SceneObject? portal);

    /// <summary>Names the scene load after which the view is to be set up.</summary>
    void WaitCussUnit(SceneLoad load);
}
