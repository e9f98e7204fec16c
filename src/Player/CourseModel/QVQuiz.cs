using System.Xml;

namespace Player.CourseModel;

/// <summary>A set of questions.</summary>
public sealed class QVQuiz : QVSource
{
    public QVQuiz(string address) : base(address) { }

    public QVQuiz(XmlElement element) : base(element)
    {
        IsScoreSource |= ID.Length > 0 && OriUrl!.StartsWith("[VLVR]", StringComparison.Ordinal);
    }
}
