namespace Player.CourseModel;

/// <summary>A resource that the learner has used, with when and for how many seconds.</summary>
public struct RecentSource
{
    public string id, name, path, loadTime;
    public int duration;
}
