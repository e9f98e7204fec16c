using Engine.Audio;
using Engine.Video;
using Player.Viewers;

namespace Exhibition;

/// <summary>Lets the sound or film on and below its object be heard, or silences it again. One is heard at a time.</summary>
public sealed class Listener : HotFixClassBase
{
    private static AudioSource? heardSound;
    private static VideoPlayer? heardFilm;

    public override void VDefaultVoidMethod()
    {
        var (sound, film) = (myTransform!.GetBelow<AudioSource>(), myTransform.GetBelow<VideoPlayer>());
        var isHeard = sound != null && sound == heardSound || film != null && film == heardFilm;
        if (heardSound != null) heardSound.Mute = true;
        if (heardFilm != null) heardFilm.Mute = true;
        (heardSound, heardFilm) = isHeard ? (null, null) : (sound, film);
        if (heardSound != null) heardSound.Mute = false;
        if (heardFilm != null) heardFilm.Mute = false;
    }
}
