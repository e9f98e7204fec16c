using Player.CourseModel;

namespace Player.Accounts;

/// <summary>What was opened lately on this machine; whoever keeps that list gives it to the <see cref="AccountManager"/>.</summary>
public interface IRecentSources
{
    /// <summary>The newest first.</summary>
    IReadOnlyList<RecentSource> Local { get; }

    /// <summary>Whether the server has another list.</summary>
    bool DiffersFromServer { get; set; }
}
