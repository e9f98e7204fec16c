using Engine.Base;
using Engine.Files;

namespace Player.Panorama;

// Tours that another program of an Android device hands out. The addresses of their media cannot be put together from
// parts: only what a folder lists may be read.
public static partial class PanoUtility
{
    private const string Tree = "/tree/", Document = "/document/";

    /// <summary>Something in the folder of a tour or an introduction.</summary>
    public static string ResolveContentBeside(string contentFile, string folderSuffix, string path)
    {
        var parent = Address.Parent(contentFile);
        if (parent.Length == 0) return path;
        var name = Address.NameWithoutEnding(contentFile) + folderSuffix;
        var folder = FindListedChild(parent, name) ?? Address.Join(parent, name);
        if (WalkListedRelative(folder, path) is { } listed) return listed;
        var guess = Address.Join(folder, path);
        if (ResolveByTreeListing(guess) is { } found) return found;
        Log.Warn("全景关联文件没能从授权目录逐级列出，继续使用拼接地址: " + guess);
        return Address.ContentAddresses?.PathOf(guess) ?? guess;
    }

    /// <summary>What a folder lists under a name, in whatever letters it is written.</summary>
    public static string? FindListedChild(string directory, string name)
    {
        if (name.Length == 0 || !Address.IsContent(directory) || Address.ContentAddresses is not { } device) return null;
        IReadOnlyList<(string Address, string Name)> entries;
        try { entries = device.List(directory); }
        catch (Exception e)
        {
            Log.Warn("列举全景目录失败: " + e.Message);
            return null;
        }
        foreach (var entry in entries)
            if (entry.Name.Equals(name, StringComparison.OrdinalIgnoreCase)) return entry.Address;
        Log.Warn(entries.Count == 0 ? "全景目录没有列出子项: " + directory : $"全景目录里没有 {name} ，当前子项 {entries.Count} 个: {directory}");
        return null;
    }

    /// <summary>Goes down from a folder, step by step.</summary>
    public static string? WalkListedRelative(string directory, string path)
    {
        var steps = path.Split(['/', '\\'], StringSplitOptions.RemoveEmptyEntries);
        if (steps.Length == 0) return null;
        var at = directory;
        foreach (var step in steps)
        {
            if (step is "." or ".." || FindListedChild(at, step) is not { } next) return null;
            at = next;
        }
        return at;
    }

    /// <summary>Looks for a document from the top of the tree that the learner has opened to the program.</summary>
    public static string? ResolveByTreeListing(string address)
    {
        var (tree, document) = (address.IndexOf(Tree, StringComparison.Ordinal), address.LastIndexOf(Document, StringComparison.Ordinal));
        if (!Address.IsContent(address) || tree < 0 || document < tree) return null;
        var treeId = Uri.UnescapeDataString(address[(tree + Tree.Length)..document]);
        var id = Uri.UnescapeDataString(address[(document + Document.Length)..]);
        if (treeId.Length == 0 || !id.StartsWith(treeId, StringComparison.OrdinalIgnoreCase)) return null;
        var inner = id[treeId.Length..].TrimStart('/');
        var root = BuildTreeRootDocumentUri(address);
        if (inner.Length == 0) return root;
        if (root is not null && WalkListedRelative(root, inner) is { } found) return found;
        return BuildRootFromPersistedGrant(id) is { } granted && granted != root ? WalkListedRelative(granted, inner) : null;
    }

    /// <summary>The top of the tree that an address belongs to.</summary>
    public static string? BuildTreeRootDocumentUri(string address) => Ask("读取全景授权目录失败: ", device =>
        device.TreeOf(address) is { Length: > 0 } tree ? device.RootOf(address, tree) : null);

    /// <summary>The top of the smallest tree that holds a document and may be read for good.</summary>
    public static string? BuildRootFromPersistedGrant(string documentId) => documentId.Length == 0 ? null : Ask("查找全景授权目录失败: ", device =>
    {
        var (best, bestTree) = ("", "");
        foreach (var grant in device.Grants)
            if (device.TreeOf(grant) is var tree && tree.Length > bestTree.Length && Holds(tree, documentId)) (best, bestTree) = (grant, tree);
        return best.Length > 0 ? device.RootOf(best, bestTree) : null;
    });

    /// <summary>Whether a document lies in a tree. "primary:" is a whole storage, so no stroke follows it.</summary>
    private static bool Holds(string tree, string document) => document.StartsWith(tree, StringComparison.OrdinalIgnoreCase)
        && (document.Length == tree.Length || tree.EndsWith(':') || document[tree.Length] == '/');

    private static string? Ask(string problem, Func<IContentAddresses, string?> question)
    {
        try { return Address.ContentAddresses is { } device ? question(device) : null; }
        catch (Exception e)
        {
            Log.Warn(problem + e.Message);
            return null;
        }
    }
}
