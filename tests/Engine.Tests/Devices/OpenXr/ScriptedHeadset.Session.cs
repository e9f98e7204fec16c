/*
 * Plays the runtime's life cycle: instance, session, session states and the spaces in which places
 * are told. A program creates an instance, asks for the graphics requirements, creates a session
 * and then polls. Each PollEvent moves state at most one step, chosen by Next from what Wearing
 * asks for; BeginSession and EndSession only set the flags that let Next leave Ready and Stopping.
 * Crash makes calls answer Lost until Restart, and CreateInstance then starts afresh through
 * Forget. WhereIs turns a space's handle into a place in the room for all who locate something.
 */
using System.Numerics;
using System.Runtime.InteropServices;

namespace Engine.Tests.Devices.OpenXr;

// How a program gets into the headset, stays and leaves.
public static unsafe partial class ScriptedHeadset
{
    /// <summary>
    /// Next compares these with &lt; and &gt;, so the values from Idle to Focused must keep rising.
    /// </summary>
    private const int Idle = 1, Ready = 2, Synchronized = 3, Visible = 4, Focused = 5, Stopping = 6, Exiting = 8;
    /// <summary>
    /// Lost is returned without noting a fault, as a crash is the script's doing and not the
    /// driver's; WrongOrder goes through Refuse.
    /// </summary>
    private const int Lost = -13, WrongOrder = -37;

    private static readonly string[] Offered =
    [
        "XR_KHR_opengl_enable", "XR_MNDX_egl_enable", "XR_BD_controller_interaction", "XR_HTC_vive_focus3_controller_interaction",
        "XR_HTC_vive_cosmos_controller_interaction", "XR_EXT_hp_mixed_reality_controller",
    ];

    private static readonly List<string> spoken = [];
    /// <summary>
    /// Handles of all kinds share one sequence that is never set back, so one from before a Forget
    /// isn't given out again. The first is 101.
    /// </summary>
    private static ulong lastHandle = 100, instance, session;
    private static int state, thread;
    private static bool isLost, wasAsked, isBegun, hasEnded;

    private static ulong NewHandle => ++lastHandle;

    /// <summary>
    /// Serves both Reset and a new instance, which may follow a crash that left a session behind.
    /// LiveSessions is not touched, so such a session still counts.
    /// </summary>
    private static void Forget()
    {
        (instance, session, state, isBegun, hasEnded, wasAsked) = (0, 0, 0, false, false, false);
        ForgetFrames();
        ForgetControllers();
        spaces.Clear();
        chains.Clear();
    }

    /// <summary>The runtime's own program ends, with all that it had given out.</summary>
    public static void Crash() => isLost = true;

    /// <summary>The name of a call that answers nobody, until the learner ends the runtime's program.</summary>
    public static string HangsIn { get; set; } = "";

    /// <summary>Somebody waits for that answer.</summary>
    public static bool IsHanging { get; private set; }

    private static bool IsGone(string call)
    {
        // Blocks the calling thread, looking again every millisecond, until Crash makes the call
        // fail or HangsIn changes and it goes on. Only calls that pass their name here can hang.
        for (; !isLost && HangsIn == call; Thread.Sleep(1)) IsHanging = true;
        IsHanging = false;
        return isLost;
    }

    /// <summary>It can be reached again.</summary>
    public static void Restart() => isLost = false;

    [UnmanagedCallersOnly]
    private static int EnumerateInstanceExtensionProperties(byte* layer, uint room, uint* count, void* properties)
    {
        *count = (uint)Offered.Length;
        for (var i = 0; i < Offered.Length && room > 0; i++)
        {
            if (At<int>(properties, 152 * i) != 2) return Refuse("Room for an extension is not marked as such", -1);
            // Elements are 152 bytes apart with the name at 16, so the second name goes to offset
            // 168.
            Put((byte*)properties + 152 * i + 16, Offered[i]);
        }
        return 0;
    }

    [UnmanagedCallersOnly]
    private static int CreateInstance(void* info, ulong* made)
    {
        if (isLost) return -2;
        // The upper 32 bits hold major and minor: any 1.0 gives 65536 whatever its patch, while
        // 1.1 gives 65537 and is refused.
        if (At<ulong>(info, 288) >> 48 != 1 || At<ulong>(info, 288) >> 32 != 1UL << 16) return Refuse("Another version than 1.0 is asked for", -4);
        spoken.Clear();
        // The pattern with var always matches; it only gives the pointer a name, and the null
        // branch is never taken.
        for (var i = 0; i < At<uint>(info, 312); i++) spoken.Add(Text(At<nint>(info, 320) is var names ? ((byte**)names)[i] : null));
        if (spoken.Except(Offered).Any()) return Refuse("An extension is asked for that is not offered", -9);
        // Comes after all checks, so a refused call leaves the current instance with its session
        // and spaces.
        Forget();
        *made = instance = NewHandle;
        return 0;
    }

