using System.Xml;
using Engine.Base;
using Engine.Files;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;

namespace Player.Courses;

/// <summary>
/// What the editors of course files share: a file is made, opened, saved and closed, and its parts are rows of one list. Edits
/// go into the document at once, so whatever else stands there is saved as it was.
/// </summary>
public abstract class CourseFileEditor : Component, IUnsavedWork
{
    private const string NothingOpen = "没有正在编辑的课程", Elsewhere = "保存到别处", CourseFolder = "courseEditorFolder", MaterialFolder = "courseMaterialFolder";

    private const double DoubleClick = 0.5;

    [Part("List")] public SceneObject listView = null!;
    [Part("Nothing")] public Label nothingText = null!;
    [Part("Title/intro")] public InputField introField = null!;
    [Part("Title/tags")] public InputField tagsField = null!;

    /// <summary>Above the editor, where it has such tools; of no use while nothing is open.</summary>
    public Button? saveTool, closeTool;

    /// <summary>What lies open below its row.</summary>
    private readonly HashSet<XmlElement> unfolded = [];

    /// <summary>How the file was when it was read.</summary>
    private (DateTime, long) version;

    /// <summary>Whether anything was changed since the file was read or saved.</summary>
    private bool unsaved;

    private ListView? list;
    private double rowsMoved = double.MinValue;

    /// <summary>The file that is edited; a new one is there as soon as it has been saved.</summary>
    [NotAuthored] public string fullPath = "";

    /// <summary>None while nothing is open.</summary>
    protected XmlDocument? Document { get; private set; }
    protected XmlElement Root => Document!.DocumentElement!;

    protected abstract string Ending { get; }

    /// <summary>What the outermost element is called.</summary>
    protected abstract string RootName { get; }

    protected abstract string NewTitle { get; }
    protected abstract string OpenTitle { get; }

    /// <summary>The entries of the list: parts of the course, and rows that add one.</summary>
    protected abstract IEnumerable<object> Outermost();

    protected abstract IEnumerable<object> Inside(QVEditableItem item);

    /// <summary>Fills a new document.</summary>
    protected abstract void Begin(XmlElement root, string name);

    /// <summary>Shows what stands above the list.</summary>
    protected abstract void ShowHead();

    /// <summary>What a row offers beside its texts.</summary>
    internal abstract RowTools ToolsFor(QVEditableItem item);

    /// <summary>Asks for a place for a new one. What is open stays until one has been chosen.</summary>
    protected void AskForNew() => Ask(FileChoice.Save, NewTitle, "打开", [Ending], path => LeaveThen(() => Create(path)));

    protected void AskForOld() => Ask(FileChoice.Open, OpenTitle, "打开", [Ending], path => LeaveThen(() => Load(path)));

    /// <summary>Another entry has just come under the pointer; the second half of a double click is not meant for it.</summary>
    private bool IsDoubleClick => Time.Real - rowsMoved < DoubleClick;

    public bool IsUnsaved => unsaved && Document is not null;

    /// <summary>Goes on at once, or after a question when changes would be lost.</summary>
    public void LeaveThen(Action next)
    {
        if (IsUnsaved) MsgWinManager.Instance!.ShowMsg($"“{Path.GetFileName(fullPath)}”的修改还没有保存。", "保存", "不保存", () => Save("", next), next);
        else next();
    }

    public void Create(string path)
    {
        Close();
        var document = new XmlDocument();
        document.AppendChild(document.CreateXmlDeclaration("1.0", "utf-8", null));
        Begin((XmlElement)document.AppendChild(document.CreateElement(RootName))!, Path.GetFileNameWithoutExtension(path));
        Take(document, path);
    }

