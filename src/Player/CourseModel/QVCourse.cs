using System.Xml;
using Engine.Files;
using Engine.Interface;
using Engine.Net;
using Engine.Rendering;

namespace Player.CourseModel;

/// <summary>A course: chapters and subjects with their resources, course lines and knowledge maps.</summary>
public sealed partial class QVCourse : QVSrcCell
{
    /// <summary>The parsed course file; none before it was read.</summary>
    public XmlDocument? xDoc;

    /// <summary>The picture on the course's card in the library.</summary>
    public Texture? myThumbupSprite;
    public Rect? myRectTranInLib;

    public QVCourse() { }

    public QVCourse(string address) : base(address) { }

    public QVCourse(XmlElement element) : base(element) { }

    /// <summary>The content in its order: `QVChapter` and `QVSubject`.</summary>
    public List<object> SubjectsList { get; set; } = [];
    public List<QVCourseLine> CourseLinesList { get; } = [];
    public List<QVKnowledgeMap> KMapsList { get; } = [];

    // A large course is open long before the learner needs all that it lists: these are made when somebody first asks.
    private List<QVSource>? srcsList;
    private Dictionary<string, QVSource>? cacheSrcDic, dicFromSrcIDToQVSource;

    /// <summary>All resources of all subjects.</summary>
    public List<QVSource> SrcsList => srcsList ??= [.. AllSubjects.SelectMany(subject => subject.SourcesList)];

    /// <summary>Resources by the name under which the cache keeps them: by the address that is downloaded, so with the folder in front.</summary>
    public Dictionary<string, QVSource> CacheSrcDic => cacheSrcDic ??= SrcsList.DistinctBy(source => source.Url).ToDictionary(source => FileCache.NameOf(source.Url));

    public Dictionary<string, QVSource> DicFromSrcIDToQVSource => dicFromSrcIDToQVSource ??= SrcsList.Where(source => source.ID.Length > 0).DistinctBy(source => source.ID).ToDictionary(source => source.ID);

    /// <summary>The ids of all resources, as the course file has them.</summary>
    public IEnumerable<string> SrcIDs => AllSubjects.SelectMany(subject => subject.XE?.All("src") ?? []).Select(src => src.GetAttribute("id")).Where(id => id.Length > 0).Distinct();
    public bool UIHaveLoaded => myRectTranInLib != null;

    /// <summary>The subjects in their order, those of chapters too.</summary>
    public IEnumerable<QVSubject> AllSubjects => SubjectsList.SelectMany(part => part is QVChapter chapter ? chapter.SubjectsList : [(QVSubject)part]);

    /// <summary>Reads a course file. What the entry already knows of itself stays.</summary>
    /// <exception cref="XmlException">The text is no XML; the course is as before.</exception>
    public void LoadCourseXML(string courseText)
    {
        xDoc = Xml.Parse(courseText);
        if (xDoc.First("course") is { } root) ReadInformation(root);
        foreach (var part in xDoc.All("course/content/*").Where(part => part.LocalName is "chapter" or "subject"))
            SubjectsList.Add(part.LocalName == "chapter" ? new QVChapter(part) { xDocUrl = Url } : new QVSubject(part));
        foreach (var subject in AllSubjects)
        {
            subject.xDocUrl = Url;
            Placed(subject);
        }
        (srcsList, cacheSrcDic, dicFromSrcIDToQVSource) = (null, null, null);
        SrcIndex.Current.Add(this);
        foreach (var line in xDoc.All("course/courseLines/courseLine")) CourseLinesList.Add(Placed(new QVCourseLine(line)));
        foreach (var map in xDoc.All("course/kMaps/kMap")) KMapsList.Add(Placed(new QVKnowledgeMap(map) { ReferentXDoc = xDoc }));
        KMapsList.ForEach(SrcIndex.Current.Note);
        Visit.Show();
    }

    public override void Dispose()
    {
        base.Dispose();
        SubjectsList.Clear();
        CourseLinesList.Clear();
        KMapsList.Clear();
        xDoc = null;
    }

    private void ReadInformation(XmlElement root)
    {
        if (ID.Length == 0) ID = root.GetAttribute("id");
        if ((Name.Length == 0 || IsNamedByFile) && root.GetAttribute("name") is { Length: > 0 } name) SetName(name);
        if (Intro.Length == 0) Intro = root.First("intro")?.InnerText ?? "";
        if (Tags.Count == 0) Tags.AddRange(root.All("tags/tag").Select(tag => tag.InnerText));
        if (Url.Length > 0 && root.GetAttribute("prefix").Equals("true", StringComparison.OrdinalIgnoreCase)) urlPrefix = CourseSrcUtility.GetUrlPrefix(Url);
        if (string.IsNullOrEmpty(Thumbnail) && root.First("thumbnailUrl")?.InnerText is { Length: > 0 } cover) Thumbnail = urlPrefix.Length == 0 || cover.StartsWith('[') ? cover : Address.Resolve(urlPrefix, cover);
    }
}
