/*
 * Lets the user browse folders and pick a file or folder, then hands the result to a callback.
 * Show creates the window and Ask fills it, wires its buttons and enters a first folder. Enter
 * reads a folder on a worker thread and posts the result to the main thread, where Fill rebuilds
 * the rows. Accept checks the name and may enter a folder or show an error instead of finishing.
 * Accepting, cancelling and destruction all end in Answer, which calls the callback once and
 * destroys the window.
 */
using Engine.Base;
using Engine.Content;
using Engine.Files;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>The program's own window to choose a file in, for systems that offer none.</summary>
public sealed class FileWindow : Component
{
    private const int MostRows = 500;

    /// <summary>Where something was chosen last; whoever names no folder begins there, as with the system's dialogs.</summary>
    private static string lastFolder = "";

    /// <summary>The next one who asks begins in his own folder.</summary>
    public static void ForgetFolder() => lastFolder = "";

    /// <summary>What no way up leads to; other systems have all drives below one folder.</summary>
    internal static Func<string[]> Drives { get; set; } = OperatingSystem.IsWindows() ? Environment.GetLogicalDrives : static () => [];

    public SceneObject? window, list;
    public Label? path;
    public InputField? nameField;
    public Dropdown? kinds;
    public Button? accept;

    /// <summary>
    /// Same order as the texts in kinds, whose Value is the index here. Ask leaves at least one
    /// entry, so that index has something to find.
    /// </summary>
    private readonly List<FileFilter> filters = [];
    private FileQuestion question = null!;
    /// <summary>
    /// Null once it has been called, which is how later calls of Answer know to do nothing.
    /// </summary>
    private Action<string?, FileFilter?>? answer;
    private string folder = "";
    /// <summary>
    /// The path last warned about; accepting that same path again replaces the file.
    /// </summary>
    private string? agreed;
    private int reading;

    /// <summary>Opens it above everything else. It answers once.</summary>
    public static FileWindow? Show(FileQuestion question, Action<string?, FileFilter?> answer)
    {
        var made = Store.Create("FileWindow") is { } created ? created.Get<FileWindow>() : null;
        // A window that cannot be made counts as cancelled, and the caller hears so before Show
        // returns.
        if (made == null)
        {
            answer(null, null);
            return null;
        }
        made.Owner.KeepAcrossScenes();
        made.Ask(question, answer);
        return made;
    }

    public void Cancel() => Answer(null);

    /// <summary>The name chosen or typed, or the folder that is shown.</summary>
    public void Accept()
    {
        if (question.Choice == FileChoice.Folder)
        {
            Answer(folder);
            return;
        }
        var name = nameField!.Text.Trim();
        // Combine drops the folder when the name is itself a rooted path, which is how a pasted
        // whole path works. An empty name yields the folder itself, so accepting it merely reads
        // that folder again.
        var chosen = Path.Combine(folder, name);
        var found = Disk.Find(chosen);
        if (Directory.Exists(found))
        {
            nameField.Text = "";
            Enter(chosen);
        }
        else if (question.Choice == FileChoice.Open && found is null) nameField.Error = "没有这个文件";
        // A whole path can be typed or pasted.
        else if (found is null && (Path.GetFileName(chosen).AsSpan().IndexOfAny(Path.GetInvalidFileNameChars()) >= 0 || Path.GetDirectoryName(chosen) != folder && !Directory.Exists(Path.GetDirectoryName(chosen)))) nameField.Error = "文件名里有不能使用的字符";
        else if (question.Choice == FileChoice.Save && found is not null && agreed != chosen)
        {
            // The first press only records the path and warns. If the name is then changed to
            // another existing file, the paths differ and the warning comes anew.
            agreed = chosen;
            nameField.Error = $"已有同名文件。再按一次“{question.Button}”就会替换它";
        }
        else Answer(question.Choice == FileChoice.Save && found is not null ? Path.Combine(Path.GetDirectoryName(chosen)!, Path.GetFileName(found)) : chosen);
    }

    public void GoUp()
    {
        // At a root there is no parent, so the window stays where it is.
        if (Path.GetDirectoryName(folder) is { } above) Enter(above);
    }

    /// <summary>
    /// Tells the caller when the window is destroyed from elsewhere. After a regular answer the
    /// callback is already cleared, so this does nothing.
    /// </summary>
    protected internal override void OnDestroy() => Answer(null);

    private void Ask(FileQuestion asked, Action<string?, FileFilter?> answered)
    {
        (question, answer) = (asked, answered);
        window!.Find("TitleBar/Title")!.Get<Label>()!.Text = asked.Title;
        window.Find("TitleBar/CloseBtn")!.Get<Button>()!.onClick.Add(Cancel);
        window.Find("Body/Place/UpBtn")!.Get<Button>()!.onClick.Add(GoUp);
        window.Find("Body/Bottom/CancelBtn")!.Get<Button>()!.onClick.Add(Cancel);
        window.Get<FocusScope>()!.onEscape.Add(Cancel);
        accept!.Label!.Text = asked.Button;
        accept.onClick.Add(Accept);
        nameField!.Owner.Parent!.Active = asked.Choice != FileChoice.Folder;
        nameField.SetTextWithoutNotify(asked.FileName);

        filters.AddRange(asked.Filters.Where(filter => filter.Endings.Length > 0));
        if (asked.AllFiles || filters.Count == 0) filters.Add(new("所有文件"));
        // A filter named Images with .png and .jpg reads "Images (.png .jpg)"; without a name the
        // endings stand alone.
        kinds!.SetOptions(filters.Select(filter => filter.Endings.Length == 0 ? filter.Name : filter.Name.Length == 0 ? string.Join(' ', filter.Endings) : $"{filter.Name} ({string.Join(' ', filter.Endings)})"));
        kinds.Owner.Active = asked.Choice != FileChoice.Folder;
        // The folder stays the same but is read again, since the endings are applied while
        // reading.
        kinds.onValueChanged.Add(_ => Enter(folder));
        if (asked.Choice == FileChoice.Save) nameField.Activate();
        // Some accounts have no home, and from the top every stick is found.
        Enter(new[] { asked.StartFolder, lastFolder, Environment.GetFolderPath(Environment.SpecialFolder.UserProfile) }.FirstOrDefault(Disk.Exists) ?? Path.GetPathRoot(Folders.Resources)!);
    }

