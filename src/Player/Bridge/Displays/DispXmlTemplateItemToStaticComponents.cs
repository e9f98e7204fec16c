using System.Xml;
using System.Xml.XPath;
using Engine.Audio;
using Engine.Files;
using Engine.Scenes;
using Engine.Video;

namespace Player.Bridge;

/// <summary>An element of the text and the object that shows it.</summary>
public sealed class XMLItemTemplate
{
    /// <summary>As an XPath from the document's root element on.</summary>
    public string targetXmlPath = "";
    internal XmlElement? itemXmlElement;
    public ExtendSrcShowType xmlNodeTargetSrcShowType;

    /// <summary>Where the files lie that the element names.</summary>
    public DirType targetDirType;
    public SceneObject? targetViewerTransform;

    /// <summary>Hands the element on to the XML converters on the object and below it.</summary>
    public bool continueTransXmlNode;
}

/// <summary>Fills objects that are there with elements of an XML text.</summary>
public sealed class DispXmlTemplateItemToStaticComponents : DispXmlTemplateItem
{
    public XMLItemTemplate?[] xmlTemplateItems = [];

    public void Hide() => ShowItems(false);

    public override void Reset()
    {
        StopLoading();
        ShowItems(false);
        foreach (var item in xmlTemplateItems)
            if (item is not null) item.itemXmlElement = null;
        xmlChanged = true;
    }

    private protected override void ParseAndShow()
    {
        if (xmlTemplateItems.Length == 0)
        {
            WarnOfObject(" 的 xmlTemplateItems 未配置");
            return;
        }
        if (Parse() is not { } root) return;
        try
        {
            var found = Array.ConvertAll(xmlTemplateItems, item => item is not { targetXmlPath.Length: > 0 } ? null : root.FirstAlong(item.targetXmlPath) as XmlElement);
            for (var i = 0; i < found.Length; i++)
                if (xmlTemplateItems[i] is { } item) item.itemXmlElement = found[i];
        }
        catch (XPathException e)
        {
            WarnOfObject(" XML 解析失败: " + e.Message);
            return;
        }
        if (xmlChanged) Fill();
        else ShowItems(true);
    }

    private void Fill()
    {
        StopLoading();
        xmlChanged = false;
        for (var i = 0; i < xmlTemplateItems.Length; i++)
        {
            if (xmlTemplateItems[i] is not { itemXmlElement: { } element } item) WarnOfObject($" xmlTemplateItems[{i}] 或其 XML 节点为空，跳过");
            else if (item.targetViewerTransform == null) WarnOfObject($" xmlTemplateItems[{i}] 的 targetViewerTransform 为空，跳过");
            else
            {
                if (item.continueTransXmlNode) PassOn(item.targetViewerTransform, element.OuterXml);
                Apply(element, item.xmlNodeTargetSrcShowType, item.targetDirType, item.targetViewerTransform, "静态条目 " + i, below: false);
            }
        }
        if (!Owner.ActiveInHierarchy) StopLoading();
    }

    private void ShowItems(bool visible)
    {
        foreach (var item in xmlTemplateItems)
        {
            if (item is null || item.targetViewerTransform == null) continue;
            var viewer = item.targetViewerTransform;
            if (item.xmlNodeTargetSrcShowType == ExtendSrcShowType.AssetBundle)
            {
                if (viewer.Find(BundleName) is { } model) model.Active = visible;
            }
            else if (item.xmlNodeTargetSrcShowType == ExtendSrcShowType.DispXMLNode) viewer.Active |= visible;
            else if (Shower(item.xmlNodeTargetSrcShowType, viewer, below: false) is { } part) Show(part, visible);
        }
    }

    private static void Show(Component part, bool visible)
    {
        if (visible || part is not (VideoPlayer or AudioSource)) part.Enabled = visible;
        if (part is VideoPlayer player)
        {
            if (visible) player.Play();
            else player.Pause();
            ShowAll(player, visible);
        }
        if (part is not AudioSource source) return;
        if (visible) source.Play();
        else source.Pause();
    }
}
