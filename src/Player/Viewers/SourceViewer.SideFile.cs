using System.Xml;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using Player.Hub;

namespace Player.Viewers;

// What the side file changes in the resource.
public abstract partial class SourceViewer
{
    private SideFile? sideFile;

    /// <summary>What the kind's block in the side file is called.</summary>
    protected abstract string SideFileRoot { get; }

    /// <summary>Applies what only this kind of resource knows.</summary>
    protected virtual void Override(XmlElement block) { }

    public bool HaveExtDataServerInfo(string serverId) => sideFile is not null && sideFile.HaveExtDataServerInfo(serverId);

    public void GetSrcInfoForExtDataServerFromConfigXML() => sideFile?.TellAdapters(Root!);

    private IEnumerator<IWait?> OverrideInfoOrder(QVSrcCell entry)
    {
        sideFile = new(entry, this);
        yield return Wait.For(sideFile.Load());
        if (sideFile.Root is { } block) Try(() => Apply(block));
        // The keys of outside platforms may stand in the entry alone.
        else Try(GetSrcInfoForExtDataServerFromConfigXML);
    }

    private void Apply(XmlElement block)
    {
        if (block.Name == SideFileRoot)
        {
            sideFile!.CheckVersion();
            Try(() => Override(block));
            if (block["commonMissionSrc"] is { } steps && Root!.GetBelow<ICommonMissionSrc>() is { } found) Try(() => found.OverrideSrcInfo(steps));
            if (block["generalSrcInfo"] is { } about && Root!.GetBelow<IGeneralSrcInfo>() is { } info) Try(() => info.OverrideSrcInfo(about));
        }
        GetSrcInfoForExtDataServerFromConfigXML();
    }
}
