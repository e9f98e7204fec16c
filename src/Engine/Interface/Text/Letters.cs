using System.Globalization;

namespace Engine.Interface;

/// <summary>Steps through a text by what a reader takes for one letter, which can have several parts.</summary>
internal static class Letters
{
    public static int Next(string text, int index) => index >= text.Length ? text.Length : index + StringInfo.GetNextTextElementLength(text, index);

    public static int Previous(string text, int index)
    {
        if (index <= 0) return 0;
        // Letters are short; walking from a little before is enough to meet the right border.
        var at = Math.Max(0, index - 16);
        if (at > 0 && char.IsLowSurrogate(text[at])) at--;
        for (var next = Next(text, at); next < index; next = Next(text, at)) at = next;
        return at;
    }

    public static int Count(string text, int length)
    {
        var count = 0;
        length = Math.Min(length, text.Length);
        for (var at = 0; at < length; at = Next(text, at)) count++;
        return count;
    }
}
