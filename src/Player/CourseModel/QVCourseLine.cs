using System.Xml;
using Engine.Base;
using Engine.Files;
using Engine.Interface;

namespace Player.CourseModel;

/// <summary>Resources to be played one after the other.</summary>
public sealed class QVCourseLine : QVSrcCell
{
    public Rect? myRectTran;

    private string course = "";

    /// <summary>Its resources are known; if not, they stand in its own file.</summary>
    public bool haveLoaded;

    public QVCourseLine(string address) : base(address) => Type = SrcType.CourseLine;

    public QVCourseLine(XmlElement element) : base(element)
    {
        Type = SrcType.CourseLine;
        if (!element.HasChildNodes) return;
        if (!TakeSources(element)) Log.Info("课程线里面空空如也");
        haveLoaded = true;
    }

    public List<QVSource> SourcesList { get; set; } = [];
    public bool IsFolding { get; set; }

    /// <summary>Takes in a course line's own file.</summary>
    public void LoadContent(XmlDocument doc, bool updateInfo)
    {
        if (doc.First("courseLine") is not { } root) return;
        MyXMLNode = root;
        if (updateInfo || Name.Length == 0)
        {
            ID = root.GetAttribute("id");
            SetName(root.GetAttribute("name"));
            Intro = root.First("intro")?.InnerText ?? Intro;
        }
        Log.Info("xn.InnerXml :  " + root.InnerXml);
        haveLoaded = TakeSources(root);
    }

    public override void SetUrlPrefix(string prefix)
    {
        base.SetUrlPrefix(prefix);
        if (Url.Length > 0) Url = Join(prefix, Url);
        foreach (var source in SourcesList) source.SetUrlPrefix(prefix);
    }

    /// <summary>What a course line names starts from its course's folder, also in a file of its own.</summary>
    protected override string List => course.Length > 0 ? course : Url;

    internal override void LookBeside(string list)
    {
        course = list;
        base.LookBeside(list);
        foreach (var source in SourcesList) source.LookBeside(list);
    }

    public override void Dispose()
    {
        base.Dispose();
        foreach (var source in SourcesList) source.Dispose();
        SourcesList.Clear();
    }

    private bool TakeSources(XmlElement line)
    {
        var elements = line.All("courseNode/src").ToList();
        if (elements.Count == 0) elements = [.. line.All("src")];
        foreach (var source in QVSubject.SourcesIn(elements)) SourcesList.Add(Placed(source));
        return elements.Count > 0;
    }
}
