using Engine.Interface;
using Engine.Scenes;

namespace Player.Core;

/// <summary>Shows what was typed into the field of the same object, or dots in its place.</summary>
public sealed class InputFieldShowTypeSwitcher : Component
{
    public void ShowCharacter() => Show(true);

    public void HideCharacter() => Show(false);

    private void Show(bool letters)
    {
        if (Owner.Get<InputField>() is { } field) (field.Kind, field.Revealed) = (FieldKind.Password, letters);
    }
}
