namespace Engine.Scenes;

/// <summary>
/// Content from elsewhere that was opened once, with all that it has made since. It ends as a whole: what hangs from the
/// learner's hand by then, or was taken out of its tree, would otherwise work on in whatever is opened next.
/// </summary>
/// <param name="outermost">The object with which it ends; none for a scene, which ends when another one comes.</param>
internal sealed class Opening(SceneObject? outermost)
{
    public SceneObject? Outermost { get; } = outermost;

    /// <summary>What is put into something that was opened belongs to it, whoever made it.</summary>
    public static Opening? Around(SceneObject? place)
    {
        for (var at = place; at != null; at = at.Parent)
            if (at.Opening is { } found) return found;
        return null;
    }

    public void End()
    {
        foreach (var left in World.ObjectsOf(this)) left.Destroy();
    }
}
