/*
 * Plays the part of the runtime that paces frames and takes pictures, with real OpenGL textures. A
 * frame goes through WaitFrame, BeginFrame and EndFrame, tracked by isComing and isDrawn; a
 * picture goes through AcquireSwapchainImage, WaitSwapchainImage and ReleaseSwapchainImage,
 * tracked in its Chain. WaitFrame advances the shared time, and LocateViews and EndFrame refuse
 * any other. EndFrame has Show check each layer and record the pictures in shown, from which See
 * reads the pixels back. Making, taking and reading pictures needs the session's context to be
 * current on the calling thread.
 */
using System.Numerics;
using System.Runtime.InteropServices;

namespace Engine.Tests.Devices.OpenXr;

// Frames, and the pictures that both eyes get in them.
public static unsafe partial class ScriptedHeadset
{
    /// <summary>How wide and high an eye's picture is.</summary>
    public static int Size { get; set; }
    /// <summary>
    /// OpenGL's SRGB8_ALPHA8 and RGBA8. The first holds bytes already encoded for a screen, the
    /// second is taken as linear, and See converts only what is not ColorsAsShown.
    /// </summary>
    private const long ColorsAsShown = 0x8C43, AmountsOfLight = 0x8058;
    private const uint Texture2D = 0x0DE1, Rgba = 0x1908, Bytes = 0x1401, Version = 0x1F02;

    /// <summary>
    /// A ring of three textures. Taken is -1 while no image is out, Shown is -1 until the first
    /// release. After one round of acquire, wait and release, Next is 1, Taken -1 and Shown 0.
    /// </summary>
    private sealed class Chain
    {
        public uint[] Textures = [];
        public long Format;
        public int Next, Taken = -1, Shown = -1;
        public bool IsWaitedFor;
    }

    private static readonly Dictionary<ulong, Chain> chains = [];
    /// <summary>
    /// Set for each eye when a frame ends, so a later release doesn't change which image See reads.
    /// Forget clears chains but not this, so See needs a frame shown since then.
    /// </summary>
    private static readonly (ulong Chain, int Image)[] shown = new (ulong, int)[2];
    /// <summary>
    /// In nanoseconds. Only WaitFrame moves it, and neither Reset nor Forget sets it back, so
    /// predicted times keep rising from one session to the next.
    /// </summary>
    private static long time = 1_000_000_000;
    /// <summary>
    /// At most one of them is true: isComing between wait and begin, isDrawn between begin and end.
    /// </summary>
    private static bool isComing, isDrawn;

    /// <summary>Whether the headset knows where it is.</summary>
    public static bool IsTracked { get; set; }

    /// <summary>Whether the runtime wants pictures from whoever is seen. It need not, and without them a long test is short.</summary>
    public static bool IsLit { get; set; }

    /// <summary>How many frames came, and how many of them showed the scene.</summary>
    public static int Frames { get; private set; }
    /// <summary>
    /// Reset leaves both counts alone, so a test has to compare with the count it started from.
    /// </summary>
    public static int Pictures { get; private set; }

    /// <summary>Told on the thread that draws.</summary>
    public static Action? FrameEnded { get; set; }

    /// <summary>
    /// Without this, a frame cut off by the end of a session would make the next session's first
    /// WaitFrame refuse.
    /// </summary>
    private static void ForgetFrames() => (isComing, isDrawn) = (false, false);

    /// <summary>
    /// As in the other enumerations, room 0 asks only for the count, and a second call brings the
    /// room.
    /// </summary>
    [UnmanagedCallersOnly]
    private static int EnumerateViewConfigurations(ulong which, ulong system, uint room, uint* count, int* types)
    {
        *count = 1;
        if (room > 0) *types = 2;
        return 0;
    }

    [UnmanagedCallersOnly]
    private static int GetViewConfigurationProperties(ulong which, ulong system, int type, void* properties)
    {
        (At<int>(properties, 16), At<int>(properties, 20)) = (type, 0);
        return 0;
    }

