/*
 * Shows the chosen one of several texts and, while open, a list of rows built on the nearest
 * canvas. Clicks and key input reach Submit, which opens or closes; toggling a row sets Value and
 * closes the list. The field list doubles as the open state, so Close destroys the object and
 * clears the field together. OnUpdate closes it when the owner moves or a press lands beside it.
 */
using System.Numerics;
using Engine.Content;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>Picks one of several texts from a list that opens below it.</summary>
public sealed class Dropdown : Widget, IPointerClickHandler, ISubmitHandler, IAdjustable
{
    private const int MostRows = 8;

    private SceneObject? list;
    private Vector3 openedAt;
    private int value;

    public List<string> options = [];

    /// <summary>Shows the chosen text.</summary>
    public Label? caption;

    public SceneEvent<int> onValueChanged = new();

    /// <summary>The place of the chosen text, from 0 on. Setting it tells the listeners.</summary>
    [Authored] public int Value { get => value; set => Set(value, tell: true); }

    public bool IsOpen => list != null;

    public void SetValueWithoutNotify(int to) => Set(to, tell: false);

    /// <summary>Replaces the texts to choose from and chooses the first.</summary>
    public void SetOptions(IEnumerable<string> texts)
    {
        options = [.. texts];
        // Written past Set, so listeners hear nothing even when the choice falls back from 3 to 0.
        value = 0;
        RefreshLook();
    }

    public void OnPointerClick(PointerEvent pointer)
    {
        // What the first of several quick clicks opens, the others do not close.
        if (pointer is { Button: PointerEvent.Left, Clicks: 1 }) Submit();
    }

    public void Submit()
    {
        // An open list can be closed even when the widget no longer takes input; the checks guard
        // opening alone.
        if (IsOpen) Close();
        else if (IsActiveAndEnabled && IsInteractable) Open();
    }

    public void Adjust(int steps)
    {
        // Down is further on in a list.
        if (IsInteractable) Value -= steps;
    }

    public void Close()
    {
        if (list != null) list.Destroy();
        list = null;
        RefreshLook();
    }

    protected internal override void OnWake() => Set(value, tell: false);

    protected internal override void OnDisable()
    {
        Close();
        base.OnDisable();
    }

    protected internal override void OnUpdate()
    {
        if (list == null) return;
        // Scrolled away, it would leave its list behind.
        if (Owner.Position != openedAt) Close();
        // Close may just have cleared the list, hence the second null check.
        if (list != null && Pointers.PressedBeside(list, Owner)) Close();
    }

    protected override void ShowState()
    {
        var look = Looks.Field(State | (IsOpen ? WidgetState.Chosen : 0));
        if (Owner.Get<Box>() is { } box) box.Show(look, State);
        if (Owner.GetBelow<Icon>(inactiveToo: true) is { } icon) (icon.Glyph, icon.Color) = (IsOpen ? "chevron-up" : "fold", look.Icon);
        if (caption != null) (caption.Text, caption.Color) = (value < options.Count ? options[value] : "", look.Text);
    }

    private void Open()
    {
        var canvas = Owner.GetAbove<Canvas>();
        if (canvas == null || Owner.Driver is not Rect rect || Store.Create("DropdownList", canvas.Owner) is not { } made) return;
        (list, openedAt) = (made, Owner.Position);
        var view = made.Find("List")!.Get<ScrollView>()!;
        Toggle? chosen = null;
        for (var i = 0; i < options.Count; i++)
        {
            // The handler needs its own copy: i is one variable for the whole loop and would equal
            // options.Count by the time of a click.
            var (index, row) = (i, Store.Create("DropdownRow", view.content!.Owner)!);
            row.Find("Label")!.Get<Label>()!.Text = options[i];
            row.Find("Check")!.Active = i == value;
            var toggle = row.Get<Toggle>()!;
            toggle.SetIsOnWithoutNotify(i == value);
            if (i == value) chosen = toggle;
            toggle.onValueChanged.Add(_ =>
            {
                Value = index;
                Close();
            });
        }
        Layouts.Rebuild(view.content!);
        // Uses the average row height, so the content must be laid out first: 20 rows of 30 units
        // are capped at 240, while 5 rows keep their 150. Without options, Max avoids dividing by
        // zero.
        view.Owner.Get<Rect>()!.Height = MathF.Min(view.content!.Size.Y, view.content!.Size.Y / Math.Max(1, options.Count) * MostRows);
        var ground = made.Get<Rect>()!;
        ground.Width = rect.Size.X;
        Layouts.Rebuild(ground);
        if (chosen != null) view.Reveal(chosen.Owner.Get<Rect>()!);
        // On the canvas, which may stand in the scene.
        var (lowest, highest, _, _) = rect.WorldCorners;
        var (low, up) = (canvas.Owner.PointToLocal(lowest), canvas.Owner.PointToLocal(highest));
        // Y grows upwards. With the field's lower edge at -200, a list 240 high and a canvas
        // ending at -400, the list would reach -448 and so goes above the field.
        var below = canvas.Owner.Driver is not Rect sheet || low.Y - (8 + ground.Size.Y) > sheet.LocalMin.Y;
        made.Position = canvas.Owner.PointToWorld(new(low.X + ground.Size.X / 2, below ? low.Y - 8 - ground.Size.Y / 2 : up.Y + 8 + ground.Size.Y / 2, 0));
        made.Get<FocusScope>()!.onEscape.Add(Close);
        Focus.Set(chosen);
        RefreshLook();
    }

    /// <summary>
    /// Once awake, 5 becomes 2 with three options and 0 with none. An unchanged value ends here,
    /// without a redraw or a call.
    /// </summary>
    private void Set(int to, bool tell)
    {
        // Until it wakes there may be texts to come.
        if (Awake) to = Math.Clamp(to, 0, Math.Max(0, options.Count - 1));
        if (to == value) return;
        value = to;
        RefreshLook();
        if (tell && Awake) onValueChanged.Invoke(value);
    }
}
