using Engine.Base;
using Engine.Input;
using Engine.Scenes;

namespace Engine.Interface;

public enum FieldKind { Plain, Password, ManyLines }

/// <summary>A field that a text is typed into, with a keyboard or an input method.</summary>
public sealed class InputField : Widget, ITextTarget, IDragHandler, IPointerClickHandler, IScrollHandler
{
    private readonly TextEdit edit = new();
    private (string Text, int Start, int Length) half = ("", 0, 0);
    private double blinkStart;
    private bool caretShown, revealed, ended;

    /// <summary>The list that a finger moves which began on a field without the focus.</summary>
    private ScrollView? swiped;
    private long focusedAt;

    /// <summary>What was taken over from an input method that did not know yet that the field was left.</summary>
    private static (string Text, long Frame) taken = ("", 0);

    /// <summary>Plain, a password shown as dots, or a text of several lines.</summary>
    [Authored]
    public FieldKind Kind
    {
        get;
        set
        {
            field = value;
            edit.ManyLines = value == FieldKind.ManyLines;
            Redraw();
        }
    }

    /// <summary>The text can be selected and copied but not changed.</summary>
    [Authored] public bool ReadOnly { get; set; }

    /// <summary>Enter ends typing in a text of several lines, too, and is the window's; with Shift it begins a line.</summary>
    [Authored] public bool EndsWithEnter { get; set; }

    /// <summary>The most letters; 0 for any number.</summary>
    [Authored] public int Limit { get => edit.Limit; set => edit.Limit = value; }

    /// <summary>What is to be typed here, shown while the field is empty.</summary>
    [Authored] public string Placeholder { get; set { field = value; Redraw(); } } = "";

    /// <summary>For names of what holds others, as a heading would have it.</summary>
    [Authored] public bool Bold { get; set { field = value; Redraw(); } }

    /// <summary>What the field is called, above it, and where an error is explained, below it.</summary>
    public Label? title, errorLabel;

    /// <summary>Shows on the button with the eye whether the password can be read.</summary>
    public Icon? eye;

    /// <summary>Lists what the text finds. Down leads to the first of it, and so does Enter.</summary>
    public SceneObject? hits;

    public SceneEvent<string> onValueChanged = new();

    /// <summary>Typing has ended: the field has lost the focus, or Enter was pressed in a field of one line.</summary>
    public SceneEvent<string> onEndEdit = new();

    /// <summary>What is in the field. Setting it tells the listeners.</summary>
    [Authored]
    public string Text
    {
        get => edit.Text;
        set
        {
            if (edit.Text == value) return;
            SetTextWithoutNotify(value);
            if (Awake) onValueChanged.Invoke(edit.Text);
        }
    }

    /// <summary>What is wrong with the text; stays until the text changes. Empty for nothing.</summary>
    [Authored] public string Error { get; set { if (field != value) { field = value ?? ""; RefreshLook(); } } } = "";

    /// <summary>Shows a password as it is.</summary>
    public bool Revealed
    {
        get => revealed;
        set
        {
            revealed = value;
            if (eye != null) eye.Glyph = value ? "eye" : "eye-off";
            Redraw();
        }
    }

    /// <summary>For the button with the eye.</summary>
    public void ToggleRevealed() => Revealed = !revealed;

    internal TextEdit Edit => edit;

    internal (string Text, int Start, int Length) Half => half;

    internal bool CaretShown => IsFocused && caretShown;

    internal bool ShowsDots => Kind == FieldKind.Password && !revealed;

    public bool DragsAtOnce => swiped == null;

    public bool TakesScroll => Kind == FieldKind.ManyLines && View() is { IsLonger: true };

    public void SetTextWithoutNotify(string value)
    {
        edit.Set(value ?? "");
        half = ("", 0, 0);
        (Error, ended) = ("", false);
        Redraw();
    }

    /// <summary>Gives the field the keyboard, with all of its text selected.</summary>
    public void Activate()
    {
        Focus.Set(this);
        edit.Select(0, edit.Text.Length);
        Moved();
    }

