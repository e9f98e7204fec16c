using Engine.Animation;
using Engine.Animation.Tweens;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Core;

/// <summary>A window that is shown and hidden by fading. Its object stays active: closed, it is transparent and lets the pointer through.</summary>
public abstract class QVStaticWindow : Component
{
    private const float FadeTime = 0.3f;

    public Group? myCanvasGroup;
    public Button? closeBtn;

    /// <summary>Leaves the window without doing what it asks for.</summary>
    public Button? cancelBtn;

    [NotAuthored] public bool isOpen;

    /// <summary>Keeps the pointer from what lies behind until it has gone, or a double click on its last button would go through.</summary>
    protected virtual bool HoldsPointer => false;

    /// <summary>Whether somebody has opened or closed the window since it woke.</summary>
    private bool wasUsed;

    protected override void OnWake()
    {
        myCanvasGroup = Owner.GetOrAdd<Group>();
        if (Owner.Find("TitleBar/CloseBtn") is var found && found != null && found.Get<Button>() is { } button)
        {
            closeBtn = button;
            button.onClick.Add(() => CloseWindow(false));
        }
    }

    /// <summary>A window starts closed, unless something has opened it since it woke.</summary>
    protected void CloseAtStart()
    {
        if (!wasUsed) CloseWindow(true);
    }

    public virtual void OpenWindow(bool immediately) => Fade(open: true, immediately);

    public void CloseWindow(bool immediately) => Fade(open: false, immediately);

    /// <summary>The same as pressing the cancel button; without one the window just closes.</summary>
    public void Cancel()
    {
        if (cancelBtn != null && cancelBtn.Owner.Active) cancelBtn.Submit();
        else CloseWindow(false);
    }

    /// <summary>A part that the scene has set, or else the one at a path below the window.</summary>
    protected T? Part<T>(T? known, string path) where T : Component =>
        known != null ? known : Owner.Find(path) is var found && found != null ? found.Get<T>() : null;

    private void Fade(bool open, bool immediately)
    {
        if (myCanvasGroup == null) myCanvasGroup = Owner.GetOrAdd<Group>();
        // A new fade of the same window ends the one that is running.
        if (immediately) Tween.Set(myCanvasGroup, InterfaceValues.GroupAlpha, open ? 1 : 0);
        else Tween.Alpha(myCanvasGroup, open ? 1 : 0, FadeTime).Then(() => { if (!isOpen && myCanvasGroup != null) myCanvasGroup.BlocksPointers = false; });
        myCanvasGroup.Interactable = isOpen = open;
        myCanvasGroup.BlocksPointers = open || HoldsPointer && !immediately;
        wasUsed = true;
    }
}
