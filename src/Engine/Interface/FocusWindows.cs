using Engine.Input;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>Knows which window the keyboard speaks to, and gives the focus back when one closes.</summary>
internal static class FocusWindows
{
    private static readonly List<FocusScope> Open = [];
    private static FocusScope? used;

    /// <summary>The window that was opened or used last; after a press beside all windows, the one in front.</summary>
    public static FocusScope? Current => used != null && used.IsOpen ? used : Shown().FirstOrDefault();

    /// <summary>The one that the keyboard speaks to, then all others that are open.</summary>
    public static IEnumerable<FocusScope> FrontToBack()
    {
        var first = Current;
        return first == null ? [] : Shown().Where(scope => scope != first).Prepend(first);
    }

    /// <summary>Those that stand in the room, as before a wall or a pen: keys do not work their buttons.</summary>
    public static IEnumerable<FocusScope> InWorld() => Shown(inWorld: true);

    private static IEnumerable<FocusScope> Shown(bool inWorld = false)
    {
        for (var i = Canvases.Shown.Count - 1; i >= 0; i--)
        {
            if (Canvases.Shown[i].Canvas.InWorld != inWorld) continue;
            var scopes = Canvases.Shown[i].Scopes;
            for (var j = scopes.Count - 1; j >= 0; j--)
                if (scopes[j] != null && scopes[j].IsOpen) yield return scopes[j];
        }
    }

    /// <summary>Notices windows that have closed or opened since the last frame.</summary>
    public static void Update()
    {
        for (var i = Open.Count - 1; i >= 0; i--)
            if (Open[i] == null || !Open[i].IsOpen) Close(Open[i]);
        for (var i = 0; i < Canvases.Shown.Count; i++)
        {
            if (Canvases.Shown[i].Canvas.InWorld) continue;
            var scopes = Canvases.Shown[i].Scopes;
            for (var j = 0; j < scopes.Count; j++)
            {
                if (scopes[j] == null || !scopes[j].IsOpen || Open.Contains(scopes[j])) continue;
                if (used != null && used.IsOpen && (RankOf(used) > RankOf(scopes[j]) || IsKeptFrom(scopes[j].Owner) || scopes[j].letsType && Focus.Current is ITextTarget || scopes[j].Owner.Origin.Length > 0 && IsTypingBeside(scopes[j].Owner)))
                {
                    // It opens behind one that asks, or a lesson's behind the one that is written in, and its turn comes when that one is closed.
                    Open.Add(scopes[j]);
                    (scopes[j].CameFrom, used.CameFrom) = (used.CameFrom, (null, false, scopes[j]));
                    continue;
                }
                Begin(scopes[j]);
                // Enter is now meant for the new window, not for the button behind it.
                Focus.Set(null);
            }
        }
    }

    /// <summary>An element gets the focus, perhaps in a window that is just being opened.</summary>
    public static void Enter(IFocusable element)
    {
        var window = element is Component component ? component.Owner.GetAbove<FocusScope>() : null;
        if (window != null && !Open.Contains(window)) Begin(window);
        used = window;
    }

    public static void Use(FocusScope? window) => used = window;

    /// <summary>
    /// Whether content may not take the keyboard by itself: somebody types in what is not its own, or will in the window that
    /// he uses. A lesson of a stranger would hear his password.
    /// </summary>
    public static bool IsKeptFrom(SceneObject taker) => !Fence.IsFree(taker.Origin)
        && (IsTypingBeside(taker)
            || used != null && used.IsOpen && !Fence.LetsReach(taker.Origin, used.Owner) && used.Owner.GetBelow<ITextTarget>().IsAlive());

    /// <summary>Whether somebody types in what comes from elsewhere.</summary>
    private static bool IsTypingBeside(SceneObject taker) => Focus.Current is ITextTarget and Component typed && typed.Owner.Origin != taker.Origin;

    /// <summary>One that is open is closed with the next frame; of all others nothing more is wanted.</summary>
    public static void Destroyed(FocusScope window)
    {
        if (Open.Contains(window)) return;
        if (ReferenceEquals(used, window)) used = window.CameFrom.Window;
        Forget(window);
    }

    /// <summary>Who came from a window that is gone came from where that one did: else each would keep all those before it, with all that stood around them.</summary>
    private static void Forget(FocusScope gone)
    {
        foreach (var window in Open)
            if (ReferenceEquals(window.CameFrom.Window, gone)) window.CameFrom = ReferenceEquals(gone.CameFrom.Window, window) ? default : gone.CameFrom;
        gone.CameFrom = default;
    }

    public static void Reset()
    {
        Open.Clear();
        used = null;
    }

    private static WindowRank RankOf(FocusScope scope) => scope.Owner.GetAbove<Window>() is { } window ? window.Rank : WindowRank.Content;

    private static void Begin(FocusScope window)
    {
        window.CameFrom = (Focus.Current, Focus.ByPress, used);
        Open.Add(window);
        used = window;
    }

    private static void Close(FocusScope window)
    {
        Open.Remove(window);
        var back = window.CameFrom;
        if (window.Destroyed) Forget(window);
        // The learner is elsewhere already.
        if (!ReferenceEquals(used, window)) return;
        // The window it came from may have closed too, and windows that opened one another lead round in a ring.
        var passed = new HashSet<FocusScope>(ReferenceEqualityComparer.Instance) { window };
        while (!(back.Who.IsAlive() && back.Who.CanFocus) && !ReferenceEquals(back.Window, null) && !Open.Contains(back.Window))
            back = passed.Add(back.Window) ? back.Window.CameFrom : default;
        used = back.Window;
        Focus.Change(back.Who.IsAlive() && back.Who.CanFocus ? back.Who : null, back.ByPress);
    }
}
