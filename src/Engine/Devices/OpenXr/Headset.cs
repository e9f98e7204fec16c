using Engine.Base;
using Engine.Rendering;

namespace Engine.Devices.OpenXr;

/// <summary>How it stands with the headset of this run.</summary>
public enum HeadsetState
{
    /// <summary>None has come yet: mouse and keys play it.</summary>
    Missing,

    /// <summary>Its program has ended or has thrown us out, and is waited for.</summary>
    Lost,

    /// <summary>Nobody sees the scene in it: it lies on the table, or shows another program.</summary>
    Away,

    /// <summary>Something else lies over the scene, and the controllers work that.</summary>
    Covered,

    Worn,
}

/// <summary>
/// The headset of this machine, of whatever maker. Once found it stays for as long as the program runs: taken off,
/// switched off and started anew, it goes on where it was.
/// </summary>
public static class Headset
{
    private const double SecondsBetweenTries = 3;

    private static HeadsetPart eyes = new();
    private static HeadsetPart[] hands = [];
    private static Connection? connection;
    private static Task<Instance>? coming;
    private static double nextTry;

    /// <summary>There was none when the program began, and its runtime may be started later.</summary>
    private static bool isAwaited;

    /// <summary>What a runtime has to speak. Only the thread that draws can ask the window.</summary>
    private static string[] needed = [];
    private static string lastReason = "";

    /// <summary>When it answered last, and how long it had been away before that.</summary>
    private static double answered, lostBefore;

    /// <summary>The window's graphics context; without one there is no headset either.</summary>
    internal static IGraphicsContext? Window { get; set; }

    /// <summary>Hands out the interface's functions in place of this machine's runtime.</summary>
    public static nint GetFunction { get; set; }

    /// <summary>Told when the learner ends the program by the headset's own menu.</summary>
    internal static event Action? CloseRequested;

    public static HeadsetState State { get; private set; }

    /// <summary>The learner has made the place where he is the middle of his room, in this frame.</summary>
    public static bool HasRecentred => connection is { HasRecentred: true };

    /// <summary>Seconds of this run in which nobody could go on, because the headset's program had ended or did not answer.</summary>
    public static double SecondsLost => lostBefore + (State == HeadsetState.Lost ? Time.Real - answered : 0);

    /// <summary>What the headset's program calls itself.</summary>
    internal static string Runtime { get; private set; } = "";

    /// <summary>The headset says when the next frame comes, and nobody else may.</summary>
    internal static bool SetsPace => connection is { SetsPace: true };

    /// <summary>Looks for a headset, unless that was done. From then on it is the head and the hands, before anybody else plays them.</summary>
    /// <returns>Whether there is one.</returns>
    public static bool Connect()
    {
        if (State != HeadsetState.Missing) return true;
        if (Window is null || isAwaited) return false;
        needed = ["XR_KHR_opengl_enable", .. Window.Binding.Extension is { } own ? [own] : Array.Empty<string>()];
        try { Begin(Open()); }
        catch (HeadsetException e)
        {
            Log.Info($"No headset: {lastReason = e.Message}");
            (isAwaited, nextTry) = (true, Time.Real + SecondsBetweenTries);
            return false;
        }
        TakeOver();
        return true;
    }

    /// <summary>Nobody plays head and hands any more.</summary>
    private static void TakeOver()
    {
        isAwaited = false;
        hands = [new() { Shake = mode => Shake(Side.Left, mode) }, new() { Shake = mode => Shake(Side.Right, mode) }];
        Tracked.Get(TrackedPart.Head).Driver = eyes = new();
        Tracked.Get(TrackedPart.LeftHand).Driver = hands[(int)Side.Left];
        Tracked.Get(TrackedPart.RightHand).Driver = hands[(int)Side.Right];
        Graphics.Eyes = Draw;
    }

    private static Instance Open()
    {
        var (function, name) = GetFunction != 0 ? (GetFunction, "the given runtime") : RuntimeLibrary.Open();
        try { return new(function, needed, ControllerProfile.Extensions); }
        catch (HeadsetException e) { throw new HeadsetException($"{e.Message} ({name})"); }
    }

