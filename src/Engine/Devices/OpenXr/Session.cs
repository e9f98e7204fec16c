using Engine.Rendering;
using static Engine.Devices.OpenXr.Functions;

namespace Engine.Devices.OpenXr;

/// <summary>What a runtime lets a program do at the moment. The numbers are the interface's own.</summary>
internal enum SessionState { Idle = 1, Ready, Synchronized, Visible, Focused, Stopping, LossPending, Exiting }

/// <summary>One program's stay in a headset: the runtime says when it begins, pauses and ends.</summary>
internal sealed unsafe class Session : IDisposable
{
    private const int NothingHappened = 4, InstanceLoss = 17, StateChange = 18, Recentring = 40;

    /// <summary>Frames from the word of it until things stand where the new middle has them.</summary>
    private const int FramesToRecentre = 2;

    private readonly Instance instance;
    private int recentring;

    public readonly ulong Handle;

    /// <summary>The learner has made the place where he is the middle of his room; it holds from this frame on.</summary>
    public bool HasRecentred { get; private set; }

    public SessionState State { get; private set; } = SessionState.Idle;

    /// <summary>Frames are wanted, and the headset says when.</summary>
    public bool IsRunning { get; private set; }

    /// <summary>Whether the card still has to finish what it does for the runtime. After a failure that can crash.</summary>
    public bool IsSound { private get; set; } = true;

    public Session(Instance instance, IGraphicsContext window)
    {
        this.instance = instance;
        // Not only good manners: without having been asked, runtimes refuse a session.
        var wanted = new GraphicsRequirements();
        Check(instance.Xr.GetOpenGLGraphicsRequirements(instance.Handle, instance.System, &wanted), "xrGetOpenGLGraphicsRequirementsKHR");
        var context = window.Binding.Context;
        var info = new SessionInfo { Kind = new(8, (nint)(&context)), System = instance.System };
        fixed (ulong* made = &Handle) Check(instance.Xr.CreateSession(instance.Handle, &info, made), "xrCreateSession");
        window.Retake();
    }

    /// <summary>Takes in what the runtime has to say.</summary>
    public void Update()
    {
        HasRecentred = recentring > 0 && --recentring == 0;
        while (true)
        {
            var happened = EventData.Empty;
            if (instance.Xr.PollEvent(instance.Handle, &happened) is var result && result == NothingHappened) return;
            Check(result, "xrPollEvent");
            if (happened.Number == InstanceLoss) throw new HeadsetException("its runtime ends");
            if (happened.Number == Recentring) recentring = FramesToRecentre;
            if (happened.Number == StateChange) Change((SessionState)happened.State);
        }
    }

    private void Change(SessionState state)
    {
        State = state;
        if (state == SessionState.Ready)
        {
            var begin = new SessionBegin();
            Check(instance.Xr.BeginSession(Handle, &begin), "xrBeginSession");
            IsRunning = true;
        }
        else if (state == SessionState.Stopping)
        {
            IsRunning = false;
            Check(instance.Xr.EndSession(Handle), "xrEndSession");
        }
        else if (state == SessionState.LossPending) throw new HeadsetException("its runtime ends the session");
    }

    /// <summary>Has to come before the window is closed, whose context the runtime uses.</summary>
    public void Dispose()
    {
        if (IsSound) Card.Gl.Finish();
        instance.Xr.DestroySession(Handle);
    }
}
