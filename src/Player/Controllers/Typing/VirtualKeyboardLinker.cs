using Engine.Base;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Controllers.Typing;

/// <summary>Brings the on-screen keyboard for a text field when its own object is clicked. Fields themselves need none.</summary>
public sealed class VirtualKeyboardLinker : Component, IPointerClickHandler
{
    /// <summary>The field on the same object if not set.</summary>
    public InputField? linkingInputField;

    public void OnPointerClick(PointerEvent pointer)
    {
        var wanted = CtrllerManager.instance != null && CtrllerManager.instance.Device.HasKeyboard;
        var field = linkingInputField != null || !wanted ? linkingInputField : Owner.Get<InputField>();
        if (field == null) return;
        Log.Info("Show Virtual Keyboard", this);
        var keyboard = VirtualKeyboardManager.Instance;
        if (keyboard == null)
        {
            Log.Error("Virtual Keyboard Manager == Null", this);
            return;
        }
        Focus.Set(field);
        keyboard.SetFocusInputField(field);
        keyboard.Display(true, false);
    }

    public void FadeOutVirtualKeyboard()
    {
        if (VirtualKeyboardManager.Instance is var keyboard && keyboard != null) keyboard.FadeOut();
    }
}
