namespace Player.Core;

/// <summary>Holds what the learner changed and has not saved. Whoever ends the program or leads back to signing in lets it ask first.</summary>
public interface IUnsavedWork
{
    bool IsUnsaved { get; }

    /// <summary>Asks what becomes of the changes, and goes on unless the learner wants to stay.</summary>
    void LeaveThen(Action next);
}
