using System.Globalization;
using System.Text;
using Engine.Rendering;

namespace Engine.Interface;

/// <summary>A run of text with one style.</summary>
internal readonly record struct TextSpan(int Start, int Length, bool Bold, bool Italic, float Size, Color Color);

/// <summary>Takes the tags out of a text: "a &lt;b&gt;word&lt;/b&gt;" becomes "a word" with a bold run. What is no proper tag stays as it is.</summary>
internal static class RichText
{
    public static (string Text, List<TextSpan> Spans) Parse(string source, in TextLook look)
    {
        var spans = new List<TextSpan>();
        if (!look.Rich || !source.Contains('<')) return (source, [new(0, source.Length, look.Bold, false, look.Size, look.Color)]);

        var text = new StringBuilder(source.Length);
        var open = new Stack<(string Name, TextSpan Before)>();
        var ends = new Dictionary<string, int>();
        var style = new TextSpan(0, 0, look.Bold, false, look.Size, look.Color);
        for (var i = 0; i < source.Length;)
        {
            var end = source[i] == '<' ? source.IndexOf('>', i, Math.Min(64, source.Length - i)) : -1;
            if (end > i && Read(source.AsSpan(i + 1, end - i - 1), open, style) is { } next && (!next.Opens || HasEnd(next.Name, end)))
            {
                Close(text.Length);
                if (next.Opens) open.Push((next.Name, style));
                style = (next.Opens ? next.Style : open.Pop().Before) with { Start = text.Length };
                i = end + 1;
            }
            else text.Append(source[i++]);
        }
        Close(text.Length);
        if (spans.Count == 0) spans.Add(style with { Start = 0, Length = 0 });
        return (text.ToString(), spans);

        // Without its end it is no tag but a text that happens to look like one. Each is looked for once: a text may have a hundred thousand tags.
        bool HasEnd(string name, int from)
        {
            if (!ends.TryGetValue(name, out var at) || at < from) ends[name] = at = source.IndexOf($"</{name}>", from, StringComparison.OrdinalIgnoreCase) is >= 0 and var found ? found : int.MaxValue;
            return at < int.MaxValue;
        }

        void Close(int at)
        {
            if (at > style.Start) spans.Add(style with { Length = at - style.Start });
        }
    }

    private static (string Name, bool Opens, TextSpan Style)? Read(ReadOnlySpan<char> tag, Stack<(string Name, TextSpan)> open, TextSpan style)
    {
        if (tag.Length > 1 && tag[0] == '/')
            return open.Count > 0 && tag[1..].Equals(open.Peek().Name, StringComparison.OrdinalIgnoreCase) ? (open.Peek().Name, false, style) : null;
        var equals = tag.IndexOf('=');
        var name = (equals < 0 ? tag : tag[..equals]).ToString().ToLowerInvariant();
        var value = equals < 0 ? "" : tag[(equals + 1)..].Trim('"').ToString();
        TextSpan? next = name switch
        {
            "b" when equals < 0 => style with { Bold = true },
            "i" when equals < 0 => style with { Italic = true },
            "size" when float.TryParse(value, NumberStyles.Float, CultureInfo.InvariantCulture, out var size) && size is > 0 and < 1000 => style with { Size = size },
            "color" when Named(value) is { } color => style with { Color = color },
            _ => null,
        };
        return next is { } found ? (name, true, found) : null;
    }

    private static Color? Named(string value) => value.ToLowerInvariant() switch
    {
        "red" => new(1, 0, 0),
        "green" => new(0, 0.5f, 0),
        "lime" => new(0, 1, 0),
        "blue" => new(0, 0, 1),
        "yellow" => new(1, 0.92f, 0.016f),
        "cyan" => new(0, 1, 1),
        "orange" => new(1, 0.65f, 0),
        "white" => Color.White,
        "black" => Color.Black,
        "grey" or "gray" => new(0.5f, 0.5f, 0.5f),
        _ => Color.TryParse(value, out var color) ? color : null,
    };
}
