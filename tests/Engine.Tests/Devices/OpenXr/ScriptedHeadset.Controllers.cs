/*
 * Plays the part of an OpenXR runtime that deals with paths, keys and vibration. The engine calls
 * these functions through native pointers, so they read and write its structures by byte offset
 * and answer with result codes. Paths become numbers, actions are created, and SuggestBindings
 * checks each key against Kinds. AttachActionSets then closes that stage, after which SyncActions
 * takes in the pressed keys and the GetActionState functions answer by way of Listening and
 * Answer. Everything is static, and ForgetControllers clears it except for the paths.
 */
using System.Numerics;
using System.Runtime.InteropServices;

namespace Engine.Tests.Devices.OpenXr;

// Paths, and what a program hears of the keys.
public static unsafe partial class ScriptedHeadset
{
    /// <summary>What each kind of controller has, by hand if that differs, and what a program has to speak to know it.</summary>
    private static readonly Dictionary<string, (string Both, string Left, string Right, string Extension)> Kinds = new()
    {
        ["khr/simple_controller"] = ("select/click menu/click", "", "", ""),
        ["oculus/touch_controller"] = ("trigger/value squeeze/value thumbstick thumbstick/click", "x/click y/click menu/click", "a/click b/click", ""),
        ["valve/index_controller"] = ("trigger/value squeeze/value squeeze/force thumbstick a/click b/click trackpad", "", "", ""),
        ["htc/vive_controller"] = ("trigger/value trigger/click squeeze/click trackpad menu/click", "", "", ""),
        ["microsoft/motion_controller"] = ("trigger/value squeeze/click thumbstick trackpad menu/click", "", "", ""),
        ["bytedance/pico4_controller"] = ("trigger/value squeeze/value thumbstick", "x/click y/click menu/click", "a/click b/click", "XR_BD_controller_interaction"),
        ["bytedance/pico_neo3_controller"] = ("trigger/value squeeze/value thumbstick menu/click", "x/click y/click", "a/click b/click", "XR_BD_controller_interaction"),
        ["htc/vive_focus3_controller"] = ("trigger/value squeeze/value thumbstick", "x/click y/click menu/click", "a/click b/click", "XR_HTC_vive_focus3_controller_interaction"),
        ["htc/vive_cosmos_controller"] = ("trigger/value squeeze/click thumbstick", "x/click y/click menu/click", "a/click b/click", "XR_HTC_vive_cosmos_controller_interaction"),
        ["hp/mixed_reality_controller"] = ("trigger/value squeeze/value thumbstick menu/click", "x/click y/click", "a/click b/click", "XR_EXT_hp_mixed_reality_controller"),
    };

    /// <summary>
    /// A path's number is its index here, so entries may only be added. The first entry keeps 0
    /// from being given to a real path, as OpenXR reserves it for none.
    /// </summary>
    private static readonly List<string> paths = [""];
    /// <summary>
    /// Type is the number Answer compares: 1 for a boolean, 2 for a float, 3 for a vector, 4 for a
    /// pose.
    /// </summary>
    private static readonly Dictionary<ulong, (int Type, string Name)> actions = [];
    /// <summary>
    /// Suggestions for several profiles stand side by side; Listening picks those of the profile
    /// now in hand.
    /// </summary>
    private static readonly Dictionary<(string Profile, ulong Action), List<string>> bindings = [];
    /// <summary>
    /// Key values as of the last sync. A change in Pressed stays unheard until SyncActions runs
    /// again.
    /// </summary>
    private static readonly Dictionary<string, float> heard = [];
    private static bool isAttached;

    private static void ForgetControllers()
    {
        actions.Clear();
        bindings.Clear();
        heard.Clear();
        isAttached = false;
    }

    private static string PathOf(ulong path) => paths[(int)path];

