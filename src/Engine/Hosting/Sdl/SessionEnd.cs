using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using static SDL.SDL3;

namespace Engine.Hosting.Sdl;

/// <summary>
/// Windows tells only a program's window that the learner logs off or shuts the machine down, and the system library keeps
/// it to itself: so the window's messages pass here first.
/// </summary>
internal static unsafe partial class SessionEnd
{
    private const int Procedure = -4;
    private const uint MayEnd = 0x11, Ends = 0x16;

    private static nint others;
    private static Func<bool> mayLeave = static () => true;
    private static Action end = static () => { };

    /// <param name="mayLeave">Whether the program can end. If not, it has a question for the learner by then.</param>
    /// <param name="end">The last that the program can do: Windows ends it as soon as this returns.</param>
    public static void Follow(SdlWindow window, Func<bool> mayLeave, Action end)
    {
        (SessionEnd.mayLeave, SessionEnd.end) = (mayLeave, end);
        var place = SDL_GetPointerProperty(SDL_GetWindowProperties(window.Handle), SDL_PROP_WINDOW_WIN32_HWND_POINTER, 0);
        if (place == 0 || others != 0) return;
        others = SetWindowLongPtr(place, Procedure, (nint)(delegate* unmanaged[Stdcall]<nint, uint, nint, nint, nint>)&Take);
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvStdcall)])]
    private static nint Take(nint window, uint message, nint isEnd, nint why)
    {
        switch (message)
        {
            case MayEnd when mayLeave():
                return 1;
            case MayEnd:
                // Stands on the page on which Windows says who holds it up.
                ShutdownBlockReasonCreate(window, "还有内容没有提交或保存");
                return 0;
            case Ends:
                ShutdownBlockReasonDestroy(window);
                if (isEnd != 0) end();
                return 0;
            default:
                return CallWindowProc(others, window, message, isEnd, why);
        }
    }

    [LibraryImport("user32", EntryPoint = "SetWindowLongPtrW")]
    private static partial nint SetWindowLongPtr(nint window, int which, nint value);

    [LibraryImport("user32", EntryPoint = "CallWindowProcW")]
    private static partial nint CallWindowProc(nint procedure, nint window, uint message, nint first, nint second);

    [LibraryImport("user32", StringMarshalling = StringMarshalling.Utf16)]
    private static partial int ShutdownBlockReasonCreate(nint window, string reason);

    [LibraryImport("user32")]
    private static partial int ShutdownBlockReasonDestroy(nint window);
}
