using System.Xml;
using Engine.Base;
using Engine.Files;
using Engine.Scenes;
using Player.Accounts;
using Player.Core;
using Player.CourseModel;

namespace Player.Shell;

// The shortcuts of the school and of the learner: as they stand in the settings, and as icons on the pages.
public sealed partial class Desktop
{
    private const string Shortcuts = "Root/Desktop";

    /// <summary>Begins the preferences with the names of what was imported and has no icon yet; the address follows. Packages that are opened together have a player each.</summary>
    private const string Imported = ImportedList + ":", ImportedList = "importedWithoutIcon";

    /// <summary>Milliseconds in which files are found that can be found.</summary>
    private const int SearchTime = 200;

    /// <summary>How much of a frame is for shortcuts while many come.</summary>
    private const double Milliseconds = 6;

    /// <summary>Adds a file of this machine, or a copy of it that stays when the file goes.</summary>
    /// <param name="done">Its icon stands there.</param>
    public void CreateShortcut(string targetPath, string name, string iconType, bool isImport, bool isSys, Action<ShortcutCell>? done = null)
    {
        var utility = CourseSrcUtility.instance!;
        var isPackage = ResourceKind.OfAddress(targetPath).IsPackage;
        if (isPackage) utility.ImportCustomPackage(targetPath, Write, null, Note);
        else if (isImport && Belongings.IsPage(targetPath)) StartRoutine(AskForFolder());
        else if (isImport) Copy();
        else Write(targetPath);

        void Copy() => utility.CopySrcToPersitentPath(targetPath, Write, null, Note);

        // Who signs out meanwhile finds its icon when he comes back.
        void Note(string url) => ShowImportedLater(url, name);

        // A page may lie among all that the learner has.
        IEnumerator<IWait?> AskForFolder()
        {
            var looking = Task.Run(() => Belongings.FolderOf(Path.GetFullPath(targetPath)) is null ? "" : new Luggage(targetPath).Surprise);
            yield return Wait.For(looking);
            if (looking.Result.Length > 0) MsgWinManager.Instance!.ShowMsg(looking.Result, "复制", Copy);
            else Copy();
        }

        void Write(string url)
        {
            if (this == null) return;
            if (isPackage || isImport) ShowImportedLater(url, "");
            // A newer import has taken the place of the older one, whose icon leads to it already. A file of this machine may have several names.
            if (Cells.FirstOrDefault(cell => LeadsTo(cell, url) && (isPackage || isImport || cell.name == name)) is { } known) known.Look();
            else if (AddToSettings(("url", url), ("name", name), ("thumbnail", iconType), ("isSys", isSys ? "True" : "False")) is { } element) known = new(element);
            else return;
            Work(this, Show([known], () =>
            {
                FocusPage(pageContentList.FindIndex(page => page.appCellListInPage.Contains(known)));
                done?.Invoke(known);
            }));
        }
    }

    /// <summary>Gives something imported its icon at the next start with a home screen: whoever was started for one resource has none, and knows no settings.</summary>
    /// <param name="url">Its address below the learner's data.</param>
    public static void ShowImportedLater(string url, string name) => Preferences.SetText(Imported + url, name);

    /// <summary>Puts a course on the home screen from the next start on.</summary>
    public void AddCourseToSystemSetting(string id, string name, string url, string para)
    {
        Log.Info(id + name + url + para);
        AddToSettings(("id", id), ("name", name), ("url", url), ("para", para), ("thumbnail", ""));
    }

    /// <summary>Takes a shortcut out of the settings, with its copy of the target if it has one. One of the school's comes back at the next start.</summary>
    /// <param name="gone">It is gone. Not called when its copy has to stay, since another program has it open.</param>
    public void RemoveShotcut(ShortcutCell cell, Action? gone = null)
    {
        var url = cell.MyXmlNode.GetAttribute("url");
        if (HasCopy(cell))
            CourseSrcUtility.instance!.RemoveCustomSourceFromPersitentPath(url, _ =>
            {
                SrcIndex.Current.ForgetMissing();
                End();
            }, () =>
            {
                // Another program may have it open; what is no copy was never to be deleted.
                if (!CourseSrcUtility.IsCopy(url) || !Disk.Exists(Address.Join(Folders.Persistent, url))) End();
            });
        else End();

        void End()
        {
            cell.isRemoved = true;
            Forget(cell);
            gone?.Invoke();
        }
    }

    private static void Forget(ShortcutCell cell)
    {
        if (cell.MyXmlNode.ParentNode is not { } list || cell.MyXmlNode.OwnerDocument != SystemSetting.LocalSystemSettingXmlDoc) return;
        Log.Info("删除一条快捷方式：" + cell.MyXmlNode.OuterXml);
        list.RemoveChild(cell.MyXmlNode);
        Save();
    }

    /// <summary>Whether a file among the learner's goes with the shortcut: never what lies elsewhere, nor what another one leads to.</summary>
    public bool HasCopy(ShortcutCell cell)
    {
        var url = cell.MyXmlNode.GetAttribute("url");
        return cell.fileExist && !Address.IsAbsolute(url) && Disk.Exists(Address.Join(Folders.Persistent, url)) && !Cells.Any(other => other != cell && (LeadsTo(other, url) || NeedsCopyOf(other, url)));
    }

    /// <summary>An icon whose page or course went when another one took its place needs nothing.</summary>
    private static bool NeedsCopyOf(ShortcutCell cell, string url) => !cell.isRemoved && cell.MyXmlNode.GetAttribute("url") is var own && CourseSrcUtility.IsSameCopy(own, url) && Disk.Exists(Address.Resolve(Folders.Persistent, own));

    private IEnumerable<ShortcutCell> Cells => pageContentList.SelectMany(page => page.appCellListInPage);