    [UnmanagedCallersOnly]
    private static int EnumerateViewConfigurationViews(ulong which, ulong system, int type, uint room, uint* count, void* views)
    {
        *count = 2;
        for (var eye = 0; eye < 2 && room > 0; eye++)
        {
            // The caller has to mark each 40-byte element with its type beforehand; the count is
            // already written when this refuses.
            if (At<int>(views, 40 * eye) != 41) return Refuse("Room for a view is not marked as such", -1);
            // Fills recommended and greatest width, the same for height, then for samples. With
            // Size 400 the six numbers are 400, 4096, 400, 4096, 1, 1.
            for (var i = 0; i < 6; i++) At<int>(views, 40 * eye + 16 + 4 * i) = i < 4 ? i % 2 == 0 ? Size : 4096 : 1;
        }
        return 0;
    }

    [UnmanagedCallersOnly]
    private static int EnumerateEnvironmentBlendModes(ulong which, ulong system, int type, uint room, uint* count, int* modes)
    {
        *count = (uint)Blends.Length;
        // Fills as many entries as there is room, so the room passed has to be no more than the
        // count.
        for (var i = 0; i < room; i++) modes[i] = Blends[i];
        return 0;
    }

    /// <summary>How it can mix a picture with the room, the best way first: 1 for not at all, 2 and 3 for glasses that one sees through.</summary>
    public static int[] Blends { get; set; } = [];

    [UnmanagedCallersOnly]
    private static int EnumerateSwapchainFormats(ulong which, uint room, uint* count, long* formats)
    {
        *count = 2;
        // The linear format comes first, so a driver that takes the first one it knows gets
        // AmountsOfLight, and See has to convert.
        if (room > 0) (formats[0], formats[1]) = (AmountsOfLight, ColorsAsShown);
        return 0;
    }

    [UnmanagedCallersOnly]
    private static int CreateSwapchain(ulong which, void* info, ulong* made)
    {
        if (!IsDrawable()) return Refuse("Pictures are made on another thread, or without a context", -1);
        var chain = new Chain { Textures = new uint[3], Format = At<long>(info, 32) };
        fixed (uint* first = chain.Textures) glGenTextures(3, first);
        // The texture bound by the program is remembered and bound again below, so that making a
        // chain doesn't disturb its drawing.
        int before;
        glGetIntegerv(0x8069, &before);
        foreach (var texture in chain.Textures)
        {
            glBindTexture(Texture2D, texture);
            glTexImage2D(Texture2D, 0, (int)chain.Format, At<int>(info, 44), At<int>(info, 48), 0, Rgba, Bytes, null);
        }
        glBindTexture(Texture2D, (uint)before);
        // The caller's handle and the key are one value. The entry stays until Forget clears the
        // chains.
        chains[*made = NewHandle] = chain;
        return 0;
    }

    [UnmanagedCallersOnly]
    private static int EnumerateSwapchainImages(ulong which, uint room, uint* count, void* images)
    {
        *count = 3;
        for (var i = 0; i < 3 && room > 0; i++) At<uint>(images, 24 * i + 16) = chains[which].Textures[i];
        return 0;
    }

    [UnmanagedCallersOnly]
    private static int AcquireSwapchainImage(ulong which, void* info, uint* image)
    {
        if (IsGone("xrAcquireSwapchainImage")) return Lost;
        var chain = chains[which];
        if (!IsDrawable()) return Refuse("A picture is taken by another thread, or without a context", WrongOrder);
        // One image may be out at a time. They are handed out as 0, 1, 2, 0, and each taking
        // resets IsWaitedFor, so that every image needs a wait of its own.
        if (chain.Taken >= 0) return Refuse("A picture is taken before the last one was given back", WrongOrder);
        *image = (uint)(chain.Taken = chain.Next);
        (chain.Next, chain.IsWaitedFor) = ((chain.Next + 1) % 3, false);
        return 0;
    }

    [UnmanagedCallersOnly]
    private static int WaitSwapchainImage(ulong which, void* info)
    {
        if (chains[which].Taken < 0) return Refuse("A picture is waited for that nobody has taken", WrongOrder);
        chains[which].IsWaitedFor = true;
        return 0;
    }

    [UnmanagedCallersOnly]
    private static int ReleaseSwapchainImage(ulong which, void* info)
    {
        var chain = chains[which];
        // IsWaitedFor stays true after a release, so a second release in a row is caught by Taken
        // being -1.
        if (!chain.IsWaitedFor || chain.Taken < 0) return Refuse("A picture is drawn into that was still being looked at", WrongOrder);
        (chain.Shown, chain.Taken) = (chain.Taken, -1);
        return 0;
    }

