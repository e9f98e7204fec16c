using System.Security.Cryptography;
using System.Text;
using System.Xml;
using Engine.Base;
using Engine.Files;

namespace Player.Core;

/// <summary>
/// The learner's copy of the settings. Several players may have it open, so each puts in only what it has changed itself:
/// shortcuts, what was opened lately, servers.
/// </summary>
public sealed class SettingsFile
{
    public const string Name = "SystemSetting/SystemSetting.cff";

    private static readonly string[] Lists = ["Desktop", "RecentSrcs"], Chosen = ["ServerStaticUrlRoot", "ServerRequestUrlRoot"];
    private static readonly string[] OfServers = [.. Chosen, "ServerList", "ExtServerRequestUrlRoot", "ModelServices", "Broker", "NetSystemSetting", "VersionConfig"];

    /// <summary>What was installed when the learner's was the same. What he has chosen himself differs.</summary>
    private const string Installed = "installed";

    private readonly string path = Path.Combine(Folders.Persistent, Name);
    private XmlDocument? installed;
    private string? known;

    /// <summary>Something has kept it from being read for the whole start. Nothing is written over it then.</summary>
    public bool IsUnread { get; private set; }

    /// <summary>What is still being written, also for the start before this one.</summary>
    public static Task Writing { get; private set; } = Task.CompletedTask;

    /// <summary>
    /// Reads the learner's copy; none if he has none. A damaged one would stop every start from here on, so it is put aside, and
    /// whoever changed it by hand finds his own there. Waits while another program has it open: not for the main thread.
    /// </summary>
    public XmlDocument? Read()
    {
        Task.WaitAny([Writing], TimeSpan.FromSeconds(Disk.Patience));
        if (IsUnread || !File.Exists(path)) return null;
        try
        {
            var own = Parse(Disk.Patiently(path, () => File.ReadAllBytes(path)));
            Protect();
            return own;
        }
        catch (XmlException e)
        {
            var kept = Path.ChangeExtension(path, ".damaged.cff");
            Log.Warn($"{path} is damaged and becomes {kept}: {e.Message}");
            try { Disk.Move(path, kept); }
            catch (Exception problem) when (problem is IOException or UnauthorizedAccessException) { Log.Error($"{path} cannot be moved", problem); }
            MainThread.Post(() => TipsWinManager.Tell($"设置文件已损坏，现使用初始设置。原文件保存为 {Path.GetFileName(kept)}", TipsKind.Warning));
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            IsUnread = true;
            Log.Error($"{path} cannot be read; the installed settings are used, and nothing is written until the next start", e);
        }
        return null;
    }

    /// <summary>Begins to make the learner's copy of what was installed, unless another player has done so meanwhile.</summary>
    public void Begin(byte[] shipped)
    {
        Writing = Task.Run(() => Disk.Change(path, now => now is null ? Noted(shipped) : null, ownerOnly: true, Disk.LongPatience));
        Writing.ContinueWith(failed => Log.Error("The settings cannot be kept; the installed ones are used", failed.Exception!), TaskContinuationOptions.OnlyOnFaulted);
    }

    /// <summary>Whoever reaches no server changes nothing, and has to go along all the same when his school corrects its address.</summary>
    private static byte[] Noted(byte[] shipped)
    {
        try { return Encoding.UTF8.GetBytes(Xml.ToText(Complete(Parse(shipped), Parse(shipped)))); }
        catch (XmlException) { return shipped; }
    }

    /// <summary>The settings to go by: the learner's with what an update has brought since, or the installed ones.</summary>
    public XmlDocument? Open(XmlDocument? own, XmlDocument? installed)
    {
        // At the first start the learner goes by the installed ones, and what he changes in them was never installed.
        this.installed = (XmlDocument?)installed?.CloneNode(deep: true);
        var settings = own is null ? installed : Complete(own, installed);
        known = settings is null ? null : Xml.ToText(settings);
        return settings;
    }

    /// <summary>Begins to write what has changed in the settings since they were opened or written, after all that was to be written before.</summary>
    public Task Save(XmlDocument settings)
    {
        var now = Xml.ToText(settings);
        return Writing = Writing.ContinueWith(_ => Disk.Change(path, file =>
        {
            if (file is null) throw new FileNotFoundException("The settings are gone", path);
            var merged = Merge(known, now, file);
            known = now;
            return merged;
        }, ownerOnly: true, Disk.LongPatience), TaskScheduler.Default);
    }

