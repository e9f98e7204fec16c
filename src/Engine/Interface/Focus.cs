using Engine.Hosting;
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

/// <summary>Which element the keyboard speaks to.</summary>
public static class Focus
{
    private static IFocusable? current;

    public static IFocusable? Current => current.IsAlive() ? current : null;

    /// <summary>Whether the focus was moved by a key, so that its ring is shown.</summary>
    public static bool ByKeys { get; private set; }

    public static void Set(IFocusable? wanted, bool byKeys = false)
    {
        ByKeys = byKeys;
        var before = Current;
        if (ReferenceEquals(before, wanted)) return;
        current = wanted;
        if (before.IsAlive()) Tell(before, gained: false);
        if (wanted.IsAlive()) Tell(wanted, gained: true);
    }

    /// <summary>A press gives the focus to what was pressed, or takes it from whoever had it.</summary>
    internal static void PointerPressed(SceneObject? target) => Set(target == null ? null : target.GetAbove<IFocusable>());

    internal static void Reset()
    {
        (current, ByKeys) = (null, false);
        FocusKeys.Reset();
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
