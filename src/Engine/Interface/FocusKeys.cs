using Engine.Base;
using Engine.Input;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>What the keyboard does for the interface: moving the focus and working the widget that has it.</summary>
internal static class FocusKeys
{
    public static void Update()
    {
        FocusWindows.Update();
        // A field that was hidden with its window would go on swallowing keys.
        if (Focus.Current is ITextTarget and Component field && !FocusScope.IsReachable(field.Owner)) Focus.Set(null);
        for (var i = 0; i < Keyboard.Struck.Count; i++)
        {
            try { Strike(Keyboard.Struck[i]); }
            catch (Exception e) { Log.Error($"The key {Keyboard.Struck[i]} failed", e, Focus.Current); }
        }
    }

    private static void Strike(Key key)
    {
        var current = Focus.Current;
        if (current is InputField field && field.Strike(key)) return;
        // A key that is held must not press what its first stroke has opened.
        var first = Keyboard.PressedRaw(key);
        switch (key)
        {
            case Key.Tab when !Keyboard.Alt && !Keyboard.Ctrl: Move(Keyboard.Shift ? -1 : 1); break;
            case Key.Enter or Key.KeypadEnter when first: Confirm(current); break;
            case Key.Escape when first: Leave(); break;
            case Key.Space when first && current is ISubmitHandler pressed and not ITextTarget:
                Focus.KeyUsed();
                pressed.Submit();
                break;
            case Key.PageUp or Key.PageDown or Key.Home or Key.End when current is not ITextTarget: Scroll(key); break;
            case Key.Left or Key.Up or Key.Right or Key.Down when Focus.TakesArrows:
                Focus.KeyUsed();
                if (current is IAdjustable value) value.Adjust(key is Key.Right or Key.Up ? 1 : -1);
                else MoveInRow(key is Key.Right or Key.Down ? 1 : -1);
                break;
        }
    }

    /// <summary>Enter presses the button that the ring shows, or else the window's primary one.</summary>
    private static void Confirm(IFocusable? current)
    {
        var own = Focus.ByPress ? null : current as ISubmitHandler;
        var pressed = own.IsAlive() && own.TakesEnter ? own : Find(ButtonLook.Primary) is { } primary ? primary : own;
        if (!pressed.IsAlive()) return;
        Focus.KeyUsed();
        pressed.Submit();
    }

    /// <summary>Escape closes the window; where there is none, the keyboard goes back to the scene.</summary>
    private static void Leave()
    {
        var window = FocusWindows.Current;
        if (window != null && window.onEscape.IsSet) window.onEscape.Invoke();
        else if (Find(ButtonLook.Close) is { } close) close.Submit();
        else Focus.Set(null);
    }

    /// <summary>Pages through the view that holds the focus, or else the one under the mouse.</summary>
    private static void Scroll(Key key)
    {
        var from = Focus.Current is Component current ? current.Owner : null;
        var view = from == null ? null : from.GetAbove<ScrollView>();
        if (view == null && Pointers.Mouse.Target != null) view = Pointers.Mouse.Target.GetAbove<ScrollView>();
        if (view == null || view.viewport == null || view.content == null) return;
        // A line of the old page stays in sight.
        var page = MathF.Max(view.viewport.Size.Y - 48, 48);
        view.ScrollBy(0, key switch { Key.PageUp => -page, Key.PageDown => page, Key.Home => -view.content.Size.Y, _ => view.content.Size.Y });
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
    private static void Move(int step)
    {
        var all = Stops();
        if (all.Count == 0) return;
        var at = all.FindIndex(one => ReferenceEquals(one, Focus.Current));
        Go(all[at < 0 ? step > 0 ? 0 : all.Count - 1 : (at + step + all.Count) % all.Count]);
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
