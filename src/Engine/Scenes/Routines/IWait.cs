namespace Engine.Scenes;

/// <summary>Something a routine can wait for. Asked once a frame.</summary>
public interface IWait
{
    bool IsDone { get; }
}
