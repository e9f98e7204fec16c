using Engine.Base;
using Engine.Scenes;

namespace Engine.Content;

/// <summary>An object built once, outside the world, and copied for each use.</summary>
internal sealed class Template
{
    public SceneObject Master = null!;

    /// <summary>Where elements written inside a use of the template go; the object itself if not said.</summary>
    public string? ChildrenPath;

    /// <summary>What attributes of a use set inside the template.</summary>
    public readonly Dictionary<string, (string Path, string Field)> Published = [];

    /// <summary>The classes of all components in it.</summary>
    public Type[] Kinds => kinds ??= [.. Master.GetAllBelow<Component>(inactiveToo: true).Select(component => component.GetType()).Distinct()];

    private Type[]? kinds;

    /// <summary>How many objects each use makes.</summary>
    public int Objects => objects > 0 ? objects : objects = Master.CountTree();

    private int objects;

    /// <summary>How many of them are inside one another.</summary>
    public int Levels => levels > 0 ? levels : levels = Master.CountLevels();

    private int levels;

    [ThreadStatic] private static List<string>? beingBuilt;

    /// <summary>
    /// For whoever gets the template itself, to hang things into it or change it: a bundle has a copy of the program's, which
    /// goes with it. What stood in the program's own would stand in the next window that is made from it.
    /// </summary>
    public Template OwnedBy(ContentSource source, string path)
    {
        if (!source.IsFromElsewhere || Master.Origin == source.Origin) return this;
        return (Template)source.Loaded.GetOrAdd((typeof(Template), "@" + path), _ => new(() =>
        {
            var copy = Master.CopyDormant();
            copy.TakeOrigin(source.Origin);
            return new Template { Master = copy };
        })).Value!;
    }

    /// <summary>The template of a file ("Pump.xml") or whatever else a loader turns into objects ("pump.glb#Cover").</summary>
    public static Template? Load(ContentSource source, string path, out string problem)
    {
        problem = "";
        for (var at = source; at is not null; at = at.Next)
        {
            if (at.Loaded.TryGetValue((typeof(Template), path), out var known)) return (Template?)known.Value;
            if (path.EndsWith(".xml", StringComparison.OrdinalIgnoreCase) ? !at.Has(path) : !Assets.IsAsset(typeof(SceneObject))) continue;
            beingBuilt ??= [];
            if (beingBuilt.Contains(path))
            {
                problem = $"it contains itself ({string.Join(" in ", beingBuilt)})";
                return null;
            }
            beingBuilt.Add(path);
            try
            {
                var template = Make(at, path);
                if (template is null)
                {
                    if (at.Has(Models.ModelAssets.FileOf(path) ?? path)) problem = "it is damaged";
                    continue;
                }
                at.Loaded[(typeof(Template), path)] = new(template);
                return template;
            }
            catch (Exception e)
            {
                problem = e.Message;
                return null;
            }
            finally { beingBuilt.Remove(path); }
        }
        if (problem.Length == 0) problem = NotNamed(source, path);
        return null;
    }

    /// <summary>Why there is no such file: models of other folders have to be borrowed.</summary>
    public static string NotNamed(ContentSource source, string path)
    {
        if (Models.ModelAssets.FileOf(path) is not { } model) return $"there is no such file{Nearest.Hint(path, source.Files)}";
        return $"there is no {model} here{Nearest.Hint(model, source.Files)}; a model of another folder is borrowed in {Bundle.ListFile}: <File path=\"{model}\" from=\"../models/{model}\" />";
    }

    private static Template? Make(ContentSource holder, string path)
    {
        if (path.EndsWith(".xml", StringComparison.OrdinalIgnoreCase))
            return SceneFile.Read(holder, path) is { } file ? new SceneBuilder(file).BuildTemplate() : null;
        if (Assets.Load(typeof(SceneObject), holder, path) is not SceneObject tree) return null;
        if (holder.IsFromElsewhere) tree.TakeOrigin(holder.Origin);
        return new() { Master = tree };
    }
}
