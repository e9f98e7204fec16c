using Engine.Base;
using Engine.Input;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>A component that acts on keys, such as a window whose pages are turned with Page Down.</summary>
public interface IKeyReader
{
    /// <summary>A key went down that nobody before has used. True uses it: nobody behind hears of it until it is let go.</summary>
    bool UseKey(Key key);
}

/// <summary>
/// What the keyboard does for the interface. A key is offered to the field that is typed in and to what has the focus,
/// then to the window in front and what lies around it, then to the windows behind; what nobody uses is the scene's.
/// </summary>
internal static class FocusKeys
{
    /// <summary>Held down, it repeats itself; whoever reads it has heard of it.</summary>
    private static Key read;

    /// <summary>The field whose hits the arrows are in.</summary>
    private static InputField? searched;

    /// <summary>Since then no hit has been opened, and letters still mean the search.</summary>
    private static bool isSearching;

    /// <summary>What letters go to: what has the focus, or the field from which a key has led into its hits.</summary>
    public static IFocusable? Listener => isSearching && searched != null && IsAmongHits(Focus.Current) && !Focus.ByPress ? searched : Focus.Current;

    private static bool IsAmongHits(IFocusable? one) => one is Component part && searched != null && searched.hits is var hits && hits != null && part.Owner.IsAtOrBelow(hits);

    public static void Update()
    {
        FocusWindows.Update();
        // A field that was hidden with its window would go on swallowing keys.
        if (Focus.Current is ITextTarget and Component field && !FocusScope.IsReachable(field.Owner)) Focus.Set(null);
        for (var i = 0; i < Keyboard.Struck.Count; i++)
        {
            var key = Keyboard.Struck[i];
            var typing = Keyboard.IsTyping;
            try { if (Strike(key) || typing) Keyboard.Use(key); }
            catch (Exception e) { Log.Error($"The key {key} failed", e, Focus.Current); }
        }
    }

    private static bool Strike(Key key)
    {
        // Whoever corrects what he has searched for means its field, as with letters.
        if (key == Key.Backspace && Listener is InputField { IsFocused: false } written) Focus.Set(written);
        var current = Focus.Current;
        if (current is InputField field && field.Strike(key)) return true;
        // A key that is held must not press what its first stroke has opened.
        var first = Keyboard.PressedRaw(key);
        if (key is Key.Down or Key.Enter or Key.KeypadEnter && current is InputField search && first && GoToHits(search)) return true;
        return key switch
        {
            Key.Tab => !Keyboard.Alt && !Keyboard.Ctrl && Move(Keyboard.Shift ? -1 : 1),
            Key.Enter or Key.KeypadEnter => first && Confirm(current),
            // Whoever drags something does not mean the window at its side.
            Key.Escape => first && !Mouse.Held(0) && Leave(),
            Key.Space when current is ISubmitHandler pressed and not ITextTarget => first && Press(pressed),
            Key.Left or Key.Up or Key.Right or Key.Down when Focus.TakesArrows => Step(current, key),
            _ => false,
        } || current is not ITextTarget && Offer(key, first);
    }

    private static bool GoToHits(InputField search)
    {
        if (search.hits == null || !search.hits.ActiveInHierarchy || !FocusScope.IsReachable(search.hits)) return false;
        var all = new List<IFocusable>();
        search.hits.CollectBelow(all);
        if (all.Find(static hit => hit.CanFocus) is not { } top) return false;
        (searched, isSearching) = (search, true);
        Go(top);
        TextInput.Start();
        return true;
    }

    private static bool Press(ISubmitHandler button)
    {
        isSearching = false;
        Focus.KeyUsed();
        button.Submit();
        return true;
    }

    private static bool Step(IFocusable? from, Key arrow)
    {
        Focus.KeyUsed();
        if (from is IAdjustable value) value.Adjust(arrow is Key.Right or Key.Up ? 1 : -1);
        else MoveInRow(arrow is Key.Right or Key.Down ? 1 : -1);
        return true;
    }

    /// <summary>Enter presses the button that the ring shows, or else the window's primary one.</summary>
    private static bool Confirm(IFocusable? current)
    {
        var window = FocusWindows.Current;
        var mayHandIn = window == null || window.enterAgrees;
        var own = Focus.ByPress ? null : current as ISubmitHandler;
        // In a quiz, which Enter does not hand in, it would take back the answer that was chosen.
        if (!mayHandIn && own is Toggle { Look: ToggleLook.Option, IsOn: true }) return false;
        var primary = mayHandIn ? Find(ButtonLook.Primary) : null;
        var pressed = own.IsAlive() && own.TakesEnter ? own : primary != null ? primary : own;
        return pressed.IsAlive() && (pressed is Button { NeverByEnter: true } || Press(pressed));
    }

    /// <summary>Escape closes the window; where there is none, the keyboard goes back to the scene.</summary>
    private static bool Leave()
    {
        var window = FocusWindows.Current;
        if (window != null && window.onEscape.IsSet) window.onEscape.Invoke();
        else if (Find(ButtonLook.Close) is { } close) close.Submit();
        else if (!Focus.Current.IsAlive()) return false;
        else Focus.Set(null);
        return true;
    }

    private static bool Offer(Key key, bool first)
    {
        if (!first && key == read) return true;
        read = Key.None;
        foreach (var window in FocusWindows.FrontToBack())
            if (first && Read(key, window) || Scroll(key, window.Owner)) return true;
        // All others lead the learner through the room in which these windows stand.
        if (key is Key.PageUp or Key.PageDown or Key.Space)
            foreach (var window in FocusWindows.InWorld())
                if (first && Read(key, window) || Scroll(key, window.Owner)) return true;
        return Scroll(key, null);
    }

