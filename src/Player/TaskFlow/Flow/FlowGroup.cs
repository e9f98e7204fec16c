using Engine.Scenes;

namespace Player.TaskFlow;

/// <summary>Tasks that belong together, under one heading of the list.</summary>
public abstract class FlowGroup : Component
{
    public string nameOfTaskGroup = "";

    /// <summary>Its tasks are hidden in the list.</summary>
    public bool isFold;

    internal abstract IReadOnlyList<FlowTask> Tasks { get; }
}