    /// <summary>The learner's copy is as old as his first start: takes over what an update of the program has brought since.</summary>
    public static XmlDocument Complete(XmlDocument own, XmlDocument? installed)
    {
        if (own["Root"] is not { } root || installed?["Root"] is not { } newer) return own;
        // Machines are cloned from the one on which the administrator tried the program with its sample servers.
        if (Lead(root, toThisMachine: true) && Lead(newer, toThisMachine: false))
        {
            foreach (var entry in root.All("*").Where(entry => OfServers.Contains(entry.Name)).ToArray()) root.RemoveChild(entry);
        }
        MoveAlong(root, newer);
        // Whether the school has a platform server at all is no choice of his.
        if (root["Standalone"] is { } before) root.RemoveChild(before);
        AddMissing(root, newer);
        UpdateShortcuts(root, newer);
        NoteInstalled(root, newer);
        return own;
    }

    /// <summary>A school's servers may move: whoever never chose others goes with them.</summary>
    private static void MoveAlong(XmlElement own, XmlElement installed)
    {
        foreach (var (known, now) in Servers(own, installed).Where(static pair => pair.Own.GetAttribute(Installed) == TextOf(pair.Own)).ToArray())
        {
            known.InnerXml = now.InnerXml;
            foreach (XmlAttribute attribute in now.Attributes) known.SetAttribute(attribute.Name, attribute.Value);
        }
        // One that the school has given up goes, too.
        foreach (var gone in own.All("*").Where(entry => OfServers.Contains(entry.Name) && entry.HasAttribute(Installed) && entry.GetAttribute(Installed) == TextOf(entry) && !installed.All(entry.Name).Any(now => now.GetAttribute("id") == entry.GetAttribute("id"))).ToArray()) own.RemoveChild(gone);
    }

    private static void NoteInstalled(XmlElement own, XmlElement installed)
    {
        foreach (var (known, now) in Servers(own, installed))
            if (TextOf(known) == TextOf(now)) known.SetAttribute(Installed, TextOf(now));
    }

    private static IEnumerable<(XmlElement Own, XmlElement Installed)> Servers(XmlElement own, XmlElement installed) =>
        from now in installed.All("*")
        where OfServers.Contains(now.Name)
        from known in own.All(now.Name)
        where known.GetAttribute("id") == now.GetAttribute("id")
        select (known, now);

