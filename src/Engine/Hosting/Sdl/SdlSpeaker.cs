/*
 * Plays stereo sound on the default output: whenever the device asks, Pass lets the fill delegate
 * produce samples piece by piece and queues them in the stream.
 */
using Engine.Audio;
using SDL;
using static SDL.SDL3;

namespace Engine.Hosting.Sdl;

/// <summary>The system's usual sound output. It moves along when the learner chooses another one.</summary>
internal sealed unsafe class SdlSpeaker : SdlSound
{
    private readonly Mixer.Fill fill;

    private SdlSpeaker(int rate, Mixer.Fill fill) : base(channels: 2, rate) => this.fill = fill;

    /// <inheritdoc cref="SdlDevice.Open"/>
    public static SdlSpeaker Open(int rate, Mixer.Fill fill) => Open(new SdlSpeaker(rate, fill));

    protected override SDL_AudioDeviceID Device => SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK;

    protected override void Pass(SDL_AudioStream* stream, int wanted)
    {
        var piece = stackalloc float[1024];
        for (; wanted > 0; wanted -= 1024)
        {
            // Rounds up to whole left-right pairs, so 5 becomes 6. A wish for 2500 is served as
            // 1024, 1024 and 452.
            var count = Math.Min((wanted + 1) / 2 * 2, 1024);
            fill(new(piece, count));
            SDL_PutAudioStreamData(stream, (nint)piece, count * sizeof(float));
        }
    }
}