    [UnmanagedCallersOnly]
    private static int StringToPath(ulong which, byte* text, ulong* path)
    {
        var name = Text(text);
        // The same text gets the same number each time, which lets numbers be compared in place of
        // texts.
        if (!paths.Contains(name)) paths.Add(name);
        *path = (ulong)paths.IndexOf(name);
        return 0;
    }

    [UnmanagedCallersOnly]
    private static int PathToString(ulong which, ulong path, uint room, uint* count, byte* text)
    {
        *count = (uint)PathOf(path).Length + 1;
        // The count includes the closing zero, so "/user/hand/left" gives 16. A room of 0 asks for
        // the length alone, and then text is not touched.
        if (room > 0) Put(text, PathOf(path));
        return 0;
    }

    [UnmanagedCallersOnly]
    private static int CreateActionSet(ulong which, void* info, ulong* made)
    {
        *made = NewHandle;
        return 0;
    }

    [UnmanagedCallersOnly]
    private static int CreateAction(ulong set, void* info, ulong* made)
    {
        if (isAttached) return Refuse("An action comes after its set was taken into use", -47);
        // The name starts at byte 16 and takes 64 bytes, so the type follows at 80. The new handle
        // goes to the caller and serves as the key here.
        actions[*made = NewHandle] = (At<int>(info, 80), Text((byte*)info + 16));
        return 0;
    }

    [UnmanagedCallersOnly]
    private static int SuggestBindings(ulong which, void* info)
    {
        var profile = PathOf(At<ulong>(info, 16));
        if (isAttached) return Refuse("Keys are suggested after they were taken into use", -47);
        // Refuses a profile that is unknown, and one whose extension the program did not switch
        // on.
        if (!Kinds.TryGetValue(profile.Replace("/interaction_profiles/", ""), out var kind) || kind.Extension != "" && !spoken.Contains(kind.Extension))
            return Refuse($"There are no controllers {profile}", -22);
        // A later suggestion for a profile replaces the earlier one as a whole instead of adding
        // to it.
        foreach (var key in bindings.Keys.Where(key => key.Profile == profile).ToArray()) bindings.Remove(key);
        for (var i = 0; i < At<int>(info, 24); i++)
        {
            // Each suggestion takes 16 bytes: the action at 0, the path at 8.
            var (action, path) = (At<ulong>((void*)At<nint>(info, 32), 16 * i), PathOf(At<ulong>((void*)At<nint>(info, 32), 16 * i + 8)));
            // For example, "/user/hand/left/input/x/click" becomes "left/input/x/click", which
            // selects the left hand's own keys, and then "input/x/click". Its "x/click" is sought
            // among the shared and the left keys; on a touch controller it is found, while the
            // same key on the right is refused.
            var part = path["/user/hand/".Length..];
            var own = part.StartsWith("left/") ? kind.Left : kind.Right;
            part = part[(part.IndexOf('/') + 1)..];
            // Poses and vibration are there on every controller, so Kinds does not list them.
            var isThere = part is "input/aim/pose" or "input/grip/pose" or "output/haptic" || part.StartsWith("input/") && $"{kind.Both} {own}".Split(' ').Contains(part["input/".Length..]);
            if (!isThere) return Refuse($"{profile} has no {path}", -22);
            if (!bindings.TryGetValue((profile, action), out var all)) bindings[(profile, action)] = all = [];
            all.Add(path);
        }
        return 0;
    }

    [UnmanagedCallersOnly]
    private static int AttachActionSets(ulong which, void* info)
    {
        if (isAttached) return Refuse("Keys are taken into use twice", -47);
        isAttached = true;
        return 0;
    }

    [UnmanagedCallersOnly]
    private static int SyncActions(ulong which, void* info)
    {
        if (IsGone("xrSyncActions")) return Lost;
        // Cleared before the check for focus, so a program that loses it finds no key still down.
        // The 8 is a positive result, which OpenXR counts as success.
        heard.Clear();
        if (state != Focused) return 8;
        foreach (var (path, value) in Pressed) heard[path] = value;
        return 0;
    }

