using Player.Bridge;

namespace Player.AI;

/// <summary>Reads a text aloud that is still being written.</summary>
public interface ISpeaker : ISetAIAuth
{
    /// <summary>Takes the next piece.</summary>
    void StartTransData(string? content);

    /// <summary>Falls silent at once.</summary>
    void EndTransData();
}

/// <summary>Writes down what is said.</summary>
public interface IRecogniser
{
    void StartTransData();
    void EndTransData();

    /// <summary>What was said is not meant for it.</summary>
    void InterruptTransData();
}
