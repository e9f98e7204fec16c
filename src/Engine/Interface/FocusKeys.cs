using Engine.Input;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>What the keyboard does for the interface: moving the focus and working the widget that has it.</summary>
internal static class FocusKeys
{
    private static FocusScope? front;

    public static void Update()
    {
        FollowWindows();
        foreach (var key in Keyboard.Struck) Strike(key);
    }

    public static void Reset() => front = null;

    /// <summary>A window that opens remembers who had the focus, and gives it back when it closes.</summary>
    private static void FollowWindows()
    {
        var now = FrontScope();
        if (now == front) return;
        var closed = front;
        front = now;
        if (now != null && !Has(now, Focus.Current)) now.CameFrom = Focus.Current;
        if (ReferenceEquals(closed, null) || now != null && now.Owner.IsAtOrBelow(closed.Owner)) return;
        if (closed != null && closed.IsOpen) return; // only covered by another one
        var back = closed!.CameFrom;
        if (back.IsAlive() && back.CanFocus) Focus.Set(back, Focus.ByKeys);
        else if (Has(closed, Focus.Current)) Focus.Set(null);
    }

    private static void Strike(Key key)
    {
        var current = Focus.Current;
        var typing = Keyboard.IsTyping;
        switch (key)
        {
            case Key.Tab: Move(Keyboard.Shift ? -1 : 1); break;
            case Key.Enter or Key.KeypadEnter:
                if (current is ISubmitHandler submit && !typing) submit.Submit();
                else if (current is not InputField { Kind: FieldKind.ManyLines }) Primary()?.Submit();
                break;
            case Key.Space when !typing && current is ISubmitHandler pressed: pressed.Submit(); break;
            case Key.Escape when !typing && front != null: front.onEscape.Invoke(); break;
            case Key.Left or Key.Down when !typing && current is IAdjustable less: less.Adjust(-1); break;
            case Key.Right or Key.Up when !typing && current is IAdjustable more: more.Adjust(1); break;
            case Key.Left or Key.Up when !typing: MoveInRow(-1); break;
            case Key.Right or Key.Down when !typing: MoveInRow(1); break;
        }
    }

    /// <summary>To the next one in reading order, round and round.</summary>
    private static void Move(int step)
    {
        var all = Everything();
        if (all.Count == 0) return;
        var at = all.FindIndex(one => ReferenceEquals(one, Focus.Current));
        Go(all[at < 0 ? step > 0 ? 0 : all.Count - 1 : (at + step + all.Count) % all.Count]);
    }

    /// <summary>To a neighbour among its like: rows of a list, options, segments, tabs. Those of which one is on follow the focus.</summary>
    private static void MoveInRow(int step)
    {
        if (Focus.Current is not Component current || current.Owner.Parent == null) return;
        var row = current.Owner.Parent;
        var neighbours = new List<IFocusable>();
        foreach (var child in row.Children)
            if (child.ActiveInHierarchy && child.Get<IFocusable>() is { CanFocus: true } one && one.GetType() == current.GetType()) neighbours.Add(one);
        var to = neighbours.IndexOf((IFocusable)current) + step;
        if (to < 0 || to >= neighbours.Count || neighbours.Count < 2) return;
        Go(neighbours[to]);
        if (neighbours[to] is Toggle { Look: ToggleLook.Segment or ToggleLook.Tab or ToggleLook.Radio } toggle) toggle.IsOn = true;
    }

    private static void Go(IFocusable to)
    {
        Focus.Set(to, byKeys: true);
        if (to is not Component component || component.Owner.Driver is not Rect rect) return;
        foreach (var view in component.Owner.GetAllAbove<ScrollView>()) view.Reveal(rect);
    }

    private static Button? Primary()
    {
        if (front == null) return null;
        foreach (var button in front.Owner.GetAllBelow<Button>())
            if (button is { Look: ButtonLook.Primary, CanFocus: true }) return button;
        return null;
    }

    private static List<IFocusable> Everything()
    {
        var all = new List<IFocusable>();
        if (front != null) front.Owner.CollectBelow(all);
        else
            foreach (var content in Canvases.Shown)
                if (!content.Canvas.InWorld) content.Canvas.Owner.CollectBelow(all);
        all.RemoveAll(one => !one.CanFocus);
        return all;
    }

    private static bool Has(FocusScope scope, IFocusable? who) => who is Component component && component.Owner.IsAtOrBelow(scope.Owner);

    /// <summary>The open window that is drawn last.</summary>
    private static FocusScope? FrontScope()
    {
        for (var i = Canvases.Shown.Count - 1; i >= 0; i--)
        {
            if (Canvases.Shown[i].Canvas.InWorld) continue;
            var scopes = Canvases.Shown[i].Scopes;
            for (var j = scopes.Count - 1; j >= 0; j--)
                if (scopes[j] != null && scopes[j].IsOpen) return scopes[j];
        }
        return null;
    }
}
