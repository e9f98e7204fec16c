/*
 * Checks that callers of WebCamera.Look share one picture source, here a film set through
 * WebCamera.Filmed, and that a missing camera is told through Problem rather than thrown.
 */
using Engine.Video;

namespace Engine.Tests.Video;

public sealed class WebCameraTests(Film film) : EngineTest, IClassFixture<Film>
{
    [Fact]
    public void SeveralLookThroughOneCameraUntilNobodyDoes()
    {
        WebCamera.Filmed = film.Path;
        var name = Assert.Single(WebCamera.Devices);
        using var first = WebCamera.Look();
        using (var second = WebCamera.Look())
        {
            Until(() => second.Number > 0);
            Assert.Same(first.Texture, second.Texture);
            Assert.Equal(first.Width * first.Height * 4, first.Pixels.Length);
        }
        // Only second has been disposed of, so new pictures must go on arriving for first.
        var before = first.Number;
        Until(() => first.Number > before); // it stays on for the other
        Assert.Empty(Errors);
    }

    [Fact]
    public void AMachineWithoutACameraSaysSo()
    {
        Assert.Empty(WebCamera.Devices);
        using var none = WebCamera.Look();
        Until(() => none.Problem is not null);
        Assert.Equal((0, null), (none.Width, none.Texture));
    }
}
