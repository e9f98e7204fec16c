using Engine.Files;

namespace Player.Quizzes;

public enum QuizMediumKind { Text, Picture, Sound, Model, SceneObject }

/// <summary>What a question or an option shows. Its text says it: by an ending anywhere in it, and with "&amp;&amp;" between path and words.</summary>
/// <param name="Path">Below the library's folder, or below the program's data.</param>
public readonly record struct QuizMedium(QuizMediumKind Kind, string Path, string Words, bool InLibrary = true)
{
    /// <summary>The file that is shown, as an absolute path.</summary>
    /// <param name="library">Whose questions these are.</param>
    public string PlaceIn(string library) => Address.Join(Folders.Resources, InLibrary ? $"{QuizUtils.FolderOf(library)}/{Path}" : Path);

    public static QuizMedium OfQuestion(string text)
    {
        var parts = text.Split("&&");
        var (path, words) = parts.Length > 1 ? (parts[0], parts[1]) : (text, "");
        return KindOf(text, sounds: true) switch
        {
            QuizMediumKind.Text => new(QuizMediumKind.Text, "", text),
            // Models without words lie beside the libraries, not in them.
            QuizMediumKind.Model => new(QuizMediumKind.Model, path, words, parts.Length > 1),
            var kind => new(kind, path, words),
        };
    }

    public static QuizMedium OfOption(string text)
    {
        if (text.Contains("model:", StringComparison.OrdinalIgnoreCase)) return new(QuizMediumKind.SceneObject, text.Split(':')[1], "");
        var kind = KindOf(text, sounds: false);
        return kind == QuizMediumKind.Text ? new(kind, "", text) : new(kind, text, "");
    }

    private static QuizMediumKind KindOf(string text, bool sounds)
    {
        if (Has(".png") || Has(".jpg")) return QuizMediumKind.Picture;
        if (sounds && Has(".wav")) return QuizMediumKind.Sound;
        return Has(".assetbundle") || Has(".quizbundle") ? QuizMediumKind.Model : QuizMediumKind.Text;

        bool Has(string ending) => text.Contains(ending, StringComparison.OrdinalIgnoreCase);
    }
}
