using System.Numerics;
using Engine.Input;
using SkiaSharp;

namespace Engine.Interface;

/// <summary>Draws what stands in a text field: the text, its selection, the caret and half-typed letters.</summary>
public sealed class FieldText : Graphic
{
    private const float DotStep = 16, CaretRoom = 2, LineHeight = 28;

    /// <summary>Units that a notch of the wheel moves a text of several lines.</summary>
    private const float Notch = 3 * LineHeight;

    private TextBlock? block;
    private string blockText = "";
    private float blockWidth;
    private Vector2 shift;
    private bool followsCaret = true;

    public FieldText() => AcceptsPointers = false;

    /// <summary>The caret's width, when it stands behind the last letter that fits.</summary>
    protected internal override float Overflow => CaretRoom;

    /// <summary>Whether there are more lines than the field shows.</summary>
    internal bool IsLonger => Owner.Driver is Rect rect && Field() is { } typed && Shown(typed).Height > rect.Size.Y;

    internal void ScrollBy(float notches)
    {
        followsCaret = false;
        shift.Y += notches * Notch;
        Repaint();
    }

    /// <summary>Brings the caret back into sight.</summary>
    internal void ShowCaret()
    {
        followsCaret = true;
        Repaint();
    }

    private InputField? Field() => Owner.GetAbove<InputField>();

    /// <summary>The letter before which a pointer stands, and whether that is at the end of a broken line.</summary>
    internal (int Index, bool AtLineEnd) PlaceAt(PointerEvent pointer)
    {
        if (Owner.Driver is not Rect rect || Field() is not { } field) return default;
        var at = pointer.In(rect) - new Vector2(rect.LocalMin.X, rect.LocalMax.Y);
        var (x, y) = (at.X + shift.X, -at.Y + shift.Y);
        if (!field.ShowsDots) return PlaceAt(field, x, y);
        var dots = Math.Max(0, (int)MathF.Round(x / DotStep));
        var index = 0;
        while (dots-- > 0 && index < field.Text.Length) index = Letters.Next(field.Text, index);
        return (index, false);
    }

    /// <summary>How far from the left the caret stands.</summary>
    internal float Column => Field() is { } typed ? Caret(typed).X : 0;

    /// <summary>The place above or below the caret, so far from the left.</summary>
    internal (int Index, bool AtLineEnd) PlaceBeside(int lines, float column)
    {
        if (Field() is not { } field) return default;
        var y = Caret(field).Y + (lines + 0.5f) * LineHeight;
        return y < 0 ? (0, false) : y > Shown(field).Height ? (field.Text.Length, false) : PlaceAt(field, column, y);
    }

    /// <summary>The begin or the end of the caret's line.</summary>
    internal (int Index, bool AtLineEnd) LineEdge(bool end)
    {
        if (Field() is not { } field) return default;
        if (field.Kind != FieldKind.ManyLines) return (end ? field.Text.Length : 0, false);
        return PlaceAt(field, end ? float.MaxValue : float.MinValue, Caret(field).Y + LineHeight / 2);
    }

    private (int Index, bool AtLineEnd) PlaceAt(InputField field, float x, float y)
    {
        var shown = Shown(field);
        var index = shown.IndexAt(x, y);
        return (index, shown.Caret(index).Y > y);
    }

    private SKPoint Caret(InputField field) => Shown(field).Caret(field.Edit.Caret, field.Edit.AtLineEnd);

    private TextBlock Shown(InputField field) => Block(field, Owner.Driver is Rect rect ? rect.Size.X : 0);

