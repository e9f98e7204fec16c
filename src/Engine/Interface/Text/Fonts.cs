using System.Collections.Concurrent;
using System.Text;
using Engine.Base;
using SkiaSharp;

namespace Engine.Interface;

/// <summary>The faces that all text is set in: the machine's Chinese font, and others for signs that it lacks.</summary>
public static class Fonts
{
    private static readonly string[] Wanted =
        ["Noto Sans CJK SC", "Source Han Sans SC", "Source Han Sans CN", "Microsoft YaHei", "PingFang SC", "WenQuanYi Zen Hei", "WenQuanYi Micro Hei"];

    private static readonly Lock Gate = new();
    private static readonly ConcurrentDictionary<(SKTypeface Usual, int Sign, bool Bold), SKTypeface> Faces = [];
    private static SKTypeface? regular, bold;

    /// <summary>Fonts that come along with the program, for machines that have none.</summary>
    private static readonly string Shipped = Path.Combine(AppContext.BaseDirectory, "fonts");

    /// <summary>Whether the machine itself can show Chinese, where others than us draw the text.</summary>
    public static bool MachineHasChinese
    {
        get
        {
            using var face = SKFontManager.Default.MatchCharacter(null, SKFontStyle.Normal, ["zh-CN"], '中');
            return face is not null;
        }
    }

    /// <summary>A font file to use in place of the machine's; set before the first text.</summary>
    public static string? File { get; set; }

    public static SKTypeface Face(bool isBold)
    {
        lock (Gate)
        {
            if (regular is null) Find();
            return isBold ? bold! : regular!;
        }
    }

    /// <summary>The face to set a sign in: the usual one, or another that has it.</summary>
    internal static SKTypeface FaceFor(Rune sign, bool isBold) => FaceFor(sign, Face(isBold), isBold);

    /// <summary>Some Chinese fonts lack even letters and digits.</summary>
    internal static SKTypeface FaceFor(Rune sign, SKTypeface usual, bool isBold) => sign.Value < ' ' ? usual : Faces.GetOrAdd((usual, sign.Value, isBold), static key =>
    {
        using var font = new SKFont(key.Usual);
        if (font.ContainsGlyph(key.Sign)) return key.Usual;
        // "zh-Hans" would answer with the Japanese shapes.
        return SKFontManager.Default.MatchCharacter(null, key.Bold ? SKFontStyle.Bold : SKFontStyle.Normal, ["zh-CN"], key.Sign) ?? key.Usual;
    });

    /// <summary>Any face that has a sign. Windows looks only into those of its own list, which some machines lack though they have others.</summary>
    internal static SKTypeface? Installed(int sign)
    {
        foreach (var family in SKFontManager.Default.FontFamilies)
        {
            if (SKFontManager.Default.MatchFamily(family, SKFontStyle.Normal) is not { } face) continue;
            using var font = new SKFont(face);
            if (font.ContainsGlyph(sign)) return face;
        }
        return null;
    }

    /// <summary>A file may hold several faces, and the first is then mostly the one with Japanese shapes.</summary>
    private static SKTypeface? FromFile(string file)
    {
        var first = SKTypeface.FromFile(file, 0);
        for (int i = 1; first is not null && SKTypeface.FromFile(file, i) is { } face; i++)
            if (face.FamilyName.EndsWith(" SC", StringComparison.Ordinal)) return face;
        return first;
    }

    private static void Find()
    {
        if (File is not null)
        {
            bold = regular = FromFile(File);
            if (regular is not null) return;
            Log.Error($"The font {File} cannot be read; the machine's own is used");
        }
        foreach (var name in Wanted)
        {
            using var styles = SKFontManager.Default.GetFontStyles(name);
            if (styles.Count == 0) continue;
            regular = SKFontManager.Default.MatchFamily(name, SKFontStyle.Normal);
            bold = SKFontManager.Default.MatchFamily(name, SKFontStyle.Bold) ?? regular;
            if (regular is not null) return;
        }
        if (Directory.Exists(Shipped))
        {
            regular = FromFile(Directory.GetFiles(Shipped, "Regular.*")[0]);
            bold = FromFile(Directory.GetFiles(Shipped, "Bold.*")[0]) ?? regular;
            if (regular is not null) return;
        }
        regular = SKFontManager.Default.MatchCharacter(null, SKFontStyle.Normal, ["zh-CN"], '中') ?? Installed('中');
        if (regular is null)
        {
            Log.Warn("This machine has no Chinese font; Chinese text cannot be read until one is installed, such as Noto Sans CJK");
            regular = SKTypeface.Default;
        }
        bold = regular;
    }
}
