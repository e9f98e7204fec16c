using System.Xml;
using Engine.Files;

namespace Player.Panorama;

/// <summary>An ".intro" file: texts, pictures and links below one another.</summary>
public sealed class PanoNodeIntro
{
    public readonly List<PanoNodeIntroItem> contents = [];

    /// <summary>What is no XML has no content; elements of other names are passed over.</summary>
    public static PanoNodeIntro Parse(string text)
    {
        var intro = new PanoNodeIntro();
        try
        {
            foreach (var element in Xml.Parse(text).DocumentElement!.ChildNodes.OfType<XmlElement>())
            {
                PanoNodeIntroItem? item = element.Name switch
                {
                    "text" => new IntroTextItem(element.InnerText),
                    "img" => new IntroImageItem(element.InnerText),
                    "link" => new IntroLinkItem(element.InnerText, element.GetAttribute("url")),
                    _ => null,
                };
                if (item is not null) intro.contents.Add(item);
            }
        }
        catch (XmlException e) { Engine.Base.Log.Error("An introduction is no XML", e); }
        return intro;
    }
}

public abstract record PanoNodeIntroItem;

public sealed record IntroTextItem(string text) : PanoNodeIntroItem;

public sealed record IntroImageItem(string imageUrl) : PanoNodeIntroItem;

public sealed record IntroLinkItem(string text, string linkUrl) : PanoNodeIntroItem;
