using System.Net;
using System.Net.Sockets;
using Engine.Files;
using Engine.Hosting;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tests.Video;
using LocalServer;
using Player.Panorama;

namespace Player.Tests.Panorama;

/// <summary>Films and live streams all around the learner.</summary>
public sealed class FilmTests(Film film) : TourTest, IClassFixture<Film>
{
    protected override AppOptions Options => new();

    private static void GoTo(string id)
    {
        Player.InitializePanoNode(PanoUtility.GetNode(null, id));
        Until(() => IsSeen);
    }

    [Fact]
    public void AFilmIsPlayedHeldAndTakenToAnotherPlace()
    {
        Disk.Write(Path.Combine(Place, "a_PanoSrc", "a.mp4"), File.ReadAllBytes(film.Path));
        Enter(Tour("a", "{ 'panoGroups': [ { 'panoNodes': [ { 'id': 'film', 'url': 'a.mp4' }, { 'id': 'picture', 'url': 'b.png' } ] } ] }", "b.png"));
        var screen = Player.panoVideoScreen!;
        var bar = Player.panoSourceMainViewer!;
        Assert.True(screen.Active && !Player.panoImageRenderer.Owner.Active && bar.progressSlide.IsInteractable && Player.panoVideoRenderer.IsPlaying);
        bar.playToggle.Submit();
        Frames(2);
        Assert.Equal((false, "播放"), (Player.panoVideoRenderer.IsPlaying, bar.playToggle.Label!.Text));
        bar.progressSlide.Value = 0.5f;
        Until(() => Player.GetCurNodeProgress() is > 0.5f and < 0.9f);
        // At its end it goes dark, and can be taken to any place or played again.
        Until(() => !Player.panoVideoRenderer.IsPlaying);
        bar.progressSlide.Value = 0.5f;
        Until(() => Player.GetCurNodeProgress() is > 0.5f and < 0.9f);
        Until(() => !Player.panoVideoRenderer.IsPlaying);
        bar.playToggle.Submit();
        Until(() => Player.GetCurNodeProgress() is > 0 and < 0.4f);

        // Where a film stands in a scene by itself, buttons of its own work it.
        var pause = new SceneObject("Pause").Add<Button>();
        new SceneObject("Controls").Add<PanoVideoController>(controls => (controls.panoVideoRenderer, controls.pauseButton) = (Player.panoVideoRenderer, pause));
        Frames(2);
        pause.Submit();
        Assert.False(Player.panoVideoRenderer.IsPlaying);

        GoTo("picture");
        Assert.True(!screen.Active && !Player.panoVideoRenderer.IsPlaying && !bar.progressSlide.IsInteractable && Player.panoImageRenderer.Owner.Active);
        GoTo("film");
        Assert.True(screen.Active && !Player.panoImageRenderer.Owner.Active && Player.panoVideoRenderer.IsPlaying);
        GoBack();
        Assert.False(Player.panoVideoRenderer.IsPlaying);
        Assert.Empty(Errors);
    }

    [Fact]
    public void ALiveStreamIsSeenAndOneThatNeverAnswersKeepsNobody()
    {
        Disk.Write(Path.Combine(Place, "served/courses/live/camera.mp4"), File.ReadAllBytes(film.Path));
        using var server = new FileServer(Path.Combine(Place, "served"));
        using var silent = new TcpListener(IPAddress.Loopback, 0);
        silent.Start();
        Show(Tour("a", $"{{ 'panoGroups': [ {{ 'panoNodes': [ {{ 'id': 'silent', 'url': 'http://{silent.LocalEndpoint}/x' }}, {{ 'id': 'live', 'url': '{server.Root}live/camera' }}, {{ 'id': 'none', 'url': '{server.Root}live/none' }} ] }} ] }}"));
        Seconds(0.5);
        Assert.False(IsSeen);
        GoTo("live");
        Assert.True(Player.panoVideoRenderer.IsPlaying && Player.panoVideoScreen!.Active);
        GoTo("none");
        Until(() => Tip.StartsWith("渲染全景直播流出错。"));
    }
}
