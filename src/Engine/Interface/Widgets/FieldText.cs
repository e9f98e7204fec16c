using System.Numerics;
using Engine.Input;
using SkiaSharp;

namespace Engine.Interface;

/// <summary>Draws what stands in a text field: the text, its selection, the caret and half-typed letters.</summary>
public sealed class FieldText : Graphic
{
    private const float DotStep = 16, CaretRoom = 2;

    private TextBlock? block;
    private string blockText = "";
    private float blockWidth;
    private Vector2 shift;

    public FieldText() => AcceptsPointers = false;

    /// <summary>Half of the caret's width, when it stands at either end.</summary>
    protected internal override float Overflow => CaretRoom;

    private InputField? Field() => Owner.GetAbove<InputField>();

    /// <summary>The letter before which a pointer stands.</summary>
    internal int IndexAt(PointerEvent pointer)
    {
        if (Owner.Driver is not Rect rect || Field() is not { } field) return 0;
        var at = pointer.In(rect) - new Vector2(rect.LocalMin.X, rect.LocalMax.Y);
        var (x, y) = (at.X + shift.X, -at.Y + shift.Y);
        if (!field.ShowsDots) return Block(field, rect.Size.X).IndexAt(x, y);
        var dots = Math.Max(0, (int)MathF.Round(x / DotStep));
        var index = 0;
        while (dots-- > 0 && index < field.Text.Length) index = Letters.Next(field.Text, index);
        return index;
    }

    /// <summary>The letter above or below another one.</summary>
    internal int IndexBeside(int index, int lines)
    {
        if (Owner.Driver is not Rect rect || Field() is not { } field) return index;
        var shown = Block(field, rect.Size.X);
        var caret = shown.Caret(index);
        var y = caret.Y + (lines + 0.5f) * 28;
        return y < 0 ? 0 : y > shown.Height ? field.Text.Length : shown.IndexAt(caret.X, y);
    }

    protected internal override void Paint(SKCanvas canvas, float width, float height)
    {
        if (Field() is not { } field) return;
        canvas.Save();
        canvas.ClipRect(new(-CaretRoom, 0, width + CaretRoom, height));
        var shown = Block(field, width);
        var manyLines = field.Kind == FieldKind.ManyLines;
        var (edit, half) = (field.Edit, field.Half);
        var caret = CaretPlace(field, shown, edit.Caret + (half.Text.Length > 0 ? half.Start : 0));
        Follow(field, caret, shown, width, height);
        canvas.Translate(-shift.X, manyLines ? -shift.Y : 0);
        var top = manyLines ? 0 : (height - 28) / 2;

        if (field.Text.Length == 0 && half.Text.Length == 0)
            TextBlock.Set(field.Placeholder, new TextLook(18, 28) { Color = Theme.ColorOf("text3"), MostLines = manyLines ? 0 : 1, Wrap = manyLines }, width).Draw(canvas, 0, top);
        if (edit.HasSelection && field.IsFocused)
            foreach (var part in Selection(field, shown, edit.Selection.From, edit.Selection.To))
                Brush.Fill(canvas, SKRect.Create(part.Left, part.Top + top, part.Width, part.Height), 3, Theme.ColorOf("accent 35%"));
        if (field.ShowsDots) Controls.PasswordDots(canvas, 0, top + 14, Letters.Count(field.Text, field.Text.Length), Theme.ColorOf(field.IsInteractable ? "text1" : "off"));
        else shown.Draw(canvas, 0, top);
        if (half.Text.Length > 0)
            foreach (var part in shown.Selection(edit.Caret, edit.Caret + half.Text.Length))
                Brush.Line(canvas, part.Left, part.Bottom + top - 2, part.Right, part.Bottom + top - 2, Theme.ColorOf("accent"), 1.5f);
        if (field.CaretShown && !field.ReadOnly) Brush.Fill(canvas, SKRect.Create(caret.X - 1, caret.Y + top + 3, 2, 22), 1, Theme.ColorOf("accent"));
        canvas.Restore();
        if (field.IsFocused) TellCaret(caret.X - shift.X, caret.Y - shift.Y + top);
    }

    private void TellCaret(float x, float y)
    {
        if (Owner.Driver is not Rect rect) return;
        var corner = Owner.PointToWorld(new(rect.LocalMin.X + x, rect.LocalMax.Y - y - 28, 0));
        var scale = Owner.WorldScale;
        TextInput.PlaceCaret(corner.X, corner.Y, 2 * scale.X, 28 * scale.Y);
    }

    /// <summary>Keeps the caret in sight when the text is longer than the field.</summary>
    private void Follow(InputField field, SKPoint caret, TextBlock shown, float width, float height)
    {
        var manyLines = field.Kind == FieldKind.ManyLines;
        var longest = field.ShowsDots ? Letters.Count(field.Text, field.Text.Length) * DotStep : shown.Width;
        shift.X = manyLines ? 0 : Math.Clamp(shift.X, MathF.Max(0, caret.X - width + 2), MathF.Max(0, MathF.Min(caret.X, MathF.Max(0, longest - width + 2))));
        shift.Y = manyLines ? Math.Clamp(shift.Y, MathF.Max(0, caret.Y + 28 - height), MathF.Max(0, caret.Y)) : 0;
    }

    private static SKPoint CaretPlace(InputField field, TextBlock shown, int index) =>
        field.ShowsDots ? new(Letters.Count(field.Text, index) * DotStep - (index > 0 ? 3 : 0), 0) : shown.Caret(index);

    private static IEnumerable<SKRect> Selection(InputField field, TextBlock shown, int from, int to) =>
        field.ShowsDots ? [new(Letters.Count(field.Text, from) * DotStep - 3, 0, Letters.Count(field.Text, to) * DotStep - 3, 28)] : shown.Selection(from, to);

    /// <summary>The text with the half-typed letters in their place.</summary>
    private TextBlock Block(InputField field, float width)
    {
        var text = field.ShowsDots ? "" : field.Half.Text.Length > 0 ? field.Text.Insert(field.Edit.Caret, field.Half.Text) : field.Text;
        var color = field.IsInteractable ? "text1" : "off";
        if (block is not null && blockText == text + color && blockWidth == width) return block;
        (blockText, blockWidth) = (text + color, width);
        return block = TextBlock.Set(text, new TextLook(18, 28) { Color = Theme.ColorOf(color), Wrap = field.Kind == FieldKind.ManyLines }, field.Kind == FieldKind.ManyLines ? width : float.PositiveInfinity);
    }
}
