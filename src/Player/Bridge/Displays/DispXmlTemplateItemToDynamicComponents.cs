using System.Xml;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>What is made for the elements of a name.</summary>
public sealed class XMLNodePrefab
{
    public string nodeName = "";
    public ExtendSrcShowType xmlNodeTargetSrcShowType;

    /// <summary>Where the files lie that the elements name.</summary>
    public DirType targetDirType;

    /// <summary>What is copied for each element.</summary>
    public SceneObject? typePrefab;

    /// <summary>What the copies stand in; without one the display's object.</summary>
    public SceneObject? prefabsParent;

    /// <summary>Hands the element on to the XML converters in the copy.</summary>
    public bool continueTransXmlNode;
}

/// <summary>Makes an object for every element of an XML text, such as cards with texts, pictures, films and models.</summary>
public sealed class DispXmlTemplateItemToDynamicComponents : DispXmlTemplateItem
{
    public XMLNodePrefab?[] xmlNodePrefabList = [];

    private readonly List<SceneObject> transformInstances = [];

    public void Hide() => ShowInstances(false);

    public override void Reset()
    {
        StopLoading();
        DestroyInstances();
        xmlChanged = true;
    }

    protected override void OnDestroy() => DestroyInstances();

    private protected override void ParseAndShow()
    {
        if (xmlNodePrefabList.Length == 0) WarnOfObject(" 的 xmlNodePrefabList 未配置");
        else if (Parse() is { } root)
        {
            if (xmlChanged) Build(root);
            else ShowInstances(true);
        }
    }

    private void Build(XmlElement root)
    {
        StopLoading();
        DestroyInstances();
        xmlChanged = false;
        for (var i = 0; i < root.ChildNodes.Count; i++)
        {
            if (root.ChildNodes[i] is not XmlElement element || Array.Find(xmlNodePrefabList, known => known?.nodeName == element.Name) is not { } entry) continue;
            if (entry.typePrefab == null)
            {
                WarnOfObject($" 节点 \"{element.Name}\" 的 typePrefab 为空，跳过");
                continue;
            }
            var made = entry.typePrefab.Copy(entry.prefabsParent != null ? entry.prefabsParent : Owner);
            transformInstances.Add(made);
            made.Active = true;
            if (entry.continueTransXmlNode) PassOn(made, element.OuterXml);
            Apply(element, entry.xmlNodeTargetSrcShowType, entry.targetDirType, made, "动态条目 " + i, below: true);
        }
        if (!Owner.ActiveInHierarchy) StopLoading();
    }

    private void ShowInstances(bool active)
    {
        foreach (var made in transformInstances)
            if (made != null) made.Active = active;
    }

    private void DestroyInstances()
    {
        foreach (var made in transformInstances)
            if (made != null) made.Destroy();
        transformInstances.Clear();
    }
}
