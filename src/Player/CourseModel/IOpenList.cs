namespace Player.CourseModel;

/// <summary>Knows what the learner has open.</summary>
public interface IOpenList
{
    /// <summary>He is in the middle of nothing, and can be asked what he has not asked for.</summary>
    bool IsAtRest { get; }
}
