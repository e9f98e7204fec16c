using Engine.Interface;
using Engine.Scenes;

namespace Player.Core;

/// <summary>Shows a text of the button's own while the pointer is on it.</summary>
public sealed class ButtonHoverTips : Component, IPointerEnterHandler, IPointerExitHandler
{
    /// <summary>Without one, the first text below the button.</summary>
    public Label? tipsText;

    public void OnPointerEnter(PointerEvent pointer) => Show(true);

    public void OnPointerExit(PointerEvent pointer) => Show(false);

    protected override void OnStart()
    {
        if (tipsText == null) tipsText = Owner.GetBelow<Label>(inactiveToo: true);
        Show(false);
    }

    private void Show(bool shown)
    {
        if (tipsText != null) tipsText.Owner.Active = shown;
    }
}
