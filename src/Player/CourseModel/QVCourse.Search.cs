using Engine.Scenes;

namespace Player.CourseModel;

// Routines that the search window runs: one starts over, the other narrows what is shown.
public sealed partial class QVCourse
{
    private readonly List<QVSource> found = [];
    public string curKeyString = "";

    /// <summary>False until one frame after a search has shown its results.</summary>
    public bool CurSearchTaskFinished { get; private set; } = true;

    /// <summary>Shows every resource whose name or first letters hold the text.</summary>
    public IEnumerator<IWait?> SearcFromCourseSrcsListByText(string text, Action<QVSource> ShowResult)
    {
        Begin(text);
        var key = text.ToUpperInvariant();
        foreach (var source in SrcsList)
        {
            if (!Matches(source, text, key)) continue;
            found.Add(source);
            ShowResult(source);
        }
        yield return null;
        CurSearchTaskFinished = true;
    }

    /// <summary>Takes away what no longer matches a longer text.</summary>
    public IEnumerator<IWait?> SearcFromResultListByText(string text, Action<QVSource> DeleteResult)
    {
        Begin(text);
        var key = text.ToUpperInvariant();
        for (var i = found.Count - 1; i >= 0; i--)
        {
            var source = found[i];
            if (Matches(source, text, key)) continue;
            found.RemoveAt(i);
            DeleteResult(source);
        }
        yield return null;
        CurSearchTaskFinished = true;
    }

    public void ClearResultList()
    {
        (CurSearchTaskFinished, curKeyString) = (true, "");
        found.Clear();
    }

    private static bool Matches(QVSource source, string text, string key) =>
        source.Name.Contains(text, StringComparison.Ordinal) || source.EnName.Contains(key, StringComparison.Ordinal);

    private void Begin(string text) => (CurSearchTaskFinished, curKeyString) = (false, text);
}
