using System.Diagnostics;
using Engine.Animation.Tweens;
using Engine.Audio;
using Engine.Base;
using Engine.Content;
using Engine.Devices;
using Engine.Devices.OpenXr;
using Engine.Files;
using Engine.Hosting.Sdl;
using Engine.Input;
using Engine.Interface;
using Engine.Net;
using Engine.Physics;
using Engine.Rendering;
using Engine.Scenes;
using Engine.Video;

namespace Engine.Hosting;

/// <summary>The running engine. One at a time lives in a process; it can be started and stopped many times.</summary>
public static class App
{
    public static bool IsRunning { get; private set; }

    /// <summary>Set by <see cref="Quit"/>: the frame loop ends after this frame.</summary>
    public static bool QuitRequested { get; private set; }

    private static Window? window;

    public static void Start(AppOptions options)
    {
        if (IsRunning) throw new InvalidOperationException("The engine is running already");
        window = options.Window;
        IsRunning = true;
        QuitRequested = ranQuitHooks = EndsWithSystem = false;
        MainThread.Claim();
        Culture.Install();
        Time.Start(options.DrivenClock);
        Folders.Open(options.ProductName, options.Resources, options.LearnerFolder);
        Store.Open(Folders.Resources);
        Pointers.Reset();
        if (window is not null)
        {
            Card.Open(window.Gl);
            window.CloseRequested += AskToQuit;
            window.Held += HeldFrame;
            if (OperatingSystem.IsWindows()) SessionEnd.Follow(window.Sdl, static () => Allows(MayEnd), EndWithSystem);
            Headset.Window = window.Sdl.Context;
            Headset.CloseRequested += AskToQuit;
            HangWatch.Hangs = StandStill.Begin;
            window.PumpEvents();
        }
        Screen.Resized += Canvases.ScreenResized;
    }

    /// <summary>
    /// Runs frames until somebody asks to quit or the frames' time is over, at most as many a second as are wanted. On a
    /// slow machine a second has fewer frames, but never none.
    /// </summary>
    public static void Run(double seconds = double.PositiveInfinity)
    {
        for (var passed = 0.0; !QuitRequested && passed < seconds; passed += Time.UnscaledDelta)
        {
            var begun = Stopwatch.GetTimestamp();
            Frame();
            if (Headset.SetsPace) continue;
            var left = 1.0 / FrameRate - Stopwatch.GetElapsedTime(begun).TotalSeconds;
            // Whoever looks at an empty window waits for what other threads prepare, not for the next frame's turn.
            for (; window is not null && !Graphics.HasPicture && left > Tick; left -= Tick)
            {
                if (MainThread.IsAskedFor) left = 0;
                else Window.Wait(Tick);
            }
            if (left > 0) Window.Wait(left);
        }
    }

    private const double Tick = 0.001;

    /// <summary>The most frames a second.</summary>
    public static int FrameRate { get; set => field = Math.Clamp(value, 1, 1000); } = 60;

    /// <summary>One frame. The order never changes: what one step sets, the next one sees.</summary>
    /// <param name="seconds">How long the frame lasts, when a test drives the clock.</param>
    public static void Frame(double? seconds = null)
    {
        window?.PumpEvents();
        FrameAfterEvents(seconds);
    }

    private static void HeldFrame() => FrameAfterEvents(null);

    private static void FrameAfterEvents(double? seconds)
    {
        Headset.BeginFrame();
        Time.NextFrame(seconds, maySleep: Headset.State == HeadsetState.Missing);
        InputQueue.BeginFrame();
        Pointers.TakeInput();
        Tracked.BeginFrame();
        MainThread.RunPosted();
        Mixer.Update();
        Microphone.Update();
        WebCamera.Update();
        Life.RunStarts(Time.Frame);
        Pointers.Update();
        FocusKeys.Update();
        Tooltips.Update();
        Life.RunUpdates(early: true);
        Life.RunStarts(Time.Frame);
        Life.RunUpdates(early: false);
        RoutineRunner.Step();
        TweenRunner.Step(Time.Delta);
        WalkingBody.StepAll(Time.Delta);
        Dynamics.Step(Time.Delta);
        Volumes.Step();
        Life.RunStarts(Time.Frame + 1);
        Life.RunLateUpdates();
        Canvases.Update();
        Canvases.Draw();
        var isShown = window is { IsMinimized: false };
        var isNew = (isShown || Headset.SetsPace) && Graphics.Draw();
        Headset.EndFrame();
        RoutineRunner.StepEndOfFrame();
        // Showing the same picture again would keep a machine without a graphics card busy.
        if (isShown && (isNew || Graphics.HasPicture && window!.IsStale))
        {
            Graphics.CopyToWindow();
            window!.Swap(waits: !Headset.SetsPace);
        }
        Life.Release();
    }

