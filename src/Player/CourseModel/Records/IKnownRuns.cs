namespace Player.CourseModel.Records;

/// <summary>Knows what the platform has of the learner already.</summary>
public interface IKnownRuns
{
    /// <summary>Looks his last run at each resource up. Nobody is told of a failure, since he has not asked.</summary>
    /// <param name="resources">The address of each as its course writes it, and its number there.</param>
    /// <param name="found">
    /// Gets, for each place in the list, the run's beginning, points and status, and its number, which is that of another course
    /// where the classes count one from there; nothing if there is none, or none to be had.
    /// </param>
    void FindLastRuns(IReadOnlyList<(string Path, string Id)> resources, Action<int, SrcOpData?> found);
}
