using Engine.Content;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Quizzes;

/// <summary>The strip of page numbers.</summary>
public sealed class PageManager : Component
{
    private readonly List<PageCell> cells = [];
    private ScrollView? scrollRect;

    public void Show(int count, ScrollView scrollRect)
    {
        this.scrollRect = scrollRect;
        foreach (var cell in cells) cell.Owner.Destroy();
        cells.Clear();
        for (var page = 0; page < count; page++)
        {
            var (cell, number) = (Store.Create("QuizPageCell", Owner)!, page);
            cell.Name = cell.Get<Button>()!.Label!.Text = (page + 1).ToString();
            cell.Get<Button>()!.onClick.Add(() => Owner.GetAbove<QuizManager>()!.JumpPage(number));
            cells.Add(cell.Get<PageCell>()!);
        }
    }

    public void ShowCurrentPage(int page)
    {
        var quizzes = Owner.GetAbove<QuizManager>()!;
        for (var i = 0; i < cells.Count; i++) cells[i].Show(i == page, quizzes.QuizList[i], quizzes.HaveSubmitted);
    }

    public void ShowAnswerPage(int page) => ShowCurrentPage(page);

    /// <summary>Keeps the page's number in sight, as far to the right as it can stand.</summary>
    public void ScrollPage(int page)
    {
        if (scrollRect == null || cells.Count == 0) return;
        var fitting = scrollRect.viewport!.Size.X / cells[0].Owner.Get<Rect>()!.MinWidth;
        scrollRect.HorizontalPosition = PositionOf(page, cells.Count, fitting);
    }

    /// <param name="fitting">How many numbers are seen at once.</param>
    internal static float PositionOf(int page, int count, float fitting) =>
        fitting > page + 1 ? 0 : count - fitting < page + 1 ? 1 : (page - fitting + 1) / (count - fitting);
}

/// <summary>A page's number.</summary>
public sealed class PageCell : Component
{
    [Part] public SceneObject current = null!, answered = null!;
    [Part] public Label label = null!;

    /// <summary>What the page has brought, once the sheet is handed in.</summary>
    [Part] public Icon verdict = null!;

    public void Show(bool isCurrent, Quiz quiz, bool isJudged)
    {
        var isAnswered = quiz.Selection.Length > 0;
        var (glyph, color) = !isJudged ? ("", isAnswered ? "ok" : "text2") : quiz.Judge() switch { 1 => ("check", "ok"), 0 => ("win-close", "err"), _ => ("warning", "warn") };
        current.Active = isCurrent;
        answered.Active = isAnswered && !isCurrent && !isJudged;
        label.Color = Theme.ColorOf(isCurrent ? "pText1" : color);
        verdict.Owner.Active = isJudged;
        if (isJudged) (verdict.Glyph, verdict.Color) = (glyph, Theme.ColorOf(isCurrent ? color switch { "ok" => "pOk", "err" => "pErr", _ => "pWarn" } : color));
    }
}
