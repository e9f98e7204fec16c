using Engine.Scenes;

namespace Player.Bridge;

/// <summary>Writes or sends a value out of the scene; others call its Out with the value.</summary>
public class WOutBase : Component
{
    public SceneEvent startingEvent = new();

    /// <summary>Also when writing has failed.</summary>
    public SceneEvent endedEvent = new();

    internal virtual void OnStartOut() => startingEvent.Invoke();

    internal virtual void OnEndOut() => endedEvent.Invoke();
}