    private static bool Read(Key key, FocusScope window)
    {
        for (var at = window.Owner; at != null; at = at.Parent)
            foreach (var component in at.ComponentList.ToArray())
                if (component is IKeyReader reader && component.IsActiveAndEnabled && reader.UseKey(key))
                {
                    read = key;
                    return true;
                }
        return false;
    }

    /// <summary>Pages through the list under the mouse, or else the one that holds the focus, as long as there is more of it.</summary>
    private static bool Scroll(Key key, SceneObject? window)
    {
        if (key is not (Key.PageUp or Key.PageDown or Key.Home or Key.End) || Keyboard.Ctrl) return false;
        return Scroll(Pointers.Mouse.Target) || Focus.Current is Component current && Scroll(current.Owner);

        bool Scroll(SceneObject? from)
        {
            if (from == null || window != null && !from.IsAtOrBelow(window)) return false;
            foreach (var view in from.GetAllAbove<ScrollView>())
            {
                if (!view.PageKeys || view.viewport == null || view.content == null) continue;
                // A line of the old page stays in sight.
                var page = MathF.Max(view.viewport.Size.Y - 48, 48);
                var before = view.VerticalPosition;
                view.ScrollBy(0, key switch { Key.PageUp => -page, Key.PageDown => page, Key.Home => -view.content.Size.Y, _ => view.content.Size.Y });
                if (view.VerticalPosition != before) return true;
            }
            return false;
        }
    }

    private static Button? Find(ButtonLook look)
    {
        var window = FocusWindows.Current;
        if (window == null) return null;
        foreach (var button in window.Owner.GetAllBelow<Button>())
            if (button.Look == look && button.CanFocus) return button;
        return null;
    }

    /// <summary>To the next one in reading order, round and round.</summary>
    private static bool Move(int step)
    {
        var all = Stops();
        if (all.Count == 0) return false;
        // The innermost one that holds it: it may be on a part that Tab passes over.
        var at = Focus.Current is Component current ? all.FindLastIndex(one => one is Component stop && current.Owner.IsAtOrBelow(stop.Owner)) : -1;
        Go(all[at < 0 ? step > 0 ? 0 : all.Count - 1 : (at + step + all.Count) % all.Count]);
        return true;
    }

    /// <summary>To a neighbour among its like: rows of a list, options, segments, tabs. Those of which one is on follow the focus.</summary>
    private static void MoveInRow(int step)
    {
        if (Focus.Current is not Component current || current.Owner.Parent == null) return;
        var neighbours = new List<IFocusable>();
        var group = current is Toggle chosen ? chosen.Joined : null;
        if (group != null) neighbours.AddRange(group.Owner.GetAllBelow<Toggle>().Where(toggle => toggle.Joined == group && toggle.CanFocus));
        else
            foreach (var child in current.Owner.Parent.Children)
                if (child.ActiveInHierarchy && child.Get<IFocusable>() is { CanFocus: true } one && one.GetType() == current.GetType()) neighbours.Add(one);
        var (at, to) = (neighbours.IndexOf((IFocusable)current), neighbours.IndexOf((IFocusable)current) + step);
        // Who does not find it there goes on typing.
        if (to < 0 && IsAmongHits(Focus.Current)) Focus.Set(searched);
        if (at < 0 || to < 0 || to >= neighbours.Count) return;
        Go(neighbours[to]);
        if (neighbours[to] is Toggle { Look: ToggleLook.Segment or ToggleLook.Tab or ToggleLook.Radio } next) next.IsOn = true;
    }

    private static void Go(IFocusable to)
    {
        Focus.KeyUsed();
        if (to is InputField { Kind: not FieldKind.ManyLines } field) field.Activate();
        else Focus.Set(to);
        if (to is not Component component || component.Owner.Driver is not Rect rect) return;
        foreach (var view in component.Owner.GetAllAbove<ScrollView>()) view.Reveal(rect);
    }

    /// <summary>Everything that Tab stops at, in reading order. A group of toggles is one stop: inside it the arrows move.</summary>
    private static List<IFocusable> Stops()
    {
        var all = new List<IFocusable>();
        var window = FocusWindows.Current;
        if (window != null) window.Owner.CollectBelow(all);
        else
            foreach (var content in Canvases.Shown)
                if (!content.Canvas.InWorld) content.Canvas.Owner.CollectBelow(all);
        all.RemoveAll(one => !one.CanFocus);
        // Who has typed a password goes on to the next field, and does not show it to everybody with Enter.
        all.RemoveAll(static one => one is Button { Owner.Parent: var field } && field != null && field.Get<InputField>() != null);
        all.RemoveAll(one => one is Toggle toggle && toggle.Joined != null && StopOf(toggle.Joined) != toggle);
        return all;
    }

    /// <summary>Where Tab stops in a group: at the toggle that has the focus already, the one that is on, or the first.</summary>
    private static Toggle? StopOf(ToggleGroup group)
    {
        Toggle? stop = null;
        foreach (var toggle in group.Toggles)
        {
            if (!toggle.CanFocus) continue;
            if (toggle.IsFocused) return toggle;
            if (stop == null || toggle.IsOn) stop = toggle;
        }
        return stop;
    }
}
