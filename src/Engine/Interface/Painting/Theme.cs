using Engine.Rendering;
using SkiaSharp;

namespace Engine.Interface;

/// <summary>The colours and text styles that the whole interface is made of, by the names that templates use.</summary>
public static class Theme
{
    private static readonly Dictionary<string, Color> Colors = new()
    {
        ["ink0"] = Graphics.Ground,
        ["ink1"] = Hex("#152026"),
        ["ink2"] = Hex("#1E2B32"),
        ["ink3"] = Hex("#2A3A42"),
        ["ink4"] = Hex("#3A4D56"),
        ["panel"] = Hex("#152026", 0.96f),
        ["bar"] = Hex("#152026", 0.94f),
        ["cover"] = Hex("#0D1519", 0.78f),
        ["hair"] = Hex("#E8F4F4", 0.10f),
        ["edge"] = Hex("#E8F4F4", 0.20f),
        ["control"] = Hex("#6F8389"),
        ["text1"] = Hex("#F1F6F5"),
        ["text2"] = Hex("#B9C7C9"),
        ["text3"] = Hex("#93A4A8"),
        ["off"] = Hex("#6B7D82"),
        ["iconOff"] = Hex("#5A6C72"),
        ["accent"] = Hex("#62D5D1"),
        ["accentHover"] = Hex("#8BE5E1"),
        ["accentPressed"] = Hex("#44B5B2"),
        ["onAccent"] = Hex("#04282A"),
        ["accentSoft"] = Hex("#62D5D1", 0.15f),
        ["ok"] = Hex("#9CDC74"),
        ["onOk"] = Hex("#13270A"),
        ["okSoft"] = Hex("#9CDC74", 0.14f),
        ["warn"] = Hex("#F7C566"),
        ["warnSoft"] = Hex("#F7C566", 0.14f),
        ["err"] = Hex("#FF9585"),
        ["onErr"] = Hex("#3A0E07"),
        ["errSoft"] = Hex("#FF9585", 0.14f),
        ["errHover"] = Hex("#FF9585", 0.22f),
        ["errPressed"] = Hex("#FF9585", 0.08f),
        ["close"] = Hex("#B23A2A"),
        ["selected"] = Hex("#1D3439"),
        ["rightOption"] = Hex("#24352A"),
        ["wrongOption"] = Hex("#38292A"),
        ["markOpen"] = Hex("#4B5E66"),
        ["markRest"] = Hex("#3A4D56"),
        ["markFine"] = Hex("#5D7077"),
        ["markRuler"] = Hex("#64787F"),
        ["numberEdge"] = Hex("#D5DEDF"),
        ["heat2"] = Hex("#2C5158"),
        ["heat3"] = Hex("#3B7C80"),
        ["heat4"] = Hex("#4FABA9"),
        ["heat5"] = Hex("#7FE0DB"),
        ["paper"] = Hex("#F8F9F7"),
        ["paper2"] = Hex("#EBEEEC"),
        ["paperLine"] = Hex("#CFD6D5"),
        ["pText1"] = Hex("#1A2529"),
        ["pText2"] = Hex("#526368"),
        ["pAccent"] = Hex("#0A6F72"),
        ["pOk"] = Hex("#35701B"),
        ["pErr"] = Hex("#B5301C"),
        ["pWarn"] = Hex("#7D5200"),
        ["pControl"] = Hex("#8A9A9D"),
        ["pOutline"] = Hex("#5D6F74"),
        ["pSelected"] = Hex("#E0F0EE"),
        ["pRightOption"] = Hex("#DDEBD3"),
        ["pWrongOption"] = Hex("#F6E2DE"),
        ["tip"] = Hex("#F1F6F5"),
        ["onTip"] = Hex("#142025"),
        ["outline"] = Hex("#FFD84A"),
        ["tileBlue"] = Hex("#D6D9E6"),
        ["onTileBlue"] = Hex("#2E3A63"),
        ["tileRed"] = Hex("#E7CFC6"),
        ["onTileRed"] = Hex("#6B2C1A"),
        ["tileGreen"] = Hex("#C9DDBE"),
        ["onTileGreen"] = Hex("#2B4C18"),
        ["tileSand"] = Hex("#E9D9B8"),
        ["onTileSand"] = Hex("#5A4310"),
        ["tileTeal"] = Hex("#BFD8D6"),
        ["onTileTeal"] = Hex("#0F4A4D"),
        ["white"] = Color.White,
        ["black"] = Color.Black,
        ["none"] = Color.Clear,
    };

