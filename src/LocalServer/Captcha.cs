/*
 * Makes a random four-digit text and draws it into an uncompressed picture kept in memory. Draw
 * fills one grey byte per dot, stamps enlarged digits over the noise, and hands the array to
 * Bitmap, which relies on the same Width and Height.
 */
using System.Buffers.Binary;
using System.Security.Cryptography;

namespace LocalServer;

/// <summary>Four digits that only people should be able to read, as a picture.</summary>
public static class Captcha
{
    private const int Width = 120, Height = 44, Scale = 4;

    /// <summary>Five rows of three dots for each digit.</summary>
    private static readonly string[] Digits =
    [
        "111101101101111", "010110010010111", "111001111100111", "111001111001111", "101101111001001",
        "111100111001111", "111100111101111", "111001010010010", "111101111101111", "111101111001111",
    ];

    public static string NewText() => RandomNumberGenerator.GetString("0123456789", 4);

    public static byte[] Draw(string text)
    {
        var random = new Random();
        var dots = new byte[Width * Height];
        for (var i = 0; i < dots.Length; i++) dots[i] = (byte)(random.Next(12) == 0 ? 150 : 245);
        for (var place = 0; place < text.Length; place++)
        {
            // With four digits everything stays inside: left is at most 14 + 75 + 3 = 92, and the
            // last dot lies at 92 + 11 + 2 = 105 of 120. A fifth digit could run over into the
            // next row.
            var (left, top) = (14 + place * 25 + random.Next(-3, 4), 12 + random.Next(-6, 7));
            for (var y = 0; y < 5 * Scale; y++)
                for (var x = 0; x < 3 * Scale; x++)
                    if (Digits[text[place] - '0'][y / Scale * 3 + x / Scale] == '1') dots[(top + y) * Width + left + x + y / 8] = 40;
        }
        return Bitmap(dots);
    }

    /// <summary>The simplest of all picture files: a head, then the rows from below.</summary>
    private static byte[] Bitmap(byte[] grey)
    {
        const int head = 54;
        var file = new byte[head + Width * Height * 3];
        "BM"u8.CopyTo(file);
        // Rows need no filling bytes only because 120 * 3 = 360 is divisible by 4; another Width
        // may break that.
        foreach (var (place, value) in ((int, int)[])[(2, file.Length), (10, head), (14, 40), (18, Width), (22, Height), (26, 1 | 24 << 16)])
            BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(place), value);
        for (var y = 0; y < Height; y++)
            for (var x = 0; x < Width; x++)
                file.AsSpan(head + ((Height - 1 - y) * Width + x) * 3, 3).Fill(grey[y * Width + x]);
        return file;
    }
}
