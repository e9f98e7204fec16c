using System.Xml;
using Engine.Files;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Courses;

/// <summary>Makes and changes course lines: resources to be played one after the other, in named parts.</summary>
[OneInProgram]
public sealed class QVCourseLineEditor : CourseFileEditor
{
    [Part("Title/nameText")] public Label nameText = null!;

    protected override string Ending => ".courseline";
    protected override string RootName => "courseLine";
    protected override string NewTitle => "新建课程线";
    protected override string OpenTitle => "选择要打开的课程线文件";

    private QVEditableCourseLine Line => new(Root);

    public void NewCourseLine() => AskForNew();

    public void OpenCourseLine() => AskForOld();

    public void CloseCourseLine() => LeaveThen(Close);

    public void SaveCourseLine() => Save("");

    public void Add(AddingRow row)
    {
        if (row.Into is QVEditableNode node) Ask(FileChoice.Open, "Load", "Select", [], file => Add(file, chosen => node.AddSource(Path.GetFileNameWithoutExtension(chosen), AddressOf(chosen))));
        else Reveal(QVEditableNode.In(Root, ""));
    }

    internal override bool IsUnfolded(QVEditableItem item) => !base.IsUnfolded(item);

    protected override void Begin(XmlElement root, string name)
    {
        foreach (var (attribute, value) in new[] { ("id", ""), ("name", name), ("intro", ""), ("tags", "") }) root.SetAttribute(attribute, value);
    }

    protected override IEnumerable<object> Outermost() => [.. Root.All("courseNode").Select(node => new QVEditableNode(node)), new AddingRow("添加节点", null)];

    protected override IEnumerable<object> Inside(QVEditableItem item) => item is QVEditableNode node ? [.. node.sources, new AddingRow("添加资源", node)] : [];

    protected override void ShowHead()
    {
        nameText.Text = Document is null ? "" : Line.name;
        introField.SetTextWithoutNotify(Document is null ? "" : Line.intro);
        tagsField.SetTextWithoutNotify(Document is null ? "" : Root.GetAttribute("tags"));
        introField.Interactable = tagsField.Interactable = Document is not null;
    }

    protected override void TakeIntro(string text) => Line.intro = text;

    protected override void TakeTags(string text) => Root.SetAttribute("tags", text);
}
