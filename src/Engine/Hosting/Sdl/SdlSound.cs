using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Engine.Base;
using SDL;
using static SDL.SDL3;

namespace Engine.Hosting.Sdl;

/// <summary>A sound device, which calls from a thread of its own whenever it has sound or wants some.</summary>
internal abstract unsafe class SdlSound(int channels, int rate) : SdlDevice(SDL_InitFlags.SDL_INIT_AUDIO)
{
    private GCHandle self;
    private SDL_AudioStream* stream;

    protected abstract SDL_AudioDeviceID Device { get; }

    /// <summary>Takes or gives the sound of one call.</summary>
    /// <param name="wanted">Samples that an output asks for.</param>
    protected abstract void Pass(SDL_AudioStream* stream, int wanted);

    protected override bool Start()
    {
        self = GCHandle.Alloc(this);
        var format = new SDL_AudioSpec { format = SDL_AUDIO_F32, channels = channels, freq = rate };
        stream = SDL_OpenAudioDeviceStream(Device, &format, &Call, GCHandle.ToIntPtr(self));
        return stream is not null && SDL_ResumeAudioStreamDevice(stream);
    }

    protected override void Stop()
    {
        // Waits for a call that is under way.
        if (stream is not null) SDL_DestroyAudioStream(stream);
        if (self.IsAllocated) self.Free();
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void Call(nint self, SDL_AudioStream* stream, int bytes, int total)
    {
        var sound = (SdlSound)GCHandle.FromIntPtr(self).Target!;
        try { sound.Pass(stream, bytes / sizeof(float)); }
        catch (Exception e) { Log.Error("Sound was lost between the player and a device", e); }
    }
}
