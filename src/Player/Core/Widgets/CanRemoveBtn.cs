using Engine.Base;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Core;

/// <summary>Stands on something that can be pressed: held for a moment, it offers to be removed and does nothing else until that is called off.</summary>
public class CanRemoveBtn : Component, IPointerDownHandler, IPointerUpHandler
{
    private const float HoldTime = 1.2f;

    private bool down;
    private double downTime;

    /// <summary>Seen only while it is offered; without one nothing can be removed.</summary>
    [Part] public Button? removeBtn;

    public bool isEditMode { get; private set; }

    public void OnPointerDown(PointerEvent pointer)
    {
        if (pointer.Button == PointerEvent.Left) (down, downTime) = (true, Time.Now);
    }

    /// <summary>Also told when the press turns into a drag.</summary>
    public void OnPointerUp(PointerEvent pointer) => down = false;

    public void CancelEditMode()
    {
        if (isEditMode) Offer(false);
    }

    protected override void OnWake()
    {
        if (removeBtn != null) removeBtn.Owner.Active = false;
    }

    protected override void OnUpdate()
    {
        if (!down || isEditMode || removeBtn == null || Time.Now - downTime <= HoldTime) return;
        Offer(true);
        Focus.Set(removeBtn);
        OnEditMode();
    }

    protected override void OnDisable() => down = false;

    protected virtual void OnEditMode() { }

    private void Offer(bool offered)
    {
        isEditMode = removeBtn!.Owner.Active = offered;
        if (offered) removeBtn.Owner.SetAsLastSibling();
        if (Owner.Get<Widget>() is { } own) own.Interactable = !offered;
    }
}