    protected internal override void Paint(SKCanvas canvas, float width, float height)
    {
        if (Field() is not { } field) return;
        canvas.Save();
        canvas.ClipRect(new(-CaretRoom, 0, width + CaretRoom, height));
        var shown = Block(field, width);
        var manyLines = field.Kind == FieldKind.ManyLines;
        var (edit, half) = (field.Edit, field.Half);
        var caret = field.ShowsDots ? CaretAmongDots(field, edit.Caret + half.Start) : half.Text.Length > 0 ? shown.Caret(edit.Caret + half.Start) : Caret(field);
        Follow(field, caret, shown, width, height);
        canvas.Translate(-shift.X, manyLines ? -shift.Y : 0);
        var top = manyLines ? 0 : (height - LineHeight) / 2;

        if (field.Text.Length == 0 && half.Text.Length == 0)
            TextBlock.Set(field.Placeholder, new TextLook(18, 28) { Color = Theme.ColorOf("text3"), MostLines = manyLines ? 0 : 1, Wrap = manyLines }, width).Draw(canvas, 0, top);
        if (edit.HasSelection && field.IsFocused)
            foreach (var part in Selection(field, shown, edit.Selection.From, edit.Selection.To))
                Brush.Fill(canvas, SKRect.Create(part.Left, part.Top + top, part.Width, part.Height), 3, Theme.ColorOf("accent 35%"));
        if (field.ShowsDots) Controls.PasswordDots(canvas, 0, top + 14, Dots(field, int.MaxValue), Theme.ColorOf(field.LooksLocked ? "off" : "text1"));
        else shown.Draw(canvas, 0, top);
        if (half.Text.Length > 0)
            foreach (var part in Selection(field, shown, edit.Caret, edit.Caret + half.Text.Length))
                Brush.Line(canvas, part.Left, part.Bottom + top - 2, part.Right, part.Bottom + top - 2, Theme.ColorOf("accent"), 1.5f);
        if (field.CaretShown && !field.ReadOnly) Brush.Fill(canvas, SKRect.Create(caret.X, caret.Y + top + 3, 2, 22), 1, Theme.ColorOf("accent"));
        canvas.Restore();
        if (field.IsFocused) TellCaret(caret.X - shift.X, caret.Y - shift.Y + top);
    }

    private void TellCaret(float x, float y)
    {
        // An input method shows nothing in the world.
        if (Owner.Driver is not Rect rect || Owner.GetAbove<Canvas>() is { InWorld: true }) return;
        var corner = Owner.PointToWorld(new(rect.LocalMin.X + x, rect.LocalMax.Y - y - 28, 0));
        var scale = Owner.WorldScale;
        TextInput.PlaceCaret(corner.X, corner.Y, 2 * scale.X, 28 * scale.Y);
    }

    /// <summary>Keeps the caret in sight when the text is longer than the field; without one, its beginning.</summary>
    private void Follow(InputField field, SKPoint caret, TextBlock shown, float width, float height)
    {
        var manyLines = field.Kind == FieldKind.ManyLines;
        var longest = field.ShowsDots ? Dots(field, int.MaxValue) * DotStep : shown.Width;
        shift.X = manyLines || !field.IsFocused ? 0 : Within(shift.X, caret.X - width + 2, MathF.Min(caret.X, longest - width + 2));
        if (!manyLines) shift.Y = 0;
        else if (field.IsFocused && followsCaret) shift.Y = Within(shift.Y, caret.Y + LineHeight - height, caret.Y);
        else shift.Y = Within(shift.Y, 0, shown.Height - height);

        // In a field too small for a letter the limits are crossed.
        static float Within(float value, float least, float most) => MathF.Max(0, MathF.Max(least, MathF.Min(value, most)));
    }

    private static SKPoint CaretAmongDots(InputField field, int index) => new(Dots(field, index) * DotStep - (index > 0 ? 3 : 0), 0);

    private static IEnumerable<SKRect> Selection(InputField field, TextBlock shown, int from, int to) =>
        field.ShowsDots ? [new(Dots(field, from) * DotStep - 3, 0, Dots(field, to) * DotStep - 3, LineHeight)] : shown.Selection(from, to);

    /// <summary>How many dots stand before a letter of a password.</summary>
    private static int Dots(InputField field, int index) => Letters.Count(WithHalf(field), index);

    private static string WithHalf(InputField field) => field.Half.Text.Length > 0 ? field.Text.Insert(field.Edit.Caret, field.Half.Text) : field.Text;

    /// <summary>The text with the half-typed letters in their place.</summary>
    private TextBlock Block(InputField field, float width)
    {
        var text = field.ShowsDots ? "" : WithHalf(field);
        var color = field.LooksLocked ? "off" : "text1";
        if (block is not null && blockText == text + color + field.Bold && blockWidth == width) return block;
        (blockText, blockWidth) = (text + color + field.Bold, width);
        return block = TextBlock.Set(text, new TextLook(18, 28, field.Bold) { Color = Theme.ColorOf(color), Wrap = field.Kind == FieldKind.ManyLines }, field.Kind == FieldKind.ManyLines ? width : float.PositiveInfinity);
    }
}
