using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Content;

/// <summary>
/// A scene on its way into the world. It is read on another thread; then, at the start of a frame, it replaces
/// everything but the objects that survive: the old scene's last hooks run, then the new one wakes. Of several on their
/// way only the one that was begun last arrives.
/// </summary>
public sealed class SceneLoad : IWait
{
    /// <summary>How much of a frame is for a scene that is being built.</summary>
    private const double Milliseconds = 6;

    private static SceneLoad? latest;
    private static Opening? present;

    private SceneLoad(string path) => Path = path;

    public string Path { get; }

    /// <summary>0 to 0.9 while reading, 1 when the new scene has woken.</summary>
    public float Progress { get; private set; }

    /// <summary>The new scene has woken, or could not be read.</summary>
    public bool IsDone { get; private set; }

    /// <summary>The scene could not be read, or another one was begun after it; the old one is still there.</summary>
    public bool Failed { get; private set; }

    /// <summary>The scene that was loaded last.</summary>
    public static string Current { get; private set; } = "";

    /// <summary>Begins to load a scene file. Goes on whatever becomes of the caller.</summary>
    public static SceneLoad Start(ContentSource source, string path)
    {
        var load = latest = new SceneLoad(path);
        Cores.Behind(() =>
        {
            // What a bundle lacks would be looked for among the program's own scenes.
            var file = source.Having(path) is { } holder && holder != source ? null : SceneFile.Read(source, path);
            load.Progress = 0.2f;
            file?.LoadAssets();
            file?.ReadTemplates();
            load.Progress = 0.9f;
            MainThread.Post(() => load.Build(file));
        });
        return load;
    }

    /// <summary>What is still being read comes no more: another start of the engine would get it.</summary>
    internal static void Reset() => latest = null;

    /// <summary>Makes the new scene beside the old one, a little in each frame, and then lets it enter.</summary>
    private void Build(SceneFile? file)
    {
        if (file is null)
        {
            End(failed: true);
            return;
        }
        var (builder, read) = (new SceneBuilder(file), Time.Real);
        var pieces = builder.BuildPieces().GetEnumerator();
        GoOn();

        void GoOn()
        {
            try
            {
                if (latest != this) End(failed: true);
                else if (IsBuilt() && !WaitsForFades()) Enter(file, builder);
                else MainThread.Post(GoOn);
            }
            catch (Exception e)
            {
                Log.Error($"{Path} cannot be opened", e);
                End(failed: true);
            }
        }

        bool IsBuilt()
        {
            // Before there is a picture nobody sees a frame that takes long.
            for (var share = new FrameShare(Milliseconds); pieces.MoveNext();)
                if (share.IsOver && Graphics.HasPicture) return false;
            return true;
        }

        // What others have made may hold the frames up when it wakes, and whatever fades would stand there half gone.
        bool WaitsForFades() => file.Source != Store.Source && Graphics.IsFading && Time.Real - read < 1;
    }

    private void Enter(SceneFile file, SceneBuilder builder)
    {
        foreach (var root in World.Roots.ToArray())
            if (!root.Survives) root.Destroy();
        present?.End();
        Life.Release();
        Current = Path;
        present = file.Source.IsFromElsewhere ? new(null) : null;
        if (present is not null) builder.Scene.Join(present);
        Place(file, builder);
        Graphics.ExchangeScene();
        // What it brings before the scene comes with it.
        Graphics.Fade(new(default, new(Screen.Size, 0)), 0.4f);
        End(failed: false);
    }

    private void End(bool failed) => (Failed, Progress, IsDone) = (failed, 1, true);

    /// <summary>Adds a scene file's objects to the world at once, without replacing anything.</summary>
    /// <returns>The outermost of them.</returns>
    public static SceneObject[] Add(ContentSource source, string path) => SceneFile.Read(source, path) is { } file ? Place(file) : [];

    internal static SceneObject[] Place(SceneFile file)
    {
        var builder = new SceneBuilder(file);
        builder.BuildScene();
        return Place(file, builder);
    }

    private static SceneObject[] Place(SceneFile file, SceneBuilder builder)
    {
        var holder = builder.Scene;
        var trees = holder.Children.ToArray();
        var placed = new (SceneObject, SceneObject?)[trees.Length];
        for (var i = 0; i < trees.Length; i++)
        {
            SceneObject? parent = null;
            if (builder.Under.TryGetValue(trees[i], out var name))
            {
                foreach (var root in World.Roots)
                    if (root.Name == name && root.Survives) parent = root;
                // The surviving object may come with this very scene.
                if (parent == null) parent = Array.Find(trees, tree => tree.Name == name && tree.Survives);
                if (parent == null) Log.Error($"{file.Path}: {trees[i].Name} wants to go under {name}, which does not survive or does not exist");
            }
            placed[i] = (trees[i], parent);
        }
        foreach (var tree in trees) tree.ReleaseDormant();
        // Those that others go under come first, or there would be nothing to go under.
        Array.Sort(placed.Select((p, i) => (p.Item2 == null ? 0 : 1, i)).ToArray(), placed);
        SceneObject.EnterWorld(placed);
        return trees;
    }
}
