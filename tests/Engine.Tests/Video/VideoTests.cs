/*
 * Plays small films made by ffmpeg through VideoPlayer and VideoStream, and tells from the middle
 * pixel and the recorded loudness what is seen and heard. Reading goes on beside the test in
 * ffmpeg processes, so the tests mostly wait with Until for a state instead of counting frames.
 * Shown turns the pixel into a colour name, and Readers finds the processes still alive, which
 * Dispose waits for after each test. The static limits VideoStream.MostSound and
 * VideoFile.LongPatience are put back in finally, because they would hold for later tests too.
 */
using System.Diagnostics;
using System.Net;
using System.Net.Sockets;
using Engine.Audio;
using Engine.Hosting;
using Engine.Interface;
using Engine.Scenes;
using Engine.Video;
using LocalServer;

namespace Engine.Tests.Video;

public class VideoTests(Film film) : EngineTest, IClassFixture<Film>
{
    private readonly VideoPlayer player = new SceneObject("player").Add<VideoPlayer>();
    private readonly SoundRecorder heard = new();

    protected override AppOptions Options => new();

    /// <summary>
    /// The look for readers comes after the base has been disposed of; it is repeated every 5 ms
    /// and fails after 20 seconds.
    /// </summary>
    public override void Dispose()
    {
        heard.Dispose();
        base.Dispose();
        // Whatever was going on, no program is left behind.
        for (var begun = Environment.TickCount64; Readers().Any(); Thread.Sleep(5)) Assert.True(Environment.TickCount64 - begun < 20_000, "A reader goes on");
    }

    [Fact]
    public void AFilmPlaysWithItsSoundToItsEndAndAgain()
    {
        var image = new SceneObject("screen").Add<Image>();
        var ended = 0;
        player.Ended += () => ended++;
        player.Screen = image;
        player.Play(film.Path);
        Until(() => Shown() == "red");
        Assert.Same(player.Texture, image.Texture);
        Assert.Equal(3, player.Length, 0.05);
        // The film's first second is silent, so any loudness here would be sound that runs ahead
        // of its picture.
        Assert.Equal(0, heard.Peak);
        Until(() => Shown() == "lime" && heard.Peak > 0.05f);
        // On a busy machine the clock goes back to the sound, or ahead of the pictures.
        Assert.InRange(player.Position, 0.5, 3);
        Until(() => ended == 1);
        Assert.Equal(("blue", false), (Shown(), player.IsPlaying));

        // Play after the end begins again at red. With Loop on, the way from blue back to red
        // raises no Ended, so the count stays at 1.
        player.Loop = true;
        player.Play();
        Until(() => Shown() == "red");
        player.Position = 2.5;
        Until(() => Shown() == "blue");
        Until(() => Shown() == "red");
        Assert.Equal((1, true), (ended, player.IsPlaying));
    }

    /// <summary>As of a talk that was made into a film with one picture.</summary>
    [Fact]
    public void AFilmWhosePicturesEndFirstIsHeardToItsEnd()
    {
        // One picture of 0.1 seconds under a tone of three: the end has to come with the sound,
        // near 3, and not with the picture.
        using var talk = new Film("color=red:s=64x48:r=10:d=0.1");
        var ended = false;
        player.Ended += () => ended = true;
        player.Play(talk.Path);
        Until(() => Shown() == "red");
        Assert.Equal(0, heard.Peak);
        Until(() => ended);
        Assert.True(heard.Peak > 0.05f);
        Assert.InRange(player.Position, 2.8, 3.2);
    }

    [Fact]
    public void OfSlidesTheOneIsShownThatStandsThere()
    {
        // With one picture every two seconds they stand at 0, 2 and 4, so 3.0 falls to lime and
        // 5.5 to blue, and 1.5 needs a way back. Position has to give the place asked for, not the
        // start of its picture.
        using var talk = new Film([.. new[] { "red", "lime", "blue" }.Select(static color => $"color={color}:s=64x48:r=1/2:d=2")]);
        player.Address = talk.Path;
        player.Pause();
        Until(() => Shown() == "red");
        foreach (var (place, color) in new[] { (3.0, "lime"), (5.5, "blue"), (1.5, "red") })
        {
            player.Position = place;
            Until(() => player.Position == place && Shown() == color);
        }
    }