    /// <summary>Draws the field anew in this frame.</summary>
    public void Redraw()
    {
        if (Owner == null) return;
        if (View() is { } view) view.Repaint();
    }

    public override void OnFocusGained()
    {
        (ended, focusedAt) = (false, Time.Frame);
        if (!ReadOnly) TextInput.Start(secret: Kind == FieldKind.Password);
        Moved();
        base.OnFocusGained();
    }

    public void OnLeft()
    {
        // What stands in the field is meant, though its letters are still underlined.
        var held = half.Text;
        half = ("", 0, 0);
        if (held.Length > 0 && !ReadOnly && IsInteractable)
        {
            taken = (held, Time.Frame);
            Changed(edit.Insert(held));
        }
    }

    public override void OnFocusLost()
    {
        OnLeft();
        TextInput.Stop();
        edit.Select(edit.Caret, edit.Caret);
        base.OnFocusLost();
        if (!ended) EndEdit();
    }

    public void OnTyped(string text)
    {
        if (!IsFocused)
        {
            // Space opens the hit that has the focus.
            if (string.IsNullOrWhiteSpace(text)) return;
            Focus.Set(this);
        }
        half = ("", 0, 0);
        // Some input methods hand over on being stopped what the field before has already.
        var again = text == taken.Text && Time.Frame - taken.Frame is >= 0 and < 5;
        taken = ("", 0);
        if (!again && !ReadOnly && IsInteractable) Changed(edit.Insert(text));
    }

    public void OnComposition(string text, int start, int length)
    {
        if (ReadOnly || !IsInteractable) return;
        if (!IsFocused && text.Length > 0) Focus.Set(this);
        if (text.Length > 0 && edit.HasSelection) Changed(edit.Insert(""));
        // Some input methods do not say where in it they are.
        half = (text, start < 0 ? text.Length : Math.Min(start, text.Length), length);
        Moved();
    }

    public override void OnPointerDown(PointerEvent pointer)
    {
        base.OnPointerDown(pointer);
        // Whoever swipes over a list does not look for fields in it.
        swiped = pointer.PointerId != Pointers.Mouse.Id && focusedAt == Time.Frame && Owner.GetAbove<ScrollView>() is var list && list != null && list.CanMove ? list : null;
        if (pointer.Button != PointerEvent.Left || !IsFocused || View() is not { } view) return;
        edit.MoveTo(view.PlaceAt(pointer), Keyboard.Shift);
        Moved();
    }

    public void OnPointerClick(PointerEvent pointer)
    {
        if (pointer.Button != PointerEvent.Left || !IsFocused || View() is not { } view) return;
        if (pointer.Clicks == 2) edit.SelectWord(view.PlaceAt(pointer).Index);
        if (pointer.Clicks == 3) edit.Select(0, edit.Text.Length);
        if (pointer.Clicks > 1) Moved();
    }

    public void OnDragBegin(PointerEvent pointer)
    {
        if (swiped == null) return;
        Focus.Set(null);
        swiped.OnDragBegin(pointer);
    }

    public void OnDrag(PointerEvent pointer)
    {
        if (swiped != null) swiped.OnDrag(pointer);
        if (!IsPressed || !IsFocused || View() is not { } view) return;
        edit.MoveTo(view.PlaceAt(pointer), extend: true);
        Moved();
    }

    public void OnDragEnd(PointerEvent pointer) { }

    public void OnScroll(PointerEvent pointer)
    {
        if (View() is { } view) view.ScrollBy(-pointer.Scroll.Y);
    }

    protected internal override void OnUpdate()
    {
        if (!IsFocused) return;
        var blink = (Time.Real - blinkStart) % 1.06 < 0.53;
        if (blink == caretShown) return;
        caretShown = blink;
        Redraw();
    }

