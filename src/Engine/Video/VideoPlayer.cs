using Engine.Audio;
using Engine.Base;
using Engine.Interface;
using Engine.Net;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Video;

/// <summary>
/// Plays a film, from a file or an address, into a texture that elements and materials can show. Hiding its object or
/// switching it off ends the film. What is sent live and breaks off comes back as soon as it is sent again.
/// </summary>
public sealed class VideoPlayer : PlayedComponent
{
    /// <summary>What <see cref="Failed"/> tells, for the learner, on a machine where no film can be read.</summary>
    public const string NoReader = "这台计算机没有安装 ffmpeg，无法播放视频";

    private const double SecondsBetween = 5;

    /// <summary>Asked before a file or an address is opened; without it all are.</summary>
    public static Func<Component, string, Task<bool>>? MayAsk { get; set; }

    private VideoFile? file;
    private VideoStream? stream;
    private Voice? voice;
    private bool playing;
    private CancellationTokenSource? opening;
    private double clock;
    private double? wanted;

    /// <summary>When a live picture that has broken off is asked for again; none while all is well.</summary>
    private double? again;

    /// <summary>The path or address of the film; <see cref="Play"/> opens it.</summary>
    [Authored]
    public string Address
    {
        get;
        set
        {
            if (field == value) return;
            Stop();
            field = value;
        }
    } = "";

    /// <summary>Begins again at its end.</summary>
    [Authored] public bool Loop { get; set; }

    /// <summary>0 to 1.</summary>
    [Authored] public float Volume { get; set { field = float.IsFinite(value) ? Math.Clamp(value, 0, 1) : field; Tune(); } } = 1;
    [Authored] public bool Mute { get; set { field = value; Tune(); } }

    /// <summary>The element that shows the film, if any.</summary>
    [Authored] public Image? Screen { get; set; }

    /// <summary>The material whose main picture the film is, if any.</summary>
    [Authored] public Material? Surface { get; set; }

    /// <summary>What the film shows now. Another film has a texture of its own.</summary>
    public Texture? Texture { get; private set; }

    /// <summary>Whether it plays, or will as soon as it has been opened.</summary>
    public override bool IsPlaying => playing;

    /// <summary>Whether its length and size are known.</summary>
    public bool IsOpen => file is not null;

    /// <summary>Whether a picture of this film has been shown; until then the last film's stays.</summary>
    public bool HasPicture { get; private set; }

    /// <summary>In seconds; 0 for what is sent live, and until the film is open.</summary>
    public double Length => file?.Length ?? 0;

    /// <summary>The second that is shown. Setting it shows that very picture as soon as it has been read, playing or not.</summary>
    public double Position
    {
        get => wanted ?? clock;
        set
        {
            if (!double.IsFinite(value) || file is { Length: 0 }) return;
            wanted = Math.Max(0, file is null ? value : Math.Min(value, file.Length - 1 / file.FrameRate));
        }
    }

    /// <summary>The film's length and size are known now.</summary>
    public event Action? Opened;

    /// <summary>The film has been played to its end, which does not happen in a loop.</summary>
    public event Action? Ended;

    /// <summary>The film cannot be played; with the reason as the log has it.</summary>
    public event Action<string>? Failed;

    /// <summary>Opens another film and plays it.</summary>
    public void Play(string address)
    {
        Stop();
        Address = address;
        Play();
    }

    /// <summary>Goes on, or begins; at the end it begins again.</summary>
    public override void Play()
    {
        if (!IsActiveAndEnabled || Address == "") return;
        playing = true;
        if (file is null) Open();
        else if (wanted is null && IsAtEnd) wanted = 0;
        Tune();
    }

    /// <summary>Holds the picture. A film that is not open yet is opened and shows its first one.</summary>
    public override void Pause()
    {
        playing = false;
        if (file is null && Address != "" && IsActiveAndEnabled) Open();
        Tune();
    }

    /// <summary>Ends the film. The last picture stays until another film is there.</summary>
    public override void Stop()
    {
        opening?.Cancel();
        Close();
        file?.Dispose();
        (file, opening, playing, HasPicture, clock, wanted, again) = (null, null, false, false, 0, null, null);
    }

