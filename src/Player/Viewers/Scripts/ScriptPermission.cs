using Engine.Base;
using Engine.Content;
using Engine.Files;
using Engine.Scenes;
using Player.Core;
using Player.Hub;

namespace Player.Viewers;

/// <summary>
/// Asks the learner whether the programs of a resource may run, unless it comes with the installation or from a server that the
/// settings name. His answer holds until the program changes; for an author's own folder, in which it does all the time, for good.
/// </summary>
[OneInProgram]
public sealed class ScriptPermission : Component
{
    private const string Yes = "yes", No = "no", Always = "*";

    private sealed record Question(TextAsset Program, List<Action<bool>> Waiting);

    private readonly List<Question> questions = [];

    /// <summary>Calls back at once where the answer is known, else when the learner has given it.</summary>
    public void Ask(TextAsset program, Action<bool> answered)
    {
        if (program.Origin.Length == 0 || Provenance.IsKnown(program.Origin) || ComesAlong(program)) answered(true);
        else if (Preferences.GetText(KeyOf(program)) is var known && (known == Yes + Mark(program) || known == No + Mark(program))) answered(known.StartsWith(Yes, StringComparison.Ordinal));
        else if (questions.Find(question => KeyOf(question.Program) == KeyOf(program) && Mark(question.Program) == Mark(program)) is { } same) same.Waiting.Add(answered);
        else
        {
            questions.Add(new(program, [answered]));
            if (questions.Count == 1) Show();
        }
    }

    // Another question may have taken the place of this one in the box.
    protected override void OnUpdate()
    {
        if (questions.Count > 0 && MsgWinManager.Instance is var box && box != null && !box.isOpen) Show();
    }

    private void Show()
    {
        if (MsgWinManager.Instance is var box && (box == null || box.isOpen)) return;
        var program = questions[0].Program;
        var entry = ActiveSrcListManager.Instance is var hub && hub != null ? hub.curActiveSrcCell : null;
        box.ShowMsg($"“{entry?.Name ?? Address.NameWithoutEnding(program.Origin)}”带有自己的程序（{program.Name}），来自：\n{program.Origin}\n\n它不是随本软件安装的，也不在设置的服务器上。只有信任提供者时才运行。",
            "运行程序", () => Answer(true), () => Answer(false), "不运行");
    }

    private void Answer(bool may)
    {
        if (questions.Count == 0) return;
        var (program, waiting) = questions[0];
        questions.RemoveAt(0);
        Preferences.SetText(KeyOf(program), (may ? Yes : No) + Mark(program));
        Log.Info($"The learner {(may ? "lets" : "does not let")} {program.Name} of {program.Origin} run", this);
        foreach (var answered in waiting) answered(may);
        if (questions.Count > 0) Show();
    }

    /// <summary>The programs of the sample lessons are of the installation, also where a lesson is opened as it lies in its folder.</summary>
    private static bool ComesAlong(TextAsset program)
    {
        var own = Path.Combine(Folders.Application, "resources", "scripts");
        return Directory.Exists(own) && Directory.GetFiles(own).Any(file => File.ReadAllBytes(file).AsSpan().SequenceEqual(program.Bytes));
    }

    private static string KeyOf(TextAsset program) => $"Script {program.Origin}|{program.Name}";

    private static string Mark(TextAsset program) => Provenance.IsAuthors(program.Origin) ? Always : Digest.Sha256(program.Bytes);
}
