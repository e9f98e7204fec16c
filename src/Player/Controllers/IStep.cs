using Engine.Scenes;

namespace Player.Controllers;

/// <summary>A step of a mission or a task flow, as the object that drives it sees it.</summary>
public interface IStep
{
    /// <summary>The object was operated: the step is finished.</summary>
    void DriveStep();

    /// <summary>Whether this is the step that may be done now.</summary>
    bool IsActive { get; }
    bool TrigerIsActive { get; }

    /// <summary>The object was operated out of turn.</summary>
    void ShowUnactiveError();
}

/// <summary>A scene object whose operation finishes a step.</summary>
public interface IStepDriver
{
    /// <summary>The object itself.</summary>
    SceneObject MyGameObject { get; }

    /// <summary>Shows the learner where to act.</summary>
    void ShowTips();

    /// <summary>Performs the operation on the learner's behalf.</summary>
    void AutoExecute(SceneObject? stepGObj);

    bool IsInteractable();

    /// <summary>Called by the step when it wakes.</summary>
    void SetTargetStep(SceneObject stepGObj);

    void SetTriggerActive(bool active);
}
