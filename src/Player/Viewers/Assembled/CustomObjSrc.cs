using Engine.Base;
using Player.Controllers;

namespace Player.Viewers;

/// <summary>The root of an object that comes before the view, whatever scene stands around.</summary>
public sealed class CustomObjSrc : AssembledSrc
{
    private const float Ahead = 0.8f;

    protected override void OnWake()
    {
        Log.Info($"CustomObjSrc {Owner.Name} is loaded successfully.", this);
        base.OnWake();
    }

    protected override void OnStart()
    {
        if (!CtrllerManager.TryGetHead(out var head)) return;
        if (initialCam != null) head.AlignHeadToPreCam(initialCam, initialCamTarget, null, false, lockInitialCam);
        else head.AlignGameObjectAheadOfView(Owner, Ahead, null, true);
    }
}
