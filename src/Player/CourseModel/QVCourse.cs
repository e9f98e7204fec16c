using System.Xml;
using Engine.Files;
using Engine.Interface;
using Engine.Net;
using Engine.Rendering;

namespace Player.CourseModel;

/// <summary>A course: chapters and subjects with their resources, course lines and knowledge maps.</summary>
public sealed partial class QVCourse : QVSrcCell
{
    /// <summary>The parsed course file.</summary>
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

    /// <summary>All resources of all subjects.</summary>
    public List<QVSource> SrcsList { get; } = [];

    /// <summary>Resources by the name under which the cache keeps them.</summary>
    public Dictionary<string, QVSource> CacheSrcDic { get; } = [];
    public Dictionary<string, QVSource> DicFromSrcIDToQVSource { get; } = [];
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
            if (urlPrefix.Length > 0) subject.SetUrlPrefix(urlPrefix);
            subject.SourcesList.ForEach(Record);
        }
        foreach (var line in xDoc.All("course/courseLines/courseLine")) CourseLinesList.Add(Placed(new QVCourseLine(line)));
        foreach (var map in xDoc.All("course/kMaps/kMap")) KMapsList.Add(Placed(new QVKnowledgeMap(map) { ReferentXDoc = xDoc }));
        Visit.Show();
    }

    public override void Dispose()
    {
        base.Dispose();
        SubjectsList.Clear();
        CourseLinesList.Clear();
        KMapsList.Clear();
    }

    private void ReadInformation(XmlElement root)
    {
        if (ID.Length == 0) ID = root.GetAttribute("id");
        if (Name.Length == 0) SetName(root.GetAttribute("name"));
        if (Intro.Length == 0) Intro = root.First("intro")?.InnerText ?? "";
        if (string.IsNullOrEmpty(Thumbnail)) Thumbnail = root.First("thumbnailUrl")?.InnerText;
        if (Tags.Count == 0) Tags.AddRange(root.All("tags/tag").Select(tag => tag.InnerText));
        if (Url.Length > 0 && root.GetAttribute("prefix").Equals("true", StringComparison.OrdinalIgnoreCase)) urlPrefix = CourseSrcUtility.GetUrlPrefix(Url);
    }

    private void Record(QVSource source)
    {
        SrcsList.Add(source);
        SrcIndex.Current.Add(source);
        // By the address that is downloaded, so with the folder in front; under any other the copy would never be found.
        CacheSrcDic.TryAdd(FileCache.NameOf(source.Url), source);
        if (source.ID.Length > 0) DicFromSrcIDToQVSource.TryAdd(source.ID, source);
    }
}