    private static readonly Dictionary<string, TextLook> Styles = new()
    {
        ["note"] = new(16, 24),
        ["body"] = new(18, 28),
        ["strong"] = new(18, 28, true),
        ["title"] = new(20, 28, true),
        ["question"] = new(22, 34, true),
        ["heading"] = new(28, 40, true),
        ["message"] = new(20, 32),
        ["tag"] = new(18, 24),
        ["tip"] = new(16, 22),
        ["figure"] = new(26, 34, true),
        ["figureLarge"] = new(30, 38, true),
        ["score"] = new(56, 60, true),
    };

    /// <summary>What logic means by a pure colour, and how it is shown on dark and on light ground.</summary>
    private static readonly (Color Pure, string Ink, string Paper)[] Signals =
    [
        (new(0, 1, 0), "ok", "pOk"), (new(0, 1, 0, 0.25f), "rightOption", "pRightOption"), (new(0, 1, 1), "accent", "pAccent"), (new(1, 1, 1), "text1", "pText1"),
        (new(1, 0, 0), "err", "pErr"), (new(0, 0.5f, 0), "ok", "pOk"), (new(1, 0.92f, 0.016f), "text1", "pText1"), (new(0.78f, 1, 1), "accent", "pAccent"),
        (new(0.25f, 0.25f, 0.25f), "text1", "pText1"), (new(0.5f, 0.5f, 0.5f), "text3", "pText2"),
    ];

    public static IEnumerable<string> ColorNames => Colors.Keys;

    /// <summary>A colour by its token, "token 50%" for a fainter one, or written as a value.</summary>
    public static bool TryColor(string name, out Color color)
    {
        var space = name.IndexOf(' ');
        if (Colors.TryGetValue(space < 0 ? name : name[..space], out color))
        {
            if (space < 0) return true;
            if (!name.EndsWith('%') || !float.TryParse(name.AsSpan(space, name.Length - space - 1), out var percent)) return false;
            color = color with { A = color.A * percent / 100 };
            return true;
        }
        return Color.TryParse(name, out color);
    }

    public static Color ColorOf(string name) => TryColor(name, out var color) ? color : Color.White;

    public static bool TryStyle(string name, out TextLook style) => Styles.TryGetValue(name, out style);

    public static IEnumerable<string> StyleNames => Styles.Keys;

    /// <summary>The readable form of a colour that logic set as a signal; any other colour stays as it is.</summary>
    public static Color Signal(Color set, bool onPaper)
    {
        foreach (var (pure, ink, paper) in Signals)
            if (MathF.Abs(set.R - pure.R) + MathF.Abs(set.G - pure.G) + MathF.Abs(set.B - pure.B) + MathF.Abs(set.A - pure.A) < 0.05f)
                return ColorOf(onPaper ? paper : ink);
        // On the way from empty to full.
        if (set is { B: 0, A: 1 } && MathF.Abs(set.R + set.G - 1) < 0.01f)
        {
            Color empty = ColorOf(onPaper ? "pOk" : "ok") * set.G, full = ColorOf(onPaper ? "pErr" : "err") * set.R;
            return new(empty.R + full.R, empty.G + full.G, empty.B + full.B);
        }
        return set;
    }

    internal static SKColor ToSkia(this Color color) =>
        new(Byte(color.R), Byte(color.G), Byte(color.B), Byte(color.A));

    private static byte Byte(float value) => (byte)Math.Clamp(value * 255 + 0.5f, 0, 255);

    private static Color Hex(string text, float alpha = 1)
    {
        Color.TryParse(text, out var color);
        return color with { A = alpha };
    }
}
