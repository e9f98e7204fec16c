using System.Xml;
using Engine.Base;
using Engine.Files;
using Engine.Interface;
using Player.Controllers;
using Player.Core;
using Player.CourseModel;

namespace Player.Hub;

// What is opened by its address or its description: by things in a scene, by the desktop, by the start of the program.
public sealed partial class ActiveSrcListManager
{
    protected override void OnStart()
    {
        if (CtrllerManager.instance is var manager && manager != null)
        {
            manager.LoadSourceActionByUrlName += LoadSrcByUrlName;
            manager.LoadSourceActionByXmlNode += LoadSrcByXMLNode;
        }
        if (activeSrcCellList.Count == 0 && !Launch.Current.IsBoundLocally) showDesktop.Invoke();
    }

    private void StopListening()
    {
        var manager = CtrllerManager.instance;
        if (manager == null) return;
        manager.LoadSourceActionByUrlName -= LoadSrcByUrlName;
        manager.LoadSourceActionByXmlNode -= LoadSrcByXMLNode;
    }

    /// <summary>Opens whatever lies at an address; without a name it is called like its file.</summary>
    public void LoadSrcByUrlName(string url, string name, string id, Rect? startRect, Action? exitAction)
    {
        Log.Info("_targetUrl:" + url);
        var element = new XmlDocument().CreateElement("src");
        element.SetAttribute("id", id);
        element.SetAttribute("name", name.Length > 0 ? name : NameOf(url));
        element.SetAttribute("url", url);
        OpenSrcCell(CourseSrcUtility.MakeSrcCell(element, ""), startRect, exitAction);
    }

    public void LoadSrcByXMLNode(XmlElement node, Rect? startRect, Action? exitAction) =>
        OpenSrcCell(CourseSrcUtility.MakeSrcCell(node, ""), startRect, exitAction);

    /// <summary>The folder of a bundle has its tag where a file has its ending.</summary>
    private static string NameOf(string url)
    {
        var name = Address.NameWithoutEnding(url);
        return ResourceKind.OfTag(name) is { } kind ? name[..^kind.Tag.Length] : name;
    }
}
