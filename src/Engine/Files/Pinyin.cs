using System.Globalization;

namespace Engine.Files;

/// <summary>How Chinese characters are read aloud and with how many strokes they are written.</summary>
public static class Pinyin
{
    private static readonly Lazy<Dictionary<char, (string[] Readings, byte Strokes)>> Table = new(Load);

    /// <summary>All readings of a character, the usual one first, as ZHONG1: capital letters (V for ü) and the tone, 5 for none. Empty for what is no Chinese character.</summary>
    public static IReadOnlyList<string> Readings(char character) => Table.Value.TryGetValue(character, out var entry) ? entry.Readings : [];

    /// <summary>The number of strokes of a character; 0 for what is no Chinese character.</summary>
    public static int Strokes(char character) => Table.Value.TryGetValue(character, out var entry) ? entry.Strokes : 0;

    private static Dictionary<char, (string[], byte)> Load()
    {
        var table = new Dictionary<char, (string[] Readings, byte Strokes)>(27_000);
        using var lines = new StreamReader(typeof(Pinyin).Assembly.GetManifestResourceStream("pinyin.txt")!);
        // First a line for each set of readings, then one for each number of strokes, both with the characters at their end.
        while (lines.ReadLine() is { } line)
        {
            if (line[0] == '#') continue;
            var words = line.Split(' ');
            if (byte.TryParse(words[0], CultureInfo.InvariantCulture, out var strokes))
            {
                foreach (var character in words[^1]) table[character] = (table[character].Readings, strokes);
            }
            else
            {
                var readings = words[..^1];
                foreach (var character in words[^1]) table[character] = (readings, 0);
            }
        }
        return table;
    }
}
