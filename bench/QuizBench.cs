/*
 * Writes a quiz of 200 pages to the persistent folder, opens it through the quiz manager and times
 * the turning of pages. The main scene must have run a frame before the manager is used, and all
 * pages must be listed before the mode is switched and the button submitted.
 */
using Engine.Files;
using Player.Core;
using Player.Quizzes;

namespace Bench;

/// <summary>A quiz of 200 pages whose learner turns one after the other.</summary>
internal static class QuizBench
{
    private const int Pages = 200;

    public static void Run() => Measure.InEngine(() =>
    {
        BuiltInScenes.AddMain();
        Measure.Frame();
        var file = Path.Combine(Folders.Persistent, "long.qzx");
        Disk.Write(file, $"<Quiz>{string.Concat(Enumerable.Range(1, Pages).Select(page => $"<Page correctAnswer='B' tip='因为'><question>第 {page} 个问题是什么？</question><select>一</select><select>二</select><select>三</select><select>四</select></Page>"))}</Quiz>");
        var quiz = QuizManager.Instance!;
        quiz.OpenQuiz(file);
        while (quiz.QuizList.Count < Pages) Measure.Frame();
        quiz.SwitchMode(true);
        quiz.examinationBtn.Submit();
        for (var i = 0; i < 30; i++) Measure.Frame();
        var page = 0;
        Measure.Report("a page turned in a quiz of 200", Measure.Time(() =>
        {
            // The index moves on before the jump, so the first turn goes to index 1, and 199 is
            // followed by 0.
            quiz.JumpPage(page = (page + 1) % Pages);
            Measure.Frame();
            Measure.Frame();
        }, 50), 50, "ms");
    });
}
