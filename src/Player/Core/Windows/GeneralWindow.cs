using Engine.Interface;
using Engine.Scenes;

namespace Player.Core;

/// <summary>A window that is shown and hidden by an exchangeable behaviour.</summary>
public class GeneralWindow : Component
{
    public ShowOrHideBehavior? myShowOrHideBehaviour;
    public bool defaultIsOpening;

    private bool wasUsed;

    protected override void OnWake()
    {
        Owner.GetOrAdd<Window>();
        if (myShowOrHideBehaviour != null) return;
        myShowOrHideBehaviour = Owner.Get<ShowOrHideBehavior>() is { } own ? own : Owner.Add<UIShowHideViaAlpha>();
    }

    protected override void OnStart()
    {
        // Whoever opened it in its first frame wants to see it.
        if (wasUsed) return;
        if (defaultIsOpening) myShowOrHideBehaviour!.Show();
        else myShowOrHideBehaviour!.Hide(true);
    }

    protected virtual void OnOpenWindow() { }

    protected virtual void OnCloseWindow() { }

    public void OpenWindow()
    {
        wasUsed = true;
        myShowOrHideBehaviour!.Show();
        OnOpenWindow();
    }

    public void CloseWindow()
    {
        wasUsed = true;
        myShowOrHideBehaviour!.Hide(false);
        OnCloseWindow();
    }
}
