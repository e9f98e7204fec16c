using System.Net;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace LocalServer;

/// <summary>
/// The cloud drive of the sample platform: a folder for each account, which the static server hands out too. What stands
/// in a list has a name; the files that belong to a page or a bundle only lie there. The lists lie beside the drives, where
/// nobody is handed them.
/// </summary>
/// <param name="folder">What the static server hands out of it.</param>
/// <param name="catalogue">Gives the first learner something to begin with.</param>
public sealed class SampleDrive(string folder, SampleCatalogue catalogue)
{
    /// <summary>Megabytes that each account may use.</summary>
    public const int Capacity = 500;

    /// <summary>The folder's part that holds the drives.</summary>
    public const string Place = "VLSpace";

    private const int PageSize = 12, Megabyte = 1 << 20;
    private const string Arriving = "Arriving", Default = "默认", Lessons = "课堂资料", Student = "student";

    private sealed record Entry(string Name, string Path, string Time);

    private sealed record Category(string Name, List<Entry> Entries);

    private readonly string lists = Path.Combine(folder, "drives.json");
    private readonly Dictionary<string, List<(string Name, List<Entry> Entries)>> drives = Read(Path.Combine(folder, "drives.json"));

    public void Serve(PlatformServer server)
    {
        server.Protect("POST", "/user/getSrcsInCloudCategory", ask => In(ask["categoryName"], ask, entries => Reply.Done(new JsonObject
        {
            ["srcs"] = new JsonArray([.. entries.Skip(int.Parse(ask["page"]) * PageSize).Take(PageSize).Select(Json)]),
        })));
        server.Protect("POST", "/user/createCloudCategory", ask =>
        {
            var name = ask["categoryName"];
            if (!IsPlain(name)) return Reply.Refuse("分类名最多 59 个字，首尾不能是空格或点，也不能含有 \\ / : * ? \" < > |");
            // Where the server runs on Windows they would be one folder, which goes with either.
            if (Of(ask.Account!).Exists(category => category.Name.Equals(name, StringComparison.OrdinalIgnoreCase))) return Reply.Refuse("同名分类已存在");
            Of(ask.Account!).Add((name, []));
            Save();
            return Reply.Done();
        });
        server.Protect("POST", "/user/deleteCloudCategory", ask => In(ask["categoryName"], ask, _ =>
        {
            Of(ask.Account!).RemoveAll(category => category.Name == ask["categoryName"]);
            Save();
            var place = Path.Combine(Root(ask.Account!), ask["categoryName"]);
            Remove(place);
            return Reply.Done(Space(ask.Account!));
        }));
        server.Protect("POST", "/user/deleteCloudSrcFromCategory", Delete);
        // What was on its way when the program before this one was killed.
        Remove(Path.Combine(folder, Arriving));
        server.Receive("/user/uploadFile", Path.Combine(folder, Arriving), Take);
    }

    public JsonArray Categories(string account) => new([.. Of(account).Select(category => JsonValue.Create(category.Name))]);

    /// <summary>Whole megabytes in use, the begun one too.</summary>
    public int Used(string account)
    {
        Of(account);
        return (int)((BytesOf(account) + Megabyte - 1) / Megabyte);
    }

    private long BytesOf(string account, string but = "") =>
        Directory.Exists(Root(account)) ? Directory.EnumerateFiles(Root(account), "*", SearchOption.AllDirectories).Where(file => file != but).Sum(file => new FileInfo(file).Length) : 0;

    /// <summary>Everything of an account that has been closed.</summary>
    public void Forget(string account)
    {
        drives.Remove(account);
        Save();
        Remove(Root(account));
    }