    [UnmanagedCallersOnly]
    private static int DestroyInstance(ulong which)
    {
        // The answer is 0 all the same, so only Faults tells of it, and the instance stays.
        if (session != 0) return Refuse("The instance goes before the session", 0);
        instance = 0;
        return 0;
    }

    [UnmanagedCallersOnly]
    private static int GetInstanceProperties(ulong which, void* properties)
    {
        At<ulong>(properties, 16) = 1;
        Put((byte*)properties + 24, "a scripted runtime");
        return 0;
    }

    [UnmanagedCallersOnly]
    private static int GetSystem(ulong which, void* info, ulong* system)
    {
        *system = 7;
        // No fault is noted, as a missing headset is a situation that tests set up through
        // IsConnected.
        return IsConnected ? 0 : -35;
    }

    /// <summary>Whether a headset hangs on the computer.</summary>
    public static bool IsConnected { get; set; }

    [UnmanagedCallersOnly]
    private static int GetSystemProperties(ulong which, ulong system, void* properties)
    {
        At<ulong>(properties, 16) = system;
        Put((byte*)properties + 28, "a scripted headset");
        (At<int>(properties, 284), At<int>(properties, 288), At<int>(properties, 292)) = (4096, 4096, 16);
        (At<int>(properties, 296), At<int>(properties, 300)) = (1, 1);
        return 0;
    }

    [UnmanagedCallersOnly]
    private static int GetOpenGLGraphicsRequirements(ulong which, ulong system, void* requirements)
    {
        (At<ulong>(requirements, 16), At<ulong>(requirements, 24)) = (3UL << 48, 4UL << 48 | 6UL << 32);
        // CreateSession insists on this. It holds until Forget, so a second session of the same
        // instance needn't ask again.
        wasAsked = true;
        return 0;
    }

    [UnmanagedCallersOnly]
    private static int CreateSession(ulong which, void* info, ulong* made)
    {
        if (!wasAsked) return Refuse("Nobody asked what the card has to be able to", -50);
        // The binding is the structure that the info's pointer at offset 8 leads to. In the
        // assignment below, the tuple is evaluated from the left, so lastHandle already is the new
        // handle.
        if (At<nint>(info, 8) is 0 || !IsOwnContext((void*)At<nint>(info, 8))) return Refuse("The session gets no context, or one that is not in use", -38);
        (*made, session, state, thread) = (NewHandle, lastHandle, 0, Environment.CurrentManagedThreadId);
        (isBegun, hasEnded) = (false, false);
        LiveSessions++;
        Recentre();
        // Recentre has just set this; taken back, the starting place isn't announced as a change.
        isRecentred = false;
        return 0;
    }

    [UnmanagedCallersOnly]
    private static int DestroySession(ulong which)
    {
        // Notes the fault but goes on, so the session is gone and uncounted either way.
        if (!IsDrawable()) Refuse("The context goes before the session", 0);
        session = 0;
        LiveSessions--;
        return 0;
    }

    [UnmanagedCallersOnly]
    private static int BeginSession(ulong which, void* info)
    {
        if (state != Ready || isBegun) return Refuse("A session is begun that is not ready", -28);
        // The state stays Ready until the next PollEvent finds this flag.
        isBegun = true;
        return 0;
    }

    [UnmanagedCallersOnly]
    private static int EndSession(ulong which)
    {
        // A program can't end a running session at will; it has to ask through RequestExitSession
        // and poll until Stopping comes.
        if (state != Stopping) return Refuse("A session is ended that is not stopping", -29);
        (isBegun, hasEnded) = (false, true);
        ForgetFrames();
        return 0;
    }

    [UnmanagedCallersOnly]
    private static int RequestExitSession(ulong which)
    {
        // From Focused, the polls then give Visible, Synchronized, Stopping and, once EndSession
        // was called, Idle and Exiting.
        Wearing = Wearing.Ended;
        return 0;
    }

    [UnmanagedCallersOnly]
    private static int PollEvent(ulong which, void* happened)
    {
        if (IsGone("xrPollEvent") || which != instance) return Lost;
        // A recentring goes before a change of state, which waits for the next poll, as each call
        // tells one event at most.
        if (session != 0 && isRecentred)
        {
            isRecentred = false;
            (At<int>(happened, 0), At<nint>(happened, 8), At<ulong>(happened, 16), At<int>(happened, 24)) = (40, 0, session, LocalSpace);
            return 0;
        }
        // The answer 4 means that there is no event: no session, or a state that stays.
        if (session == 0 || Next() is var next && next == state) return 4;
        state = next;
        // Otherwise the next time in Stopping would pass without an EndSession of its own.
        if (state == Idle) hasEnded = false;
        (At<int>(happened, 0), At<nint>(happened, 8)) = (18, 0);
        (At<ulong>(happened, 16), At<int>(happened, 24), At<long>(happened, 32)) = (session, state, time);
        return 0;
    }

