using System.Globalization;
using System.Xml;
using Engine.Base;
using Engine.Files;
using Player.Accounts;
using Player.Core;
using Player.CourseModel;

namespace Player.Hub;

/// <summary>
/// What was opened lately, with when and for how long. It is kept in the settings file; the account window shows it and
/// takes it to the server.
/// </summary>
public sealed class RecentList : IRecentSources
{
    private const int Most = 30, MostWaiting = 20;
    private const double SecondsBetweenWrites = 60;

    /// <summary>Closed since the list was last written, the newest first. An entry that was opened again has another visit by now.</summary>
    private readonly List<(QVSrcCell Entry, Visit Visit)> waiting = [];

    private bool changed, isRead;

    /// <summary>What was in front when the open ones were last written, and when that is due again.</summary>
    private Visit? written;
    private double due;

    /// <summary>What was closed has come into the list.</summary>
    public event Action? Written;

    /// <summary>The newest first.</summary>
    public List<RecentSource> Local { get; private set; } = [];

    /// <summary>Closed since the list was last written, the newest first.</summary>
    public List<QVSrcCell> Waiting => waiting.ConvertAll(closed => closed.Entry);

    public bool DiffersFromServer { get; set; } = true;

    IReadOnlyList<RecentSource> IRecentSources.Local => Local;

    /// <summary>Reads the list of earlier runs, up to the first entry that is damaged.</summary>
    public void Read()
    {
        if (SystemSetting.LocalSystemSettingXmlDoc is not { } settings)
        {
            Log.Info("没找到本地系统配置文件的XML文档");
            return;
        }
        isRead = true;
        var stored = settings.All("Root/RecentSrcs/src").ToList();
        if (stored.Count == 0) return;
        Local.Clear();
        foreach (var element in stored)
        {
            if (!Array.TrueForAll(["id", "name", "path", "loadTime"], element.HasAttribute) ||
                !int.TryParse(element.GetAttribute("duration"), NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var duration)) return;
            Local.Add(new()
            {
                id = element.GetAttribute("id"),
                name = element.GetAttribute("name"),
                path = element.GetAttribute("path"),
                loadTime = element.GetAttribute("loadTime"),
                duration = duration,
                account = element.HasAttribute("account") ? element.GetAttribute("account") : null,
                para = element.GetAttribute("para"),
            });
        }
    }

    /// <summary>Notes how long an entry was open that is being closed.</summary>
    public void Note(QVSrcCell entry)
    {
        entry.LoadedDuration = entry.Visit.SecondsSoFar;
        if (entry.Url.Length == 0) return;
        if (waiting.Count >= MostWaiting) waiting.RemoveAt(waiting.Count - 1);
        waiting.Insert(0, (entry, entry.Visit));
        changed = DiffersFromServer = true;
    }

    /// <summary>Takes what was closed into the list, and writes it into the settings file.</summary>
    public void Write()
    {
        if (!changed || SystemSetting.LocalSystemSettingXmlDoc is null) return;
        var items = WithClosed([]);
        Local = [.. items.TakeWhile(item => item.path.Length > 0)];
        Put(items);
        // Nobody who has just closed something can do anything about it; the log tells.
        SystemSetting.SaveCffFile();
        waiting.Clear();
        changed = false;
        Written?.Invoke();
    }

    /// <summary>
    /// Called while something is open: now and then writes that down too, with how long it has been used. Without power
    /// nobody closes it, and the next start finds it in the list.
    /// </summary>
    /// <param name="open">From back to front.</param>
    public void Keep(IReadOnlyList<QVSrcCell> open)
    {
        if (open[^1].Visit == written && Time.Real < due || SystemSetting.LocalSystemSettingXmlDoc is null) return;
        (written, due) = (open[^1].Visit, Time.Real + SecondsBetweenWrites);
        Put(WithClosed(open.Where(entry => entry.Url.Length > 0).Reverse().Select(entry => Row(entry, entry.Visit, entry.Visit.SecondsSoFar))));
        SystemSetting.BeginToSaveCffFile();
    }

    /// <summary>The list with what was closed, and with others before that. Whoever leaves in two steps notes what is open twice.</summary>
    private RecentSource[] WithClosed(IEnumerable<RecentSource> first)
    {
        // Who opens a file with the program is in it before the settings are read.
        if (!isRead) Read();
        return [.. first.Concat(waiting.Select(closed => Row(closed.Entry, closed.Visit, closed.Visit.Duration))).Concat(Local).DistinctBy(item => (item.path, item.loadTime, item.account)).Take(Most)];
    }

    private static RecentSource Row(QVSrcCell entry, Visit visit, int seconds) => new()
    {
        id = entry.ID,
        name = entry.Name,
        path = entry.OwnAddress,
        loadTime = $"{visit.Began:G}",
        duration = seconds,
        account = SignedInUser.Current.Account.Account,
        para = entry.Para,
    };

    /// <summary>Puts a list in the place of the one in the settings.</summary>
    public static void Put(RecentSource[] items)
    {
        if (SystemSetting.LocalSystemSettingXmlDoc?["Root"] is not { } root) return;
        var document = root.OwnerDocument;
        var list = root["RecentSrcs"] ?? (XmlElement)root.AppendChild(document.CreateElement("RecentSrcs"))!;
        list.RemoveAll();
        foreach (var item in items)
        {
            var element = (XmlElement)list.AppendChild(document.CreateElement("src"))!;
            element.SetAttribute("id", item.id);
            element.SetAttribute("name", item.name);
            element.SetAttribute("path", item.path);
            element.SetAttribute("loadTime", item.loadTime);
            element.SetAttribute("duration", item.duration.ToString(CultureInfo.InvariantCulture));
            if (item.account is not null) element.SetAttribute("account", item.account);
            if (!string.IsNullOrEmpty(item.para)) element.SetAttribute("para", item.para);
        }
    }
}
