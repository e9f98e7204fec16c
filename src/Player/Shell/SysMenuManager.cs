using Engine.Animation.Tweens;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Shell;

/// <summary>The system tools menu and the panels that it opens.</summary>
public sealed class SysMenuManager : Component
{
    private const float FadeTime = 0.3f;

    public static SysMenuManager? Instance;

    public Group? batchCacheCanvasGrp;

    protected override void OnWake()
    {
        Instance = this;
        if (batchCacheCanvasGrp != null) batchCacheCanvasGrp.Alpha = 0;
        SetCanvasGroupStatus(batchCacheCanvasGrp, false);
    }

    /// <summary>Shows or hides the window that keeps a course's resources on this machine.</summary>
    public void SetBatchCacheWinVisible(bool visible) => SetCanvasGroupStatus(batchCacheCanvasGrp, visible);

    private static void SetCanvasGroupStatus(Group? group, bool visible)
    {
        if (group == null) return;
        Tween.Alpha(group, visible ? 1 : 0, FadeTime);
        group.Interactable = group.BlocksPointers = visible;
    }
}
