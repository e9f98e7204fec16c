using Engine.Audio;
using Engine.Scenes;

namespace Player.Panorama;

// Two sounds in the background: one of the whole tour, one of the node or its group.
public sealed partial class PanoSourcePlayer
{
    /// <summary>What the learner last asked to hear at the present node.</summary>
    private string curBGAudioUrl = "";
    private Routine? loadingSound;

    /// <summary>What played when the tour was last hidden.</summary>
    private bool srcBGAudioIsPlaying, subBGAudioIsPlaying, mediaIsPlaying;

    /// <summary>On this object, and on the loader's.</summary>
    public AudioSource srcBGAudioSource { get; private set; } = null!;
    public AudioSource subBGAudioSource { get; private set; } = null!;

    /// <summary>Whether the learner wants to hear sounds in the background.</summary>
    public bool canListenAudio { get; private set; } = true;

    /// <summary>Plays or holds the sound of the whole tour.</summary>
    public void BgAudioToggleClick(bool on)
    {
        canListenAudio = on;
        if (srcBGAudioSource.Clip is null) return;
        if (on) srcBGAudioSource.Play();
        else srcBGAudioSource.Pause();
    }

    /// <summary>The button of a group's or a node's sound: the first press plays it, later ones hold it and let it go on.</summary>
    public void PlaySubBgAudio(string address)
    {
        if (address != curBGAudioUrl)
        {
            curBGAudioUrl = address;
            LoadNodeSound(address);
        }
        else if (subBGAudioSource.IsPlaying) subBGAudioSource.Pause();
        else subBGAudioSource.Play();
    }

    private void WakeSounds()
    {
        srcBGAudioSource = Owner.GetOrAdd<AudioSource>();
        subBGAudioSource = panoContentLoader.Owner.GetOrAdd<AudioSource>();
        srcBGAudioSource.Loop = subBGAudioSource.Loop = true;
    }

    private void PlayTourSound(PanoSrc tour)
    {
        if (tour.bgAudioUrl.Length > 0) StartRoutine(panoContentLoader.LoadAudioClip(tour.bgAudioUrl, srcBGAudioSource, PlayNew));
    }

    private void PlayNodeSound(PanoNode node)
    {
        // One that is still on its way belongs to the node that the learner has left.
        StopRoutine(loadingSound);
        subBGAudioSource.Stop();
        curBGAudioUrl = "";
        var address = node.bgAudioUrl.Length > 0 ? node.bgAudioUrl : node.myPanoGroup?.bgAudioUrl ?? "";
        if (address.Length > 0) LoadNodeSound(address);
    }

    private void LoadNodeSound(string address)
    {
        StopRoutine(loadingSound);
        loadingSound = StartRoutine(panoContentLoader.LoadAudioClip(address, subBGAudioSource, PlayNew));
    }

    private void PlayNew(AudioSource source)
    {
        if (!canListenAudio) return;
        if (!isHidden) source.Play();
        // It begins when the tour comes back.
        else if (source == srcBGAudioSource) srcBGAudioIsPlaying = true;
        else subBGAudioIsPlaying = true;
    }

    private void HoldSounds(bool stop = false)
    {
        srcBGAudioIsPlaying |= srcBGAudioSource.IsPlaying;
        subBGAudioIsPlaying |= subBGAudioSource.IsPlaying;
        foreach (var source in (AudioSource[])[srcBGAudioSource, subBGAudioSource])
            if (stop) source.Clip = null;
            else source.Pause();
    }

    private void ResumeSounds()
    {
        if (srcBGAudioIsPlaying) srcBGAudioSource.Play();
        if (subBGAudioIsPlaying) subBGAudioSource.Play();
    }
}