    /// <summary>A lecture may last for hours, and its only picture would come after them.</summary>
    [Fact]
    public void AFilmWhoseSoundWouldFillTheMemoryIsHeardToItsEndAllTheSame()
    {
        using var talk = new Film("color=red:s=64x48:r=10:d=0.1");
        var (usual, ended) = (VideoStream.MostSound, false);
        // So low a limit is reached at once, without hours of sound.
        VideoStream.MostSound = 1;
        try
        {
            player.Ended += () => ended = true;
            player.Play(talk.Path);
            Until(() => Shown() == "red");
            Until(() => player.Position > 0.5);
            // There is no picture from here on.
            player.Position = 1.5;
            Until(() => ended);
            Assert.Equal(("red", true), (Shown(), heard.Peak > 0.05f));
            Assert.InRange(player.Position, 2.8, 3.2);
        }
        finally { VideoStream.MostSound = usual; }
    }

    /// <summary>A hall shows its films all day, and their pictures are large.</summary>
    [Fact]
    public void TheNextRoundOfAFilmTakesThePicturesOfTheLast()
    {
        VideoFile? file = null;
        _ = Open();
        Until(() => file is not null);
        var rounds = new List<VideoStream>();
        // Counts the arrays by identity. Five rounds show about 50 pictures, so without reuse the
        // set would grow far beyond 10.
        var pictures = new HashSet<byte[]>(ReferenceEqualityComparer.Instance);
        for (var round = 0; round < 5; round++)
        {
            var stream = new VideoStream(file!, 0);
            rounds.Add(stream);
            for (var time = 0.0; time < 1; time += 0.1) Until(() => stream.Show(time, picture => pictures.Add(picture)));
            stream.Dispose();
        }
        // Four in each, of which one may be on its way in when a round ends.
        Assert.InRange(pictures.Count, 1, 10);
        // Keeps the ended streams reachable up to here, so that reuse cannot depend on the garbage
        // collector having taken them.
        GC.KeepAlive(rounds);
        file!.Dispose();

        async Task Open() => file = await VideoFile.Open(film.Path, TestContext.Current.CancellationToken);
    }

    [Fact]
    public void AHeldFilmShowsThePictureThatIsAskedForAndStaysThere()
    {
        player.Address = film.Path;
        player.Pause();
        Until(() => Shown() == "red");
        // At ten pictures a second 1.0 is the first lime one and 0.9 the last red one, so being
        // off by a single picture shows. 99 lies past the end and is cut to 2.9, where the last
        // picture begins.
        foreach (var (place, color) in new[] { (1.0, "lime"), (0.9, "red"), (2.0, "blue"), (1.9, "lime"), (99, "blue") })
        {
            player.Position = 0.5; // a slider that is dragged asks again before it has been answered
            player.Position = place;
            Until(() => player.Position == Math.Min(place, 2.9) && Shown() == color);
        }
        for (var i = 0; i < 30; i++) App.Frame();
        Assert.Equal((2.9, 0f), (player.Position, heard.Peak));

        // From 1.5 on the film has its tone, so silence up to 1.8 has to come from Mute.
        player.Mute = true;
        player.Position = 1.5;
        player.Play();
        Until(() => player.Position > 1.8);
        Assert.Equal(0, heard.Peak);
        player.Owner.Active = false;
        Assert.Equal((false, false), (player.IsPlaying, player.IsOpen));
    }

    [Fact]
    public void ASenderWhoAnswersOneCallerIsSeenAndSeenAgainAfterABreak()
    {
        // Port 0 lets the system choose a free one; the listener is closed again so that ffmpeg
        // can take it.
        using var port = new TcpListener(IPAddress.Loopback, 0);
        port.Start();
        var address = $"rtmp://{port.LocalEndpoint}/live/a";
        port.Stop();
        var sender = Send();
        try
        {
            // Until it listens, it refuses.
            player.Failed += _ => player.Play(address);
            player.Play(address);
            Until(() => Shown() == "red");
            Until(() => Shown() == "lime");
            Assert.Equal(0, player.Length);

            // It breaks off, and comes back where somebody waits for it.
            sender.Kill();
            Until(() => !player.IsOpen);
            // While it waits for the sender, the player still counts as playing and keeps its last
            // picture on show.
            Assert.Equal((true, true), (player.IsPlaying, player.HasPicture));
            Assert.NotEqual("", Shown());
            sender.Dispose();
            sender = Send();
            Until(() => player.IsOpen);
            Until(() => Shown() == "red");
            Until(() => Shown() == "lime");
            player.Stop();
        }
        finally
        {
            sender.Kill();
            sender.Dispose();
        }

        // -re sends at the film's own speed, -stream_loop -1 repeats it without end, and -listen 1
        // makes ffmpeg the server of a single caller, so coming back takes a new process.
        Process Send() => Process.Start("ffmpeg", ["-loglevel", "quiet", "-nostdin", "-re", "-stream_loop", "-1", "-i", film.Path, "-c:v", "flv1", "-an", "-f", "flv", "-listen", "1", address]);
    }