    /// <summary>What tells one entry from another: its address, or the sum of all that it holds, since keys should not stand there twice.</summary>
    private static string TextOf(XmlElement entry)
    {
        if (entry.Name is not ("ModelServices" or "Broker")) return entry.InnerText;
        // Files are indented in their own way.
        var parts = entry.All("descendant-or-self::*").Select(static part => string.Join('\n', part.Attributes.Cast<XmlAttribute>().Where(static attribute => attribute.Name != Installed).Select(static attribute => attribute.OuterXml).Order(StringComparer.Ordinal)
            .Append(part.All("*").Any() ? "" : part.InnerText.Trim())));
        return Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(string.Join('\n', parts))));
    }

    /// <summary>Whether all of them do that are named: not every school has a platform server.</summary>
    private static bool Lead(XmlElement root, bool toThisMachine) =>
        Chosen.Select(name => root[name]).OfType<XmlElement>().ToList() is { Count: > 0 } named
        && named.TrueForAll(server => Uri.TryCreate(server.InnerText.Trim(), UriKind.Absolute, out var address) && address.IsLoopback == toThisMachine);

    private static void AddMissing(XmlElement own, XmlElement installed)
    {
        foreach (var entry in installed.All("*"))
        {
            if (own.All(entry.Name).FirstOrDefault(known => KeyOf(known) == KeyOf(entry)) is not { } known) own.AppendChild(own.OwnerDocument.ImportNode(entry, deep: true));
            // What the learner took off his desktop stays away.
            else if (entry.Name != "Desktop") AddMissing(known, entry);
        }

        static string KeyOf(XmlElement entry) => Array.Find(["id", "url", "name"], entry.HasAttribute) is { } key ? entry.GetAttribute(key) : "";
    }

    /// <summary>
    /// Shortcuts that only the school can take off are as it has them. Of its others each comes once, and goes along where the school
    /// moves it: what the learner took off his desktop stays away.
    /// </summary>
    private static void UpdateShortcuts(XmlElement own, XmlElement installed)
    {
        if (own["Desktop"] is not { } shortcuts) return;
        // The first ones may come when he has some of his own.
        var now = installed.All("Desktop/*").ToArray();
        // Earlier versions have not noted which have come: what is missing may be new, or he may have removed it.
        var isNoted = shortcuts.HasAttribute(Installed);
        var given = shortcuts.GetAttribute(Installed).Split('|', StringSplitOptions.RemoveEmptyEntries).ToList();
        foreach (var known in shortcuts.All("*").Where(known => (IsFixed(known) || given.Contains(UrlOf(known))) && !Array.Exists(now, entry => entry.OuterXml == known.OuterXml)).ToArray())
        {
            if (Array.Find(now, still => UrlOf(still) == UrlOf(known)) is { } same)
            {
                if (IsFixed(known) || IsFixed(same)) Replace(known, same);
            }
            else if (known.GetAttribute("name") is { Length: > 0 } name && Array.Find(now, entry => entry.GetAttribute("name") == name && IsNew(entry)) is { } moved)
            {
                Replace(known, moved);
                // It may move back.
                given.Remove(UrlOf(known));
            }
            else if (IsFixed(known)) shortcuts.RemoveChild(known);
        }
        foreach (var added in now.Where(entry => (isNoted || IsFixed(entry)) && IsNew(entry))) shortcuts.AppendChild(own.OwnerDocument.ImportNode(added, deep: true));
        shortcuts.SetAttribute(Installed, string.Join('|', given.Union(now.Where(static entry => !IsFixed(entry)).Select(UrlOf))));

        static string UrlOf(XmlElement shortcut) => shortcut.GetAttribute("url");

        static bool IsFixed(XmlElement shortcut) => shortcut.GetAttribute("isSys").Equals("true", StringComparison.OrdinalIgnoreCase);

        bool IsNew(XmlElement entry) => (IsFixed(entry) || !given.Contains(UrlOf(entry))) && !shortcuts.All("*").Any(known => UrlOf(known) == UrlOf(entry));

        void Replace(XmlElement known, XmlElement by) => shortcuts.ReplaceChild(own.OwnerDocument.ImportNode(by, deep: true), known);
    }

    private byte[] Merge(string? before, string now, byte[] file)
    {
        XmlDocument into;
        try { into = Complete(Parse(file), installed); }
        catch (XmlException) { into = new(); }
        var (old, own) = (before is null ? null : Xml.Parse(before)["Root"], Xml.Parse(now)["Root"]);
        // Without a common beginning nobody can tell who has changed what.
        if (old is null || own is null || into["Root"] is not { } root) return Encoding.UTF8.GetBytes(now);
        foreach (var name in Chosen)
            if (own[name] is { } chosen && chosen.InnerText != old[name]?.InnerText) Child(root, name).InnerText = chosen.InnerText;
        // Who has no list yet still gets the one that an update brings.
        foreach (var name in Lists.Where(name => own[name] is not null)) MergeRows(old.All(name + "/*"), own.All(name + "/*"), Child(root, name));
        if (installed?["Root"] is { } shipped) UpdateShortcuts(root, shipped);
        return Encoding.UTF8.GetBytes(Xml.ToText(into));
    }

    private static void MergeRows(IEnumerable<XmlElement> before, IEnumerable<XmlElement> now, XmlElement into)
    {
        var old = before.Select(static row => row.OuterXml).ToHashSet();
        var own = now.ToArray();
        // The same row may stand there twice, of which one goes.
        var left = own.Select(static row => row.OuterXml).ToList();
        foreach (var gone in before.Select(static row => row.OuterXml).Where(row => !left.Remove(row)).ToArray())
            if (Known(gone) is { } row) into.RemoveChild(row);
        // What is new comes behind the same row as here, or to the front.
        XmlElement? last = null;
        foreach (var row in own)
            if (Known(row.OuterXml) is { } known) last = known;
            else if (!old.Contains(row.OuterXml)) last = (XmlElement)into.InsertAfter(into.OwnerDocument.ImportNode(row, deep: true), last)!;

        XmlElement? Known(string row) => into.All("*").FirstOrDefault(known => known.OuterXml == row);
    }

    private static XmlElement Child(XmlElement root, string name) => root[name] ?? (XmlElement)root.AppendChild(root.OwnerDocument.CreateElement(name))!;

    private static XmlDocument Parse(byte[] file) => Xml.Parse(TextBytes.Decode(file));

    /// <summary>Keys of the model services stand in it, and earlier versions let everybody read them.</summary>
    private void Protect()
    {
        if (OperatingSystem.IsWindows()) return;
        try { File.SetUnixFileMode(path, UnixFileMode.UserRead | UnixFileMode.UserWrite); }
        // An administrator may have made it his own, for all to read.
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { Log.Info($"{path} stays readable for others: {e.Message}"); }
    }
}
