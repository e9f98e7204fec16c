using System.Xml;
using Engine.Files;
using Engine.Scenes;
using Player.Controllers;
using Player.CourseModel;
using Player.Hub;

namespace Player.Viewers;

/// <summary>Puts a scene that its author has assembled in the place of the present one, and lists what can be done there.</summary>
public sealed class CustomSceneViewer : AssembledViewer
{
    protected override string SideFileRoot => "customSceneSrc";

    protected override AssembledSrc? SourceOf(SceneObject root) => root.Get<CustomSceneSrc>();

    protected override bool IsScene => true;

    public override void ShowSrc()
    {
        if (Root == null && Entry is { Loading: false }) LoadSrc(Entry);
        else base.ShowSrc();
    }

    protected override SceneObject? FindInScene()
    {
        var roots = World.All<CustomSceneSrc>();
        var root = roots.Count == 1 ? roots[0] : roots.Find(root => root.Owner.Name.StartsWith("CussRoot", StringComparison.Ordinal));
        return root == null ? null : root.Owner;
    }

    protected override void Override(XmlElement block)
    {
        Rename<GeneralSourceActor>(Either("sourceActor", "cussSrcActor"), Redirect);
        Rename<GeneralEventActor>(Either("eventActor", "cussEventActor"));
        Rename<GeneralEventActor>(Either("eventTrigger", "cussEventTrigger"));
        base.Override(block);

        // Older editors wrote other names; a file that has both means the new ones.
        IEnumerable<XmlElement> Either(string name, string older) => block.All(name).Any() ? block.All(name) : block.All(older);
    }

    /// <summary>From a scene that was reached from another one there is only the way back.</summary>
    protected override bool IsClosed(GeneralSourceActor way) =>
        ResourceKind.OfAddress(way.srcUrl).StaysAround
        && ActiveSrcListManager.Instance is var hub && hub != null && hub.activeSrcCellList.Count(static open => ResourceKind.Of(open.Type).StaysAround) > 1;
}

/// <summary>The cell of scenes.</summary>
public sealed class QVCustomSceneUICell : ViewerCell;
