using Engine.Content;

namespace Player.Tests;

/// <summary>Opens the pages that show the application's windows with sample data.</summary>
public sealed class GalleryTests : PlayerTest
{
    [Fact]
    public void EveryPageOpensWithoutAMistake()
    {
        foreach (var file in Directory.GetFiles(Path.Combine(AppContext.BaseDirectory, "resources", "gallery", "player"), "*.xml"))
        {
            var page = SceneLoad.Start(Store.Source, "gallery/player/" + Path.GetFileName(file));
            Until(() => page.IsDone);
            Seconds(1);
            Assert.Empty(Errors);
        }
    }
}
