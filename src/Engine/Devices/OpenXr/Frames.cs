using static Engine.Devices.OpenXr.Functions;

namespace Engine.Devices.OpenXr;

/// <summary>
/// The headset's frames: each is waited for, begun and ended, whatever happens in between. One that is left out keeps the
/// next from ever coming.
/// </summary>
internal sealed unsafe class Frames(Instance instance, ulong session)
{
    private bool isComing, isBegun;

    /// <summary>When the eyes will see it, by the runtime's own clock.</summary>
    public long Time { get; private set; }

    /// <summary>Whether anybody will.</summary>
    public bool IsSeen { get; private set; }

    /// <summary>Returns when the headset wants the next frame.</summary>
    public void Wait()
    {
        // The one before ended in an exception.
        if (isComing) End(null);
        var (info, state) = (new Kind(33), new FrameState());
        Check(instance.Xr.WaitFrame(session, &info, &state), "xrWaitFrame");
        (isComing, Time, IsSeen) = (true, state.Time, state.IsSeen != 0);
    }

    /// <summary>Right before drawing.</summary>
    public void Begin()
    {
        if (!isComing || isBegun) return;
        var info = new Kind(46);
        Check(instance.Xr.BeginFrame(session, &info), "xrBeginFrame");
        isBegun = true;
    }

    /// <summary>Hands over what the eyes see, or nothing.</summary>
    public void End(ShownWorld* world)
    {
        if (!isComing) return;
        Begin();
        (isComing, isBegun) = (false, false);
        var end = new FrameEnd { Time = Time, Count = world is null ? 0u : 1, Layers = &world };
        Check(instance.Xr.EndFrame(session, &end), "xrEndFrame");
    }
}
