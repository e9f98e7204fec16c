using Engine.Base;
using Engine.Files;
using Engine.Scenes;

namespace Engine.Content;

/// <summary>What the program brings along and loads by name: templates, texts, pictures, sounds, materials.</summary>
public static class Store
{
    private static ContentSource source = new FolderSource("");

    /// <summary>Where the store lies. Bundles and sample content look here for what they lack.</summary>
    public static ContentSource Source => source;

    internal static void Open(string folder)
    {
        if (source.Name != folder) source = new FolderSource(folder);
    }

    /// <summary>Reads the scene that the program will begin with on another thread, while the window still opens.</summary>
    public static void ReadAhead(string scene)
    {
        Open(Folders.Resources);
        var from = source;
        Cores.Behind(() =>
        {
            if (SceneFile.Read(from, scene) is not { } file) return;
            file.LoadAssets();
            file.ReadTemplates();
        });
    }

    /// <summary>Makes the templates of one of the program's own scenes, one a frame, so that it opens at once when it is wanted.</summary>
    public static IEnumerator<IWait?> Prepare(string scene)
    {
        var (from, templates) = (source, new List<string>());
        yield return Wait.For(Cores.Behind(() => templates = SceneFile.Read(from, scene)?.ReadTemplates() ?? []));
        foreach (var path in templates)
        {
            Template.Load(from, path, out _);
            yield return null;
        }
    }

    internal static void Reset()
    {
        source.Dispose();
        source = new FolderSource("");
    }

    /// <summary>The thing at a path without file ending; none if there is no such thing. A template comes as an object to copy.</summary>
    public static T? Load<T>(string path) where T : class => Find(path) is { } file ? Load<T>(source, file) : null;

    /// <summary>A copy of the template at a path such as "templates/MsgWin", or of one called by its bare name.</summary>
    public static SceneObject? Create(string path, SceneObject? parent = null)
    {
        var master = source.Templates.TryGetValue(path, out var file) ? Load<SceneObject>(source, file) : Load<SceneObject>(path);
        return master == null ? null : master.Copy(parent);
    }

    /// <summary>The same as <see cref="Load{T}(string)"/>, but later: read on another thread.</summary>
    public static StoreLoad<T> LoadLater<T>(string path) where T : class
    {
        var load = new StoreLoad<T>();
        Cores.Behind(() =>
        {
            var file = Find(path);
            if (typeof(T) != typeof(SceneObject) && file is not null) Load<T>(source, file);
            else if (file is not null && file.EndsWith(".xml", StringComparison.OrdinalIgnoreCase)) SceneFile.Read(source, file)?.LoadAssets();
            load.Progress = 0.9f;
            MainThread.Post(() => load.Finish(file is null ? null : Load<T>(source, file)));
        });
        return load;
    }

    internal static T? Load<T>(ContentSource from, string file) where T : class
    {
        if (typeof(T) != typeof(SceneObject)) return Assets.Load<T>(from, file);
        var template = Template.Load(from, file, out var problem);
        if (template is null) Log.Error($"{file} cannot be loaded: {problem}");
        return template?.Master as T;
    }

    private static string? Find(string path)
    {
        path = Address.Inside(path) ?? "";
        foreach (var file in source.Files)
            if (file.StartsWith(path, StringComparison.OrdinalIgnoreCase) && file.LastIndexOf('.') is var dot && (dot == path.Length || file.Length == path.Length)) return file;
        return null;
    }
}

/// <summary>Something of the store on its way.</summary>
public sealed class StoreLoad<T> : IWait where T : class
{
    /// <summary>Up to 0.9 while loading, then 1.</summary>
    public float Progress { get; internal set; }

    public bool IsDone { get; private set; }

    /// <summary>None while loading and if there is no such thing.</summary>
    public T? Result { get; private set; }

    internal void Finish(T? result)
    {
        (Result, Progress, IsDone) = (result, 1, true);
    }
}
