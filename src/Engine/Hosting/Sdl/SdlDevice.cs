using SDL;
using static SDL.SDL3;

namespace Engine.Hosting.Sdl;

/// <summary>A device of the system that is open until it is disposed of.</summary>
internal abstract class SdlDevice(SDL_InitFlags kind) : IDisposable
{
    private bool counted;

    /// <summary>Throws with the system's reason when it cannot be opened. Takes long enough to be called beside the frames.</summary>
    protected static T Open<T>(T device) where T : SdlDevice
    {
        if (device.Started()) return device;
        var problem = SDL_GetError();
        device.Dispose();
        throw new PlatformNotSupportedException(problem);
    }

    /// <summary>False, with the system's reason in place, when it fails.</summary>
    protected abstract bool Start();

    /// <summary>Also follows a start that failed.</summary>
    protected abstract void Stop();

    private bool Started() => (counted = SDL_InitSubSystem(kind)) && Start();

    public void Dispose()
    {
        if (!counted) return;
        counted = false;
        Stop();
        SDL_QuitSubSystem(kind);
    }
}
