using Engine.Base;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>An object and the method that gets the XML there.</summary>
public sealed class GameObjectOrderWithXMLNode
{
    public SceneObject? gameObject;

    /// <summary>Counts where no object is set; only one object should have it.</summary>
    public string gameObjectName = "";
    public string orderName = "ShowContent";
}

/// <summary>Sends an XML text to methods of chosen objects, such as the displays that build things from it.</summary>
public sealed class FwvXmlNodeToGameObjectOrder : FarWeaveBase
{
    public string xmlContent = "";
    public GameObjectOrderWithXMLNode?[] gameObjectOrderWithXMLNodes = [];

    public string XmlContent { get => xmlContent; set => xmlContent = value ?? ""; }

    public void SetXMLContent(string? text) => XmlContent = text ?? "";

    public void StartTransData()
    {
        OnStartTransData();
        if (xmlContent.Length == 0) Log.Info("xmlContent为空，没有指定XML内容可供显示", this);
        else Send();
    }

    public void StartTransData(string? text)
    {
        if (string.IsNullOrEmpty(text))
        {
            Log.Info("_xmlContetn参数为空，没有指定XML内容可供显示", this);
            return;
        }
        OnStartTransData();
        xmlContent = text;
        Send();
    }

    private void Send()
    {
        if (gameObjectOrderWithXMLNodes.Length == 0) Log.Info("没有指定gameObjectOrderWithXMLNodes内容可供显示", this);
        for (var p = 0; p < gameObjectOrderWithXMLNodes.Length; p++)
        {
            if (gameObjectOrderWithXMLNodes[p] is not { } order) continue;
            var target = order.gameObject;
            var problem = target == null && order.gameObjectName.Length == 0 ? "gameObjectName没有指定名称" : order.orderName.Length == 0 ? "orderName没有指定命令名称" : "";
            if (problem.Length == 0 && target == null && (target = NamedObjects.Find(order.gameObjectName, Owner)) == null) problem = "gameObjectName物体没有被找到";
            if (problem.Length == 0) target!.Send(order.orderName, xmlContent, Owner, receiverRequired: true);
            else Log.Info($"gameObjectOrderWithXMLNodes[{p}].{problem}", this);
        }
    }
}
