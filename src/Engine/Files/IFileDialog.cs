namespace Engine.Files;

public enum FileChoice { Open, Save, Folder }

/// <summary>A kind of file to choose from: its name for the learner, and endings such as ".png".</summary>
public sealed record FileFilter(string Name, params string[] Endings);

/// <summary>What the learner is asked for.</summary>
/// <param name="Button">The label of the button that confirms.</param>
public sealed record FileQuestion(FileChoice Choice, string Title, string Button)
{
    public string StartFolder { get; init; } = "";

    /// <summary>A name to begin with, when saving.</summary>
    public string FileName { get; init; } = "";
    public IReadOnlyList<FileFilter> Filters { get; init; } = [];

    /// <summary>Whether every file can be shown as well.</summary>
    public bool AllFiles { get; init; } = true;
}

/// <summary>Something that can ask for a file: the system's dialog, or a script in its place.</summary>
public interface IFileDialog
{
    /// <summary>Returns at once. The answer may come from any thread: the path, or none, and the filter that was chosen, if known.</summary>
    void Show(FileQuestion question, Action<string?, FileFilter?> answer);

    /// <summary>Takes the dialog away where that is possible; nobody waits for its answer any more.</summary>
    void Close();
}

/// <summary>Gives the answers that a test has prepared, none once they are used up, and remembers the questions.</summary>
public sealed class ScriptedFileDialog(params IEnumerable<string?> answers) : IFileDialog
{
    private readonly Queue<string?> left = new(answers);

    public List<FileQuestion> Questions { get; } = [];

    public void Show(FileQuestion question, Action<string?, FileFilter?> answer)
    {
        Questions.Add(question);
        answer(left.TryDequeue(out var path) ? path : null, null);
    }

    public void Close() { }
}
