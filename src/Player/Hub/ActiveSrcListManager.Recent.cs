using System.Globalization;
using System.Xml;
using Engine.Base;
using Engine.Files;
using Player.Accounts;
using Player.Core;
using Player.CourseModel;

namespace Player.Hub;

// What was opened lately, with when and for how long. It is kept in the settings file; the account window shows it and
// takes it to the server.
public sealed partial class ActiveSrcListManager : IRecentSources
{
    private const int MaxRecordCountAtLocal = 30, MostWaiting = 20;

    private bool localRecentSrcListChanged;

    /// <summary>The newest first.</summary>
    public List<RecentSource> localRecentSrcsList { get; private set; } = [];

    /// <summary>Closed since the list was last written, the newest first.</summary>
    public List<QVSrcCell> waitToRecordQVSrcsList { get; } = [];

    public bool localListNotEqualNetList { get; set; } = true;

    IReadOnlyList<RecentSource> IRecentSources.Local => localRecentSrcsList;
    bool IRecentSources.DiffersFromServer { get => localListNotEqualNetList; set => localListNotEqualNetList = value; }

    /// <summary>Reads the list of earlier runs, up to the first entry that is damaged.</summary>
    public void ParseLocalRecentList()
    {
        if (SystemSetting.LocalSystemSettingXmlDoc is not { } settings)
        {
            Log.Info("没找到本地系统配置文件的XML文档");
            return;
        }
        var stored = settings.All("Root/RecentSrcs/src").ToList();
        if (stored.Count == 0) return;
        localRecentSrcsList.Clear();
        foreach (var element in stored)
        {
            if (!Array.TrueForAll(["id", "name", "path", "loadTime"], element.HasAttribute) ||
                !int.TryParse(element.GetAttribute("duration"), NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var duration)) return;
            localRecentSrcsList.Add(new()
            {
                id = element.GetAttribute("id"),
                name = element.GetAttribute("name"),
                path = element.GetAttribute("path"),
                loadTime = element.GetAttribute("loadTime"),
                duration = duration,
            });
        }
    }

    /// <summary>Notes how long an entry was open that is being closed.</summary>
    public void RecordStudyDuration(QVSrcCell entry)
    {
        entry.LoadedDuration = (int)(Engine.Base.Time.LocalNow - entry.LoadTime).TotalSeconds;
        if (entry.Url.Length == 0) return;
        if (waitToRecordQVSrcsList.Count >= MostWaiting) waitToRecordQVSrcsList.RemoveAt(waitToRecordQVSrcsList.Count - 1);
        waitToRecordQVSrcsList.Insert(0, entry);
        localRecentSrcListChanged = localListNotEqualNetList = true;
    }

    /// <summary>Takes what was closed into the list, and writes it into the settings file.</summary>
    public void RecordLocalRecentSourcesList()
    {
        if (!localRecentSrcListChanged) return;
        var items = waitToRecordQVSrcsList.Select(entry => new RecentSource
        {
            id = entry.ID,
            name = entry.Name,
            path = entry.OwnAddress,
            loadTime = $"{entry.LoadTime:G}",
            duration = entry.LoadedDuration,
        }).Concat(localRecentSrcsList).Take(MaxRecordCountAtLocal).ToArray();
        localRecentSrcsList = [.. items.TakeWhile(item => item.path.Length > 0)];
        SaveRecentSRCListInfo(items);
        // Nobody who has just closed something can do anything about it; the log tells.
        SystemSetting.SaveCffFile();
        waitToRecordQVSrcsList.Clear();
        localRecentSrcListChanged = false;
    }

    /// <summary>Puts a list in the place of the one in the settings.</summary>
    public static void SaveRecentSRCListInfo(RecentSource[] items)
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
        }
    }
}