    [UnmanagedCallersOnly]
    private static int WaitFrame(ulong which, void* info, void* frame)
    {
        if (IsGone("xrWaitFrame")) return Lost;
        if (!isBegun) return Refuse("A frame is waited for in a session that does not run", -16);
        // Frames can't overlap: each wait has to be followed by its begin and end before the next
        // wait.
        if (isComing || isDrawn) return Refuse(isComing ? "A frame was left out" : "A frame was begun and not ended", WrongOrder);
        if (Milliseconds > 0) Thread.Sleep(Milliseconds);
        // The time written is the one already moved on by 11 ms. The last value tells whether to
        // draw: the pattern binds tighter than &&, so it is 1 only if IsLit holds and the state is
        // Visible or Focused.
        isComing = true;
        (At<long>(frame, 16), At<long>(frame, 24), At<int>(frame, 32)) = (time += 11_000_000, 11_000_000, IsLit && state is Visible or Focused ? 1 : 0);
        return 0;
    }

    [UnmanagedCallersOnly]
    private static int BeginFrame(ulong which, void* info)
    {
        if (isLost) return Lost;
        if (!isComing) return Refuse("A frame is begun that nobody waited for", WrongOrder);
        (isComing, isDrawn) = (false, true);
        return 0;
    }

    [UnmanagedCallersOnly]
    private static int LocateViews(ulong which, void* question, void* known, uint room, uint* count, void* views)
    {
        if (isLost) return Lost;
        if (At<long>(question, 24) != time) return Refuse("The eyes are asked for at another time than the predicted one", -30);
        *count = 2;
        // Too little room gets the count alone, but only after the time was checked.
        if (room < 2) return 0;
        // The flags say whether rotation and position are valid. The poses below are written even
        // when they are 0.
        At<ulong>(known, 16) = IsTracked ? 3u : 0;
        // The space has to have a place at this moment, as Value throws on null.
        var space = WhereIs(At<ulong>(question, 32))!.Value;
        for (var eye = 0; eye < 2; eye++)
        {
            // Goes from eye to head to room to the space asked for. Right after a Recentre, in a
            // local space without offset, the first two factors cancel out and the left eye of
            // Reset lies at (-0.032, 0, 0).
            Write(views, 64 * eye + 16, space.Inverse() * Head * new Place(Eyes[eye].At, Quaternion.Identity));
            At<Field>(views, 64 * eye + 44) = Eyes[eye].Field;
        }
        return 0;
    }

    [UnmanagedCallersOnly]
    private static int EndFrame(ulong which, void* info)
    {
        if (IsGone("xrEndFrame")) return Lost;
        // Blends must hold at least one entry, the best first. A refusal before isDrawn is cleared
        // leaves the frame open, and the next WaitFrame will complain as well.
        if (Blends[0] != At<int>(info, 24)) return Refuse("A picture is to be mixed with the room in another way than the best", -42);
        if (!isDrawn) return Refuse("A frame is ended that was not begun", WrongOrder);
        if (At<long>(info, 16) != time) return Refuse("A frame is ended for another time than the predicted one", -30);
        isDrawn = false;
        Frames++;
        // The frame is over by now, even if a layer is refused; then it counts in Frames but not
        // in Pictures, and FrameEnded stays silent.
        for (var layer = 0; layer < At<int>(info, 28); layer++)
            if (Show(((void**)At<nint>(info, 32))[layer]) is var result && result != 0) return result;
        // A frame without layers is allowed. It leaves shown as it was, so See still gives the
        // previous picture.
        if (At<int>(info, 28) > 0) Pictures++;
        // Runs inside the driver's call to xrEndFrame, so a handler can call See here but must not
        // throw.
        FrameEnded?.Invoke();
        return 0;
    }

