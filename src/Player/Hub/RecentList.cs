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

    private bool isRead, changed;

    /// <summary>What was closed has come into the list.</summary>
    public event Action? Written;

    /// <summary>The newest first.</summary>
    public List<RecentSource> Local { get; private set; } = [];

    /// <summary>Closed since the list was last written, the newest first.</summary>
    public List<QVSrcCell> Waiting { get; } = [];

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
        entry.LoadedDuration = (int)(Time.LocalNow - entry.LoadTime).TotalSeconds;
        if (entry.Url.Length == 0) return;
        if (Waiting.Count >= MostWaiting) Waiting.RemoveAt(Waiting.Count - 1);
        Waiting.Insert(0, entry);
        changed = DiffersFromServer = true;
    }

    /// <summary>Takes what was closed into the list, and writes it into the settings file.</summary>
    public void Write()
    {
        // A program that was started for one resource opens it before the settings are there.
        if (!changed || SystemSetting.LocalSystemSettingXmlDoc is null) return;
        if (!isRead) Read();
        var items = Waiting.Select(entry => new RecentSource
        {
            id = entry.ID,
            name = entry.Name,
            path = entry.OwnAddress,
            loadTime = $"{entry.LoadTime:G}",
            duration = entry.LoadedDuration,
            account = SignedInUser.Current.Account.Account,
            para = entry.Para,
        }).Concat(Local).Take(Most).ToArray();
        Local = [.. items.TakeWhile(item => item.path.Length > 0)];
        Put(items);
        // Nobody who has just closed something can do anything about it; the log tells.
        SystemSetting.SaveCffFile();
        Waiting.Clear();
        changed = false;
        Written?.Invoke();
    }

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
