using Engine.Interface;
using Engine.Scenes;

namespace Player.Media;

/// <summary>What films and sounds have in common for whoever works them.</summary>
public interface IPlayback
{
    bool IsPlaying { get; }

    /// <summary>In seconds; 0 while nothing is there to play.</summary>
    double Length { get; }

    double Position { get; set; }
    float Volume { set; }
    bool Mute { get; set; }

    void Play();
    void Pause();
}

/// <summary>Plays, holds and seeks, and says how loud.</summary>
public sealed class PlaybackBar : Component
{
    [Part] public Button playBtn = null!, muteBtn = null!;
    [Part] public Slider timelineSlider = null!, volumeSlider = null!;
    [Part] public Label timeText = null!;

    /// <summary>What it works.</summary>
    [NotAuthored] public IPlayback? player;

    public void SwitchPlayPause()
    {
        if (player is null) return;
        if (player.IsPlaying) player.Pause();
        else player.Play();
    }

    public void SwitchMute()
    {
        if (player is not null) player.Mute = !player.Mute;
    }

    /// <summary>Both in whole seconds: "00:06/01:06".</summary>
    public static string Clock(double position, double length)
    {
        var (now, all) = ((int)Math.Round(position), length > 0 ? Math.Max(1, (int)Math.Round(length)) : 0);
        return $"{now / 60:00}:{now % 60:00}/{all / 60:00}:{all % 60:00}";
    }

    protected override void OnWake()
    {
        timelineSlider.onValueChanged.Add(share =>
        {
            if (player is { Length: > 0 }) player.Position = share * player.Length;
        });
        volumeSlider.onValueChanged.Add(volume => { if (player is not null) player.Volume = volume; });
    }

    protected override void OnUpdate()
    {
        if (player is null) return;
        playBtn.Owner.Find("Icon")!.Get<Icon>()!.Glyph = player.IsPlaying ? "pause" : "play";
        muteBtn.Owner.Find("Icon")!.Get<Icon>()!.Glyph = player.Mute ? "mute" : "volume";
        timeText.Text = Clock(player.Position, player.Length);
        // Its listeners would seek again in every frame.
        if (!timelineSlider.IsPressed) timelineSlider.SetValueWithoutNotify(player.Length > 0 ? (float)(player.Position / player.Length) : 0);
    }
}