    private static int Show(void* layer)
    {
        if (At<int>(layer, 0) != 35 || At<int>(layer, 32) != 2) return Refuse("A picture is handed over that is not for two eyes", -23);
        var views = (void*)At<nint>(layer, 40);
        for (var eye = 0; eye < 2; eye++)
        {
            var (at, field) = (96 * eye, At<Field>(views, 96 * eye + 44));
            if (field.Right <= field.Left || field.Up <= field.Down) return Refuse("An eye sees nothing", -1);
            // Catches a rotation left at zeros, whose length is 0; the tolerance leaves room for
            // rounding.
            if (MathF.Abs(At<Quaternion>(views, at + 16).Length() - 1) > 0.01f) return Refuse("An eye is turned nowhere", -39);
            var chain = At<ulong>(views, at + 64);
            // Shown is below 0 until an image has been released, so drawing without releasing is
            // caught here too.
            if (!chains.TryGetValue(chain, out var images) || images.Shown < 0) return Refuse("A picture is handed over that was never drawn", -23);
            if (At<int>(views, at + 80) <= 0 || At<int>(views, at + 80) > Size) return Refuse("More is shown than there is", -25);
            shown[eye] = (chain, images.Shown);
            // The pose is given within the layer's space; multiplying by that space's place turns
            // it into one in the room.
            SeenFrom[eye] = WhereIs(At<ulong>(layer, 24))!.Value * Read(views, at + 16);
        }
        return 0;
    }

    /// <summary>From where in the room the driver says to have drawn each eye's picture.</summary>
    public static Place[] SeenFrom { get; } = new Place[2];

    /// <summary>What an eye sees, four bytes a pixel from the lower left, as bright as it would be on a screen.</summary>
    public static byte[] See(int eye)
    {
        var (chain, image) = shown[eye];
        // Sized by Size alone, while OpenGL writes the whole texture, so the chain must have been
        // made exactly Size wide and high: 640,000 bytes for 400.
        var pixels = new byte[Size * Size * 4];
        int before;
        glGetIntegerv(0x8069, &before);
        glBindTexture(Texture2D, chains[chain].Textures[image]);
        fixed (byte* first = pixels) glGetTexImage(Texture2D, 0, Rgba, Bytes, first);
        glBindTexture(Texture2D, (uint)before);
        // Brightens linear bytes for the screen, rounding down: 128 becomes 186, while 0 and 255
        // stay. Alpha goes through the same curve.
        if (chains[chain].Format != ColorsAsShown)
            for (var i = 0; i < pixels.Length; i++) pixels[i] = (byte)(255 * MathF.Pow(pixels[i] / 255f, 1 / 2.2f));
        return pixels;
    }

    /// <summary>
    /// The thread is the one that created the session. glGetString gives null when no context is
    /// current there.
    /// </summary>
    private static bool IsDrawable() => Environment.CurrentManagedThreadId == thread && glGetString(Version) != 0;

    /// <summary>Whether the program gives the context that is in use.</summary>
    private static bool IsOwnContext(void* binding) => At<int>(binding, 0) switch
    {
        1000048004 when spoken.Contains("XR_MNDX_egl_enable") => At<nint>(binding, 40) == eglGetCurrentContext() && At<nint>(binding, 24) != 0 && At<nint>(binding, 32) != 0 && At<nint>(binding, 16) != 0,
        1000023001 => At<nint>(binding, 48) == glXGetCurrentContext() && At<nint>(binding, 40) == glXGetCurrentDrawable() && At<int>(binding, 24) != 0 && At<nint>(binding, 32) != 0,
        1000023000 => At<nint>(binding, 16) != 0 && At<nint>(binding, 24) != 0,
        _ => false,
    };

    /// <summary>
    /// IsOwnContext compares the result with the context in the binding, so the session must be
    /// created where that context is current. The library is looked up at the first call, not when
    /// the class loads.
    /// </summary>
    [LibraryImport("libEGL.so.1")] private static partial nint eglGetCurrentContext();

    [LibraryImport("libGL.so.1")] private static partial nint glXGetCurrentContext();

    [LibraryImport("libGL.so.1")] private static partial nint glXGetCurrentDrawable();

    [LibraryImport("libGL.so.1")] private static partial nint glGetString(uint name);

    [LibraryImport("libGL.so.1")] private static partial void glGetIntegerv(uint name, int* value);

    [LibraryImport("libGL.so.1")] private static partial void glGenTextures(int count, uint* textures);

    [LibraryImport("libGL.so.1")] private static partial void glBindTexture(uint kind, uint texture);

    [LibraryImport("libGL.so.1")] private static partial void glTexImage2D(uint kind, int level, int format, int width, int height, int border, uint order, uint type, void* pixels);

    [LibraryImport("libGL.so.1")] private static partial void glGetTexImage(uint kind, int level, uint order, uint type, void* pixels);
}
