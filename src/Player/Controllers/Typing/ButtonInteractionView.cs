using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Controllers.Typing;

/// <summary>Colours the ground of a button that has no look of its own while a pointer is over it or presses it.</summary>
public sealed class ButtonInteractionView : Component, IPointerEnterHandler, IPointerExitHandler, IPointerDownHandler, IPointerUpHandler
{
    public Image? bg_Image;

    public Color color_Bg_Default = Of(48, 47, 55), color_Bg_Hover = Of(126, 122, 35), color_Bg_Highlighted = Of(96, 123, 41);

    private bool isHovered;

    public void OnPointerEnter(PointerEvent pointer) => Paint(color_Bg_Hover, hovered: true);

    public void OnPointerExit(PointerEvent pointer) => Paint(color_Bg_Default, hovered: false);

    public void OnPointerDown(PointerEvent pointer) => Paint(color_Bg_Highlighted, isHovered);

    public void OnPointerUp(PointerEvent pointer) => Paint(isHovered ? color_Bg_Hover : color_Bg_Default, isHovered);

    private void Paint(Color color, bool hovered)
    {
        isHovered = hovered;
        if (bg_Image != null) bg_Image.Color = color;
    }

    private static Color Of(byte red, byte green, byte blue) => new(red / 255f, green / 255f, blue / 255f);
}