    [Theory]
    [InlineData("/no/such/film.mp4")]
    [InlineData("concat:/etc/hosts|/etc/passwd")]
    [InlineData("http://127.0.0.1:9/film.mp4")]
    public void WhatCannotBePlayedSaysSo(string address)
    {
        var reason = "";
        player.Failed += why => reason = why;
        player.Play(address);
        Until(() => reason != "");
        Assert.False(player.IsPlaying);
        Assert.Single(Errors);
    }

    [Fact]
    public void AServerThatSendsWithoutEndWhatIsNoFilmIsGivenUp()
    {
        using var server = new FileServer(Path.GetDirectoryName(film.Path)!);
        server.On("/film.mp4").Answer(async context =>
        {
            var piece = new byte[1 << 16];
            // Bytes keep coming every 10 ms, so a limit on silence alone would not end this.
            // RequestAborted ends the loop once the reader hangs up.
            for (Array.Fill(piece, (byte)'a'); ; await Task.Delay(10, context.RequestAborted)) await context.Response.Body.WriteAsync(piece, context.RequestAborted);
        });
        var (usual, reason) = (VideoFile.LongPatience, "");
        VideoFile.LongPatience = 2;
        try
        {
            player.Failed += why => reason = why;
            player.Play(server.Root + "film.mp4");
            Until(() => reason != "");
        }
        finally { VideoFile.LongPatience = usual; }
        Assert.Equal("it does not answer", reason);
    }

    /// <summary>As where a whole class opens a scene with films at once: each is asked for again to be read.</summary>
    [Fact]
    public void AFilmThatAGatewayRefusesForAMomentPlaysAllTheSame()
    {
        using var server = new FileServer(Path.GetDirectoryName(film.Path)!);
        var (asked, reason) = (0, "");
        server.Between = (context, usual) =>
        {
            // Odd requests get 503 and even ones the film, so whoever asks just once fails.
            // Requests may run on several threads, hence Interlocked.
            if (Interlocked.Increment(ref asked) % 2 == 0) return usual(context);
            context.Response.StatusCode = 503;
            return Task.CompletedTask;
        };
        player.Failed += why => reason = why;
        // The film's name has a space and Chinese characters, which have to be escaped in an
        // address.
        player.Play(server.Root + Uri.EscapeDataString(Path.GetFileName(film.Path)));
        Until(() => Shown() == "red" || reason != "");
        Assert.Equal("", reason);
    }

    /// <summary>
    /// Looks at the middle of a 64 by 48 picture. Encoding shifts colours a little, hence limits
    /// instead of exact values; with no texture yet, or with another colour, the result is "".
    /// </summary>
    private string Shown() => player.Texture?.Read()[32, 24] switch
    {
        { R: > 0.8f, G: < 0.2f } => "red",
        { G: > 0.8f, R: < 0.2f } => "lime",
        { B: > 0.8f } => "blue",
        _ => "",
    };

    /// <summary>
    /// Relies on /proc, so it needs Linux. In "812 (ffmpeg) S 640 ..." the fields after the bracket
    /// are the state and the parent's id: zombies (Z) and children of other processes are left out.
    /// A process that ends between listing and reading throws an IOException and counts as gone.
    /// </summary>
    private static IEnumerable<string> Readers() => Directory.EnumerateDirectories("/proc").Where(process => char.IsDigit(Path.GetFileName(process)[0])).Where(process =>
    {
        try { return File.ReadAllText(Path.Combine(process, "stat")) is var stat && stat.Contains("(ffmpeg)") && stat.Split(") ")[1].Split(' ') is [not "Z", var parent, ..] && parent == Environment.ProcessId.ToString(); }
        catch (IOException) { return false; }
    });

    /// <summary>Whatever it is called, it would read any file of the machine, and on Windows greet any other machine.</summary>
    [Fact]
    public void AListOfFilmsIsNoFilm()
    {
        // A playlist under a film's extension, which names a film that would play if it were
        // followed. The wait below ends on either outcome, so an opened list fails the test at
        // once.
        var list = Path.ChangeExtension(film.Path, ".avi");
        File.WriteAllText(list, $"#EXTM3U\n#EXT-X-TARGETDURATION:5\n#EXTINF:3,\n{film.Path}\n#EXT-X-ENDLIST\n");
        var reason = "";
        player.Failed += told => reason = told;
        player.Play(list);
        Until(() => reason.Length > 0 || player.IsOpen);
        File.Delete(list);
        Assert.False(player.IsOpen);
    }
}
