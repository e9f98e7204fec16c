using Engine.Scenes;

namespace Player.Controllers;

/// <summary>Whoever shows pictures all around the learner: displays with a depth of their own bring them nearer.</summary>
public interface IPanorama
{
    /// <summary>The sphere that shows them, of 20 metres at a scale of 1.</summary>
    SceneObject Screen { get; }

    /// <summary>Holds the marks in the picture, which come and go with it.</summary>
    SceneObject? Marks { get; }

    /// <summary>Stands for the place to which the learner leaves it, though something else may be in front meanwhile; none while he is elsewhere. What he opens there may have another panorama, with a way out of its own.</summary>
    object? WayOut { get; }

    /// <summary>What stands before the picture, each as large as it is.</summary>
    IEnumerable<SceneObject> Things { get; }

    /// <summary>How often the learner has been turned to where its author wants him to look.</summary>
    int Turned { get; }

    /// <summary>Leads back to the picture that he sees now, and then calls; none while he is elsewhere.</summary>
    Action<Action>? WayHere { get; }

    /// <summary>Shows what the learner saw first in it.</summary>
    /// <returns>Whether he is in it at all.</returns>
    bool ShowFirstView();
}
