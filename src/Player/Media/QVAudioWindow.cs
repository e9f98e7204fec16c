/*
 * Fills the audio window with tracks, from addresses or from clips, and plays the chosen one.
 * setContent and SetContent both end in List, which sizes the window and chooses the first track;
 * Choose plays a clip at once or starts loadAudio, and both ways meet in switchAudio. Mark redraws
 * the rows after a change of track or title. The controls work the AudioSource through Playback,
 * and TrackRow shows a single entry.
 */
using Engine.Animation.Tweens;
using Engine.Audio;
using Engine.Base;
using Engine.Files;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;

namespace Player.Media;

/// <summary>Plays one sound of a list, and is as high as its list needs.</summary>
public sealed class QVAudioWindow : QVWindow
{
    private const float RowHeight = 68, MostHeight = 656, SlideTime = 0.3f;

    private IReadOnlyList<Track> tracks = [];
    private Track? playing;
    private bool isShow = true;
    private Routine? loading;
    private Tween? slide;

    [Part("MainAudioSource")] public AudioSource mainAudioSource = null!;
    [Part] public Rows listParentContent = null!;
    [Part] public PlaybackBar controls = null!;

    public override WindowType winType => WindowType.AudioWindow;

    /// <summary>Whether a name ends like a sound that can be played.</summary>
    public static bool TryGetAudioType(string name) => Address.Ending(name).ToLowerInvariant() is ".mp3" or ".wav" or ".ogg";

    /// <summary>The ending that fits a sound's first bytes; none if they are no sound's.</summary>
    public static string? GuessAudioExtension(ReadOnlySpan<byte> data) => data switch
    {
        { Length: >= 12 } when data[0] == 'R' => data.StartsWith("RIFF"u8) && data[8..].StartsWith("WAVE"u8) ? ".wav" : null,
        _ when data.StartsWith("ID3"u8) => ".mp3",
        _ when data.StartsWith("OggS"u8) => ".ogg",
        [0xFF, >= 0xE0, ..] => ".mp3",
        _ => null,
    };

    public override void setContent(string url) => setContent([url]);

    /// <summary>
    /// These tracks start without a clip. A loaded one is not stored in its Track, so choosing it
    /// again goes through loadAudio once more.
    /// </summary>
    public override void setContent(IReadOnlyList<string> urls) => List([.. urls.Select((url, i) => new Track(i, Address.NameWithoutEnding(url), url, null))]);

    public void SetContent(IReadOnlyList<AudioClip> clips) => List([.. clips.Select((clip, i) => new Track(i, clip.Name, "", clip))]);

    /// <summary>The last choice wins, whatever is still on its way.</summary>
    public void Choose(Track track)
    {
        // Must come first: a load still running would end in switchAudio and replace the newer
        // choice.
        StopRoutine(loading);
        // Nobody wants to hear the last one under the next one's name.
        mainAudioSource.Stop();
        mainAudioSource.Clip = null;
        if (track.Clip is { } clip) switchAudio(clip, track);
        else loading = StartRoutine(loadAudio(track.Url, track));
    }

    /// <summary>A single sound is called like its window.</summary>
    public override void setWindowTitle(string title)
    {
        base.setWindowTitle(title);
        // The row of a single track takes its name from titleText, so it is redrawn; playing stays
        // as it is.
        if (tracks.Count == 1) Mark(playing);
    }

    public void showHideList()
    {
        isShow = !isShow;
        SetHeight(isShow ? MathF.Min(152 + RowHeight * tracks.Count, MostHeight) : 144, SlideTime);
    }

    protected override void OnWake()
    {
        base.OnWake();
        controls.player = new Playback(mainAudioSource);
    }

    private void List(IReadOnlyList<Track> listed)
    {
        // An empty list changes nothing: the tracks before it stay and go on playing.
        if (listed.Count == 0) return;
        // Set before the title, because setWindowTitle asks for the number of tracks.
        tracks = listed;
        if (listed[0].Name.Length > 0) setWindowTitle(listed[0].Name);
        Mark(null);
        // Three tracks give 176 + 3 * 68 = 380; eight would give 720 and are held at 656.
        SetHeight(isShow ? MathF.Min(176 + RowHeight * listed.Count, MostHeight) : 168, 0);
        Choose(listed[0]);
    }

    /// <summary>The lower edge with the controls stays.</summary>
    private void SetHeight(float height, float seconds)
    {
        // Two slides at once would both write rect.Height.
        if (slide is not null) slide.Stop();
        var rect = Owner.Get<Rect>()!;
        if (seconds > 0) slide = Tween.Number(Owner, rect.Height, height, seconds, to => rect.Height = to);
        else rect.Height = height;
    }

    private IEnumerator<IWait?> loadAudio(string url, Track track)
    {
        if (url.Length == 0) Log.Info("Audio Url为空");
        // Other programs of a device may leave the ending out; there the content tells.
        if (!TryGetAudioType(url) && !Address.IsContent(url)) yield break;
        // With a content address the first bytes must be those of a known sound, else null stands
        // for failure and nothing is decoded. Other addresses have passed by their ending and are
        // decoded directly.
        using var load = Awaited(MediaFile.Read(this, url, bytes => GuessAudioExtension(bytes) is null && Address.IsContent(url) ? null : AudioClip.Decode(track.Name, bytes)));
        yield return load;
        if (load.Take() is { } clip) switchAudio(clip, track);
        else
        {
            Log.Info($"{url} Load error!{load.Reason}");
            TipsWinManager.Tell("打开音频失败。" + load.Reason, TipsKind.Error);
        }
    }

    private void switchAudio(AudioClip clip, Track track)
    {
        mainAudioSource.Clip = clip;
        mainAudioSource.Play();
        Mark(track);
    }

    private void Mark(Track? track)
    {
        playing = track;
        // Tracks compare by value, and since Index belongs to the record, two entries with the
        // same address are not both marked. The window's title goes only into the copy that is
        // shown.
        listParentContent.Show(tracks, (TrackRow row, Track each) => row.Show(tracks.Count == 1 ? each with { Name = titleText.Text } : each, each == playing));
        foreach (var each in tracks) listParentContent.Refresh(each);
    }

    public sealed record Track(int Index, string Name, string Url, AudioClip? Clip);

    /// <summary>
    /// Reads the source at each call, so a new clip needs no notice to the controls. Without a clip
    /// Length is 0, and PlaybackBar then neither seeks nor divides by it.
    /// </summary>
    private sealed class Playback(AudioSource source) : IPlayback
    {
        public bool IsPlaying => source.IsPlaying;
        public double Length => source.Clip?.Seconds ?? 0;
        public double Position { get => source.Time; set => source.Time = (float)value; }
        public float Volume { set => source.Volume = value; }
        public bool Mute { get => source.Mute; set => source.Mute = value; }
        public void Play() => source.Play();
        public void Pause() => source.Pause();
    }
}

/// <summary>One sound in the list; a sign marks the one that is played.</summary>
public sealed class TrackRow : Component
{
    [Part] public Label text = null!;
    [Part] public Icon mark = null!;

    internal void Show(QVAudioWindow.Track track, bool isPlaying)
    {
        text.Text = $"{track.Index + 1}. {track.Name}";
        (mark.Glyph, mark.Color) = (isPlaying ? "volume" : "res-audio", Theme.ColorOf(isPlaying ? "accent" : "text3"));
    }
}
