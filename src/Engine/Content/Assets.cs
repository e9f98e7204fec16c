using System.Collections.Concurrent;
using Engine.Base;
using Engine.Scenes;

namespace Engine.Content;

/// <summary>
/// What scene files name but do not hold: meshes, materials, pictures, sounds, clips, texts. Each kind has one loader,
/// which runs on any thread and throws with a clear text when the thing cannot be loaded.
/// </summary>
public static class Assets
{
    private static readonly ConcurrentDictionary<Type, Func<ContentSource, string, object?>> Loaders = new();

    static Assets()
    {
        Register((source, name) =>
        {
            if (source.Read(name) is not { } bytes) return null;
            var text = new TextAsset(name, bytes) { Origin = source.IsFromElsewhere ? source.Origin : "" };
            if (text.Origin.Length > 0 && bytes.AsSpan().IndexOf("://"u8) >= 0) WrittenAddresses.Note(source, text.Text);
            return text;
        });
        Models.ModelAssets.Register();
        MaterialFile.RegisterPictures();
    }

    /// <summary>Says how things of a kind are loaded. The name is as the author wrote it, such as "pump.glb#Cover".</summary>
    public static void Register<T>(Func<ContentSource, string, T?> load) where T : class
    {
        Loaders[typeof(T)] = load;
        AuthoredMembers.Shared[typeof(T)] = true;
    }

    public static bool IsAsset(Type type) => Loaders.ContainsKey(type);

    /// <summary>The thing of a name from this source or the next one that has it; none, with a line in the log, if it cannot be had.</summary>
    public static T? Load<T>(ContentSource source, string name) where T : class
    {
        try { return (T?)Load(typeof(T), source, name) ?? throw new FileNotFoundException("there is no such file"); }
        catch (Exception e)
        {
            Log.Error($"{source.Name}: {name} cannot be loaded", e);
            return null;
        }
    }

    /// <summary>What things of a kind are called in a source and those behind it, as authors write it.</summary>
    internal static IEnumerable<string> NamesOf(Type type, ContentSource source)
    {
        const string materials = "materials/";
        for (var at = source; at is not null; at = at.Next)
            foreach (var file in at.Files)
                if (type != typeof(Rendering.Material)) yield return file;
                else if (file.StartsWith(materials, StringComparison.OrdinalIgnoreCase) && file.EndsWith(".xml", StringComparison.OrdinalIgnoreCase)) yield return file[materials.Length..^4];
    }

    /// <summary>The same, but whatever is wrong is thrown; none if it is missing everywhere.</summary>
    internal static object? Load(Type type, ContentSource source, string name)
    {
        for (var at = source; at is not null; at = at.Next)
            if (at.Loaded.GetOrAdd((type, name), static (key, from) => new(() => Loaders[key.Type](from, key.Name)), at).Value is { } found) return found;
        return null;
    }
}

/// <summary>A file taken as it is.</summary>
public sealed class TextAsset(string name, byte[] bytes)
{
    private string? text;

    public string Name { get; } = name;

    /// <summary>Where the bundle comes from that has it; empty for what the program brings itself.</summary>
    public string Origin { get; init; } = "";

    public byte[] Bytes { get; } = bytes;
    public string Text => text ??= new StreamReader(new MemoryStream(Bytes), System.Text.Encoding.UTF8).ReadToEnd();
}
