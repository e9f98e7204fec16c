using System.Xml;
using Engine.Base;

namespace Player.CourseModel;

/// <summary>What the program has heard of so far: the resources of every course that was read, and the shortcuts of the home screen.</summary>
public sealed class SrcIndex
{
    private readonly HashSet<(string Name, string Url)> known = [];

    public static SrcIndex Current => Owners.Of<SrcIndex>();

    /// <summary>"root/src" with "id", "name", "url" and "pin", the first letters of the name; none before the first entry.</summary>
    public XmlDocument? Document { get; private set; }

    /// <summary>Makes an entry known, unless one of its name and address is.</summary>
    public void Add(QVSrcCell entry)
    {
        // Some courses name their resources as seen from the course's folder, and nobody finds these without it.
        var url = entry.OriUrl is { } written && QVSrcCell.ReplaceVLVR(written) == entry.Url ? written : entry.Url;
        if (url.Length == 0 || !known.Add((entry.Name, url))) return;
        if (Document is null) (Document = new()).AppendChild(Document.CreateElement("root"));
        var element = Document.CreateElement("src");
        element.SetAttribute("id", entry.ID);
        element.SetAttribute("name", entry.Name);
        element.SetAttribute("url", url);
        element.SetAttribute("pin", entry.EnName);
        // A deck may show only some of its pages.
        if (entry.Para.Length > 0) element.SetAttribute("para", entry.Para);
        Document.DocumentElement!.AppendChild(element);
    }
}