    public void Load(string path)
    {
        try
        {
            var document = Xml.Load(path);
            if (document.DocumentElement?.Name != RootName) throw new XmlException($"there is no {RootName}");
            Close();
            Take(document, path);
        }
        catch (Exception e) when (e is XmlException or IOException or UnauthorizedAccessException)
        {
            Log.Error($"{path} cannot be edited", e, this);
            TipsWinManager.Tell($"“{Path.GetFileName(path)}”不能编辑：文件已损坏或无法读取", TipsKind.Error);
        }
    }

    public virtual void Close()
    {
        (Document, fullPath) = (null, "");
        unfolded.Clear();
        Refresh();
    }

    /// <param name="path">Another place for it; empty for its own.</param>
    /// <param name="saved">Called once it lies there.</param>
    public void Save(string path, Action? saved = null)
    {
        if (Document is null)
        {
            Log.Info(NothingOpen, this);
            TipsWinManager.Tell(NothingOpen);
        }
        else if (path.Length == 0 && fullPath.Length > 0 && VersionOf(fullPath) != version && Disk.Exists(fullPath))
            MsgWinManager.Instance!.ShowMsg($"“{Path.GetFileName(fullPath)}”打开以后又被修改过。现在保存，会丢掉那些修改。", Elsewhere, "仍然保存", () => WriteElsewhere(saved), () => Write(fullPath, saved));
        else Write(path.Length > 0 ? path : fullPath, saved);
    }

    public void Fold(QVEditableItem item)
    {
        if (!unfolded.Remove(item.Element)) unfolded.Add(item.Element);
        Refresh();
    }

    public void MoveUp(QVEditableItem item) => Move(item, up: true);

    public void MoveDown(QVEditableItem item) => Move(item, up: false);

    /// <summary>Nothing brings back what is removed, so an entry that holds others goes only after a question.</summary>
    public void Remove(QVEditableItem item)
    {
        if (IsDoubleClick) return;
        if (item.Element.SelectNodes(".//subject | .//src")!.Count is > 0 and var held)
            MsgWinManager.Instance!.ShowMsg($"{(item.name.Length > 0 ? $"“{item.name}”" : "这一项")}里的 {held} 项会一起移除。", "移除", Go);
        else Go();

        void Go()
        {
            item.Remove();
            rowsMoved = Time.Real;
            Refresh();
        }
    }

    /// <summary>Asks for another file for a resource or a course line.</summary>
    public void ChooseFile(QVEditableItem item)
    {
        var now = item.Element.GetAttribute("url");
        var start = Path.GetDirectoryName(Path.Combine(Folders.Resources, now)) ?? Folders.Resources;
        Ask(FileChoice.Open, "Load", "Select", [], file =>
        {
            item.Element.SetAttribute("url", AddressOf(file));
            Refresh();
        }, Disk.Exists(start) ? start : null);
    }

    /// <summary>Whether its row can show what it holds.</summary>
    internal virtual bool CanUnfold(QVEditableItem item) => item is not QVEditableSource and not QVEditableCourseLine { url.Length: > 0 };

    internal virtual bool IsUnfolded(QVEditableItem item) => unfolded.Contains(item.Element);

    internal void Unfold(QVEditableItem item) => unfolded.Add(item.Element);

    /// <summary>How the document names a file that was chosen.</summary>
    protected virtual string AddressOf(string file) => ChosenFile.GetGeneralSrcUrlByFile(file, whole: true);

    /// <summary>Begins where the last course was chosen, or the last material, which may lie deep in folders of its own.</summary>
    /// <param name="endings">The files that can be chosen; all if there is none.</param>
    protected static void Ask(FileChoice choice, string title, string button, string[] endings, Action<string> chosen, string? folder = null, string name = "")
    {
        var isMaterial = endings.Length == 0;
        FileDialog.Ask(new(choice, title, button)
        {
            StartFolder = folder ?? ((string[])[isMaterial ? MaterialFolder : CourseFolder, CourseFolder]).Select(last => Preferences.GetText(last)).FirstOrDefault(last => last.Length > 0 && Disk.Exists(last)) ?? Folders.Documents,
            FileName = name,
            Filters = isMaterial ? [] : [new("", endings)],
            AllFiles = isMaterial,
        }, path =>
        {
            if (path is null) return;
            // The folder of material is chosen from the one around it.
            if (Path.GetDirectoryName(path) is { } around) Preferences.SetText(isMaterial ? MaterialFolder : CourseFolder, around);
            chosen(path);
        });
    }

