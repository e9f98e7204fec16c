using System.Xml;
using Engine.Files;

namespace Player.Courses;

/// <summary>
/// A piece of a course that is being edited. What is typed goes into its element at once, so everything else that stands
/// there, known or not, stays as it was.
/// </summary>
public abstract record QVEditableItem(XmlElement Element)
{
    public string id => Element.GetAttribute("id");

    public string name { get => Element.GetAttribute("name"); set => Element.SetAttribute("name", value); }

    /// <summary>Older files have it as an attribute, which readers pass over; where the two differ the element holds.</summary>
    public virtual string intro
    {
        get => Element.First("intro")?.InnerText ?? Element.GetAttribute("intro");
        set
        {
            Element.SetAttribute("intro", value);
            Child("intro", first: true).InnerText = value;
        }
    }

    /// <summary>The resources that go with it when it is removed: itself, or all that is in it.</summary>
    public IEnumerable<QVEditableSource> AllSources => Element.SelectNodes("descendant-or-self::src")!.Cast<XmlElement>().Select(source => new QVEditableSource(source));

    /// <summary>The element as it is written.</summary>
    public XmlElement GetXmlNode() => Element;

    public void Remove() => Element.ParentNode?.RemoveChild(Element);

    /// <summary>Whether there is another of its kind before it, or behind it.</summary>
    public bool CanMove(bool up) => Neighbour(up) is not null;

    /// <summary>Changes places with the next one of its kind. What stands between them stays where it is.</summary>
    public void Move(bool up)
    {
        if (Neighbour(up) is not { } other) return;
        var parent = Element.ParentNode!;
        var mark = parent.InsertBefore(Element.OwnerDocument.CreateComment(""), Element)!;
        parent.ReplaceChild(Element, other);
        parent.ReplaceChild(other, mark);
    }

    /// <summary>The first child of a name, made if there is none.</summary>
    protected XmlElement Child(string name, bool first = false)
    {
        if (Element.First(name) is { } known) return known;
        var made = Element.OwnerDocument.CreateElement(name);
        if (first) Element.PrependChild(made);
        else Element.AppendChild(made);
        return made;
    }

    private protected static XmlElement Make(XmlElement into, string kind, params (string Name, string Value)[] attributes)
    {
        var made = into.OwnerDocument.CreateElement(kind);
        foreach (var (name, value) in attributes) made.SetAttribute(name, value);
        into.AppendChild(made);
        return made;
    }

    private XmlElement? Neighbour(bool up)
    {
        for (var at = up ? Element.PreviousSibling : Element.NextSibling; at is not null; at = up ? at.PreviousSibling : at.NextSibling)
            if (at is XmlElement other && other.LocalName == Element.LocalName) return other;
        return null;
    }
}