    private static bool LeadsTo(ShortcutCell cell, string url) => !cell.isRemoved && cell.MyXmlNode.GetAttribute("url") is var own && (own == url || own.Equals(url, StringComparison.OrdinalIgnoreCase) && CourseSrcUtility.IsSameCopy(own, url));

    /// <summary>Goes on while something is open and the home screen is away.</summary>
    /// <param name="asker">Does it itself where nothing else stays.</param>
    internal static void Work(Component asker, IEnumerator<IWait?> steps) => (CourseSrcUtility.instance is var always && always != null ? always : asker).StartRoutine(steps);

    private IEnumerator<IWait?> Build()
    {
        // The home screen itself comes first.
        yield return null;
        while (SystemSetting.Instance is var settings && settings != null && !settings.loaded) yield return null;
        if (this == null) yield break;
        TakeImported();
        var school = SystemSetting.netSystemSettingXDoc;
        yield return Wait.For(ShowAllOf([school, SystemSetting.LocalSystemSettingXmlDoc], () =>
        {
            if (pagesCount == 0) AddPage();
            FocusPage(0);
        }));
        if (school is not null || SystemSetting.netSystemSettingUrl == "") yield break;
        // A server that is busy with a whole class brings them late.
        yield return Wait.Until(() => this == null || SystemSetting.netSystemSettingXDoc is not null);
        if (this != null) yield return Wait.For(ShowAllOf([SystemSetting.netSystemSettingXDoc], static () => { }));
    }

    private IEnumerator<IWait?> ShowAllOf(XmlDocument?[] settings, Action shown)
    {
        var cells = new List<ShortcutCell>();
        var share = new FrameShare(Milliseconds);
        foreach (var element in settings.SelectMany(document => document?.All(Shortcuts + "/src") ?? []).ToArray())
        {
            cells.Add(new(element));
            if (!share.IsOver) continue;
            yield return null;
            share = new(Milliseconds);
        }
        yield return Wait.For(Show([.. cells], shown));
    }

    /// <summary>Gives shortcuts their icons, those that have one a new one, and learns what is in courses, so that it can be searched for before anybody has opened them.</summary>
    /// <param name="shown">The icons stand on their pages.</param>
    private IEnumerator<IWait?> Show(ShortcutCell[] cells, Action shown)
    {
        // Nearly always all files are found within this time, and icons come as they stay. A share that does not answer keeps nobody waiting.
        yield return Wait.For(Task.WhenAny(Task.WhenAll(cells.Select(cell => cell.Looking)), Task.Delay(SearchTime)));
        if (this == null) yield break;
        var late = cells.Where(cell => !cell.Looking.IsCompleted).ToHashSet();
        var share = new FrameShare(Milliseconds);
        foreach (var cell in cells.Where(cell => !cell.isRemoved))
        {
            ShowIcon(cell);
            if (!share.IsOver) continue;
            yield return null;
            if (this == null) yield break;
            share = new(Milliseconds);
        }
        shown();
        foreach (var cell in cells.OrderBy(late.Contains))
        {
            if (late.Contains(cell))
            {
                yield return Wait.For(cell.Looking);
                if (this == null || cell.isRemoved) continue;
                ShowIcon(cell);
            }
            if (cell is not { fileExist: true, targetSrcCell: QVCourse course }) continue;
            yield return Wait.For(CourseFile.Read(course, text =>
            {
                try { course.LoadCourseXML(text); }
                catch (XmlException e) { Log.Warn($"{course.Url} cannot be searched: {e.Message}"); }
            }, null));
        }
    }

    private void ShowIcon(ShortcutCell cell)
    {
        cell.TakeFound();
        if (cell.Looking.IsCompleted) SrcIndex.Current.Add(cell.targetSrcCell);
        var page = pageContentList.Find(page => page.appCellListInPage.Contains(cell)) ?? (pagesCount == 0 || pageContentList[^1].isFull ? AddPage() : pageContentList[^1]);
        page.AddAppCell(cell);
        myIconLoader.InitializeIcon(page, cell);
        // There is always a place for one more.
        if (pageContentList[^1].isFull) AddPage();
    }

    private static void TakeImported()
    {
        if (SystemSetting.LocalSystemSettingXmlDoc is not { } document) return;
        // Earlier versions had one list of them.
        foreach (var line in Preferences.GetText(ImportedList).Split('\n'))
            if (line.Split('\t') is [var url, var name]) ShowImportedLater(url, name);
        if (Preferences.Has(ImportedList)) Preferences.SetText(ImportedList, "");
        foreach (var key in Preferences.KeysOf(Imported))
        {
            var (url, name) = (key[Imported.Length..], Preferences.GetText(key));
            if (name.Length > 0 && !document.All(Shortcuts + "/src").Any(known => known.GetAttribute("url") == url)) AddToSettings(("url", url), ("name", name), ("thumbnail", ""), ("isSys", "False"));
            Preferences.SetText(key, "");
        }
    }

    private static XmlElement? AddToSettings(params ReadOnlySpan<(string Name, string Value)> attributes)
    {
        if (SystemSetting.LocalSystemSettingXmlDoc?.DocumentElement is not { } root) return null;
        var list = root["Desktop"] ?? (XmlElement)root.AppendChild(root.OwnerDocument.CreateElement("Desktop"))!;
        var element = (XmlElement)list.AppendChild(root.OwnerDocument.CreateElement("src"))!;
        foreach (var (name, value) in attributes) element.SetAttribute(name, value);
        Save();
        return element;
    }

    private static void Save()
    {
        if (SystemSetting.SaveCffFile() is { } problem) TipsWinManager.Tell("桌面没能保存：" + problem, TipsKind.Error);
    }
}
