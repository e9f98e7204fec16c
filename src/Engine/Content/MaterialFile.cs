/*
 * Builds a Material from the attributes of one XML element and registers the loaders for textures
 * and sprites. Load finds the shader first, creates the material with it and then applies the
 * attributes one after the other. Pictures named there go through TextureOf to Assets.Load, and so
 * to the texture loader that RegisterPictures registers. A material file that the source lacks
 * gives null, while an unknown attribute or a missing picture throws.
 */
using System.Globalization;
using System.Xml.Linq;
using Engine.Base;
using Engine.Rendering;

namespace Engine.Content;

/// <summary>
/// A material as an author writes it, "materials/steel.xml" by the name "steel":
/// &lt;Material color="#C9CFD2" metallic="1" smoothness="0.7" /&gt;. Attributes that begin with "_" set the shader's own properties;
/// keywords="_ALPHATEST_ON" names its switches, several with blanks between them.
/// </summary>
internal static class MaterialFile
{
    public static Material? Load(ContentSource source, string name)
    {
        // A name that already ends in .xml is taken as the whole path, so a material can also lie
        // outside the materials folder.
        var path = name.EndsWith(".xml", StringComparison.OrdinalIgnoreCase) ? name : $"materials/{name}.xml";
        if (source.Read(path) is not { } bytes) return null;
        var root = XElement.Parse(new TextAsset(path, bytes).Text);
        // Read ahead of the loop because the constructor needs it; without the attribute the
        // constructor gets null, but a shader name that is not found throws.
        var shader = (string?)root.Attribute("shader") is { } wanted ? Shader.Find(wanted) ?? throw new InvalidDataException($"there is no shader {wanted}") : null;
        var material = new Material(shader, name);
        // Attributes take effect in the order they are written: transparent="false" after a color
        // with alpha 0.5 leaves the material opaque, before it the color switches transparency on
        // again.
        foreach (var attribute in root.Attributes())
        {
            var (key, text) = (attribute.Name.LocalName, attribute.Value);
            switch (key)
            {
                case "shader": break;
                case "color":
                    material.Color = ColorOf(text);
                    if (material.Color.A < 1) material.Transparent = true;
                    break;
                case "emission": material.Emission = ColorOf(text); break;
                case "metallic": material.Metallic = Number(text); break;
                case "smoothness": material.Smoothness = Number(text); break;
                case "transparent": material.Transparent = text == "true"; break;
                case "twoSided": material.TwoSided = text == "true"; break;
                // The cast cuts off any fraction: 2450.9 becomes 2450.
                case "queue": material.RenderQueue = (int)Number(text); break;
                case "keywords":
                    foreach (var keyword in text.Split([' ', ',', ';'], StringSplitOptions.RemoveEmptyEntries)) material.EnableKeyword(keyword);
                    break;
                case "texture": material.MainTexture = TextureOf(source, text); break;
                default:
                    if (!key.StartsWith('_')) throw new InvalidDataException($"a material has no {key}{Nearest.HintOrAll(key, ["color", "emission", "metallic", "smoothness", "transparent", "twoSided", "texture", "shader", "keywords", "queue"])}");
                    // The text alone decides the kind of property: a number is tried first, then a
                    // colour, and whatever is neither must name a picture.
                    if (float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out var number)) material.SetFloat(key, number);
                    else if (Color.TryParse(text, out var color)) material.SetColor(key, color);
                    else material.SetTexture(key, TextureOf(source, text));
                    break;
            }
        }
        return material;

        static Color ColorOf(string text) => Color.TryParse(text, out var color) ? color : throw new InvalidDataException($"\"{text}\" is no colour");
        // The invariant culture reads "0.7" alike on machines whose language writes a decimal
        // comma.
        static float Number(string text) => float.Parse(text, CultureInfo.InvariantCulture);
    }

    public static void RegisterPictures()
    {
        Assets.Register((source, name) => source.Read(name) is { } bytes
            ? new Texture(Picture.Decode(bytes) ?? throw new InvalidDataException("it is no picture that can be read")) { Name = name } : null);
        // Goes through the texture loader above instead of decoding the picture itself; no texture
        // means no sprite.
        Assets.Register((source, name) => Assets.Load(typeof(Texture), source, name) is Texture texture ? new Sprite(texture, Sprite.Center) : null);
    }

    private static Texture TextureOf(ContentSource source, string name) =>
        Assets.Load(typeof(Texture), source, name) as Texture ?? throw new FileNotFoundException($"there is no picture {name}{Nearest.Hint(name, Assets.NamesOf(typeof(Texture), source))}");
}
