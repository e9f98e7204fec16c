using System.Globalization;
using System.Numerics;
using Engine.Base;
using Engine.Rendering;

namespace Engine.Content.Shapes;

/// <summary>Shapes as scene files name them, such as "sphere" or "box 0.4 0.1 0.2 r0.01".</summary>
public static class ShapeText
{
    // Cutting an outline into triangles takes long for very many corners.
    private const int MostPoints = 500;

    private static readonly Dictionary<string, (string Form, Func<float[], float, Vector2[], Mesh?> Make)> Kinds = new()
    {
        ["box"] = ("box WIDTH HEIGHT DEPTH rRADIUS", (n, r, _) => n switch
        {
            [] => Shape.Box(Vector3.One, r),
            [var all] => Shape.Box(new(all), r),
            [var x, var y, var z] => Shape.Box(new(x, y, z), r),
            _ => null,
        }),
        ["sphere"] = ("sphere DIAMETER", (n, _, _) => n switch { [] => Shape.Sphere(1), [var d] => Shape.Sphere(d), _ => null }),
        ["cylinder"] = ("cylinder DIAMETER HEIGHT rRADIUS", (n, r, _) => n switch { [] => Shape.Cylinder(1, 1, r), [var d, var h] => Shape.Cylinder(d, h, r), _ => null }),
        ["capsule"] = ("capsule DIAMETER HEIGHT", (n, _, _) => n switch { [] => Shape.Capsule(1, 2), [var d, var h] => Shape.Capsule(d, h), _ => null }),
        ["plane"] = ("plane WIDTH DEPTH", (n, _, _) => n switch { [] => Shape.Plane(1, 1), [var w, var d] => Shape.Plane(w, d), _ => null }),
        ["quad"] = ("quad WIDTH HEIGHT", (n, _, _) => n switch { [] => Shape.Quad(1, 1), [var w, var h] => Shape.Quad(w, h), _ => null }),
        ["lathe"] = ("lathe RADIUS,HEIGHT RADIUS,HEIGHT ...", (n, _, p) => n.Length == 0 && p.Length >= 2 && Array.TrueForAll(p, point => point.X >= 0) ? Shape.Lathe(p) : null),
        ["extrude"] = ("extrude DEPTH X,Y X,Y X,Y ...", (n, _, p) => n is [var d] && p.Length >= 3 ? Shape.Extrude(p, d) : null),
    };

    /// <summary>The shape that a text names; a <see cref="FormatException"/> says what is wrong with it.</summary>
    public static Mesh Parse(string text)
    {
        var words = text.Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries);
        if (words.Length == 0 || !Kinds.TryGetValue(words[0], out var kind))
            throw new FormatException($"there is no shape \"{text}\"{Nearest.HintOrAll(words.FirstOrDefault(""), Kinds.Keys)}");
        var (numbers, points, radius) = (new List<float>(), new List<Vector2>(), 0f);
        foreach (var word in words.AsSpan(1))
        {
            var comma = word.IndexOf(',');
            if (comma > 0 && Number(word[..comma], out var x) && Number(word[(comma + 1)..], out var y)) points.Add(new(x, y));
            else if (word[0] == 'r' && Number(word[1..], out var r) && r >= 0) radius = r;
            else if (Number(word, out var size) && size > 0) numbers.Add(size);
            else throw Wrong();
        }
        if (points.Count > MostPoints) throw new FormatException($"\"{words[0]}\" takes at most {MostPoints} points");
        return kind.Make([.. numbers], radius, [.. points]) ?? throw Wrong();

        FormatException Wrong() => new($"\"{text}\" is not written as \"{kind.Form}\"");
    }

    private static bool Number(string text, out float number) =>
        float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out number) && MathF.Abs(number) < 1e6f;
}
