using System.Text;

namespace Engine.Files;

/// <summary>Texts as people hand them over. Many editors of Chinese Windows still write GBK, and some UTF-16.</summary>
public static class TextBytes
{
    internal static readonly Encoding Chinese = CodePagesEncodingProvider.Instance.GetEncoding("GB18030")!;
    private static readonly Encoding[] Marked = [Encoding.UTF8, Encoding.UTF32, Encoding.Unicode, Encoding.BigEndianUnicode];

    /// <summary>Believes a byte-order mark, which is left out; without one it is UTF-8 if it can be, else GB18030, which holds GBK and GB2312.</summary>
    public static string Decode(ReadOnlySpan<byte> bytes)
    {
        foreach (var marked in Marked)
            if (bytes.StartsWith(marked.Preamble)) return marked.GetString(bytes[marked.Preamble.Length..]);
        return EncodingOf(bytes).GetString(bytes);
    }

    internal static Encoding EncodingOf(ReadOnlySpan<byte> unmarked) => System.Text.Unicode.Utf8.IsValid(unmarked) ? Encoding.UTF8 : Chinese;
}
