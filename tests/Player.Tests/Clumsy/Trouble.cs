using System.Text.RegularExpressions;

namespace Player.Tests.Clumsy;

/// <summary>What befalls the files of an author, in an order that its number makes again.</summary>
/// <param name="nameless">What nobody names: where it is gone, its author has deleted it.</param>
internal sealed partial class Trouble(int order, string root, string nameless)
{
    /// <summary>What is away or spoilt for a while, and how it comes back.</summary>
    private readonly Dictionary<string, Action> back = [];

    public Random Random { get; } = new(order);

    public List<string> Story { get; } = [];

    /// <summary>Texts have it in them, as "版3".</summary>
    public int Version { get; private set; } = 1;

    /// <summary>A failure tells all that has happened.</summary>
    public void Tell(Action play)
    {
        try { play(); }
        catch (Exception e) { throw new InvalidOperationException(string.Join(", ", Story), e); }
        finally { foreach (var mend in back.Values) mend(); }
    }

    public void End()
    {
        while (back.Count > 0) Mend(back.Keys.Last());
    }

    /// <param name="mayHold">Whether other programs may have files open. Whoever waits for them takes long.</param>
    public void Go(string home, bool mayHold = true)
    {
        if (back.Count > 0 && Random.Next(4) == 0) Mend(back.Keys.ElementAt(Random.Next(back.Count)));
        else Disturb(Path.Combine(root, home), mayHold);
    }

    private void Mend(string path)
    {
        Story.Add($"{Name(path)} is back");
        back[path]();
        back.Remove(path);
    }

    private string Name(string path) => Path.GetRelativePath(root, path);

    private void Disturb(string home, bool mayHold)
    {
        var paths = Directory.GetFileSystemEntries(home, "*", SearchOption.AllDirectories).Order(StringComparer.Ordinal).ToList();
        var path = paths[Random.Next(paths.Count)];
        if (back.Keys.Any(other => path.StartsWith(other, StringComparison.Ordinal) || other.StartsWith(path, StringComparison.Ordinal))) return;
        var (isFolder, isCourse, aside) = (Directory.Exists(path), Path.GetDirectoryName(path) == Path.Combine(home, "courses") && !Directory.Exists(path), Path.Combine(root, "aside", $"{Story.Count}"));
        switch (Random.Next(6))
        {
            case 0 when Regex.IsMatch(path, nameless):
                break;
            case 0 when isFolder:
                Story.Add($"{Name(path)} is away");
                Aside();
                back[path] = () => Directory.Move(aside, path);
                break;
            case 1 when isFolder:
                Story.Add($"{Name(path)} is empty");
                Aside();
                Directory.CreateDirectory(path);
                back[path] = () =>
                {
                    Directory.Delete(path);
                    Directory.Move(aside, path);
                };
                break;
            case 0 when !isCourse:
                Story.Add($"{Name(path)} is away");
                Aside();
                back[path] = () => File.Move(aside, path);
                break;
            case 1 or 2 when !isFolder:
                var isHalf = Random.Next(2) == 0 && Path.GetExtension(path) is ".json" or ".xml";
                Story.Add($"{Name(path)} is {(isHalf ? "half written" : "empty")}");
                Aside();
                File.WriteAllText(path, isHalf ? File.ReadAllText(aside)[..(File.ReadAllText(aside).Length / 2)] : "");
                back[path] = () => File.Move(aside, path, overwrite: true);
                break;
            case 3 when !isFolder && mayHold:
                Story.Add($"{Name(path)} is held");
                back[path] = new FileStream(path, FileMode.Open, FileAccess.ReadWrite, FileShare.None).Dispose;
                break;
            case 4 when isCourse:
                var isRenamed = Random.Next(2) == 0 && path.EndsWith("1.json");
                Story.Add($"{Name(path)} is {(isRenamed ? "renamed" : "deleted")}");
                if (isRenamed) File.WriteAllText(path.Replace("1.json", "3.json"), Regex.Replace(File.ReadAllText(path), "\"([ab])1\"", "\"${1}3\""));
                File.Delete(path);
                break;
            case 4 or 5 when !isFolder:
                Story.Add($"{Name(path)} is changed");
                File.WriteAllText(path, OfVersion().Replace(File.ReadAllText(path), $"版{++Version}"));
                break;
        }

        void Aside()
        {
            Directory.CreateDirectory(Path.GetDirectoryName(aside)!);
            Directory.Move(path, aside);
        }
    }

    [GeneratedRegex(@"版\d+")]
    private static partial Regex OfVersion();
}
