using Engine.Animation.Tweens;
using Engine.Base;
using Engine.Files;
using Engine.Rendering;
using Engine.Scenes;
using Engine.Video;
using Player.Core;
using Player.Media;
using RARadiz;

namespace Player.Panorama;

/// <summary>Shows films and live streams on the panorama screen. Films of servers are kept on this machine.</summary>
public sealed class PanoVideoRenderer : Component
{
    private const float FadeTime = 0.5f;

    public Renderer? targetRenderer;
    public PanoVideoController? playController;

    /// <summary>The one on this object if not set.</summary>
    public VideoPlayer? mediaPlayer;

    /// <summary>Copies of films that another program of the device hands out, until the next film.</summary>
    private readonly List<string> tempVideoPaths = [];
    private Routine? opening;
    private Action<string>? failed;

    public bool IsPlaying => mediaPlayer != null && mediaPlayer.IsPlaying;

    protected override void OnWake()
    {
        if (playController == null) playController = Owner.GetBelow<PanoVideoController>(inactiveToo: true);
        if (mediaPlayer == null) mediaPlayer = Owner.Get<VideoPlayer>();
        if (mediaPlayer == null) return;
        mediaPlayer.Opened += () => Log.Info("准备好要开始播放了", this);
        // It stays open: the learner may take it back to any place.
        mediaPlayer.Ended += () => Fade(0);
        mediaPlayer.Failed += reason =>
        {
            Log.Error("视频播放错误: " + reason, this);
            StopRoutine(opening);
            failed?.Invoke(Reason.OfFilm(reason));
        };
    }

    protected override void OnDestroy() => ReleaseTempVideos();

    /// <summary>Plays a film of the tour.</summary>
    /// <param name="done">Its first picture can be seen.</param>
    public void RenderVideo(string address, Action? done, Action<string>? failed)
    {
        Log.Info("原始地址:" + address);
        Begin(Open(GeneralUtility.ReplaceVLVR(PanoUtility.GetFullPath(address)), done), failed);
    }

    /// <summary>Shows what is being sent now.</summary>
    /// <param name="done">Its first picture can be seen.</param>
    public void RenderLive(string address, Action? done, Action<string>? failed) => Begin(Play(address, done), failed);

    public void Play()
    {
        if (mediaPlayer == null) return;
        mediaPlayer.Enabled = true;
        mediaPlayer.Play();
        Fade(1);
    }

    public void Pause()
    {
        if (mediaPlayer != null) mediaPlayer.Pause();
    }

    public void Stop()
    {
        if (mediaPlayer == null) return;
        StopRoutine(opening);
        mediaPlayer.Stop();
        Fade(0);
        mediaPlayer.Enabled = false;
    }

    public void ToggleMute()
    {
        if (mediaPlayer != null) mediaPlayer.Mute = !mediaPlayer.Mute;
    }

    public void ClearCurrentMedia()
    {
        if (mediaPlayer == null) return;
        mediaPlayer.Address = "";
        Fade(0);
    }

    public void HideScreen()
    {
        if (targetRenderer == null) return;
        targetRenderer.Owner.Active = false;
        Stop();
    }

    /// <summary>From 0 to 1; 0 for what is sent live.</summary>
    public float GetProgress() => mediaPlayer != null && mediaPlayer.Length > 0 ? (float)Math.Clamp(mediaPlayer.Position / mediaPlayer.Length, 0, 1) : 0;

    /// <summary>Goes there and plays on.</summary>
    public void SetProgress(float progress)
    {
        if (mediaPlayer == null) return;
        mediaPlayer.Position = mediaPlayer.Length * Math.Clamp(progress, 0, 1);
        if (!mediaPlayer.IsPlaying) Play();
    }

    public void ReleaseTempVideos()
    {
        if (tempVideoPaths.Count == 0) return;
        if (mediaPlayer != null) mediaPlayer.Stop();
        foreach (var copy in tempVideoPaths) Disk.Delete(copy);
        tempVideoPaths.Clear();
    }

    private void Begin(IEnumerator<IWait?> steps, Action<string>? failed)
    {
        if (mediaPlayer == null || targetRenderer == null) return;
        StopRoutine(opening);
        mediaPlayer.Stop();
        ReleaseTempVideos();
        mediaPlayer.Enabled = true;
        this.failed = failed;
        opening = StartRoutine(steps);
    }

    private IEnumerator<IWait?> Open(string address, Action? done)
    {
        using var load = MediaFile.GetMediaFromCache(this, address);
        yield return load;
        var file = load.Take();
        if (file is not null && Address.IsContent(address)) tempVideoPaths.Add(file);
        // What cannot be kept is played from where it lies.
        yield return Wait.For(Play(file ?? address, done));
    }

    private IEnumerator<IWait?> Play(string address, Action? done)
    {
        targetRenderer!.Owner.Active = true;
        mediaPlayer!.Surface = targetRenderer.Material;
        mediaPlayer.Play(address);
        // Until then the screen has the last picture of another film.
        yield return Wait.Until(() => mediaPlayer.HasPicture);
        Fade(1);
        if (playController != null) playController.ShowController();
        done?.Invoke();
    }

    private void Fade(float alpha)
    {
        if (targetRenderer != null) Tween.Alpha(targetRenderer.Material, alpha, FadeTime);
    }
}
