namespace Engine.Interface;

/// <summary>A text with a caret and a selection, and the ways in which keys change them. Knows nothing of drawing.</summary>
internal sealed class TextEdit
{
    private const int MostSteps = 200;

    private readonly List<(string Text, int Anchor, int Caret)> before = [], after = [];

    /// <summary>Where the next letter must go to be undone together with the last one.</summary>
    private int typedTo = -1;

    public string Text { get; private set; } = "";

    /// <summary>Where the next letter goes.</summary>
    public int Caret { get; private set; }

    /// <summary>The other end of the selection; equal to the caret when nothing is selected.</summary>
    public int Anchor { get; private set; }

    /// <summary>The caret stands at the end of a broken line and not before the same letter on the next.</summary>
    public bool AtLineEnd { get; set; }

    /// <summary>The place across to which the caret returns when it goes up and down through shorter lines.</summary>
    public float? Column { get; set; }

    /// <summary>The most letters; 0 for any number.</summary>
    public int Limit { get; set; }

    /// <summary>Keeps line breaks; otherwise they become blanks.</summary>
    public bool ManyLines { get; set; }

    public (int From, int To) Selection => (Math.Min(Caret, Anchor), Math.Max(Caret, Anchor));
    public bool HasSelection => Caret != Anchor;
    public string Selected => Text[Selection.From..Selection.To];

    /// <summary>What was typed before is forgotten: it may have been a password.</summary>
    public void Set(string text)
    {
        before.Clear();
        after.Clear();
        typedTo = -1;
        Text = Clean(text);
        if (Limit > 0 && Text.Length > Limit) Text = Text[..Whole(Text, Limit)];
        Caret = Anchor = Text.Length;
    }

    public void Select(int anchor, int caret)
    {
        (Anchor, Caret) = (Math.Clamp(anchor, 0, Text.Length), Math.Clamp(caret, 0, Text.Length));
        (Column, AtLineEnd) = (null, false);
    }

    /// <summary>Moves the caret; with "extend" the selection grows instead of being left.</summary>
    public void MoveTo(int index, bool extend) => Select(extend ? Anchor : index, index);

    public void MoveTo((int Index, bool AtLineEnd) place, bool extend)
    {
        MoveTo(place.Index, extend);
        AtLineEnd = place.AtLineEnd;
    }

    /// <summary>Puts a text in place of the selection; false when nothing changed.</summary>
    public bool Insert(string text) => Replace(text, (Text, Anchor, Caret));

    /// <summary>Takes the last change back, or makes one again that was taken back; false when there is none.</summary>
    public bool Undo(bool again)
    {
        var (from, to) = again ? (after, before) : (before, after);
        if (from.Count == 0) return false;
        to.Add((Text, Anchor, Caret));
        (Text, var anchor, var caret) = from[^1];
        from.RemoveAt(from.Count - 1);
        Select(anchor, caret);
        typedTo = -1;
        return true;
    }

    private bool Replace(string text, (string Text, int Anchor, int Caret) old)
    {
        text = Clean(text);
        var (from, to) = Selection;
        if (Limit > 0) text = text[..Whole(text, Math.Clamp(Limit - (Text.Length - (to - from)), 0, text.Length))];
        if (text.Length == 0 && from == to) return false;
        // A word is one step, not each of its letters.
        var typed = text.Length == 1 && from == to;
        if (!typed || from != typedTo || text[0] == ' ') before.Add(old);
        if (before.Count > MostSteps) before.RemoveAt(0);
        after.Clear();
        typedTo = typed ? from + 1 : -1;
        Text = string.Concat(Text.AsSpan(0, from), text, Text.AsSpan(to));
        Select(from + text.Length, from + text.Length);
        AtLineEnd = text.Length > 0; // the caret stays behind what was typed
        return true;
    }

    /// <summary>Removes the selection, or what lies between the caret and another place.</summary>
    public bool Delete(int towards)
    {
        var old = (Text, Anchor, Caret);
        if (!HasSelection) Anchor = Math.Clamp(towards, 0, Text.Length);
        return Replace("", old);
    }

    /// <summary>The begin of the word before the caret.</summary>
    public int WordBefore()
    {
        var at = Caret;
        while (at > 0 && !IsLetter(Text[at - 1])) at--;
        while (at > 0 && IsLetter(Text[at - 1])) at--;
        return at;
    }

    public int WordAfter()
    {
        var at = Caret;
        while (at < Text.Length && IsLetter(Text[at])) at++;
        while (at < Text.Length && !IsLetter(Text[at])) at++;
        return at;
    }

    /// <summary>Selects the word at a place, as a double click does.</summary>
    public void SelectWord(int index)
    {
        var (from, to) = (index, index);
        while (from > 0 && IsLetter(Text[from - 1])) from--;
        while (to < Text.Length && IsLetter(Text[to])) to++;
        Select(from, to);
    }

    private string Clean(string text)
    {
        if (!text.AsSpan().ContainsAnyInRange('\0', '\x1F')) return text;
        // Titles copied from slides break their lines with \v.
        text = text.Replace("\r\n", "\n").Replace('\r', '\n').Replace('\v', '\n').Replace('\t', ' ');
        if (!ManyLines) text = text.TrimEnd('\n').Replace('\n', ' ');
        return string.Concat(text.Where(sign => sign == '\n' || !char.IsControl(sign)));
    }

    /// <summary>A length that does not cut a letter of two parts in half.</summary>
    private static int Whole(string text, int length) => length > 0 && length < text.Length && char.IsLowSurrogate(text[length]) ? length - 1 : length;

    private static bool IsLetter(char sign) => char.IsLetterOrDigit(sign) || char.IsSurrogate(sign) || sign == '_';
}