    /// <summary>The paths at which an action listens now, on the hand that is asked for.</summary>
    private static List<string> Listening(void* question)
    {
        var (action, hand) = (At<ulong>(question, 16), PathOf(At<ulong>(question, 24)));
        // Without a hand in the question, focus alone decides. Otherwise that hand has to be in
        // sight: index 1 is the right, 0 the left. An empty list makes the action inactive.
        var isThere = state == Focused && (hand == "" || Hands[hand.EndsWith("right") ? 1 : 0] is not null);
        return isThere && bindings.TryGetValue(($"/interaction_profiles/{Profile}", action), out var all) ? all.FindAll(path => path.StartsWith(hand)) : [];
    }

    /// <summary>
    /// Checks the question after the caller has filled in the answer: the action must be in use, be
    /// of the type asked for, and the answer must carry the structure type given as marked.
    /// </summary>
    private static int Answer(void* question, void* answer, int type, int marked)
    {
        if (!isAttached || !actions.TryGetValue(At<ulong>(question, 16), out var action)) return Refuse("A key is asked for that is not in use", -46);
        if (action.Type != type) return Refuse($"{action.Name} is asked for as what it is not", -27);
        return At<int>(answer, 0) == marked ? 0 : Refuse("Room for an answer is not marked as such", -1);
    }

    [UnmanagedCallersOnly]
    private static int GetActionStateFloat(ulong which, void* question, void* answer)
    {
        // The greatest value of the bound keys wins, so 0.2 and 0.7 give 0.7. With none bound the
        // value is 0 and the action inactive, whereas a key at rest gives 0 but stays active.
        var at = Listening(question);
        (At<float>(answer, 16), At<int>(answer, 32)) = (at.Select(static path => heard.GetValueOrDefault(path)).DefaultIfEmpty().Max(), at.Count > 0 ? 1 : 0);
        return Answer(question, answer, 2, 24);
    }

    [UnmanagedCallersOnly]
    private static int GetActionStateBoolean(ulong which, void* question, void* answer)
    {
        // One key above one half is enough: 0.6 counts as pressed, 0.5 does not.
        var at = Listening(question);
        (At<int>(answer, 16), At<int>(answer, 32)) = (at.Exists(static path => heard.GetValueOrDefault(path) > 0.5f) ? 1 : 0, at.Count > 0 ? 1 : 0);
        return Answer(question, answer, 1, 23);
    }

    [UnmanagedCallersOnly]
    private static int GetActionStateVector2f(ulong which, void* question, void* answer)
    {
        // Only the first bound path counts. Leaning is read directly and not through heard, so a
        // change shows without a new sync.
        var at = Listening(question);
        (At<Vector2>(answer, 16), At<int>(answer, 40)) = (at.Select(static path => Leaning.GetValueOrDefault(path)).FirstOrDefault(), at.Count > 0 ? 1 : 0);
        return Answer(question, answer, 3, 25);
    }

    [UnmanagedCallersOnly]
    private static int GetActionStatePose(ulong which, void* question, void* answer)
    {
        // Tells only whether the hand's pose can be had, not where it is.
        At<int>(answer, 16) = Listening(question).Count > 0 ? 1 : 0;
        return Answer(question, answer, 4, 27);
    }

    [UnmanagedCallersOnly]
    private static int ApplyHapticFeedback(ulong which, void* target, void* vibration)
    {
        // Notes the hand, the duration and the strength for the tests to read, before the
        // structure's type is checked.
        Vibrations.Add((PathOf(At<ulong>(target, 24)), At<long>(vibration, 16), At<float>(vibration, 28)));
        return At<int>(vibration, 0) == 13 ? 0 : Refuse("A controller is to do something else than vibrate", -1);
    }

    [UnmanagedCallersOnly]
    private static int EnumerateBoundSources(ulong which, void* info, uint room, uint* count, void* sources)
    {
        *count = 0;
        // Reports no sources for any action, so a program has to manage without them.
        return 0;
    }
}
