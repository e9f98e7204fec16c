using Engine.Scenes;
using Player.CourseModel;

namespace Player.Hub;

/// <summary>Puts the hub behind the operations by which everybody else opens resources.</summary>
[OneInProgram]
public sealed class PlatformAPIManager : Component
{
    protected override void OnStart()
    {
        var (api, hub) = (GeneralSourceViewAPI.Instance, ActiveSrcListManager.Instance!);
        api.openSourceAction = address => hub.LoadSrcByUrlName(address, "", "", null, null);
        api.openQVSrcCellAction = hub.OpenSrcCell;
        api.exitCurFocusQVSrcCellAction = hub.RemoveCurFocusSrcCell;
    }
}
