using static Engine.Devices.OpenXr.Functions;

namespace Engine.Devices.OpenXr;

/// <summary>
/// The headset's frames: each is waited for, begun and ended, whatever happens in between. One that is left out keeps the
/// next from ever coming.
/// </summary>
internal sealed unsafe class Frames(Instance instance, ulong session, int blend)
{
    /// <summary>Milliseconds in which a runtime that is well has wanted many frames.</summary>
    private const int Patience = 1000;

    private bool isComing, isBegun;
    private Task<(int Result, FrameState State)>? waiting;

    /// <summary>The runtime hangs: whatever else is asked of it could hang, too.</summary>
    public bool IsSilent => waiting is not null;

    /// <summary>When the eyes will see it, by the runtime's own clock.</summary>
    public long Time { get; private set; }

    /// <summary>Whether anybody will.</summary>
    public bool IsSeen { get; private set; }

    /// <summary>Returns when the headset wants the next frame, or when its runtime has been silent for too long: the lesson can still be worked in the window, and closed.</summary>
    public void Wait()
    {
        // The one before ended in an exception.
        if (isComing) End(null);
        var patience = IsSilent ? 0 : Patience;
        waiting ??= Task.Run(() =>
        {
            var (info, state) = (new Kind(33), new FrameState());
            return (instance.Xr.WaitFrame(session, &info, &state), state);
        });
        if (!waiting.Wait(patience)) return;
        var (result, found) = waiting.Result;
        waiting = null;
        Check(result, "xrWaitFrame");
        (isComing, Time, IsSeen) = (true, found.Time, found.IsSeen != 0);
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
        var end = new FrameEnd { Time = Time, Blend = blend, Count = world is null ? 0u : 1, Layers = &world };
        Check(instance.Xr.EndFrame(session, &end), "xrEndFrame");
    }
}
