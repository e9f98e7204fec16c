using System.Xml;
using Engine.Base;
using Engine.Files;
using Engine.Interface;
using Engine.Net;

namespace Player.CourseModel;

/// <summary>A subject with its resources, in a course or in a file of its own.</summary>
public sealed class QVSubject : QVSrcCell
{
    /// <summary>The file that the subject stands in.</summary>
    public string xDocUrl = "";
    public XmlDocument? xDoc;
    public Rect? myRectTran;

    private List<QVSource>? sources;

    public QVSubject(string address) : base(address) { }

    public QVSubject(XmlElement element) : base(element)
    {
        (xDoc, XE) = (element.OwnerDocument, element);
    }

    public XmlElement? XE { get; private set; }

    /// <summary>Its resources, made when somebody first asks for them.</summary>
    public List<QVSource> SourcesList => sources ??= XE is null ? [] : [.. SourcesIn(XE.All("src")).Select(Placed)];
    public bool IsFolding { get; set; }
    protected override string List => Url.Length > 0 ? Url : xDocUrl;

    /// <summary>Takes in a subject's own file.</summary>
    public void LoadContent(XmlDocument doc, bool updateInfo)
    {
        if (doc.First("subject") is not { } root) return;
        if (Name.Length == 0 || updateInfo) ReadInformation(root);
        foreach (var source in SourcesIn(root.All("src"))) SourcesList.Add(Placed(source));
        XE = root;
    }

    public override void SetUrlPrefix(string prefix)
    {
        base.SetUrlPrefix(prefix);
        if (Url.Length > 0) Url = Join(prefix, Url);
        foreach (var source in sources ?? []) source.SetUrlPrefix(prefix);
    }

    internal override void LookBeside(string list)
    {
        base.LookBeside(list);
        foreach (var source in sources ?? []) source.LookBeside(list);
    }

    public void ChangeName(string name)
    {
        SetName(name);
        XE?.SetAttribute("name", name);
    }

    public int GetNumInList(QVSource source) => SourcesList.IndexOf(source);

    public void MoveUpSrc(QVSource source) => MoveUpSrc(GetNumInList(source));

    public void MoveDownSrc(QVSource source) => MoveDownSrc(GetNumInList(source));

    public void MoveUpSrc(int index)
    {
        Log.Info($"第{index}个元素跟前一个交换位置");
        if (index > 0) Swap(index - 1);
    }

    public void MoveDownSrc(int index)
    {
        Log.Info($"第{index}个元素跟后一个交换位置");
        if (index >= 0 && index < SourcesList.Count - 1) Swap(index);
    }

    /// <summary>Writes the resources and their order into the course file; only for a subject that lives in one.</summary>
    public void SaveSubjectToXML()
    {
        if (Url.Length > 0 || XE is null || xDoc is null) return;
        if (WebAddress.IsWeb(xDocUrl))
        {
            Log.Warn($"{xDocUrl} lies on a server, where nothing can be saved");
            return;
        }
        var old = XE.All("src").ToList();
        var after = old.Count > 0 ? old[0].PreviousSibling : XE.LastChild;
        var kept = SourcesList.Select(ElementOf).ToList();
        foreach (var element in old) XE.RemoveChild(element);
        // What an author wrote into an element beside these four stays with it.
        foreach (var element in kept) after = XE.InsertAfter(element, after);
        Xml.Save(xDoc, Address.Resolve(Folders.Resources, xDocUrl));
        Log.Info("保存完毕，xe.InnerXml  : " + XE.InnerXml);
    }

    internal static IEnumerable<QVSource> SourcesIn(IEnumerable<XmlElement> elements) =>
        elements.Select(element => CourseSrcUtility.MakeSrcCell(element, "")).OfType<QVSource>();

    private void ReadInformation(XmlElement root)
    {
        (ID, Name) = (root.GetAttribute("id"), root.GetAttribute("name"));
        if (EnName.Length == 0) EnName = KeyOf(Name);
        Intro = root.First("intro")?.InnerText ?? Intro;
    }

    private XmlElement ElementOf(QVSource source)
    {
        var element = source.MyXMLNode is { LocalName: "src" } own && own.ParentNode == XE ? own : xDoc!.CreateElement("src");
        source.SetXMLNode(element);
        element.SetAttribute("id", source.ID);
        element.SetAttribute("name", source.Name);
        // The address as written: the other one already holds the server's root and the course's folder.
        element.SetAttribute("url", source.OriUrl ?? source.Url);
        element.SetAttribute("para", source.Para);
        return element;
    }

    private void Swap(int index) => (SourcesList[index], SourcesList[index + 1]) = (SourcesList[index + 1], SourcesList[index]);
}
