using Engine.Content;
using Engine.Files;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;

namespace Player.Media;

/// <summary>Shows a text on paper, in letters as large as the reader likes.</summary>
public sealed class QVTextWindow : QVWindow
{
    private const float SmallestLetters = 8, LargestLetters = 96;

    private Routine? loading;

    [Part] public Label bodyText = null!;
    [Part] public ScrollView sheet = null!;

    public override WindowType winType => WindowType.TextWindow;

    /// <param name="content">The text itself, or the address of a file that ends with ".txt".</param>
    public override void setContent(string content)
    {
        StopRoutine(loading);
        var isFile = content.EndsWith(".txt", StringComparison.OrdinalIgnoreCase);
        Show(isFile ? "" : content);
        if (!isFile) return;
        setWindowTitle(Address.NameWithoutEnding(content));
        loading = StartRoutine(loadFile(content));
    }

    public void SetContent(TextAsset text)
    {
        StopRoutine(loading);
        Show(text.Text);
    }

    public void EnlargeLetters() => bodyText.FontSize = MathF.Min(bodyText.FontSize + 1, LargestLetters);

    public void ReduceLetters() => bodyText.FontSize = MathF.Max(bodyText.FontSize - 1, SmallestLetters);

    private void Show(string text)
    {
        // Line by line: a lesson may know them in its learner's language.
        bodyText.Text = string.Join('\n', text.Split('\n').Select(line => Wording.Of(line.TrimEnd('\r'))));
        sheet.VerticalPosition = 1;
    }

    private IEnumerator<IWait?> loadFile(string fullUrl)
    {
        using var load = Awaited(MediaFile.Read(this, fullUrl, bytes => TextBytes.Decode(bytes)));
        yield return load;
        Show(load.Take() ?? $"加载文本-{fullUrl}失败。{load.Reason}");
    }
}
