using Engine.Interface;
using Engine.Scenes;

namespace Player.Controllers.Typing;

/// <summary>A key of the on-screen keyboard. It types what stands on it.</summary>
public abstract class Key : Component
{
    protected Label? key { get; private set; }

    private readonly SceneEvent<string> OnKeyClicked = new();

    /// <summary>Who hears what the key types.</summary>
    public void Hear(Action<string> typed) => OnKeyClicked.Add(typed);

    protected override void OnWake()
    {
        key = Owner.Find("Text") is { } text ? text.Get<Label>() : null;
        if (Owner.Get<Button>() is { } button) button.onClick.Add(() => OnKeyClicked.Invoke(key == null ? "" : key.Text));
    }

    public virtual void CapsLock(bool isUppercase) { }

    public virtual void ShiftKey() { }
}

/// <summary>A letter, which can be large.</summary>
public sealed class Alphabet : Key
{
    public override void CapsLock(bool isUppercase)
    {
        if (key != null) key.Text = isUppercase ? key.Text.ToUpperInvariant() : key.Text.ToLowerInvariant();
    }
}

/// <summary>A digit.</summary>
public sealed class Number : Key;

/// <summary>A sign of its own.</summary>
public sealed class Symbol : Key;

/// <summary>A key with two signs, of which the smaller one waits for its turn.</summary>
public sealed class Shift : Key
{
    public Label? subscript;

    protected override void OnWake()
    {
        base.OnWake();
        if (subscript == null && Owner.Find("Subscript") is { } small) subscript = small.Get<Label>();
    }

    public override void ShiftKey()
    {
        if (key != null && subscript != null) (key.Text, subscript.Text) = (subscript.Text, key.Text);
    }
}
