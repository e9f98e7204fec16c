using Engine.Files;
using Engine.Input;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Engine.Video;
using Player.Core;

namespace Player.Media;

/// <summary>Plays one film of a list. Those of servers are kept on this machine.</summary>
public sealed class QVVideoWindow : QVWindow, IKeyReader
{
    /// <summary>Copies of what other programs of the device hand out, until the window closes.</summary>
    private readonly List<string> tempVideoPaths = [];
    private IReadOnlyList<Film> films = [];
    private Routine? opening;

    /// <summary>An image without a picture is white.</summary>
    private readonly Texture dark = new(1, 1);

    [Part("MainImg")] public VideoPlayer mediaPlayer = null!;
    [Part] public SlidingPanel listPanel = null!;
    [Part("ListBtn")] public SceneObject showHideBtn_List = null!;
    [Part] public Rows listBtnBox = null!;
    [Part] public Label currentName = null!;
    [Part] public PlaybackBar controls = null!;
    [Part] public WaitingSign waiting = null!;

    public int currentIndex { get; private set; }

    public override WindowType winType => WindowType.VideoWindow;

    public override void setContent(string url) => setContent([url]);

    public override void setContent(IReadOnlyList<string> urls)
    {
        films = [.. urls.Select((url, i) => new Film(i, url))];
        listBtnBox.Show(films, (Button row, Film film) => row.Label!.Text = $"{film.Index + 1}. {film.Name}");
        showHideBtn_List.Active = films.Count > 1;
        if (films.Count < 2) listPanel.Shown = false;
        if (films.Count > 0) setWindowTitle(Address.NameWithoutEnding(films[0].Name));
        switchVideo(0);
    }

    public void Choose(Film film) => switchVideo(film.Index);

    /// <summary>The last choice wins, whatever is still on its way. Until its first picture the window is dark.</summary>
    public void switchVideo(int index)
    {
        StopRoutine(opening);
        mediaPlayer.Stop();
        mediaPlayer.Screen!.Texture = dark;
        if (films.Count == 0) return;
        currentIndex = Math.Clamp(index, 0, films.Count - 1);
        currentName.Text = films[currentIndex].Name;
        opening = StartRoutine(Open(films[currentIndex].Url));
    }

    /// <summary>A click on the film, or the space bar.</summary>
    public void SwitchPlayPause() => controls.SwitchPlayPause();

    public bool UseKey(Key key)
    {
        if (key != Key.Space) return false;
        SwitchPlayPause();
        return true;
    }

    public void showHideListPanel() => listPanel.Shown = !listPanel.Shown;

    public override void closeSelf()
    {
        ReleaseTempVideos();
        base.closeSelf();
    }

    protected override void OnWake()
    {
        base.OnWake();
        controls.player = new Playback(mediaPlayer);
        mediaPlayer.Screen!.Texture = dark;
        waiting.While(() => opening is { IsDone: false } || mediaPlayer is { IsPlaying: true, HasPicture: false });
        mediaPlayer.Failed += reason =>
        {
            // What was kept may be damaged: it is fetched anew, once.
            if (reason != VideoPlayer.NoReader && kept is { } url) opening = StartRoutine(Open(url, renew: true));
            else TipsWinManager.Tell($"“{currentName.Text}”播放不了：{Reason.OfFilm(reason)}", TipsKind.Error);
        };
    }

    protected override void OnDestroy()
    {
        ReleaseTempVideos();
        dark.Dispose();
    }

    private void ReleaseTempVideos()
    {
        StopRoutine(opening);
        mediaPlayer.Stop();
        foreach (var copy in tempVideoPaths) Disk.Delete(copy);
        tempVideoPaths.Clear();
    }

    /// <summary>The film whose copy on this machine plays, unless that was fetched anew.</summary>
    private string? kept;

    private IEnumerator<IWait?> Open(string url, bool renew = false)
    {
        kept = null;
        using var load = MediaFile.GetMediaFromCache(this, url, renew);
        yield return load;
        var file = load.Take();
        if (file is not null && Address.IsContent(url)) tempVideoPaths.Add(file);
        if (file is not null && !renew && MediaFile.CanRenew(url)) kept = url;
        // What cannot be kept is played from where it lies.
        mediaPlayer.Play(file ?? MediaFile.RegularMediaPath(url));
    }

    public sealed record Film(int Index, string Url)
    {
        public string Name => Url[(Url.LastIndexOf('/') + 1)..];
    }

    private sealed class Playback(VideoPlayer player) : IPlayback
    {
        public bool IsPlaying => player.IsPlaying;
        public double Length => player.Length;
        public double Position { get => player.Position; set => player.Position = value; }
        public float Volume { set => player.Volume = value; }
        public bool Mute { get => player.Mute; set => player.Mute = value; }
        public void Play() => player.Play();
        public void Pause() => player.Pause();
    }
}
