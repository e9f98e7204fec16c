using System.Xml;

namespace Player.CourseModel;

/// <summary>A map of what a course teaches, in 3D.</summary>
public sealed class QVKnowledgeMap : QVSource
{
    public QVKnowledgeMap(string address) : base(address) { }

    public QVKnowledgeMap(XmlElement element) : base(element) { }

    /// <summary>The course document that listed it.</summary>
    public XmlDocument? ReferentXDoc { get; set; }

    public string UrlPrefix => urlPrefix;

    public void SetReferentXDoc(XmlDocument? doc) => ReferentXDoc = doc;
}