    /// <summary>Shows what is in a folder once it has been read on another thread.</summary>
    private void Enter(string wanted)
    {
        var number = ++reading;
        // Taken before the task starts, so the worker thread does not touch the dropdown.
        var endings = filters[kinds!.Value].Endings;
        var files = question.Choice != FileChoice.Folder;
        // The trailing separator must go: the parent of "/home/a/" would come out as "/home/a",
        // and GoUp would not move. A root keeps its separator.
        folder = Path.TrimEndingDirectorySeparator(Path.GetFullPath(wanted));
        path!.Text = folder;
        Task.Run(() =>
        {
            List<(string Name, bool IsFolder)> found = [];
            string? problem = null;
            try
            {
                // Also from one that cannot be read.
                if (Path.GetDirectoryName(folder) is null) found.AddRange(Drives().Where(drive => !drive.Equals(folder, StringComparison.OrdinalIgnoreCase)).Select(static drive => (drive, true)));
                // This is an IOException, so the catch below turns it into the message. Drives
                // already added stay in the list, leaving a way out of an unreadable root.
                if (Disk.Find(folder) is null) throw new DirectoryNotFoundException();
                found.AddRange(Disk.Names(folder, folders: true).Select(name => (name, true)));
                if (files) found.AddRange(Disk.Names(folder).Where(name => endings.Length == 0 || endings.Contains(Path.GetExtension(name), StringComparer.OrdinalIgnoreCase)).Select(name => (name, false)));
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException) { problem = "这个文件夹打不开"; }
            MainThread.Post(() =>
            {
                // If a second folder is entered while the first is still being read, reading is 2
                // when result 1 arrives, and that result is dropped.
                if (this != null && number == reading) Fill(found, problem);
            });
        });
    }

    private void Fill(List<(string Name, bool IsFolder)> found, string? problem)
    {
        // Where a path is too long its end says more than its beginning.
        for (var at = folder.IndexOf(Path.DirectorySeparatorChar, 1); at > 0 && path!.IsCut; at = folder.IndexOf(Path.DirectorySeparatorChar, at + 1)) path.Text = "…" + folder[at..];
        // Copied first, because destroying children may change the collection being walked.
        foreach (var old in list!.Children.ToArray()) old.Destroy();
        list.GetAbove<ScrollView>()!.VerticalPosition = 1;
        foreach (var (name, isFolder) in found.Take(MostRows))
        {
            var row = Store.Create("ListRow", list)!;
            row.Name = name;
            row.GetBelow<Label>()!.Text = name;
            row.GetBelow<Icon>(inactiveToo: true)!.Glyph = isFolder ? "res-folder" : "res-text";
            // A folder row opens on either change of its toggle; a file row fills in the name only
            // when switched on.
            row.Get<Toggle>()!.onValueChanged.Add(on =>
            {
                if (isFolder) Enter(Path.Combine(folder, name));
                else if (on) nameField!.Text = name;
            });
            if (!isFolder) row.GetOrAdd<DoubleClick>().Done = () =>
            {
                // Set again so that Accept does not depend on what the two clicks did to the
                // toggle.
                nameField!.Text = name;
                Accept();
            };
        }
        // A reading error takes precedence over the notes on an empty or overlong list. With 620
        // entries, 500 get rows and the note names the other 120.
        problem ??= found.Count == 0 ? question.Choice == FileChoice.Folder ? "这里没有别的文件夹" : "这里没有可以选择的文件" : found.Count > MostRows ? $"还有 {found.Count - MostRows} 项没有列出" + (question.Choice == FileChoice.Folder ? "" : "，请直接输入文件名") : null;
        if (problem is null) return;
        var place = Store.Create("Row", list)!;
        place.Get<Stack>()!.Padding = "12 10";
        var note = Store.Create("Label", place)!.Get<Label>()!;
        (note.Text, note.Style, note.Color) = (problem, "note", Theme.ColorOf("text3"));
    }

    private void Answer(string? chosen)
    {
        if (answer is not { } waiting) return;
        // Cleared before the callback runs, so a Cancel from inside it, or the OnDestroy that
        // follows, cannot answer a second time.
        answer = null;
        // Cancelling leaves the remembered folder alone.
        if (chosen is not null) lastFolder = question.Choice == FileChoice.Folder ? chosen : Path.GetDirectoryName(chosen) ?? "";
        waiting(chosen, question.Choice == FileChoice.Save ? filters[kinds!.Value] : null);
        Owner.Destroy();
    }

    private sealed class DoubleClick : Component, IPointerClickHandler
    {
        public Action? Done { get; set; }

        public void OnPointerClick(PointerEvent pointer)
        {
            // Exactly 2, so a third quick click does not accept again.
            if (pointer is { Button: PointerEvent.Left, Clicks: 2 }) Done?.Invoke();
        }
    }
}
