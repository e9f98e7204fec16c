using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Engine.Audio;
using Engine.Base;
using SDL;
using static SDL.SDL3;

namespace Engine.Hosting.Sdl;

/// <summary>The system's usual sound output. It moves along when the learner chooses another one.</summary>
internal sealed unsafe class SdlSpeaker : IDisposable
{
    private readonly Mixer.Fill fill;
    private GCHandle self;
    private SDL_AudioStream* stream;

    private SdlSpeaker(Mixer.Fill fill)
    {
        this.fill = fill;
        self = GCHandle.Alloc(this);
    }

    /// <summary>Throws with the reason when there is no sound device. Takes long enough to be called beside the frames.</summary>
    public static SdlSpeaker Open(int rate, Mixer.Fill fill)
    {
        if (!SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO)) throw new PlatformNotSupportedException(SDL_GetError());
        var speaker = new SdlSpeaker(fill);
        var format = new SDL_AudioSpec { format = SDL_AUDIO_F32, channels = 2, freq = rate };
        speaker.stream = SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, &format, &Wanted, GCHandle.ToIntPtr(speaker.self));
        if (speaker.stream is not null && SDL_ResumeAudioStreamDevice(speaker.stream)) return speaker;
        var problem = SDL_GetError();
        speaker.Dispose();
        throw new PlatformNotSupportedException(problem);
    }

    public void Dispose()
    {
        // Waits for a call that is under way.
        if (stream is not null) SDL_DestroyAudioStream(stream);
        stream = null;
        self.Free();
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void Wanted(nint self, SDL_AudioStream* stream, int bytes, int total)
    {
        var speaker = (SdlSpeaker)GCHandle.FromIntPtr(self).Target!;
        var piece = stackalloc float[1024];
        for (var left = bytes / sizeof(float); left > 0; left -= 1024)
        {
            var count = Math.Min((left + 1) / 2 * 2, 1024);
            try { speaker.fill(new(piece, count)); }
            catch (Exception e)
            {
                Log.Error("The sounds could not be mixed", e);
                return;
            }
            SDL_PutAudioStreamData(stream, (nint)piece, count * sizeof(float));
        }
    }
}
