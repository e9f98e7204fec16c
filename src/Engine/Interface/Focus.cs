using Engine.Base;
using Engine.Input;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>A component that can have the keyboard's attention.</summary>
public interface IFocusable
{
    /// <summary>False while it is disabled, so that the Tab key passes it over.</summary>
    bool CanFocus { get; }

    void OnFocusGained();
    void OnFocusLost();
}

/// <summary>Presses on it and below it leave the focus where it is.</summary>
public sealed class FocusKeeper : Component;

/// <summary>Which element the keyboard speaks to.</summary>
public static class Focus
{
    private static IFocusable? current;
    private static bool keyWasLast;

    public static IFocusable? Current => current.IsAlive() ? current : null;

    /// <summary>Whether a key was used last, so that the ring is shown.</summary>
    public static bool ByKeys => keyWasLast && !ByPress;

    /// <summary>Whether the element has the focus only because it was pressed.</summary>
    internal static bool ByPress { get; private set; }

    /// <summary>Arrow keys also walk in the scene, so a button that was merely clicked does not use them.</summary>
    internal static bool TakesArrows => Current is Component at and not ITextTarget
        && (ByKeys || (!ByPress || at is IAdjustable) && at.Owner.GetAbove<FocusScope>() != null);

    public static void Set(IFocusable? wanted) => Change(wanted, byPress: false);

    /// <summary>A press gives the focus to what was pressed, or takes it from whoever had it.</summary>
    internal static void PointerPressed(SceneObject? target)
    {
        keyWasLast = false;
        if (target != null && target.GetAbove<Window>() is { } window) window.BringToFront();
        // Who types on a board of keys goes on in his text, and in its window.
        if (target != null && target.GetAbove<FocusKeeper>() is not null) return;
        FocusWindows.Use(target == null ? null : target.GetAbove<FocusScope>());
        var wanted = target == null ? null : target.GetAbove<IFocusable>();
        // A button inside a text field, such as the eye of a password, leaves the caret where it is.
        if (Current is ITextTarget and Component field && wanted is Component part && part != field && part.Owner.IsAtOrBelow(field.Owner)) return;
        Change(wanted.IsAlive() && wanted.CanFocus ? wanted : null, byPress: true);
    }

    /// <summary>A key worked the interface: from now on the ring shows where.</summary>
    internal static void KeyUsed()
    {
        if (ByKeys) return;
        (keyWasLast, ByPress) = (true, false);
        if (Current is Widget widget) widget.RefreshLook();
    }

    internal static void Change(IFocusable? wanted, bool byPress)
    {
        var before = Current;
        if (!byPress && wanted is Component taker && FocusWindows.IsKeptFrom(taker.Owner)) return;
        if (wanted.IsAlive()) FocusWindows.Enter(wanted);
        ByPress = byPress;
        if (ReferenceEquals(before, wanted))
        {
            if (before is Widget widget) widget.RefreshLook();
            return;
        }
        current = wanted;
        if (before.IsAlive()) Tell(before, gained: false);
        // Whoever lost it may have handed it on.
        if (wanted.IsAlive() && ReferenceEquals(current, wanted)) Tell(wanted, gained: true);
    }

    internal static void Reset()
    {
        (current, keyWasLast, ByPress) = (null, false, false);
        FocusWindows.Reset();
        Tooltips.Reset();
    }

    private static void Tell(IFocusable who, bool gained)
    {
        try
        {
            if (gained) who.OnFocusGained();
            else who.OnFocusLost();
        }
        catch (Exception e) { Log.Error("A change of focus failed", e, who); }
    }
}
