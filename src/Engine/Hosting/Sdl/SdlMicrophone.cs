/*
 * Records mono sound from a named input or the system's default one. Open starts the device
 * through the base class, whose callback then runs Pass on the sound thread, and Pass hands the
 * samples to the taker.
 */
using Engine.Audio;
using SDL;
using static SDL.SDL3;

namespace Engine.Hosting.Sdl;

/// <summary>One of the system's sound inputs.</summary>
internal sealed unsafe class SdlMicrophone : SdlSound
{
    private readonly string? name;
    private readonly Microphone.Taker take;

    private SdlMicrophone(string? name, int rate, Microphone.Taker take) : base(channels: 1, rate) => (this.name, this.take) = (name, take);

    /// <summary>
    /// Starts the audio system just for the query and releases it again; the result is empty if it
    /// cannot start.
    /// </summary>
    public static IReadOnlyList<string> List()
    {
        if (!SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO)) return [];
        using var devices = SDL_GetAudioRecordingDevices();
        var names = new List<string>();
        for (var i = 0; i < (devices?.Count ?? 0); i++) names.Add(SDL_GetAudioDeviceName(devices![i]) ?? "");
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
        return names;
    }

    /// <inheritdoc cref="SdlDevice.Open"/>
    public static SdlMicrophone Open(string? name, int rate, Microphone.Taker take) => Open(new SdlMicrophone(name, rate, take));

    /// <summary>
    /// Looks the name up anew at each read. The first match wins; a null or vanished name gives the
    /// default input.
    /// </summary>
    protected override SDL_AudioDeviceID Device
    {
        get
        {
            using var devices = SDL_GetAudioRecordingDevices();
            for (var i = 0; name is not null && i < (devices?.Count ?? 0); i++)
                if (SDL_GetAudioDeviceName(devices![i]) == name) return devices[i];
            return SDL_AUDIO_DEVICE_DEFAULT_RECORDING;
        }
    }

    protected override void Pass(SDL_AudioStream* stream, int wanted)
    {
        // Reused by each round and gone when Pass returns, so the taker must not keep it. 2500
        // waiting samples arrive as 1024, 1024 and 452.
        var piece = stackalloc float[1024];
        while (SDL_GetAudioStreamData(stream, (nint)piece, 1024 * sizeof(float)) is > 0 and var got) take(new(piece, got / sizeof(float)));
    }
}
