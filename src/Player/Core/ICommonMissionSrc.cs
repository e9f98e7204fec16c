using System.Xml;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Core;

/// <summary>The mission of a 3D resource, on the resource's outermost object.</summary>
public interface ICommonMissionSrc
{
    /// <summary>From the moment on in which the resource is there until the learner sees its windows.</summary>
    bool IsArriving { set; }

    /// <summary>Applies what the resource's side file says of the mission, if it says anything.</summary>
    void OverrideSrcInfo(XmlElement? element);

    void AddSrcOpDataContainer();

    /// <summary>Makes the mission window below a rectangle.</summary>
    SceneObject? InitializeUI(Rect parentRect, bool canSubmitReport);

    void LockAllSteps();
    void LockStep(SceneObject step);
    void UnlockStep(SceneObject step);
    void Destroy();
    bool HaveSteps();
}
