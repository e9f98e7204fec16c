using System.Xml;
using Engine.Files;

namespace Player.Courses;

/// <summary>A course that is being edited, or a course line with a file of its own.</summary>
public sealed record QVEditableCourse(XmlElement Element) : QVEditableItem(Element)
{
    private XmlElement Content => Child("content");
    private XmlElement Lines => Child("courseLines");

    /// <summary>Only the element: courses have never had another form.</summary>
    public override string intro { get => Element.First("intro")?.InnerText ?? ""; set => Child("intro", first: true).InnerText = value; }

    /// <summary>All tags in one text, with "|" between them.</summary>
    public string tags
    {
        get => string.Join('|', Element.All("tags/tag").Select(tag => tag.InnerText));
        set
        {
            var all = Child("tags");
            foreach (var old in all.All("tag").ToList()) all.RemoveChild(old);
            foreach (var tag in value.Split('|')) Make(all, "tag").InnerText = tag;
        }
    }

    public List<QVEditableChapter> chapters => [.. Element.All("content/chapter").Select(chapter => new QVEditableChapter(chapter))];
    public List<QVEditableCourseLine> courseLines => [.. Element.All("courseLines/courseLine").Select(line => new QVEditableCourseLine(line))];

    /// <summary>Whether its resources are written from its own folder on.</summary>
    public bool HasPrefix => Element.GetAttribute("prefix").Equals("true", StringComparison.OrdinalIgnoreCase);

    /// <summary>A new course has both places, though nothing is in them.</summary>
    public void MakePlaces() => _ = (Content, Lines);

    public QVEditableChapter AddChapter(string name = "") => new(Make(Content, "chapter", ("id", ""), ("name", name), ("intro", "")));

    public QVEditableCourseLine AddCourseLine(string name, string intro, string url = "") => new(Make(Lines, "courseLine", ("id", ""), ("name", name), ("intro", intro), ("url", url)));
}

public sealed record QVEditableChapter(XmlElement Element) : QVEditableItem(Element)
{
    public List<QVEditableSubject> subjects => [.. Element.All("subject").Select(subject => new QVEditableSubject(subject))];

    public QVEditableSubject AddSubject(string name = "") => new(Make(Element, "subject", ("id", ""), ("name", name), ("intro", "")));
}

/// <summary>Something that holds resources: a subject, a course line, or a node of one.</summary>
public abstract record QVEditableHolder(XmlElement Element) : QVEditableItem(Element)
{
    public virtual List<QVEditableSource> sources => [.. Element.All("src").Select(source => new QVEditableSource(source))];

    /// <param name="sys">It belongs to the school. Readers know that flag under another name than older files.</param>
    public virtual QVEditableSource AddSource(string name, string url, bool sys = false) =>
        new(Make(Element, "src", ("id", ""), ("name", name), ("url", url), ("para", ""), ("thumbnail", ""), ("sys", $"{sys}"), ("isSys", $"{sys}")));
}

public sealed record QVEditableSubject(XmlElement Element) : QVEditableHolder(Element);

public sealed record QVEditableNode(XmlElement Element) : QVEditableHolder(Element)
{
    public static QVEditableNode In(XmlElement line, string name) => new(Make(line, "courseNode", ("name", name)));
}

public sealed record QVEditableCourseLine(XmlElement Element) : QVEditableHolder(Element)
{
    public string url { get => Element.GetAttribute("url"); set => Element.SetAttribute("url", value); }

    /// <summary>One with a file of its own has no children, or readers take it for a line without resources.</summary>
    public override string intro
    {
        get => base.intro;
        set
        {
            if (url.Length > 0) Element.SetAttribute("intro", value);
            else base.intro = value;
        }
    }

    /// <summary>Those of its nodes, too.</summary>
    public override List<QVEditableSource> sources => [.. Element.All("*").SelectMany(part => part.LocalName == "courseNode" ? part.All("src") : part.LocalName == "src" ? [part] : []).Select(source => new QVEditableSource(source))];

    /// <summary>Where there are nodes, readers see only what stands in one.</summary>
    public override QVEditableSource AddSource(string name, string url, bool sys = false) =>
        Element.All("courseNode").LastOrDefault() is { } node ? new QVEditableNode(node).AddSource(name, url, sys) : base.AddSource(name, url, sys);
}

public sealed record QVEditableSource(XmlElement Element) : QVEditableItem(Element)
{
    public string url { get => Element.GetAttribute("url"); set => Element.SetAttribute("url", value); }
    public string para { get => Element.GetAttribute("para"); set => Element.SetAttribute("para", value); }

    /// <summary>Whether it belongs to the school.</summary>
    public bool sys => ((string[])["sys", "isSys"]).Any(name => Element.GetAttribute(name).ToLowerInvariant() is "true" or "t");
}