    protected internal override void OnDestroy()
    {
        base.OnDestroy();
        Texture?.Dispose();
    }

    protected internal override void OnUpdate()
    {
        if (file is null)
        {
            if (IsPlaying && Time.Real >= again) Open();
            return;
        }
        if (stream is { IsCut: true }) wanted ??= clock;
        // Whoever drags a slider asks for many places: the next one is read when the one before has been seen.
        if (wanted is { } place && (stream is null || stream.IsReady)) Begin(place);
        if (stream is not { IsReady: true }) return;
        if (voice is null && file.HasSound)
        {
            voice = new Voice(stream.Sound);
            Tune();
            Mixer.Play(voice);
        }
        if (IsPlaying) Advance();
        if (stream.Show(clock, Show)) Shown();
        if (IsPlaying && IsAtEnd) End();
    }

    private bool IsAtEnd => stream is { IsRead: true } && clock >= stream.Until - 1e-4;

    /// <summary>The ear is the clock: a picture that comes a little late is not noticed, a sound that jumps is.</summary>
    private void Advance()
    {
        clock += Time.UnscaledDelta;
        if (stream!.Heard is { } heard) clock = Math.Abs(heard - clock) > 0.1 ? heard : clock + (heard - clock) * 0.1;
        clock = Math.Min(clock, stream.Until);
    }

    private async void Open()
    {
        if (opening is not null) return;
        var mine = opening = new();
        try
        {
            var address = Address;
            if (MayAsk is { } ask && !await ask(this, address)) throw new UnauthorizedAccessException("nobody has allowed it");
            if (mine.IsCancellationRequested) return;
            var opened = await Task.Run(() => VideoFile.Open(address, mine.Token));
            if (mine.IsCancellationRequested)
            {
                opened.Dispose();
                return;
            }
            file = opened;
            wanted = Math.Min(wanted ?? 0, Math.Max(0, file.Length - 1 / file.FrameRate));
            Opened?.Invoke();
        }
        catch (Exception e)
        {
            if (mine.IsCancellationRequested) return;
            if (again is not null)
            {
                Log.Info($"{WebAddress.WithoutQuery(Address)} is still gone: {e.Message}");
                ComeBack();
                return;
            }
            Log.Error($"The film {WebAddress.WithoutQuery(Address)} cannot be played", e, this);
            Stop();
            Failed?.Invoke(e.Message);
        }
    }

    private void Begin(double place)
    {
        Close();
        (clock, wanted) = (place, null);
        stream = new(file!, place);
    }

    /// <summary>Asks for what is sent live anew in a while. The last picture stays.</summary>
    private void ComeBack()
    {
        Close();
        file?.Dispose();
        (file, opening, clock, wanted, again) = (null, null, 0, null, Time.Real + SecondsBetween);
    }

    private void End()
    {
        if (file!.IsLive && HasPicture)
        {
            if (again is null) Log.Warn($"{WebAddress.WithoutQuery(Address)} has broken off");
            ComeBack();
            return;
        }
        if (stream!.IsEmpty && clock == 0)
        {
            Stop();
            Failed?.Invoke("it has no picture that can be read");
            return;
        }
        if (Loop && Length > 0)
        {
            wanted = 0;
            return;
        }
        playing = false;
        Tune();
        Ended?.Invoke();
    }

    private unsafe void Show(byte[] pixels)
    {
        if (Texture is null || Texture.Width != file!.Width || Texture.Height != file.Height)
        {
            Texture?.Dispose();
            Texture = new(file!.Width, file.Height) { Name = "Film" };
        }
        fixed (byte* first = pixels) Texture.Update(0, 0, Texture.Width, Texture.Height, (nint)first, Texture.Width * 4);
    }

    private void Shown()
    {
        (HasPicture, again) = (true, null);
        if (Screen != null) Screen.Texture = Texture;
        if (Surface is not null) Surface.MainTexture = Texture;
    }

    private void Close()
    {
        voice?.Stop();
        stream?.Dispose();
        (voice, stream) = (null, null);
    }

    private void Tune()
    {
        if (voice is not null) (voice.Volume, voice.Paused) = (Mute ? 0 : Volume, !IsPlaying);
    }
}
