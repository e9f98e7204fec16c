using Engine.Content;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;

namespace Engine.Tests.Interface;

public class ListViewTests : EngineTest
{
    private readonly SceneObject screen;
    private readonly ListView list;
    private readonly ScrollView view;

    public ListViewTests()
    {
        Engine.Base.Screen.Resize(1920, 1080);
        screen = Store.Create("Element")!;
        screen.Add<Canvas>();
        view = Store.Create("ListView", screen)!.Get<ScrollView>()!;
        list = view.content!.Owner.Get<ListView>()!;
        list.row = Store.Load<SceneObject>("templates/widgets/Button");
        list.Show(10_000, Fill);
        Frames(2);
    }

    private static void Fill(SceneObject row, int index) => row.GetBelow<Label>(inactiveToo: true)!.Text = index.ToString();

    /// <summary>The entries that can be seen, from top to bottom.</summary>
    private int[] Seen()
    {
        var (low, _, high, _) = view.viewport!.WorldCorners;
        return [.. list.Owner.GetAllBelow<Button>().Where(row => row.Owner.Get<Rect>()!.WorldCorners is var (rowLow, _, rowHigh, _) && rowHigh.Y > low.Y + 0.5f && rowLow.Y < high.Y - 0.5f)
            .Select(row => int.Parse(row.Label!.Text))];
    }

    [Theory]
    [InlineData(new[] { -1f }, 2, 8)]
    [InlineData(new[] { -3f, 2, -1 }, 4, 11)]
    [InlineData(new[] { -2000f, 3 }, 4357, 4363)]
    [InlineData(new[] { -9000f }, 9993, 9999)]
    [InlineData(new[] { -9000f, 9000 }, 0, 6)]
    public void RowsGoOnToWhatCanBeSeen(float[] wheel, int first, int last)
    {
        var objects = World.ObjectCount;
        ScriptedInput.Move(960, 540);
        foreach (var notches in wheel)
        {
            ScriptedInput.Wheel(notches);
            Frames();
        }
        Assert.Equal(Enumerable.Range(first, last - first + 1), Seen());
        Assert.InRange(World.ObjectCount, objects, objects + 10);
    }

    [Fact]
    public void TheArrowsLeadBeyondWhatCanBeSeen()
    {
        Focus.Set(list.Owner.Child(0).Get<Button>());
        ScriptedInput.Strike(Key.Tab);
        Frames();
        for (var i = 0; i < 30; i++)
        {
            ScriptedInput.Strike(Key.Down);
            Frames(2);
        }
        Assert.Equal("31", ((Button)Focus.Current!).Label!.Text);
        Assert.Contains(31, Seen());
    }

    [Fact]
    public void AShorterListStandsWhereItCanBeSeen()
    {
        view.VerticalPosition = 0.5f;
        Frames();
        list.Show(3, Fill);
        Frames(2);
        Assert.Equal([0, 1, 2], Seen());
        list.Show(0, Fill);
        Frames(2);
        Assert.Empty(Seen());
        list.Show(5, Fill);
        Frames(2);
        Assert.Equal([0, 1, 2, 3, 4], Seen());
    }

    private sealed record Branch(string Name, params Branch[] Inside)
    {
        public bool IsOpen { get; set; }
    }

    [Fact]
    public void ATreeShowsWhatItsOpenEntriesHold()
    {
        Branch leaf = new("1.1.1"), inner = new("1.1", leaf), first = new("1", inner, new("1.2"));
        List<Branch> outermost = [first, .. Enumerable.Range(2, 40).Select(number => new Branch($"{number}"))];
        list.ShowTree(outermost, branch => branch.IsOpen ? branch.Inside : [], (Button row, Branch branch, int depth) => row.Label!.Text = new string('-', depth) + branch.Name);

        Assert.Equal(["1", "2", "3"], Upper(3));
        inner.IsOpen = true;
        Assert.Equal(["1", "2", "3"], Upper(3));
        first.IsOpen = true;
        Assert.Equal(["1", "-1.1", "--1.1.1", "-1.2", "2"], Upper(5));
        outermost.RemoveAt(1);
        first.IsOpen = false;
        Assert.Equal(["1", "3", "4"], Upper(3));

        list.Reveal(leaf);
        Assert.Equal(0, view.content!.Offset.Y);
        list.Reveal(outermost[30]);
        Frames(2);
        Assert.Contains("32", Upper(20));

        IEnumerable<string> Upper(int rows)
        {
            list.Unfold();
            Frames(2);
            return list.Owner.GetAllBelow<Button>().Select(row => row.Label!.Text).Take(rows);
        }
    }
}