    /// <summary>The next state on the way to what the learner does. Some are left only when the program has answered.</summary>
    private static int Next()
    {
        // The state to arrive at; both TakenOff and Ended lead to Idle, and only Ended goes on
        // from there to Exiting.
        var wanted = Wearing switch { Wearing.Worn => Focused, Wearing.BehindMenu => Visible, Wearing.BehindOtherProgram => Synchronized, _ => Idle };
        // One step at a time: with Worn, polls give Idle and Ready, then after BeginSession
        // Synchronized, Visible and Focused. Exiting falls to the last arm and stays.
        return state switch
        {
            0 => Idle,
            Idle => Wearing == Wearing.Ended ? Exiting : wanted > Idle ? Ready : Idle,
            Ready => isBegun ? Synchronized : Ready,
            Synchronized => wanted > Synchronized ? Visible : wanted < Synchronized ? Stopping : Synchronized,
            Visible => wanted > Visible ? Focused : wanted < Visible ? Synchronized : Visible,
            Focused => wanted < Focused ? Visible : Focused,
            Stopping => hasEnded ? Idle : Stopping,
            _ => state,
        };
    }

    private static readonly Dictionary<ulong, (int Type, int Hand, Place Offset)> spaces = [];
    /// <summary>
    /// The first three are OpenXR's own numbers for reference spaces. The last two mark action
    /// spaces and lie far above, so that both kinds fit into one dictionary.
    /// </summary>
    private const int ViewSpace = 1, LocalSpace = 2, StageSpace = 3, AimSpace = 100, GripSpace = 101;

    [UnmanagedCallersOnly]
    private static int EnumerateReferenceSpaces(ulong which, uint room, uint* count, int* types)
    {
        *count = Floor is null ? 2u : 3;
        // The stage has the highest number, so without a floor the list simply ends at 2.
        for (var i = 0; i < *count && room > 0; i++) types[i] = i + 1;
        return 0;
    }

    [UnmanagedCallersOnly]
    private static int CreateReferenceSpace(ulong which, void* info, ulong* made)
    {
        var type = At<int>(info, 16);
        if (type == StageSpace && Floor is null) return -31;
        spaces[*made = NewHandle] = (type, 0, Read(info, 20));
        return 0;
    }

    [UnmanagedCallersOnly]
    private static int CreateActionSpace(ulong which, void* info, ulong* made)
    {
        if (!actions.TryGetValue(At<ulong>(info, 16), out var action) || action.Type != 4) return Refuse("A place is wanted of what has none", -27);
        // Decided once, from the bindings known now: they must be suggested before the space is
        // made, or a grip is taken for an aim.
        var isGrip = bindings.Any(bound => bound.Key.Action == At<ulong>(info, 16) && bound.Value.Exists(static path => path.EndsWith("grip/pose")));
        spaces[*made = NewHandle] = (isGrip ? GripSpace : AimSpace, PathOf(At<ulong>(info, 24)).EndsWith("right") ? 1 : 0, Read(info, 32));
        return 0;
    }

    [UnmanagedCallersOnly]
    private static int LocateSpace(ulong which, ulong within, long at, void* location)
    {
        if (isLost) return Lost;
        if (at != time) return Refuse("A place is asked for at another time than the predicted one", -30);
        // Both spaces need a place. Otherwise the call still succeeds, but with flags 0 and the
        // pose unwritten.
        if (WhereIs(which) is { } place && WhereIs(within) is { } space)
        {
            At<ulong>(location, 16) = 3;
            Write(location, 24, space.Inverse() * place);
        }
        else At<ulong>(location, 16) = 0;
        return 0;
    }

    private static Place? WhereIs(ulong which)
    {
        var (type, hand, offset) = spaces[which];
        // The product of a missing place is null too. Hands have places only while Focused. Start
        // and Floor are read anew each time, so Recentre also moves local spaces that exist
        // already.
        return type switch { ViewSpace => IsTracked ? Head : null, LocalSpace => Start, StageSpace => Floor, _ => state == Focused ? Hands[hand] : null } * (type == GripSpace ? Grip * offset : offset);
    }

    /// <summary>
    /// In memory the rotation comes first, with 16 bytes, then the position; Place takes them the
    /// other way round.
    /// </summary>
    private static Place Read(void* structure, int offset) => new(At<Vector3>(structure, offset + 16), At<Quaternion>(structure, offset));

    private static void Write(void* structure, int offset, Place place) => (At<Quaternion>(structure, offset), At<Vector3>(structure, offset + 16)) = (place.Rotation, place.Position);
}
