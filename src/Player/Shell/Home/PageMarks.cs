using Engine.Interface;
using Engine.Scenes;

namespace Player.Shell;

/// <summary>One mark for each page of the home screen, and the ways to the pages beside the present one.</summary>
public sealed class PageMarks : Component
{
    private const float Current = 15, Other = 6;

    [Part] public Button preBtn = null!, nextBtn = null!;
    [Part] public Rows marks = null!;

    public void Show(int current, int count)
    {
        Owner.Active = count > 1;
        (preBtn.Interactable, nextBtn.Interactable) = (current > 0, current < count - 1);
        marks.Show(Enumerable.Range(0, count), (SceneObject row, int page) => row.Name = $"{page + 1}");
        for (var i = 0; i < count; i++)
        {
            var mark = marks.RowOf(i)!.Find("Mark")!;
            mark.Get<Rect>()!.Height = i == current ? Current : Other;
            mark.Get<Box>()!.Fill = Theme.ColorOf(i == current ? "text1" : "control");
        }
    }
}
