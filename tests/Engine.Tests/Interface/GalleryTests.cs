using Engine.Base;
using Engine.Content;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;

namespace Engine.Tests.Interface;

/// <summary>Opens every page of the gallery and clicks through it.</summary>
public class GalleryTests : EngineTest
{
    public static IEnumerable<string> Pages => Directory.GetFiles(Path.Combine(AppContext.BaseDirectory, "resources", "gallery"), "*.xml").Select(file => Path.GetFileNameWithoutExtension(file)).Order();

    public static IEnumerable<TheoryDataRow<string>> Names => Pages.Select(page => new TheoryDataRow<string>(page));

    [Theory]
    [MemberData(nameof(Names))]
    public void EveryPageOpensAndBearsBeingClickedThrough(string page)
    {
        Screen.Resize(1920, 1080);
        SceneLoad.Place(SceneFile.Read(Store.Source, $"gallery/{page}.xml")!);
        Frames(3);
        var picture = ScreenPicture.Take(Theme.ColorOf("ink1"));
        if (Environment.GetEnvironmentVariable("PICTURES") is { } place) File.WriteAllBytes(Path.Combine(place, $"gallery-{page}.png"), picture.EncodePng());
        // A wrong icon is a warning only.
        Assert.DoesNotContain(LogLines, line => line.Level >= LogLevel.Warning);
        foreach (var widget in World.All<Widget>())
        {
            if (!widget.IsActiveAndEnabled || widget.Owner.Driver is not Rect rect) continue;
            var (low, _, high, _) = rect.WorldCorners;
            ScriptedInput.Move((low.X + high.X) / 2, (low.Y + high.Y) / 2);
            ScriptedInput.Press();
            ScriptedInput.Release();
            ScriptedInput.Type("字");
            Frames(3);
        }
        for (var i = 0; i < 40; i++)
        {
            ScriptedInput.Strike(i % 5 == 4 ? Key.Right : Key.Tab);
            Frames(2);
        }
        Seconds(1);
        Assert.Empty(Errors);
    }

    [Fact]
    public void AWindowIsDraggedByItsBarAndStaysInReach()
    {
        Screen.Resize(1920, 1080);
        SceneLoad.Place(SceneFile.Read(Store.Source, "gallery/windows.xml")!);
        Frames(3);
        var (behind, guide) = (World.Find("Behind")!, World.Find("Guide")!);
        var bar = behind.Find("TitleBar")!.Get<Rect>()!;
        Assert.False(behind.Get<WindowFrame>()!.IsFront);
        Drag(bar.WorldCorners.UpperLeft.X + 150, bar.WorldCorners.UpperLeft.Y - 20, 100, -50);
        Assert.Equal((740, 606), (bar.WorldCorners.UpperLeft.X, bar.WorldCorners.UpperLeft.Y));
        Assert.True(behind.Get<WindowFrame>()!.IsFront && !guide.Get<WindowFrame>()!.IsFront);
        Drag(bar.WorldCorners.UpperLeft.X + 150, bar.WorldCorners.UpperLeft.Y - 20, -3000, 3000);
        Assert.Equal((56, 1080), (bar.WorldCorners.UpperRight.X, bar.WorldCorners.UpperRight.Y));
    }

    [Fact]
    public void TheButtonsOfAWindowMinimizeMaximizeAndCloseIt()
    {
        Screen.Resize(1920, 1080);
        SceneLoad.Place(SceneFile.Read(Store.Source, "gallery/windows.xml")!);
        Frames(3);
        var (guide, shelf) = (World.Find("Guide")!, World.Find("Minimized")!);
        var (rect, group) = (guide.Get<Rect>()!, guide.Get<Group>()!);
        var place = rect.WorldCorners;
        Click(guide.Find("TitleBar/MinBtn")!);
        Seconds(0.2);
        Assert.InRange(group.Alpha, 0.01f, 0.99f);
        Seconds(0.2);
        Assert.Equal((0, false), (group.Alpha, group.BlocksPointers));
        var entry = shelf.Child(shelf.ChildCount - 1);
        Assert.Equal("实训指导书", entry.Find("Label")!.Get<Label>()!.Text);
        Click(entry);
        Seconds(0.4);
        Assert.Equal((1, true, 2), (group.Alpha, group.BlocksPointers, shelf.ChildCount));

        Click(guide.Find("TitleBar/MaxBtn")!);
        Assert.Equal(new(1920, 1080), rect.Size);
        Assert.Equal(1080 - 56, guide.Find("Body/Sheet")!.Get<Rect>()!.Size.Y);
        Click(guide.Find("TitleBar/MaxBtn")!);
        Assert.Equal(place, rect.WorldCorners);

        // Closed from its entry it is gone for good.
        Click(guide.Find("TitleBar/MinBtn")!);
        Seconds(0.4);
        Click(shelf.Child(shelf.ChildCount - 1).Find("CloseBtn")!);
        Seconds(0.4);
        Assert.Equal((0, 2), (group.Alpha, shelf.ChildCount));
    }

    private static void Click(SceneObject element)
    {
        var (low, _, high, _) = element.Get<Rect>()!.WorldCorners;
        ScriptedInput.Move((low.X + high.X) / 2 - 10, (low.Y + high.Y) / 2);
        ScriptedInput.Press();
        ScriptedInput.Release();
        Frames(3);
    }

    private static void Drag(float x, float y, float byX, float byY)
    {
        ScriptedInput.Move(x, y);
        ScriptedInput.Press();
        Frames();
        ScriptedInput.Move(x + byX, y + byY);
        Frames();
        ScriptedInput.Release();
        Frames();
    }
}
