using System.Xml;
using Engine.Files;
using Engine.Interface;

namespace Player.CourseModel;

/// <summary>A group of subjects in a course.</summary>
public sealed class QVChapter(XmlElement element)
{
    /// <summary>The course file it was read from.</summary>
    public string xDocUrl = "";
    public string id = element.GetAttribute("id");
    public Rect? myRectTran;

    public XmlElement XE { get; } = element;
    public string Name { get; } = element.GetAttribute("name");
    public List<QVSubject> SubjectsList { get; set; } = [.. element.All("subject").Select(subject => new QVSubject(subject))];
    public bool IsFolding { get; set; }

    /// <summary>Adds a subject without resources; the course file does not know it yet.</summary>
    public void CreateSubject(string name, Action<QVSubject>? actionAfterCreating = null)
    {
        var element = XE.OwnerDocument.CreateElement("subject");
        element.SetAttribute("id", "");
        element.SetAttribute("name", name);
        element.SetAttribute("intro", "主题简介");
        var subject = new QVSubject(element);
        SubjectsList.Add(subject);
        actionAfterCreating?.Invoke(subject);
    }
}
