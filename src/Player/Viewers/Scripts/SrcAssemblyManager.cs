using System.Reflection;
using System.Runtime.Loader;
using Engine.Base;
using Engine.Content;
using Engine.Files;
using Engine.Scenes;
using Player.Core;

namespace Player.Viewers;

/// <summary>
/// Loads the programs that resources bring along, each resource's apart from all others', and lets them go when the last
/// component that uses them has gone.
/// </summary>
[OneInProgram]
public sealed class SrcAssemblyManager : Component
{
    private sealed record Key(SceneObject? Resource, string Name, string Digest);

    private sealed class Loaded(AssemblyLoadContext context, Assembly assembly)
    {
        public readonly AssemblyLoadContext Context = context;
        public readonly Assembly Assembly = assembly;
        public readonly HashSet<Component> Users = [];
    }

    private readonly Dictionary<Key, Loaded> loaded = [];

    public static SrcAssemblyManager Instance
    {
        get
        {
            if (World.Latest<SrcAssemblyManager>() is var known && known != null) return known;
            var owner = new SceneObject("SrcAssemblyManager");
            owner.KeepAcrossScenes();
            return owner.Add<SrcAssemblyManager>();
        }
    }

    /// <summary>Whether a program may run; called back when that is known.</summary>
    public void Ask(TextAsset? program, Action<bool> answered)
    {
        if (program is null) answered(true);
        else ScriptPermission.Ask(program, answered);
    }

    /// <summary>The assembly of an asset, which is named like it; none if it cannot or must not be loaded.</summary>
    /// <param name="user">Until it calls <see cref="LetGo"/> the assembly stays.</param>
    public Assembly? LoadAssembly(TextAsset? asset, Component user)
    {
        var name = Address.NameWithoutEnding(asset?.Name ?? "");
        if (name.Length == 0)
        {
            Log.Info("程序集名称字符串为空", user);
            return null;
        }
        var key = new Key(ResourceOf(user), name, Digest.Md5(asset!.Bytes));
        if (!loaded.TryGetValue(key, out var found))
        {
            if (Load(name, asset, user) is not { } made) return null;
            loaded[key] = found = made;
        }
        found.Users.Add(user);
        return found.Assembly;
    }

    public void LetGo(Component user)
    {
        foreach (var (key, one) in loaded.ToArray())
        {
            if (!one.Users.Remove(user) || one.Users.Count > 0) continue;
            loaded.Remove(key);
            one.Context.Unload();
        }
    }

    protected override void OnDestroy()
    {
        foreach (var one in loaded.Values) one.Context.Unload();
        loaded.Clear();
    }

    private static Loaded? Load(string name, TextAsset asset, Component user)
    {
        Log.Info(name + "程序集即将加载", user);
        AssemblyLoadContext? context = null;
        try
        {
            var access = ScriptAccess.Read();
            var bytes = asset.Bytes;
            if (ScriptCheck.Complaints(bytes, access) is { Count: > 0 } complaints)
            {
                Log.Error($"{name} is not loaded, since resources may not bring {string.Join(", ", complaints)}", user);
                // Only its author can do something about it.
                if (Provenance.IsAuthors(asset.Origin)) TipsWinManager.Tell($"程序{name}用了不被允许的内容：{string.Join("、", complaints)}", TipsKind.Warning, seconds: 12);
                else TipsWinManager.Tell("本资源带有不被允许的程序，相关功能不能使用", TipsKind.Warning);
                return null;
            }
            context = new(name, isCollectible: true);
            var assembly = context.LoadFromStream(new MemoryStream(ScriptView.Of(bytes, access)));
            Log.Info(name + "程序集已经加载", user);
            return new(context, assembly);
        }
        catch (Exception e) when (e is BadImageFormatException or IOException)
        {
            Log.Error("加载热更DLL失败，请确保Dll资源不为空", e, user);
            context?.Unload();
            return null;
        }
    }

    /// <summary>What hangs from the loader is one resource each; all else belongs to the scene.</summary>
    private static SceneObject? ResourceOf(Component user)
    {
        for (var at = user.Owner; at != null; at = at.Parent)
            if (at.Parent != null && at.Parent.Get<ResManager>() is not null) return at;
        return null;
    }
}
