namespace Player.CourseModel.Records;

/// <summary>Knows what the platform has of the learner already.</summary>
public interface IKnownRuns
{
    /// <summary>Looks his last run at a resource up. Nobody is told of a failure, since he has not asked.</summary>
    /// <param name="path">The resource's address as its course writes it.</param>
    /// <param name="id">Its number there.</param>
    /// <param name="found">Gets its beginning, points and status, and its number, which is that of another course where the classes count one from there; nothing if there is none, or none to be had.</param>
    void FindLastRun(string path, string id, Action<SrcOpData?> found);
}
