using Engine.Base;
using Engine.Content;
using Engine.Files;
using Engine.Scenes;

namespace Player.Quizzes;

/// <summary>The models of quizzes, by their files; each is read once while the program runs.</summary>
public static class GameData
{
    public static readonly Dictionary<string, SceneObject> pool = [];

    /// <summary>Reads a bundle's first object into the pool.</summary>
    public static IEnumerator<IWait?> ILoadAsset(string path)
    {
        if (pool.ContainsKey(path))
        {
            Log.Info("ContainsKey:" + path);
            yield break;
        }
        Log.Info("path  : " + path);
        if (Disk.Find(path) is not { } file)
        {
            Log.Error("There is no model " + path);
            yield break;
        }
        var load = BundleLoad.FromFile(file);
        yield return load;
        using var bundle = load.Bundle;
        if (bundle is { AssetNames: [var first, ..] } && bundle.Load<SceneObject>(first) is { } template) pool[path] = template;
    }

    /// <summary>A library was unpacked anew.</summary>
    public static void Forget(string library)
    {
        var folder = FolderOf(library);
        foreach (var path in pool.Keys.Where(path => path.StartsWith(folder, StringComparison.Ordinal)).ToList()) pool.Remove(path);
    }

    public static string FolderOf(string library) => $"{Address.Join(Folders.Resources, QuizUtils.FolderOf(library))}/";
}
