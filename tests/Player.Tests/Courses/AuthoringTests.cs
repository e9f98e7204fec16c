using System.Xml;
using Engine.Content;
using Engine.Files;
using Engine.Scenes;
using Player.Core;
using Player.Courses;

namespace Player.Tests.Courses;

/// <summary>
/// An author makes and changes courses in two editors at once, while others change them, too, and their folder comes and goes:
/// each file holds what was saved last, and nothing goes unasked.
/// </summary>
public sealed class AuthoringTests : PlayerTest
{
    private readonly string desk, material;
    private readonly CourseFileEditor[] editors;

    /// <param name="Names">What its author has called its parts.</param>
    private sealed record Saving(string[] Names);

    private readonly Dictionary<string, Saving> saved = new(StringComparer.OrdinalIgnoreCase);

    /// <summary>What stands in an editor, and its file as it was when both were the same.</summary>
    private readonly Dictionary<CourseFileEditor, (List<string> Names, Saving? File, bool IsChanged)> open = [];
    private readonly List<string> story = [];
    private Random chance = new(0);
    private int count;
    private bool isAway;

    public AuthoringTests()
    {
        (desk, material) = (Path.Combine(LearnerFolder, "desk"), Path.Combine(LearnerFolder, "n材料.txt"));
        Directory.CreateDirectory(desk);
        Disk.Write(material, "x");
        SignedInUser.Current.Type = UserType.Developer;
        var page = SceneLoad.Start(Store.Source, "gallery/player/editors.xml");
        Until(() => page.IsDone);
        Frames(2);
        editors = [CourseEdittingWindow.Instance!, World.First<QVCourseEditor>()!];
    }

    public static IEnumerable<TheoryDataRow<int>> Numbers => Games.Rows(5);

    private static MsgWinManager Box => MsgWinManager.Instance!;

    [Theory]
    [MemberData(nameof(Numbers))]
    public void AFileHoldsWhatItsAuthorSavedLast(int number)
    {
        chance = new(number);
        try
        {
            for (var i = 40 + chance.Next(60); i > 0; i--)
            {
                Act(editors[chance.Next(2)]);
                Check();
            }
        }
        catch (Exception e) { Assert.Fail($"{number}: {string.Join("; ", story)}\n{e.Message}\n{string.Join('\n', e.StackTrace!.Split('\n').Where(static line => line.Contains(nameof(AuthoringTests))))}"); }
    }

    private void Tell(CourseFileEditor editor, string what) => story.Add($"{Array.IndexOf(editors, editor) + 1} {what}");

    private string Place() => Path.Combine(desk, new[] { "一", "Ke", "ke", "a&b#1" }[chance.Next(4)] + ".course");

    private static string[] NamesIn(XmlNode part) => [.. part.SelectNodes("descendant-or-self::*/@name")!.Cast<XmlNode>().Select(static name => name.Value!).Where(static name => name.StartsWith('n')).Order(StringComparer.Ordinal)];

    private void Act(CourseFileEditor editor)
    {
        switch (chance.Next(24))
        {
            case 0 when !isAway:
                var place = Place();
                // The system's dialog has asked about a file of exactly this name, and the player asks about another one, to which he says no.
                var asks = saved.ContainsKey(place) && !File.Exists(place);
                Tell(editor, $"new {Path.GetFileName(place)}");
                FileDialog.Driver = asks ? new ScriptedFileDialog(place, null) : new ScriptedFileDialog(place);
                if (editor is CourseEdittingWindow first) first.NewCourse();
                else ((QVCourseEditor)editor).NewCourse();
                Settle();
                if (!asks) Leave(editor, () => open[editor] = ([], saved.GetValueOrDefault(place), false));
                break;
            case 1 when !isAway && saved.Count > 0:
                var path = saved.Keys.ElementAt(chance.Next(saved.Count));
                Tell(editor, "open " + Path.GetFileName(path));
                FileDialog.Driver = new ScriptedFileDialog(path);
                if (editor is CourseEdittingWindow window) window.OpenCourse();
                else ((QVCourseEditor)editor).OpenCourse();
                Settle();
                Leave(editor, () => open[editor] = ([.. saved[path].Names], saved[path], false));
                break;
            case 2 when open.ContainsKey(editor):
                Tell(editor, "close");
                if (editor is CourseEdittingWindow shown) shown.CloseCourse();
                else ((QVCourseEditor)editor).CloseCourse();
                Leave(editor, () => open.Remove(editor));
                break;
            case < 6 when open.ContainsKey(editor):
                Tell(editor, "save");
                editor.Save("");
                Save(editor);
                break;
            case 6 when !isAway && saved.Count > 0:
                var other = saved.Keys.ElementAt(chance.Next(saved.Count));
                Tell(editor, "somebody else changes " + Path.GetFileName(other));
                File.WriteAllText(other, $"<course name='n{++count}'><content /></course>");
                saved[other] = new([$"n{count}"]);
                break;
            case 7:
                isAway = !isAway;
                Tell(editor, isAway ? "folder away" : "folder back");
                if (isAway)
                {
                    Directory.Move(desk, desk + ".away");
                    File.WriteAllText(desk, "");
                }
                else
                {
                    File.Delete(desk);
                    Directory.Move(desk + ".away", desk);
                }
                break;
            default: Edit(editor); break;
        }
    }

