using System.Xml;

namespace Player.CourseModel;

/// <summary>A program on the learner's machine, started by an address of its own scheme.</summary>
public sealed class QVLocalApp : QVSource
{
    public QVLocalApp(string address) : base(address) { ReplaceSpecialCharacter(); RunsWhereBundlesDo(); }

    public QVLocalApp(XmlElement element) : base(element) { ReplaceSpecialCharacter(); RunsWhereBundlesDo(); }

    /// <summary>The signs "=" and "&amp;" are written as words, to keep them out of the parameters.</summary>
    public void ReplaceSpecialCharacter() => Url = CourseSrcUtility.ReplaceSpecialCharacter(Url);
}
