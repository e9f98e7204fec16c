using Engine.Scenes;

namespace Player.Controllers;

/// <summary>Whoever shows pictures all around the learner: displays with a depth of their own bring them nearer.</summary>
public interface IPanorama
{
    /// <summary>The sphere that shows them, of 20 metres at a scale of 1.</summary>
    SceneObject Screen { get; }

    /// <summary>Holds the marks in the picture, which come and go with it.</summary>
    SceneObject? Marks { get; }

    /// <summary>Whether the learner has come to it and not left yet, though something else may be in front.</summary>
    bool IsEntered { get; }

    /// <summary>What stands before the picture, each as large as it is.</summary>
    IEnumerable<SceneObject> Things { get; }

    /// <summary>Shows what the learner saw first in it.</summary>
    /// <returns>Whether he is in it at all.</returns>
    bool ShowFirstView();
}
