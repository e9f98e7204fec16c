using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Engine.Audio;
using Engine.Base;
using SDL;
using static SDL.SDL3;

namespace Engine.Hosting.Sdl;

/// <summary>One of the system's sound inputs.</summary>
internal sealed unsafe class SdlMicrophone : IDisposable
{
    private readonly Microphone.Taker take;
    private GCHandle self;
    private SDL_AudioStream* stream;

    private SdlMicrophone(Microphone.Taker take)
    {
        this.take = take;
        self = GCHandle.Alloc(this);
    }

    public static IReadOnlyList<string> List()
    {
        if (!SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO)) return [];
        using var devices = SDL_GetAudioRecordingDevices();
        var names = new List<string>();
        for (var i = 0; i < (devices?.Count ?? 0); i++) names.Add(SDL_GetAudioDeviceName(devices![i]) ?? "");
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
        return names;
    }

    /// <summary>Throws with the reason when it cannot be heard. Takes long enough to be called beside the frames.</summary>
    public static SdlMicrophone Open(string? name, int rate, Microphone.Taker take)
    {
        if (!SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO)) throw new PlatformNotSupportedException(SDL_GetError());
        var microphone = new SdlMicrophone(take);
        var wanted = SDL_AUDIO_DEVICE_DEFAULT_RECORDING;
        using (var devices = SDL_GetAudioRecordingDevices())
            for (var i = 0; name is not null && i < (devices?.Count ?? 0); i++)
                if (SDL_GetAudioDeviceName(devices![i]) == name) wanted = devices[i];
        var format = new SDL_AudioSpec { format = SDL_AUDIO_F32, channels = 1, freq = rate };
        microphone.stream = SDL_OpenAudioDeviceStream(wanted, &format, &Given, GCHandle.ToIntPtr(microphone.self));
        if (microphone.stream is not null && SDL_ResumeAudioStreamDevice(microphone.stream)) return microphone;
        var problem = SDL_GetError();
        microphone.Dispose();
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
    private static void Given(nint self, SDL_AudioStream* stream, int bytes, int total)
    {
        var microphone = (SdlMicrophone)GCHandle.FromIntPtr(self).Target!;
        var piece = stackalloc float[1024];
        while (SDL_GetAudioStreamData(stream, (nint)piece, 1024 * sizeof(float)) is > 0 and var got)
        {
            try { microphone.take(new(piece, got / sizeof(float))); }
            catch (Exception e) { Log.Error("The recording could not be kept", e); }
        }
    }
}