    private static void Begin(Instance instance)
    {
        Runtime = instance.Name;
        HangWatch.Start();
        using (HangWatch.Ask(HangWatch.Beginning)) connection = new(instance, Window!);
        (State, lastReason) = (HeadsetState.Away, "");
        Log.Info($"The headset speaks through {connection.Name}");
    }

    /// <summary>Waits until the headset wants a frame, if there is one, and takes in what it tells.</summary>
    internal static void BeginFrame()
    {
        if (State == HeadsetState.Missing && !isAwaited) return;
        if (connection is null) LookAgain();
        if (isAwaited)
        {
            if (connection is null) return;
            TakeOver();
        }
        try
        {
            using (HangWatch.Ask()) connection?.BeginFrame(eyes, hands);
        }
        catch (HeadsetException e) { Lose(e.Message); }
        if (connection is { State: SessionState.Exiting })
        {
            using (HangWatch.Ask()) connection.Dispose();
            Forget();
            CloseRequested?.Invoke();
        }
        var before = State;
        State = connection is { IsSilent: true } ? HeadsetState.Lost : connection?.State switch
        {
            null => HeadsetState.Lost,
            SessionState.Focused => HeadsetState.Worn,
            SessionState.Visible => HeadsetState.Covered,
            _ => HeadsetState.Away,
        };
        if (State == HeadsetState.Lost) return;
        if (before == HeadsetState.Lost || HangWatch.HasHung) lostBefore += Time.Real - answered;
        (answered, HangWatch.HasHung) = (Time.Real, false);
    }

    /// <summary>Draws what the camera on the learner's head sees, and hands back what of it the window shows; nothing if nobody looks.</summary>
    private static (Target, Area)? Draw(List<Camera> cameras)
    {
        var worn = cameras.Find(static camera => camera.Owner.Get<TrackedPose>() is { Part: TrackedPart.Head });
        try { return worn == null ? null : connection?.Draw(worn); }
        catch (HeadsetException e) { Lose(e.Message); }
        return null;
    }

    /// <summary>Hands the frame over.</summary>
    internal static void EndFrame()
    {
        try
        {
            using (HangWatch.Ask()) connection?.EndFrame();
        }
        catch (HeadsetException e) { Lose(e.Message); }
    }

    private static void Lose(string reason)
    {
        Log.Warn($"The headset is gone and is waited for: {reason}");
        using (HangWatch.Ask()) connection!.Abandon();
        Forget();
    }

    /// <summary>The lesson stays as it is, with both hands empty.</summary>
    private static void Forget()
    {
        (connection, nextTry) = (null, Time.Real + SecondsBetweenTries);
        foreach (var part in hands) part.Lose();
        eyes.Lose();
    }

    /// <summary>A runtime may take its time to answer, and the lesson goes on meanwhile.</summary>
    private static void LookAgain()
    {
        if (coming is null && Time.Real >= nextTry) coming = Task.Run(Open);
        if (coming is not { IsCompleted: true } answered) return;
        (coming, nextTry) = (null, Time.Real + SecondsBetweenTries);
        try { Begin(answered.GetAwaiter().GetResult()); }
        catch (HeadsetException e)
        {
            // The same answer every few seconds tells nobody anything.
            if (e.Message != lastReason) Log.Info($"Still no headset: {e.Message}");
            lastReason = e.Message;
        }
    }

    private static void Shake(Side hand, int mode)
    {
        try
        {
            using (HangWatch.Ask()) connection?.Vibrate(hand, mode);
        }
        catch (HeadsetException e) { Lose(e.Message); }
    }

    /// <summary>Before the window closes, whose context the runtime draws with.</summary>
    internal static void Reset()
    {
        HangWatch.Stop();
        // One that hangs would hold the end of the program up.
        if (connection is { IsSilent: false }) connection.Dispose();
        coming?.ContinueWith(static late => late.Result.Dispose(), TaskContinuationOptions.OnlyOnRanToCompletion);
        (isAwaited, answered, lostBefore) = (false, 0, 0);
        (connection, coming, State, lastReason, hands, Window, GetFunction, CloseRequested) = (null, null, HeadsetState.Missing, "", [], null, 0, null);
    }
}