    /// <summary>Asks the frame loop to end.</summary>
    public static void Quit() => QuitRequested = true;

    /// <summary>Asked when the learner wants to leave. Who says no has a question for him first, and calls <see cref="Quit"/> himself.</summary>
    public static Func<bool>? MayQuit { get; set; }

    /// <summary>The same when the system wants to end: it is held up only by what would be lost.</summary>
    public static Func<bool>? MayEnd { get; set; }

    /// <summary>What is done at the very end, if the learner really leaves in the way in which he began to.</summary>
    private static Action? last;

    /// <summary>The learner wants to leave, by the window's own buttons or by the program's.</summary>
    public static void AskToQuit() => AskToQuit(null);

    /// <param name="atEnd">Done when everything has ended; forgotten when he stays and leaves later.</param>
    public static void AskToQuit(Action? atEnd)
    {
        last = atEnd;
        if (Allows(MayQuit)) Quit();
        // Systems also close minimised windows, and those behind others: nobody would see the question.
        else window?.ComeToFront();
    }

    private static bool Allows(Func<bool>? ask)
    {
        // Nobody is kept in by a question that cannot be asked.
        try { return ask is null || ask(); }
        catch (Exception e)
        {
            Log.Error("The program ends unasked", e);
            return true;
        }
    }

    /// <summary>The learner logs off, or the machine is shut down: nobody waits for an answer, and perhaps not for the end of this frame.</summary>
    public static void EndWithSystem()
    {
        last = null;
        EndsWithSystem = true;
        RunQuitHooks();
        Quit();
    }

    /// <summary>Nobody could be asked, or waited for.</summary>
    public static bool EndsWithSystem { get; private set; }

    private static bool ranQuitHooks;

    private static void RunQuitHooks()
    {
        if (ranQuitHooks) return;
        ranQuitHooks = true;
        Life.Quit();
    }

    /// <summary>Ends everything: quit hooks, then every object with its last hooks, then the engine's modules.</summary>
    public static void Stop()
    {
        if (!IsRunning) return;
        RunQuitHooks();
        foreach (var root in World.Roots.ToArray()) root.Destroy();
        Life.Release();
        last?.Invoke();
        last = null;
        RoutineRunner.Reset();
        TweenRunner.Reset();
        Life.Reset();
        WalkingBody.Reset();
        Dynamics.Reset();
        Volumes.Reset();
        ColliderRegister.Reset();
        Canvases.Reset();
        InputQueue.Reset();
        Headset.Reset();
        Tracked.Reset();
        FileDialog.Reset();
        World.Reset();
        SceneLoad.Reset();
        Mixer.Reset();
        Microphone.Reset();
        WebCamera.Reset();
        Transport.Reset();
        Store.Reset();
        Preferences.Reset();
        Address.ContentAddresses = null;
        Platform.Reset();
        Launcher.Reset();
        Permissions.Reset();
        Screen.Reset();
        Displays.Reset();
        Owners.Reset();
        MainThread.Reset();
        Graphics.Reset();
        if (window is not null)
        {
            window.CloseRequested -= AskToQuit;
            window.Held -= HeldFrame;
        }
        window = null;
        MayQuit = MayEnd = StandStill.Keep = null;
        IsRunning = false;
    }
}

public sealed record AppOptions
{
    /// <summary>Where the program is seen; without one it runs all the same. Whoever opened it closes it.</summary>
    public Window? Window { get; init; }

    /// <summary>The clock stands still but for the seconds that each frame is said to last.</summary>
    public bool DrivenClock { get; init; }

    /// <summary>The folder of what the program loads by name.</summary>
    public string Resources { get; init; } = Path.Combine(AppContext.BaseDirectory, "resources");

    public string ProductName { get; init; } = "Player";

    /// <summary>Where the learner's files lie, in place of the home folder: a test leaves no trace there.</summary>
    public string? LearnerFolder { get; init; }
}
