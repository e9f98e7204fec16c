using System.Numerics;
using static Engine.Devices.OpenXr.Functions;

namespace Engine.Devices.OpenXr;

/// <summary>The two controllers of a session: where they are, and what is pressed.</summary>
internal sealed unsafe class Controllers
{
    public const int KeyCount = (int)ControllerPart.SecondKey + 1;
    private const int Refused = -22;

    private static readonly (string Name, int Type, string Title)[] Actions =
    [
        ("trigger", 2, "选择"), ("menu", 2, "菜单"), ("grip", 2, "抓握"), ("first_key", 2, "第一个键"), ("second_key", 2, "第二个键"),
        ("stick", 3, "摇杆"), ("aim", 4, "指向"), ("held", 4, "握持"), ("vibration", 100, "振动"),
    ];

    private readonly Instance instance;
    private readonly ulong session, set;
    private readonly ulong[] actions = new ulong[Actions.Length], hands;

    /// <summary>Where each hand points from, and where it holds the controller.</summary>
    public readonly ulong[] Aims, Grips;

    public Controllers(Instance instance, ulong session)
    {
        (this.instance, this.session) = (instance, session);
        var xr = instance.Xr;
        hands = [instance.Path("/user/hand/left"), instance.Path("/user/hand/right")];
        var info = new ActionSetInfo();
        Instance.Write("lesson", info.Name);
        Instance.Write("课程", info.Title);
        fixed (ulong* made = &set) Check(xr.CreateActionSet(instance.Handle, &info, made), "xrCreateActionSet");
        for (var i = 0; i < actions.Length; i++) actions[i] = Create(Actions[i]);
        foreach (var profile in ControllerProfile.All)
            if (profile.Extension is null || instance.Extensions.Contains(profile.Extension)) Suggest(profile);
        fixed (ulong* attached = &set)
        {
            var attach = new AttachInfo { Sets = attached };
            Check(xr.AttachSessionActionSets(session, &attach), "xrAttachSessionActionSets");
        }
        (Aims, Grips) = (Spaces(ControllerPart.Aim), Spaces(ControllerPart.Held));
    }

    private ulong[] Spaces(ControllerPart part) => Array.ConvertAll(hands, hand =>
    {
        var space = new ActionSpaceInfo { Action = actions[(int)part], Hand = hand };
        ulong made;
        Check(instance.Xr.CreateActionSpace(session, &space, &made), "xrCreateActionSpace");
        return made;
    });

    private ulong Create((string Name, int Type, string Title) action)
    {
        ulong made;
        fixed (ulong* both = hands)
        {
            var info = new ActionInfo { Type = action.Type, HandCount = 2, Hands = both };
            Instance.Write(action.Name, info.Name);
            Instance.Write(action.Title, info.Title);
            Check(instance.Xr.CreateAction(set, &info, &made), "xrCreateAction");
        }
        return made;
    }

    private void Suggest(ControllerProfile profile)
    {
        var bindings = new List<Binding>();
        foreach (var hand in Enum.GetValues<Side>())
            foreach (var (part, path) in profile.Parts(hand))
                bindings.Add(new(actions[(int)part], instance.Path($"/user/hand/{hand.ToString().ToLowerInvariant()}/{path}")));
        fixed (Binding* first = bindings.ToArray())
        {
            var suggested = new SuggestedBindings { Profile = instance.Path($"/interaction_profiles/{profile.Name}"), Count = (uint)bindings.Count, Bindings = first };
            // A runtime that does not know this kind has no such controllers either.
            if (instance.Xr.SuggestInteractionProfileBindings(instance.Handle, &suggested) is < 0 and not Refused and var result) Check(result, "xrSuggestInteractionProfileBindings");
        }
    }

    /// <summary>Takes in what is pressed now. While another program has the headset's attention, everything rests.</summary>
    public void Sync()
    {
        var active = new ActiveSet(set);
        var info = new SyncInfo { Sets = &active };
        Check(instance.Xr.SyncActions(session, &info), "xrSyncActions");
    }

    /// <summary>How far each key of a hand is pressed, from 0 to 1, and where its stick leans.</summary>
    public Vector2 Read(Side hand, Span<float> keys)
    {
        for (var i = 0; i < KeyCount; i++)
        {
            var (question, key) = (Ask(hand, (ControllerPart)i), new KeyState());
            Check(instance.Xr.GetActionStateFloat(session, &question, &key), "xrGetActionStateFloat");
            keys[i] = key.IsActive != 0 ? key.Value : 0;
        }
        var (asked, stick) = (Ask(hand, ControllerPart.Stick), new StickState());
        Check(instance.Xr.GetActionStateVector2f(session, &asked, &stick), "xrGetActionStateVector2f");
        return stick.IsActive != 0 ? stick.Value : default;
    }

    public void Vibrate(Side hand, TimeSpan time, float strength)
    {
        var target = new HapticTarget { Action = actions[(int)ControllerPart.Vibration], Hand = hands[(int)hand] };
        var vibration = new Vibration { Duration = (long)time.TotalNanoseconds, Strength = strength };
        Check(instance.Xr.ApplyHapticFeedback(session, &target, &vibration), "xrApplyHapticFeedback");
    }

    private ActionQuestion Ask(Side hand, ControllerPart part) => new() { Action = actions[(int)part], Hand = hands[(int)hand] };
}