    private static void Settle()
    {
        Frames(4);
        Seconds(0.2);
    }

    /// <summary>Changes are not given up unasked.</summary>
    private void Leave(CourseFileEditor editor, Action left)
    {
        if (open.TryGetValue(editor, out var work) && work.IsChanged)
        {
            Assert.True(Box.isOpen, "changes are given up unasked");
            var answer = chance.Next(3);
            story.Add(new[] { "save first", "do not save", "stay" }[answer]);
            (answer == 0 ? Box.btn1 : answer == 1 ? Box.btn2 : Box.cancelBtn!).Submit();
            if (answer == 2 || answer == 0 && !Save(editor, path: lastPath[editor])) return;
        }
        Assert.False(Box.isOpen, Box.tipsText.Text);
        left();
        if (open.ContainsKey(editor)) lastPath[editor] = editor.fullPath;
    }

    private readonly Dictionary<CourseFileEditor, string> lastPath = [];

    /// <summary>He has pressed 保存.</summary>
    private bool Save(CourseFileEditor editor, string? path = null)
    {
        path ??= lastPath[editor];
        var (work, fails) = (open[editor], isAway && path.StartsWith(desk, StringComparison.Ordinal));
        if (!fails && saved.TryGetValue(path, out var now) && !ReferenceEquals(now, work.File))
        {
            Assert.True(Box.isOpen, "somebody's changes are replaced unasked");
            var agreed = chance.Next(2) == 0;
            story.Add(agreed ? "all the same" : "not then");
            (agreed ? Box.btn2 : Box.cancelBtn!).Submit();
            if (!agreed) return false;
        }
        if (fails)
        {
            Assert.True(Box.isOpen, "a failure is not told");
            var elsewhere = Path.Combine(LearnerFolder, $"else{++count}.course");
            var agreed = chance.Next(2) == 0;
            story.Add(agreed ? "elsewhere" : "not now");
            FileDialog.Driver = new ScriptedFileDialog(elsewhere);
            (agreed ? Box.btn1 : Box.cancelBtn!).Submit();
            Settle();
            if (!agreed) return false;
            path = elsewhere;
        }
        saved[path] = new([.. work.Names.Order(StringComparer.Ordinal)]);
        open[editor] = (work.Names, saved[path], false);
        lastPath[editor] = path;
        return true;
    }

    private void Edit(CourseFileEditor editor)
    {
        if (!open.TryGetValue(editor, out var work)) return;
        var rows = editor.listView.GetAllBelow<EditorRow>();
        var row = rows[chance.Next(rows.Count)];
        var item = row.Item;
        FileDialog.Driver = new ScriptedFileDialog(material);
        var before = item is null ? [] : NamesIn(item.Element);
        var tool = item is null ? row.newBtn : new[] { row.foldBtn, row.addBtn, row.upBtn, row.downBtn, row.closeBtn, null, null, null }[chance.Next(8)];
        if (tool == null)
        {
            var name = $"n{++count} \"<&'\u2028" + (count % 9 == 0 ? new string('长', 300) : "");
            if (row.nameField.Text.StartsWith('n')) work.Names.Remove(row.nameField.Text);
            row.nameField.Text = name;
            work.Names.Add(row.nameField.Text);
            Tell(editor, "name n" + count);
        }
        else if (!tool.Owner.Active || !tool.IsInteractable) return;
        else
        {
            Tell(editor, tool.Owner.Name);
            tool.Submit();
            Settle();
            if (Box.isOpen) Box.btn1.Submit();
            if (tool == row.closeBtn) foreach (var gone in before) work.Names.Remove(gone);
            Seconds(0.6);
            if (item is null ? row.newText.Text == "添加资源" : tool == row.addBtn && item is QVEditableHolder) work.Names.Add("n材料");
            if (tool == row.foldBtn) return;
        }
        open[editor] = work with { IsChanged = true };
    }

    private void Check()
    {
        foreach (var (path, saving) in saved)
        {
            var place = isAway && path.StartsWith(desk, StringComparison.Ordinal) ? desk + ".away" + path[desk.Length..] : path;
            Assert.Equal(saving.Names, NamesIn(Xml.Load(place)));
        }
        foreach (var editor in editors) Assert.Equal(open.TryGetValue(editor, out var work) && work.IsChanged, editor.IsUnsaved);
        Assert.DoesNotContain(Errors, static line => line.Contains("NullReference") || line.Contains("InvalidOperation") || line.Contains("Argument") || line.Contains("KeyNotFound"));
    }
}
