using System.Globalization;
using System.Numerics;

namespace Engine.Rendering;

/// <summary>A colour as screens and authors write it (gamma-coded, not premultiplied); values above 1 glow.</summary>
public readonly record struct Color(float R, float G, float B, float A = 1)
{
    public static readonly Color White = new(1, 1, 1);
    public static readonly Color Black = new(0, 0, 0);
    public static readonly Color Clear = new(0, 0, 0, 0);

    public Color WithAlpha(float alpha) => this with { A = alpha };

    /// <summary>Red, green, blue without touching alpha.</summary>
    public static Color operator *(Color color, float factor) => new(color.R * factor, color.G * factor, color.B * factor, color.A);

    public static Color operator *(Color a, Color b) => new(a.R * b.R, a.G * b.G, a.B * b.B, a.A * b.A);

    /// <summary>As light adds up: what shaders reckon with and model files hold. Alpha is no light and stays.</summary>
    public Vector4 ToLinear() => new(Linear(R), Linear(G), Linear(B), A);

    public static Color FromLinear(Vector4 light) => new(Coded(light.X), Coded(light.Y), Coded(light.Z), light.W);

    private static float Linear(float c) => c <= 0.04045f ? c / 12.92f : MathF.Pow((c + 0.055f) / 1.055f, 2.4f);

    private static float Coded(float c) => c <= 0.0031308f ? c * 12.92f : 1.055f * MathF.Pow(c, 1 / 2.4f) - 0.055f;

    /// <summary>Reads "#RRGGBB", "#RRGGBBAA" or three or four numbers from 0 to 1 (and above).</summary>
    public static bool TryParse(string text, out Color color)
    {
        color = default;
        text = text.Trim();
        if (text.StartsWith('#'))
        {
            if (text.Length is not (7 or 9) ||
                !uint.TryParse(text.AsSpan(1), NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out var value)) return false;
            if (text.Length == 7) value = value << 8 | 0xFF;
            color = new((value >> 24) / 255f, (value >> 16 & 0xFF) / 255f, (value >> 8 & 0xFF) / 255f, (value & 0xFF) / 255f);
            return true;
        }
        var parts = text.Split([' ', ','], StringSplitOptions.RemoveEmptyEntries);
        if (parts.Length is not (3 or 4)) return false;
        Span<float> numbers = [0, 0, 0, 1];
        for (var i = 0; i < parts.Length; i++)
            if (!float.TryParse(parts[i], NumberStyles.Float, CultureInfo.InvariantCulture, out numbers[i])) return false;
        color = new(numbers[0], numbers[1], numbers[2], numbers[3]);
        return true;
    }
}
