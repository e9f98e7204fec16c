namespace Engine.Devices.OpenXr;

internal enum Side { Left, Right }

/// <summary>Where one kind of controller has its keys. A path that it lacks makes a runtime refuse all of them.</summary>
/// <param name="Name">Its path below "/interaction_profiles/".</param>
/// <param name="Keys">The two keys of the left and of the right hand, the first one first; none on many.</param>
/// <param name="Menus">Which hands have a menu key.</param>
/// <param name="Extension">What a runtime has to speak to know it.</param>
internal sealed record ControllerProfile(string Name, string Trigger, string Grip, string Stick, (string First, string Second)[] Keys, Side[] Menus, string? Extension = null)
{
    private static readonly (string, string)[] NoKeys = [], Same = [("a", "b"), ("a", "b")], Own = [("x", "y"), ("a", "b")];
    private static readonly Side[] Both = [Side.Left, Side.Right], Left = [Side.Left];

    public static readonly ControllerProfile[] All =
    [
        new("khr/simple_controller", "select/click", "", "", NoKeys, Both),
        new("oculus/touch_controller", "trigger/value", "squeeze/value", "thumbstick", Own, Left),
        new("valve/index_controller", "trigger/value", "squeeze/value", "thumbstick", Same, []),
        new("htc/vive_controller", "trigger/value", "squeeze/click", "trackpad", NoKeys, Both),
        new("microsoft/motion_controller", "trigger/value", "squeeze/click", "thumbstick", NoKeys, Both),
        new("bytedance/pico4_controller", "trigger/value", "squeeze/value", "thumbstick", Own, Left, "XR_BD_controller_interaction"),
        new("bytedance/pico_neo3_controller", "trigger/value", "squeeze/value", "thumbstick", Own, Both, "XR_BD_controller_interaction"),
        new("htc/vive_focus3_controller", "trigger/value", "squeeze/value", "thumbstick", Own, Left, "XR_HTC_vive_focus3_controller_interaction"),
        new("htc/vive_cosmos_controller", "trigger/value", "squeeze/click", "thumbstick", Own, Left, "XR_HTC_vive_cosmos_controller_interaction"),
        new("hp/mixed_reality_controller", "trigger/value", "squeeze/value", "thumbstick", Own, Both, "XR_EXT_hp_mixed_reality_controller"),
    ];

    /// <summary>What runtimes are asked to speak, for the sake of some kinds.</summary>
    public static readonly string[] Extensions = [.. All.Select(static profile => profile.Extension).OfType<string>().Distinct()];

    /// <summary>What each part of the controller in one hand does, by the part's path below the hand.</summary>
    public IEnumerable<(ControllerPart Part, string Path)> Parts(Side hand)
    {
        yield return (ControllerPart.Aim, "input/aim/pose");
        yield return (ControllerPart.Held, "input/grip/pose");
        yield return (ControllerPart.Vibration, "output/haptic");
        yield return (ControllerPart.Trigger, $"input/{Trigger}");
        if (Grip != "") yield return (ControllerPart.Grip, $"input/{Grip}");
        if (Stick != "") yield return (ControllerPart.Stick, $"input/{Stick}");
        if (Menus.Contains(hand)) yield return (ControllerPart.Menu, "input/menu/click");
        if (Keys.Length == 0) yield break;
        var (first, second) = Keys[(int)hand];
        yield return (ControllerPart.FirstKey, $"input/{first}/click");
        yield return (ControllerPart.SecondKey, $"input/{second}/click");
        // Nobody gets on without a menu key: it brings the windows before the view.
        if (!Menus.Contains(hand)) yield return (ControllerPart.Menu, $"input/{second}/click");
    }
}

/// <summary>What a controller has, whatever it is called on each kind. The keys come first.</summary>
internal enum ControllerPart { Trigger, Menu, Grip, FirstKey, SecondKey, Stick, Aim, Held, Vibration }
