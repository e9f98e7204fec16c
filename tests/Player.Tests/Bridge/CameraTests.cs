using Engine.Rendering;
using Engine.Scenes;
using Engine.Tests.Video;
using Engine.Video;
using Player.Bridge;

namespace Player.Tests.Bridge;

/// <summary>A film stands in for the machine's camera: red for a second, then green, then blue.</summary>
public sealed class CameraTests(Film film) : PlayerTest, IClassFixture<Film>
{
    private sealed class Viewer : Component
    {
        public readonly List<Texture?> Seen = [];

        public void Show(Texture? picture) => Seen.Add(picture);
    }

    private readonly Viewer viewer = new SceneObject("viewer").Add<Viewer>();

    private T Camera<T>(Func<T, SceneEvent> driven) where T : FwvCamera, new()
    {
        var made = new SceneObject("eye").Add<T>();
        driven(made).Wire(new(viewer, "Show"));
        return made;
    }

    [Fact]
    public void APhotographIsTakenOnceAndTheCameraGoesOff()
    {
        WebCamera.Filmed = film.Path;
        var eye = Camera<FwvCameraToTexture>(made => made.drivingEventByFirstDatum);
        for (var taken = 1; taken <= 2; taken++)
        {
            // Again and again: it refuses while it is busy, and gives up where a film takes long to begin. On a busy machine
            // that would be always, if ten seconds of frames went by in one.
            Until(() =>
            {
                Thread.Sleep(15);
                eye.StartTransData();
                return viewer.Seen.Count == taken;
            });
            Frames(3);
            Assert.False(WebCameraDataPort.Instance!.IsOpen);
        }
        Assert.Equal((64, 48), (viewer.Seen[0]!.Width, viewer.Seen[0]!.Height));
        Assert.NotSame(viewer.Seen[0], viewer.Seen[1]);
        Assert.False(viewer.Seen[0]!.IsDisposed);
    }

    [Fact]
    public void TheCameraStaysOnUntilTheLastVisibleUserEnds()
    {
        WebCamera.Filmed = film.Path;
        var (first, second) = (Camera<FwvCameraToTextureStream>(made => made.drivingEventAllways), Camera<FwvCameraToTextureStream>(made => made.drivingEventByLastDatum));
        first.StartTransData();
        second.StartTransData();
        Until(() => viewer.Seen.Count > 3);
        var port = WebCameraDataPort.Instance!;
        Assert.Same(port.resultTex2D, viewer.Seen[^1]);
        // The port lives on the object of the first.
        first.Owner.Active = false;
        Frames(3);
        Assert.True(port.IsOpen);
        viewer.Seen.Clear();
        second.EndTransData();
        Assert.Single(viewer.Seen);
        Assert.False(port.IsOpen);
    }

    [Fact]
    public void WithoutACameraARunEndsAndTheNextOneLooksAgain()
    {
        var eye = Camera<FwvCameraToTexture>(made => made.drivingEventByFirstDatum);
        eye.StartTransData();
        Seconds(10.2);
        Assert.Equal(["摄像头启动超时，抓取中止"], Errors);
        WebCamera.Filmed = film.Path;
        Until(() =>
        {
            eye.StartTransData();
            return viewer.Seen.Count > 0;
        });
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void APictureIsMirroredIfItShallBe(bool mirrored)
    {
        WebCamera.Filmed = Path.Combine(LearnerFolder, "halves.mp4");
        Directory.CreateDirectory(LearnerFolder);
        using (var making = System.Diagnostics.Process.Start("ffmpeg", ["-loglevel", "error", "-nostdin", "-f", "lavfi", "-i", "color=red:s=34x48:r=10:d=1", "-f", "lavfi", "-i", "color=blue:s=32x48:r=10:d=1", "-filter_complex", "hstack", "-y", WebCamera.Filmed]))
            making.WaitForExit();
        var port = new SceneObject().Add<WebCameraDataPort>();
        port.InitializePort(0, mirrored, false);
        port.OpenPort(true);
        Until(() => port.resultTex2D is not null);
        var left = port.resultTex2D!.Read()[8, 24];
        Assert.Equal(mirrored, left.B > left.R);
        Assert.Equal(!mirrored, port.oriTex2D == port.resultTex2D);
        port.Owner.Destroy();
        Frames();
        Assert.Null(port.webCamTexture);
    }
}
