/*
 * Opens a camera through SDL and hands its pictures, turned into four bytes a point, to a callback
 * on a background thread. The base class's Open leads to Start, which picks the device and starts
 * that thread; Dispose leads to Stop, which ends the thread before the camera closes. List opens
 * nothing and only reads names.
 */
using Engine.Video;
using SDL;
using static SDL.SDL3;

namespace Engine.Hosting.Sdl;

/// <summary>One of the system's cameras.</summary>
internal sealed unsafe class SdlCamera : SdlDevice
{
    private readonly string? name;
    private readonly WebCamera.Taker take;
    private readonly ManualResetEventSlim end = new();
    private SDL_Camera* camera;
    private Thread? looking;

    private SdlCamera(string? name, WebCamera.Taker take) : base(SDL_InitFlags.SDL_INIT_CAMERA) => (this.name, this.take) = (name, take);

    public static IReadOnlyList<string> List()
    {
        if (!SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_CAMERA)) return [];
        using var devices = SDL_GetCameras();
        var names = new List<string>();
        for (var i = 0; i < (devices?.Count ?? 0); i++) names.Add(SDL_GetCameraName(devices![i]) ?? "");
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_CAMERA);
        return names;
    }

    /// <inheritdoc cref="SdlDevice.Open"/>
    public static SdlCamera Open(string? name, WebCamera.Taker take) => Open(new SdlCamera(name, take));

    protected override bool Start()
    {
        using var devices = SDL_GetCameras();
        // Without a name, the first camera that opens is taken; one that fails to open is passed
        // over for the next match.
        for (var i = 0; i < (devices?.Count ?? 0) && camera is null; i++)
            if (name is null || SDL_GetCameraName(devices![i]) == name) camera = SDL_OpenCamera(devices![i], null);
        if (camera is null) return false;
        looking = new(Look) { IsBackground = true, Name = "Camera" };
        looking.Start();
        return true;
    }

    protected override void Stop()
    {
        // The thread uses the camera until it ends, so it is joined before the closing. A callback
        // that waits for the disposing thread would hang here.
        end.Set();
        looking?.Join();
        if (camera is not null) SDL_CloseCamera(camera);
        camera = null;
    }

    private void Look()
    {
        // Doubles as the pause between two looks: 5 ms without the signal give false, and the loop
        // goes on.
        while (!end.Wait(5))
        {
            ulong time;
            var picture = SDL_AcquireCameraFrame(camera, &time);
            if (picture is null) continue;
            var plain = SDL_ConvertSurface(picture, SDL_PixelFormat.SDL_PIXELFORMAT_ABGR8888);
            SDL_ReleaseCameraFrame(camera, picture);
            if (plain is null) continue;
            // Rows lie one behind the other, as four bytes a point leave no gap.
            take(new((void*)plain->pixels, plain->pitch * plain->h), plain->w, plain->h);
            // Frees the memory that the callback was given, so it must have copied what it wants
            // to keep.
            SDL_DestroySurface(plain);
        }
    }
}
