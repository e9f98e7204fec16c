using System.Xml;
using Engine.Base;
using Engine.Files;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using Player.CourseModel.Records;
using Player.Hub;
using RARadiz;

namespace Player.Viewers;

// The side file, which lies beside a bundle and holds over what is built into it, and how outside platforms know the resource.
public abstract partial class SourceViewer
{
    private const string Identity = "srcInfoForExtDataServer";

    private XmlElement? sideFile;

    /// <summary>What the kind's block in the side file is called.</summary>
    protected abstract string SideFileRoot { get; }

    /// <summary>Applies what only this kind of resource knows.</summary>
    protected virtual void Override(XmlElement block) { }

    /// <summary>Whether an outside platform knows the resource. What the entry says hides all that the side file says.</summary>
    public bool HaveExtDataServerInfo(string serverId) => Entry?.ExtDataServerInfosList is { Count: > 0 } known
        ? known.Exists(info => info.id.Length > 0 && info.id == serverId)
        : sideFile is not null && sideFile.All(Identity).Any(info => info.HasAttribute("id") && info.GetAttribute("id") == serverId);

    /// <summary>Tells the adapters of outside platforms how those call the resource.</summary>
    public void GetSrcInfoForExtDataServerFromConfigXML()
    {
        List<XmlElement> infos = Entry?.ExtDataServerInfosList is { Count: > 0 } known ? [.. ToElements(known)] : [.. sideFile?.All(Identity) ?? []];
        if (infos.Count == 0 || SystemSetting.Instance == null)
        {
            Log.Info("SystemSetting.Instance == null或配置文件中没有找到srcInfoForExtDataServer。", this);
            return;
        }
        var adapters = SystemSetting.Instance.Owner.GetAll<DataServerAdapterBase>();
        if (adapters.Count == 0) Log.Info("dsab == null", this);
        foreach (var adapter in adapters) adapter.GetSrcInfoForExtDataServer(Root!, infos);
    }

    private IEnumerator<IWait?> OverrideInfoOrder(QVSrcCell entry)
    {
        var address = ResourceHost.SideFileOf(entry.Url);
        Log.Info("复写MStructViewer信息：" + address, this);
        if (!address.EndsWith(".xml", StringComparison.Ordinal))
        {
            Log.Info("配置文件扩展名不是xml", this);
            yield break;
        }
        using var load = ResManager.Instance.LoadText(address);
        yield return load;
        if (load.Take() is { } text) Try(() => Apply(text));
        else Log.Info($"{entry.Name}的复写配置文件不存在！{load.Reason}", this);
    }

    private void Apply(string text)
    {
        try { sideFile = Xml.Parse(text).DocumentElement; }
        catch (XmlException e)
        {
            Log.Error("The side file is no usable XML; the resource stays as it was built", e, this);
            return;
        }
        if (sideFile!.Name == SideFileRoot)
        {
            CheckVersion(sideFile);
            Try(() => Override(sideFile));
            if (sideFile["commonMissionSrc"] is { } steps && Root!.GetBelow<ICommonMissionSrc>() is { } found) Try(() => found.OverrideSrcInfo(steps));
            if (sideFile["generalSrcInfo"] is { } about && Root!.GetBelow<IGeneralSrcInfo>() is { } info) Try(() => info.OverrideSrcInfo(about));
        }
        GetSrcInfoForExtDataServerFromConfigXML();
    }

    private void CheckVersion(XmlElement block)
    {
        if (!block.HasAttribute("editorVersion") || GeneralUtility.PlatformVersionIsHigherThanVersion(block.GetAttribute("editorVersion"))) return;
        var message = $"本资源用较高版本编辑器（{block.GetAttribute("editorVersion")}）制作，若运行有误或兼容性存在问题，请升级VLVR客户端（本程序）{SystemSetting.versionL1}.{SystemSetting.versionL2}.{SystemSetting.versionL3}";
        TipsWinManager.Tell(message, TipsKind.Warning);
        Log.Info(message, this);
    }

    /// <summary>The entry's settings in the form that the side file has.</summary>
    private static IEnumerable<XmlElement> ToElements(List<ExtDataServerInfo> infos)
    {
        var document = new XmlDocument();
        var root = document.AppendChild(document.CreateElement("root"))!;
        foreach (var info in infos)
        {
            var element = (XmlElement)root.AppendChild(document.CreateElement(Identity))!;
            (string Name, string Value)[] values = info switch
            {
                SmartEduDataServerInfo known => [("resourceCode", known.resourceCode), ("accessKey", known.accessKey), ("partnerId", known.partnerId), ("type", known.type), ("rsaKey", known.rsaKey)],
                ILabxDataServerInfo known => [("appid", known.appid), ("secret", known.secret)],
                _ => [],
            };
            foreach (var (name, value) in values.Prepend(("id", info.id)))
                if (value.Length > 0) element.SetAttribute(name, value);
        }
        return root.ChildNodes.Cast<XmlElement>();
    }
}
