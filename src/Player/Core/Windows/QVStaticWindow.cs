using Engine.Interface;
using Engine.Scenes;

namespace Player.Core;

/// <summary>A window whose object stays active: closed, it is transparent and lets the pointer through. Starts closed unless its template says otherwise.</summary>
public abstract class QVStaticWindow : Component
{
    private Window? window;

    public Group? myCanvasGroup;
    public Button? closeBtn;

    /// <summary>Leaves the window without doing what it asks for.</summary>
    [Part] public Button? cancelBtn;

    public bool isOpen => window != null && window.IsOpen;

    /// <summary>From the moment in which it opens until it has faded out.</summary>
    protected bool IsSeen => isOpen || myCanvasGroup!.Alpha > 0;

    protected override void OnWake()
    {
        window = Owner.Get<Window>() is { } own ? own : Owner.Add<Window>(added => added.IsOpen = false);
        myCanvasGroup = Owner.GetOrAdd<Group>();
        if (Owner.Find("TitleBar/CloseBtn") is var found && found != null && found.Get<Button>() is { } button)
        {
            closeBtn = button;
            button.onClick.Add(() => CloseWindow(false));
        }
    }

    public virtual void OpenWindow(bool immediately) => window!.Open(immediately);

    public void CloseWindow(bool immediately) => window!.Close(immediately);

    /// <summary>The same as pressing the cancel button; without one the window just closes.</summary>
    public virtual void Cancel()
    {
        if (cancelBtn != null && cancelBtn.Owner.Active) cancelBtn.Submit();
        else CloseWindow(false);
    }
}
