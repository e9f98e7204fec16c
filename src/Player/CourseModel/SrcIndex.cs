using System.Diagnostics;
using System.Xml;
using Engine.Base;
using Engine.Files;
using Player.Core;
using RARadiz;

namespace Player.CourseModel;

/// <summary>What the program has heard of so far: the resources of every course that was read, and the shortcuts of the home screen.</summary>
public sealed class SrcIndex
{
    private readonly Dictionary<(string Name, string Url), XmlElement> known = [];

    /// <summary>Those of courses that were just read, whose resources are still to come.</summary>
    private readonly Queue<(QVSubject Subject, string Course)> waiting = [];
    private readonly Queue<(QVSource Source, string Course)> coming = [];
    private readonly Dictionary<string, QVKnowledgeMap> maps = [];

    /// <summary>What courses call the resource at an address. The home screen is known before them, and may have numbers that only it knows.</summary>
    private readonly Dictionary<string, string> numbers = [];
    private XmlDocument? document;
    private int changes;

    public static SrcIndex Current => Owners.Of<SrcIndex>();

    /// <summary>"root/src" with "id", "name", "url", "pin", the first letters of the name, and "course", the name of the course that brought it; none before the first entry.</summary>
    public XmlDocument? Document
    {
        get
        {
            TakeIn(double.PositiveInfinity);
            return document;
        }
    }

    /// <summary>More is on its way, some of it in each frame.</summary>
    public bool IsTakingIn => waiting.Count + coming.Count > 0;

    /// <summary>Another number whenever something has become known or was forgotten.</summary>
    public int Changes
    {
        get
        {
            TakeIn(double.PositiveInfinity);
            return changes;
        }
    }

    /// <summary>Makes a course and its resources known.</summary>
    public void Add(QVCourse course)
    {
        Add((QVSrcCell)course);
        foreach (var subject in course.AllSubjects) waiting.Enqueue((subject, course.Name));
    }

    /// <summary>Takes in what waits, for about so many milliseconds: a large course takes longer than a frame may.</summary>
    public void TakeIn(double milliseconds)
    {
        for (var begun = Stopwatch.GetTimestamp(); Stopwatch.GetElapsedTime(begun).TotalMilliseconds < milliseconds;)
        {
            if (coming.TryDequeue(out var next)) Add(next.Source, next.Course);
            else if (waiting.TryDequeue(out var part)) part.Subject.SourcesList.ForEach(source => coming.Enqueue((source, part.Course)));
            else return;
        }
    }

    /// <summary>Whether something that is known lies at an address, however that is written.</summary>
    public bool Has(string address) => Document?.All("root/src").Any(known => QVSrcCell.ReplaceVLVR(known.GetAttribute("url")) == QVSrcCell.ReplaceVLVR(address)) ?? false;

    /// <summary>The number under which runs of what the platform has at an address are handed in; empty if nobody gives it one.</summary>
    public string IdOf(string address)
    {
        if (!address.StartsWith(GeneralUtility.StaticRootMark, StringComparison.Ordinal) || Document is not { } all) return "";
        return numbers.GetValueOrDefault(address) ?? all.All("root/src").Where(known => known.GetAttribute("url") == address).Select(static known => known.GetAttribute("id")).FirstOrDefault(static id => id.Length > 0) ?? "";
    }

    /// <summary>The map at an address as its course lists it: without the course, marks that name a place in it lead nowhere.</summary>
    public QVKnowledgeMap? MapAt(string address)
    {
        TakeIn(double.PositiveInfinity);
        return maps.GetValueOrDefault(address);
    }

    internal void Note(QVKnowledgeMap map) => maps[map.OwnAddress] = map;

    /// <summary>Nobody finds any longer what lay among the learner's imports and was deleted.</summary>
    public void ForgetMissing()
    {
        foreach (var element in Document?.All("root/src").ToList() ?? [])
        {
            var (name, url) = (element.GetAttribute("name"), element.GetAttribute("url"));
            if (!url.StartsWith(Installation.Current.ImportFolder, StringComparison.Ordinal) || Disk.Exists(GeneralUtility.GetTotalUrl(url, inStreamingAssets: true))) continue;
            element.ParentNode!.RemoveChild(element);
            known.Remove((name, url));
            changes++;
        }
    }

    /// <summary>Makes an entry known, unless one of its name and address is. Only with its id can a run of it be handed in.</summary>
    public void Add(QVSrcCell entry, string course = "")
    {
        var url = entry.OwnAddress;
        if (url.Length == 0) return;
        if (entry is QVKnowledgeMap map && course.Length > 0) Note(map);
        if (course.Length > 0 && entry.ID.Length > 0 && (!numbers.TryGetValue(url, out var number) || Outdoes(entry, number))) numbers[url] = entry.ID;
        if (known.TryGetValue((entry.Name, url), out var same))
        {
            // Of two that are called alike one is found, which opens as the one that counts.
            if (Outdoes(entry, same.GetAttribute("id"))) same.SetAttribute("para", entry.Para);
            else if (same.GetAttribute("id").Length > 0) return;
            same.SetAttribute("id", entry.ID);
            return;
        }
        if (document is null) (document = new()).AppendChild(document.CreateElement("root"));
        var element = document.CreateElement("src");
        element.SetAttribute("id", entry.ID);
        element.SetAttribute("name", entry.Name);
        element.SetAttribute("url", url);
        element.SetAttribute("pin", entry.EnName);
        if (course.Length > 0) element.SetAttribute("course", course);
        // A deck may show only some of its pages.
        if (entry.Para.Length > 0) element.SetAttribute("para", entry.Para);
        document.DocumentElement!.AppendChild(element);
        known[(entry.Name, url)] = element;
        changes++;
    }

    /// <summary>Only this one is marked as scored.</summary>
    private static bool Outdoes(QVSrcCell entry, string number) => QVSrcCell.IsMarkedScored(entry.ID) && !QVSrcCell.IsMarkedScored(number);
}
