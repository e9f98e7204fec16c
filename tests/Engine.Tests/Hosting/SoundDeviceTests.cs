using Engine.Hosting.Sdl;
using SDL;

namespace Engine.Tests.Hosting;

public class SoundDeviceTests : EngineTest
{
    [Fact]
    public void ADeviceIsOpenUntilItIsDisposedOf()
    {
        SDL3.SDL_SetHint(SDL3.SDL_HINT_AUDIO_DRIVER, "dummy");
        for (var time = 0; time < 2; time++)
        {
            int given = 0, taken = 0;
            var speaker = SdlSpeaker.Open(48000, samples => given += samples.Length);
            var microphone = SdlMicrophone.Open(name: null, 16000, samples => taken += samples.Length);
            Until(() => given > 0 && taken > 0);
            speaker.Dispose();
            microphone.Dispose();
            microphone.Dispose();
            Assert.Equal((SDL_InitFlags)0, SDL3.SDL_WasInit(SDL_InitFlags.SDL_INIT_AUDIO));
        }
    }

    [Fact]
    public void ARefusedDeviceTellsTheReason()
    {
        SDL3.SDL_SetHint(SDL3.SDL_HINT_AUDIO_DRIVER, "dummy");
        Assert.NotEmpty(Assert.Throws<PlatformNotSupportedException>(() => SdlSpeaker.Open(rate: -1, _ => { })).Message);
        Assert.Equal((SDL_InitFlags)0, SDL3.SDL_WasInit(SDL_InitFlags.SDL_INIT_AUDIO));
    }
}
