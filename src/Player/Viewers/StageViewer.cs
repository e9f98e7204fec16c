using Engine.Scenes;
using Player.Hub;

namespace Player.Viewers;

/// <summary>Shows a 3D resource of a kind that has no window of its own yet: the model before the view, with its mission.</summary>
public sealed class StageViewer : SourceViewer
{
    /// <summary>The mission's block is all that is read of the side file, so it may be called as any kind calls it.</summary>
    public string sideFileRoot = "";

    protected override string SideFileRoot => sideFileRoot;

    protected override bool Take(SceneObject root, string address, out string reason)
    {
        reason = "";
        return true;
    }

    protected override void InitializeUI() => ResourceHost.BringIntoView(Root!);
}
