using System.Xml;
using Engine.Base;
using Engine.Files;
using Engine.Scenes;
using Farweave;

namespace Player.Bridge;

/// <summary>A node of a document, and who gets its XML.</summary>
public sealed class XMLNodeEvent
{
    /// <summary>As an XPath from the document's root element on.</summary>
    public string targetXmlNodePath = "";
    public SceneEvent drivingEventByXMLNodeString = new();
}

/// <summary>Holds an XML document and hands on the XML of some of its nodes.</summary>
public sealed class FwvXmlContentToXmlNode : FarWeaveBase
{
    public bool startAtBeginning;
    public DirType targetDirType;

    /// <summary>The file that holds the document; without one it is <see cref="xmlContent"/>.</summary>
    public string xmlUrlInDirector = "";
    private string xmlFullPath = "";
    public string xmlContent = "";
    public XMLNodeEvent?[] xmlNodeEvents = [];
    private XmlDocument xDoc = new();

    public string XmlUrlInDirector { get => xmlUrlInDirector; set => xmlUrlInDirector = value ?? ""; }

    /// <summary>A text that is no XML is logged, and the last document stays.</summary>
    public string XmlContent
    {
        get => xmlContent;
        set
        {
            xmlContent = value ?? "";
            if (xmlContent.Length > 0) Read(xmlContent);
            else
            {
                Log.Info("设置的XML内容为空", this);
                xDoc = new();
            }
        }
    }

    private Routine? fetching;
    private bool wasCut;

    public void SetXMLContent(string? text) => XmlContent = text ?? "";

    public override void Initialize()
    {
        base.Initialize();
        if (xmlUrlInDirector.Length > 0)
        {
            if (GeneralUtility.Locate(this, targetDirType, xmlUrlInDirector) is not { } path) return;
            xmlFullPath = path;
            Log.Info("xmlFullPath:" + xmlFullPath, this);
            Fetch();
        }
        else if (xmlContent.Length > 0 && Read(xmlContent) && startAtBeginning) Drive();
    }

    public void StartTransData()
    {
        if (xDoc.DocumentElement is null)
        {
            Log.Info("XML文件或XML内容为空，无法转换和传送", this);
            return;
        }
        OnStartTransData();
        Drive();
    }

    /// <summary>Takes the place of the document.</summary>
    public void StartTransData(string? xmlNodeStr)
    {
        if (string.IsNullOrEmpty(xmlNodeStr))
        {
            Log.Info("xmlNodeStr内容为空", this);
            return;
        }
        OnStartTransData();
        if (Read(xmlNodeStr)) Drive();
    }

    // What hiding has cut off is begun again.
    protected override void OnEnable()
    {
        if (wasCut) Fetch();
        wasCut = false;
    }

    protected override void OnDisable() => wasCut = !Owner.IsHeld && fetching is { IsDone: false };

    private void Fetch() => fetching = StartRoutine(GeneralUtility.LoadText(this, xmlFullPath, Take, problem => Log.Error("XML加载错误。" + problem, source: this)));

    private void Take(string text)
    {
        if (text.Length == 0)
        {
            Log.Info("地址指向的XML内容为空", this);
            return;
        }
        xmlContent = text;
        if (Read(text) && startAtBeginning) Drive();
    }

    private bool Read(string text)
    {
        try
        {
            xDoc = Xml.Parse(text);
            return true;
        }
        catch (XmlException e)
        {
            Log.Error("XML节点解析失败。" + e.Message, source: this);
            return false;
        }
    }

    private void Drive()
    {
        if (xmlNodeEvents.Length == 0) Log.Warn("[FwvXmlContentToXmlNode] xmlNodeEvents 未配置", this);
        if (xDoc.DocumentElement is not { } root)
        {
            Log.Error("XML根节点不存在", source: this);
            return;
        }
        Log.Info("rootNode:" + root.Name, this);
        try
        {
            for (var i = 0; i < xmlNodeEvents.Length; i++)
            {
                if (xmlNodeEvents[i] is not { targetXmlNodePath.Length: > 0 } wanted) continue;
                if (root.FirstAlong(wanted.targetXmlNodePath) is { } node)
                {
                    haveResultData = true;
                    DriveEventWithString(wanted.drivingEventByXMLNodeString, node.OuterXml, ref drivenByFirstDatum);
                }
                else Log.Info($"{Owner.Name}上的FwvXmlContentToXmlNode脚本的第{i + 1}元素指定的targetXmlNodePath节点({wanted.targetXmlNodePath})没找到", this);
            }
        }
        catch (Exception e) { Log.Error("驱动过程出错。" + e.Message, source: this); }
    }
}
