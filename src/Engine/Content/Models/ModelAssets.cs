using Engine.Animation;
using Engine.Base;
using Engine.Content.Shapes;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Content.Models;

/// <summary>
/// What scene files can name of a model: all of it as objects "pump.glb", a part as object or surface "pump.glb#Cover",
/// a material "pump.glb#Steel" or one of its own file "steel", a clip "pump.glb#Run". A mesh without a file is a simple shape.
/// </summary>
internal static class ModelAssets
{
    private const string Ending = ".glb";

    /// <summary>How models of other programs end.</summary>
    private static readonly string[] OtherEndings = [".fbx", ".gltf", ".obj", ".dae", ".stl", ".blend"];

    public static void Register()
    {
        Assets.Register((source, name) => source.Read(name) is { } file ? ModelReader.Read(file, name) : null);
        Assets.Register<Mesh>((source, name) =>
        {
            if (!IsInModel(name)) return ShapeText.Parse(name);
            if (Open(source, name) is not var (model, part)) return null;
            return model.SurfaceOf(Part(model, part)) ?? throw new InvalidDataException($"{part} has no surface");
        });
        Assets.Register<SceneObject>((source, name) =>
        {
            if (!IsInModel(name)) return null;
            if (FileOf(name) == name) return Assets.Load(typeof(Model), source, name) is Model whole ? ModelTree.Build(whole) : null;
            return Open(source, name) is var (model, part) ? ModelTree.Build(model, Part(model, part)) : null;
        });
        Assets.Register<Material>((source, name) => !IsInModel(name) ? MaterialFile.Load(source, name) : Open(source, name) is not var (model, wanted) ? null
            : Array.Find(model.Materials, known => known.Name == wanted) ?? throw Missing(model, wanted, "material", model.Materials.Select(known => known.Name)));
        Assets.Register<AnimationClip>((source, name) => !IsInModel(name) || Open(source, name) is not var (model, wanted) ? null
            : model.FindClip(wanted) ?? throw Missing(model, wanted, "clip", model.Clips.Select(known => known.Name)));
    }

    /// <summary>The file of a model in what an author wrote; none if that speaks of no model. Both names may have a "#" of their own.</summary>
    public static string? FileOf(string name) => name.IndexOf(Ending, StringComparison.OrdinalIgnoreCase) is > 0 and var end ? name[..(end + Ending.Length)] : null;

    public static string HowToExport(string name) => $"{name} is no model that can be read; export it as \"glTF Binary\" (.glb)";

    private static bool IsInModel(string name)
    {
        var file = name.Split('#')[0];
        if (OtherEndings.Any(ending => file.EndsWith(ending, StringComparison.OrdinalIgnoreCase))) throw new InvalidDataException(HowToExport(file));
        return FileOf(name) is not null;
    }

    /// <summary>The model before the "#" and the name behind it; none if the source lacks the file.</summary>
    private static (Model Model, string Name)? Open(ContentSource source, string name)
    {
        var file = FileOf(name)!;
        if (!name.AsSpan(file.Length).StartsWith("#")) throw new FormatException($"a part of a model is written as \"{file}#PART\"");
        return Assets.Load(typeof(Model), source, file) is Model model ? (model, name[(file.Length + 1)..]) : null;
    }

    /// <summary>Where no name is like it, the outermost parts are listed: there can be hundreds in them.</summary>
    private static ModelNode Part(Model model, string name) =>
        model.Find(name) ?? throw Missing(model, name, "part", Nearest.Of(name, model.Nodes.Select(known => known.Name)) is { } near ? [near] : model.Nodes.Where(known => known.Parent < 0 || model.Nodes[known.Parent] == model.Root).Select(known => known.Name));

    private static InvalidDataException Missing(Model model, string name, string what, IEnumerable<string> known) =>
        new($"{model.Name} has no {what} {name}{Nearest.HintOrAll(name, known)}");
}
