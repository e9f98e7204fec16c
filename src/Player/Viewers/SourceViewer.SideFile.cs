using System.Xml;
using Player.Core;
using Player.Hub;

namespace Player.Viewers;

// What the side file changes in the resource.
public abstract partial class SourceViewer
{
    /// <summary>What the kind's block in the side file is called.</summary>
    protected abstract string SideFileRoot { get; }

    /// <summary>Applies what only this kind of resource knows.</summary>
    protected virtual void Override(XmlElement block) { }

    public bool HaveExtDataServerInfo(string serverId) => arrival is not null && arrival.SideFile.HaveExtDataServerInfo(serverId);

    public void GetSrcInfoForExtDataServerFromConfigXML() => arrival?.SideFile.TellAdapters(Root!);

    private void Apply(XmlElement block)
    {
        Arrival.Try(() => Override(block), this);
        if (block["commonMissionSrc"] is { } steps && Root!.GetBelow<ICommonMissionSrc>() is { } found) Arrival.Try(() => found.OverrideSrcInfo(steps), this);
        if (block["generalSrcInfo"] is { } about && Root!.GetBelow<IGeneralSrcInfo>() is { } info) Arrival.Try(() => info.OverrideSrcInfo(about), this);
    }
}