    protected override void ShowState()
    {
        var state = State | (IsFocused && !ReadOnly ? WidgetState.Chosen : 0) | (Error.Length > 0 ? WidgetState.Wrong : 0);
        if (Owner.Get<Box>() is { } box) box.Show(Looks.Field(state), state & ~WidgetState.Focused);
        if (errorLabel != null) (errorLabel.Text, errorLabel.Owner.Active) = (Error, Error.Length > 0);
        if (title != null) title.Color = Theme.ColorOf(state.HasFlag(WidgetState.Locked) ? "off" : "text2");
        Redraw();
    }

    private FieldText? View() => Owner.GetBelow<FieldText>(inactiveToo: true);

    /// <summary>A key was struck while the field has the focus; false leaves it to the window.</summary>
    internal bool Strike(Key key)
    {
        // While an input method holds letters, the keys are its own.
        if (half.Text.Length > 0) return true;
        if (!IsInteractable) return false;
        var (ctrl, shift, text) = (Keyboard.Ctrl, Keyboard.Shift, edit.Text);
        switch (key)
        {
            case Key.Left: edit.MoveTo(edit.HasSelection && !shift ? edit.Selection.From : ctrl ? edit.WordBefore() : Letters.Previous(text, edit.Caret), shift); break;
            case Key.Right: edit.MoveTo(edit.HasSelection && !shift ? edit.Selection.To : ctrl ? edit.WordAfter() : Letters.Next(text, edit.Caret), shift); break;
            case Key.Up or Key.Down when Kind == FieldKind.ManyLines && View() is { } view:
                var column = edit.Column ?? view.Column;
                edit.MoveTo(view.PlaceBeside(key == Key.Up ? -1 : 1, column), shift);
                edit.Column = column;
                break;
            case Key.Home or Key.End when !ctrl && View() is { } view: edit.MoveTo(view.LineEdge(end: key == Key.End), shift); break;
            case Key.Home or Key.End: edit.MoveTo(key == Key.End ? text.Length : 0, shift); break;
            case Key.A when ctrl: edit.Select(0, text.Length); break;
            case Key.C when ctrl: Copy(); break;
            case Key.X when ctrl:
                if (Copy() && !ReadOnly) Changed(edit.Insert(""));
                break;
            case Key.V when ctrl && !ReadOnly:
                // Empty when a picture was copied; the selection is not to go for that.
                if (Clipboard.Text is { Length: > 0 } copied) Changed(edit.Insert(copied));
                break;
            case Key.Z or Key.Y when ctrl && !ReadOnly: Changed(edit.Undo(again: shift || key == Key.Y)); break;
            case Key.Backspace when !ReadOnly: Changed(edit.Delete(ctrl ? edit.WordBefore() : Letters.Previous(text, edit.Caret))); break;
            case Key.Delete when !ReadOnly: Changed(edit.Delete(ctrl ? edit.WordAfter() : Letters.Next(text, edit.Caret))); break;
            case Key.Enter or Key.KeypadEnter when Kind == FieldKind.ManyLines && !ReadOnly && (shift || !EndsWithEnter): Changed(edit.Insert("\n")); break;
            case Key.Enter or Key.KeypadEnter:
                if (Keyboard.PressedRaw(key)) EndEdit();
                return false;
            default: return false;
        }
        Moved();
        return true;
    }

    /// <summary>The text is finished, as after Enter.</summary>
    public void EndEdit()
    {
        ended = true;
        if (!ReadOnly) onEndEdit.Invoke(edit.Text);
    }

    /// <summary>Nobody copies a hidden password.</summary>
    private bool Copy()
    {
        if (!edit.HasSelection || ShowsDots) return false;
        Clipboard.Text = edit.Selected;
        return true;
    }

    private void Changed(bool changed)
    {
        if (changed)
        {
            (Error, ended) = ("", false);
            onValueChanged.Invoke(edit.Text);
        }
        Moved();
    }

    private void Moved()
    {
        (blinkStart, caretShown) = (Time.Real, true);
        if (View() is { } view) view.ShowCaret();
    }
}
