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
public abstract partial class CourseFileEditor : Component, IUnsavedWork
{
    /// <summary>What stands in new parts until their author names them.</summary>
    protected const string UnnamedCourse = "未命名课程", NoIntro = "输入课程简介", UnnamedLine = "未命名课程线", NoLineIntro = "请输入课程线简介";

    private const double DoubleClick = 0.5;

    [Part("List")] public SceneObject listView = null!;
    [Part("Nothing")] public Label nothingText = null!;
    [Part("Title/intro")] public InputField introField = null!;
    [Part("Title/tags")] public InputField tagsField = null!;
    [Part("File/Path")] public Label pathText = null!;
    [Part("File/Note")] public Label noteText = null!;

    /// <summary>Above the editor, where it has such tools; of no use while nothing is open.</summary>
    public Button? saveTool, closeTool;

    /// <summary>What lies open below its row.</summary>
    private readonly HashSet<XmlElement> unfolded = [];

    /// <summary>Whether anything was changed since the file was read or saved.</summary>
    private bool unsaved;

    private ListView? list;
    private double rowsMoved = double.MinValue;
    private IFocusable? typedInto;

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

    /// <summary>What belongs to the school only those may remove who prepare it.</summary>
    public virtual bool CanDelete(QVEditableSource source) => !source.sys || ChosenFile.IsOfSchool;

    /// <summary>What a row offers beside its texts. A chapter goes with all that is in it, so it may go only if each resource there may.</summary>
    internal virtual RowTools ToolsFor(QVEditableItem item) => item.AllSources.All(CanDelete) ? RowTools.Remove : RowTools.None;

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
            StartRoutine(TellWhatIsMissing());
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

    public void Fold(QVEditableItem item)
    {
        if (!unfolded.Remove(item.Element)) unfolded.Add(item.Element);
        Refresh();
    }

    public void MoveUp(QVEditableItem item) => Move(item, up: true);

    public void MoveDown(QVEditableItem item) => Move(item, up: false);

    /// <summary>Nothing brings back what is removed, so only an entry without anything in it goes without a question.</summary>
    public void Remove(QVEditableItem item)
    {
        if (IsDoubleClick) return;
        var named = item.name.Length > 0 ? $"“{item.name}”" : "这一项";
        if (item.Element.SelectNodes(".//subject | .//src")!.Count is > 0 and var held)
            MsgWinManager.Instance!.ShowMsg($"{named}里的 {held} 项会一起移除。", "移除", Go);
        else if (item.Element.GetAttribute("url").Length > 0)
            MsgWinManager.Instance!.ShowMsg($"{named}会从课程里移除，文件本身不会删除。", "移除", Go);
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
            WarnOf(file);
        }, Disk.Exists(start) ? start : null);
    }

    /// <summary>Whether its row can show what it holds.</summary>
    internal virtual bool CanUnfold(QVEditableItem item) => item is not QVEditableSource and not QVEditableCourseLine { url.Length: > 0 };

    internal virtual bool IsUnfolded(QVEditableItem item) => unfolded.Contains(item.Element);

    internal void Unfold(QVEditableItem item) => unfolded.Add(item.Element);

    /// <summary>How the document names a file that was chosen.</summary>
    protected virtual string AddressOf(string file) => FromCourse(file) ?? ChosenFile.GetGeneralSrcUrlByFile(file, whole: true);

    /// <summary>What can be said of handing the file on.</summary>
    private string NoteOnHandingOn()
    {
        if (Document is null || RootName != "course") return "";
        string[] whole = [.. Root.All("//*").Select(element => element.GetAttribute("url")).Where(Path.IsPathRooted)];
        if (!HasPrefix || Array.Exists(whole, url => WayFrom(Path.GetDirectoryName(fullPath)!, url) is not null)) return "要交给别人：把材料放在课程文件旁边，在文件的 course 上写 prefix=\"true\"，再在这里打开并保存一次";
        if (whole.Length > 0) return $"有 {whole.Length} 项材料在别的文件夹里，不会一起带走：{ChosenFile.Names(whole)}";
        return new QVEditableCourse(Root).courseLines.Find(NamesWholePaths) is { } line
            ? $"课程线“{line.name}”的文件记着材料的完整路径，别人打不开：请在“课程编辑”里重新编这条课程线"
            : "材料从课程文件所在的文件夹开始记录：整个文件夹可以一起交给别人";
    }

    /// <summary>A course line with a file of its own is not saved with the course, and its editor knows of no course.</summary>
    private bool NamesWholePaths(QVEditableCourseLine line)
    {
        if (line.url.Length == 0) return false;
        try { return Xml.Load(Path.Combine(named, line.url)).All("//src").Any(source => Path.IsPathRooted(source.GetAttribute("url"))); }
        catch (Exception e) when (e is XmlException or IOException or UnauthorizedAccessException) { return false; }
    }

    /// <summary>Adds a file that was chosen.</summary>
    protected void Add(string file, Func<string, QVEditableItem> add)
    {
        Reveal(add(file));
        WarnOf(file);
    }

    /// <summary>What nobody will be able to open is told at once.</summary>
    private static void WarnOf(string file)
    {
        if (!ChosenFile.IsSrc(file)) TipsWinManager.Tell(ChosenFile.Unusable([file]), TipsKind.Warning, ReadingTime);
    }

    protected void Refresh()
    {
        nothingText.Owner.Active = Document is null;
        foreach (var tool in new[] { saveTool, closeTool })
            if (tool != null) tool.Interactable = Document is not null;
        pathText.Text = fullPath;
        // Before the work is done: what is added already would have to be added anew.
        noteText.Text = NoteOnHandingOn();
        ShowHead();
        if (list == null) list = listView.GetBelow<ListView>()!;
        list.ShowTree(Document is null ? [] : Outermost(), entry => entry is QVEditableItem item && IsUnfolded(item) ? Inside(item) : [], (EditorRow row, object entry, int depth) => row.Show(this, entry, depth));
    }

    /// <summary>Shows an entry that was just added. What has no name yet is given one next.</summary>
    protected void Reveal(QVEditableItem item)
    {
        Refresh();
        list!.Reveal(item);
        if (item.name is "" or UnnamedLine && listView.GetAllBelow<EditorRow>().Find(row => item.Equals(row.Item)) is { } shown) shown.nameField.Activate();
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

    /// <summary>Whoever clicks into an example wants to write something else.</summary>
    protected override void OnUpdate()
    {
        if (Focus.Current == typedInto) return;
        typedInto = Focus.Current;
        if (typedInto is InputField { Text: UnnamedCourse or NoIntro or UnnamedLine or NoLineIntro } field && field.Owner.GetAbove<CourseFileEditor>() == this) field.Activate();
    }

    protected abstract void TakeIntro(string text);

    protected abstract void TakeTags(string text);

    private void Take(XmlDocument document, string path)
    {
        (Document, fullPath, version, named) = (document, path, VersionOf(path), Path.GetDirectoryName(path)!);
        Refresh();
        void Changed(object sender, XmlNodeChangedEventArgs change) => unsaved = true;
        document.NodeChanged += Changed;
        document.NodeInserted += Changed;
        document.NodeRemoved += Changed;
        unsaved = false;
    }

    private void Move(QVEditableItem item, bool up)
    {
        if (IsDoubleClick) return;
        rowsMoved = Time.Real;
        if (!item.CanMove(up)) Log.Info(up ? "不能在向上移动了" : "不能在向下移动了", this);
        item.Move(up);
        Refresh();
    }
}