    protected void Refresh()
    {
        nothingText.Owner.Active = Document is null;
        foreach (var tool in new[] { saveTool, closeTool })
            if (tool != null) tool.Interactable = Document is not null;
        ShowHead();
        if (list == null) list = listView.GetBelow<ListView>()!;
        list.ShowTree(Document is null ? [] : Outermost(), entry => entry is QVEditableItem item && IsUnfolded(item) ? Inside(item) : [], (EditorRow row, object entry, int depth) => row.Show(this, entry, depth));
    }

    /// <summary>Shows an entry that was just added. What has no name yet is given one next.</summary>
    protected void Reveal(QVEditableItem item)
    {
        Refresh();
        list!.Reveal(item);
        if (item.name.Length == 0 && listView.GetAllBelow<EditorRow>().Find(row => item.Equals(row.Item)) is { } shown) shown.nameField.Activate();
    }

    /// <summary>Says that what was changed is still only here, when the editor goes while it stays open in it.</summary>
    internal void Remind()
    {
        if (IsUnsaved) TipsWinManager.Tell($"“{Path.GetFileName(fullPath)}”的修改还没有保存", TipsKind.Warning);
    }

    protected override void OnStart()
    {
        introField.onValueChanged.Add(text =>
        {
            if (Document is not null) TakeIntro(text);
        });
        tagsField.onValueChanged.Add(text =>
        {
            if (Document is not null) TakeTags(text);
        });
        Refresh();
    }

    protected abstract void TakeIntro(string text);

    protected abstract void TakeTags(string text);

    private static (DateTime, long) VersionOf(string path) => Disk.Find(path) is { } found && new FileInfo(found) is { Exists: true } file ? (file.LastWriteTimeUtc, file.Length) : default;

    private void Take(XmlDocument document, string path)
    {
        (Document, fullPath, version) = (document, path, VersionOf(path));
        Refresh();
        void Changed(object sender, XmlNodeChangedEventArgs change) => unsaved = true;
        document.NodeChanged += Changed;
        document.NodeInserted += Changed;
        document.NodeRemoved += Changed;
        unsaved = false;
    }

    private void Write(string path, Action? saved)
    {
        try { Xml.Save(Document!, path); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error($"{path} cannot be saved", e, this);
            MsgWinManager.Instance!.ShowMsg($"“{Path.GetFileName(path)}”没有保存：{(Disk.IsFull(e) ? "磁盘已满" : "这个文件夹不能写入，或文件正被其他程序使用")}。", Elsewhere, () => WriteElsewhere(saved));
            return;
        }
        if (path == fullPath) version = VersionOf(path);
        unsaved = false;
        Log.Info("课程已保存到：" + path, this);
        TipsWinManager.Tell("课程已保存", TipsKind.Success);
        saved?.Invoke();
    }

    /// <summary>Where the file's own place does not take it, or somebody else's changes would go, the work need not be given up.</summary>
    private void WriteElsewhere(Action? saved) => Ask(FileChoice.Save, Elsewhere, "保存", [Ending], path =>
    {
        fullPath = path;
        Write(path, saved);
    }, Folders.Documents, Path.GetFileName(fullPath));

    private void Move(QVEditableItem item, bool up)
    {
        if (IsDoubleClick) return;
        rowsMoved = Time.Real;
        if (!item.CanMove(up)) Log.Info(up ? "不能在向上移动了" : "不能在向下移动了", this);
        item.Move(up);
        Refresh();
    }
}
