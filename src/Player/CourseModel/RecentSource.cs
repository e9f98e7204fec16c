namespace Player.CourseModel;

/// <summary>A resource that the learner has used, with when and for how many seconds.</summary>
public struct RecentSource
{
    public string id, name, path, loadTime;
    public int duration;

    /// <summary>Who used it on this machine, empty for a guest; not known of the oldest rows. Only this machine keeps it.</summary>
    [NonSerialized] public string? account;

    /// <summary>What it was opened with, such as the pages of a deck that a course shows. Only this machine keeps it.</summary>
    [NonSerialized] public string? para;
}
