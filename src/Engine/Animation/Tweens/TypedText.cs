using System.Numerics;
using System.Text;
using System.Text.RegularExpressions;

namespace Engine.Animation.Tweens;

/// <summary>A text that appears letter by letter. Its tags are there from the start, so no half of one is ever seen.</summary>
internal sealed partial class TypedText : AnimatedValue
{
    private static readonly object Typing = new();

    private readonly string text;
    private readonly Action<string> set;
    private int shown = -1;

    public TypedText(string text, Action<string> set)
    {
        this.text = text;
        this.set = set;
        Root = Typing;
        Letters = Cut(text, int.MaxValue).Letters;
    }

    public int Letters { get; }

    internal override Vector4 Read(object target) => default;

    internal override void Write(object target, Vector4 value)
    {
        var letters = (int)value.X;
        if (letters == shown) return;
        shown = letters;
        set(letters >= Letters ? text : Cut(text, letters).Text);
    }

    internal override bool Same(Vector4 a, Vector4 b) => false;

    internal static (string Text, int Letters) Cut(string text, int most)
    {
        var cut = new StringBuilder();
        var letters = 0;
        for (var i = 0; i < text.Length;)
        {
            if (text[i] == '<' && Tag().Match(text, i) is { Success: true } tag)
            {
                cut.Append(tag.ValueSpan);
                i += tag.Length;
                continue;
            }
            var length = char.IsSurrogatePair(text, i) ? 2 : 1;
            if (letters < most)
            {
                cut.Append(text, i, length);
                letters++;
            }
            i += length;
        }
        return (cut.ToString(), letters);
    }

    [GeneratedRegex(@"\G</?(b|i|color|size)(=[^<>]*)?>", RegexOptions.IgnoreCase)]
    private static partial Regex Tag();
}