    /// <summary>Takes a folder away as far as that can be done: somebody may still be reading a file of it.</summary>
    internal static void Remove(string folder)
    {
        try
        {
            if (Directory.Exists(folder)) Directory.Delete(folder, recursive: true);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { Console.Error.WriteLine($"{folder}: {e.Message}"); }
    }

    private Reply Take(Ask ask, string name, string file)
    {
        var headers = ask.Context.Request.Headers;
        string category = Header("category"), shown = Header("name");
        return In(category, ask, entries =>
        {
            var path = string.Join('/', new[] { category, Header("dir"), name }.Where(part => part.Length > 0)).Replace('\\', '/');
            // The player has asked whether it may go over one whose name differs in the case of its letters only.
            if (Header("dir").Length == 0 && entries.Find(other => other.Path.Equals(path, StringComparison.OrdinalIgnoreCase)) is { } same) path = same.Path;
            if (Find(ask.Account!, path) is not { } target) return Reply.Refuse("文件名不正确");
            if (new FileInfo(file).Length + BytesOf(ask.Account!, but: target) > (long)Capacity * Megabyte) return Reply.Refuse("云盘空间不足");
            Directory.CreateDirectory(Path.GetDirectoryName(target)!);
            File.Move(file, target, overwrite: true);
            var result = Space(ask.Account!);
            if (shown.Length == 0) return Reply.Done(result);
            var entry = new Entry(shown, path, $"{DateTime.Now:yyyy-MM-dd HH:mm}");
            var known = entries.FindIndex(other => other.Path == path);
            if (known < 0) entries.Add(entry);
            else entries[known] = entry;
            Save();
            foreach (var (key, value) in Json(entry)) result[key] = value!.DeepClone();
            return Reply.Done(result);
        });

        string Header(string header) => WebUtility.UrlDecode(headers[header].ToString());
    }

    /// <summary>Takes an entry with its file, or with the whole folder of a page or bundle.</summary>
    private Reply Delete(Ask ask) => In(ask["categoryName"], ask, entries =>
    {
        var path = ask["sourcePathPart"].Replace('\\', '/');
        if (entries.RemoveAll(entry => entry.Path == path) == 0) return Reply.Refuse("云盘中没有这个资源");
        Save();
        var around = ask["sourceFolder"].Replace('\\', '/').TrimEnd('/');
        // Only what lies around the entry, never a whole category, and nothing that another entry needs: whoever deletes may not know it yet.
        if (around.Contains('/') && !entries.Exists(other => other.Path.StartsWith(around + "/", StringComparison.OrdinalIgnoreCase)) && path.StartsWith(around + "/", StringComparison.Ordinal) && Find(ask.Account!, around) is { } place && Directory.Exists(place)) Remove(place);
        else if (Find(ask.Account!, path) is { } file && File.Exists(file)) File.Delete(file);
        return Reply.Done(Space(ask.Account!));
    });

    private Reply In(string category, Ask ask, Func<List<Entry>, Reply> answer) =>
        Of(ask.Account!).Find(one => one.Name == category).Entries is { } entries ? answer(entries) : Reply.Refuse("云盘中没有这个分类");

    private JsonObject Space(string account) => new() { ["spaceExpDate"] = "", ["usedSpaceSize"] = Used(account) };

    private static JsonObject Json(Entry entry) => new() { ["name"] = entry.Name, ["path"] = entry.Path, ["uploadTime"] = entry.Time };

    private string Root(string account) => Path.Combine(folder, Place, IsPlain(account) ? account : Convert.ToHexString(System.Text.Encoding.UTF8.GetBytes(account)));

    /// <summary>Where a path of the account lies; none if it leads out of the account's folder.</summary>
    private string? Find(string account, string path)
    {
        var root = Path.GetFullPath(Root(account)) + Path.DirectorySeparatorChar;
        var found = Path.GetFullPath(Path.Combine(root, path));
        return found.Length > root.Length && found.StartsWith(root, StringComparison.Ordinal) ? found : null;
    }

    /// <summary>Whether a text can be a folder's name, and nothing else.</summary>
    private static bool IsPlain(string name) => name.Trim(' ', '.') == name && name.Length is > 0 and < 60 && name.IndexOfAny([.. "<>:\"/\\|?*"]) < 0 && !name.Any(char.IsControl);

    private List<(string Name, List<Entry> Entries)> Of(string account)
    {
        if (drives.TryGetValue(account, out var known)) return known;
        drives[account] = known = [(Default, [])];
        if (account == Student) known.Add((Lessons, [.. Copies()]));
        Save();
        return known;
    }

    private void Save()
    {
        var all = drives.ToDictionary(drive => drive.Key, drive => drive.Value.Select(category => new Category(category.Name, category.Entries)));
        try { KeptFile.Write(lists, JsonSerializer.Serialize(all)); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { Console.Error.WriteLine($"{lists}: {e.Message}"); }
    }

    private static Dictionary<string, List<(string Name, List<Entry> Entries)>> Read(string lists)
    {
        if (!File.Exists(lists)) return [];
        try
        {
            // An entry that is damaged spoils only itself. Whoever has no category left begins anew.
            return (JsonSerializer.Deserialize<Dictionary<string, Category?[]?>>(File.ReadAllText(lists)) ?? [])
                .Select(drive => (drive.Key, Categories: (drive.Value ?? []).OfType<Category>().Where(category => category is { Name: not null, Entries: not null })
                    .Select(category => (category.Name, category.Entries.FindAll(entry => entry is { Name: not null, Path: not null }))).ToList()))
                .Where(drive => drive.Categories.Count > 0).ToDictionary(drive => drive.Key, drive => drive.Categories);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or JsonException)
        {
            KeptFile.PutAside(lists);
            return [];
        }
    }

    /// <summary>The texts, pictures and sounds of the courses, as a learner would have gathered them.</summary>
    private IEnumerable<Entry> Copies()
    {
        foreach (var source in catalogue.Sources().DistinctBy(source => (string?)source.Attribute("url")))
        {
            if (catalogue.Find((string?)source.Attribute("url") ?? "") is not { } file || Path.GetExtension(file) is not (".txt" or ".png" or ".jpg" or ".mp3" or ".ogg" or ".wav" or ".pics" or ".qvppt")) continue;
            var path = $"{Lessons}/{Path.GetFileName(file)}";
            var target = Path.Combine(Root(Student), path);
            Directory.CreateDirectory(Path.GetDirectoryName(target)!);
            File.Copy(file, target, overwrite: true);
            yield return new((string)source.Attribute("name")!, path, $"{DateTime.Now:yyyy-MM-dd HH:mm}");
        }
    }
}
