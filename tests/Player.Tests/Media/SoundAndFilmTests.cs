using Engine.Audio;
using Engine.Base;
using Engine.Files;
using Engine.Hosting;
using Engine.Interface;
using Engine.Tests.Video;
using Player.Media;

namespace Player.Tests.Media;

public sealed class SoundAndFilmTests(Film film) : MediaWindowTest, IClassFixture<Film>
{
    protected override AppOptions Options => new();

    [Fact]
    public void AFilmPlaysIsSoughtAndFollowedByAnother()
    {
        using var heard = new SoundRecorder();
        var copy = Path.Combine(Folders.Persistent, "copy.mp4");
        Disk.Write(copy, File.ReadAllBytes(film.Path));
        var window = (QVVideoWindow)Windows.OpenVideoWindow([film.Path, "copy.mp4", "missing.mp4"]);
        Assert.Equal(["1. " + Path.GetFileName(film.Path), "2. copy.mp4", "3. missing.mp4"], window.listBtnBox.Owner.GetAllBelow<Label>(inactiveToo: true).Select(label => label.Text));
        Until(() => window.mediaPlayer.Position > 0.2);
        Assert.StartsWith("00:0", window.controls.timeText.Text);
        // The slider follows the film without seeking, and seeks when it is pulled.
        Assert.InRange(window.controls.timelineSlider.Value, 0.01f, 0.9f);
        window.controls.timelineSlider.Value = 0.5f;
        Until(() => window.mediaPlayer.Position > 1.6 && heard.Peak > 0.05f);
        window.controls.SwitchPlayPause();
        Assert.False(window.mediaPlayer.IsPlaying);

        window.switchVideo(2);
        window.switchVideo(1);
        Until(() => window.mediaPlayer.IsOpen);
        Assert.Equal((copy, "copy.mp4"), (window.mediaPlayer.Address, window.currentName.Text));
        window.closeSelf();
        Assert.False(window.mediaPlayer.IsPlaying);
        Until(() => !window.Owner.Active);
        Assert.Empty(Errors);
    }

    [Fact]
    public void SoundsAreListedPlayedAndMarked()
    {
        var window = (QVAudioWindow)Windows.OpenAudioWindow(["sounds/success.wav", "song.m4a", "missing.mp3"]);
        Assert.Equal(380, window.Owner.Get<Rect>()!.Height);
        Until(() => window.mainAudioSource.IsPlaying);
        window.showHideList();
        Until(() => window.Owner.Get<Rect>()!.Height == 144);
        window.showHideList();
        Until(() => window.Owner.Get<Rect>()!.Height == 356);

        var clip = new AudioClip("tone", new float[48000 * 4], 1, 48000);
        Windows.OpenAudioWindow(clip);
        Frames(2);
        Assert.Same(clip, window.mainAudioSource.Clip);
        window.controls.timelineSlider.Value = 0.5f;
        Assert.InRange(window.mainAudioSource.Time, 1.9, 2.5);
        // An empty list changes nothing.
        Windows.OpenAudioWindow(Array.Empty<string>());
        Assert.Same(clip, window.mainAudioSource.Clip);
    }

    [Fact]
    public void TimesAreRoundedToTheNearestEvenSecond()
    {
        Assert.Equal("00:06/01:06", PlaybackBar.Clock(5.5, 65.5));
        Assert.Equal("00:00/00:01", PlaybackBar.Clock(0, 0.1));
    }

    [Theory]
    [InlineData("RIFF....WAVE", ".wav")]
    [InlineData("RIFX....WAVE", null)]
    [InlineData("RIFF", null)]
    [InlineData("ID3", ".mp3")]
    [InlineData("OggS", ".ogg")]
    [InlineData("\u00FF\u00FB", ".mp3")]
    [InlineData("\u00FF\u00D0", null)]
    [InlineData("\u00FF", null)]
    public void SoundsWithoutANameAreKnownByTheirFirstBytes(string bytes, string? ending) =>
        Assert.Equal(ending, QVAudioWindow.GuessAudioExtension([.. bytes.Select(letter => (byte)letter)]));

    [Theory]
    [InlineData(@"a\b.mp4", SystemKind.Windows, "{0}/a/b.mp4")]
    [InlineData("C:/a.mp4", SystemKind.Windows, "C:/a.mp4")]
    [InlineData("/a.mp4", SystemKind.Windows, "/a.mp4")]
    [InlineData("http://a/b", SystemKind.Android, "http://a/b")]
    [InlineData("content://a/b", SystemKind.Android, "content://a/b")]
    [InlineData("/storage/emulated/0/a", SystemKind.Android, "/storage/emulated/0/a")]
    [InlineData("a.mp4", SystemKind.Android, "{0}/a.mp4")]
    [InlineData("c:a.mp4", SystemKind.WebGL, "{0}/c:a.mp4")]
    public void AddressesAreReadAsEachSystemDoes(string address, SystemKind system, string expected) =>
        Assert.Equal(string.Format(expected, Folders.Persistent), MediaFile.RegularMediaPath(address, system));
}
