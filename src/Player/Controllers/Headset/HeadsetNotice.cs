using Engine.Base;
using Engine.Devices;
using Engine.Devices.OpenXr;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;

namespace Player.Controllers;

/// <summary>Says in the window what brings the learner back into his lesson: he himself may see nothing of it.</summary>
public sealed class HeadsetNotice : Component
{
    /// <summary>A hand that is out of sight for a moment is no matter.</summary>
    private const double Patience = 1;

    /// <summary>Stands in the headset itself, and says what its learner can help.</summary>
    public bool inHeadset;

    private string wanted = "";
    private double since;

    protected override void OnUpdate()
    {
        var now = Headset.State switch
        {
            HeadsetState.Worn => Hands(),
            _ when inHeadset => "",
            HeadsetState.Lost => "头显的连接断了。重新启动它的程序，课程就从这里继续",
            HeadsetState.Away => "头显里看不到课程。戴上头显，或在头显里回到本程序",
            HeadsetState.Covered => "头显里开着别的窗口。关上它，就能继续操作",
            _ => "",
        };
        if (now != wanted) (wanted, since) = (now, Time.Real);
        var toast = Owner.Child(0);
        toast.Active = wanted != "" && Time.Real - since >= Patience;
        if (toast.Active) toast.GetBelow<Label>()!.Text = Wording.Of(wanted);
    }

    private static string Hands() => (Tracked.Get(TrackedPart.LeftHand).Active, Tracked.Get(TrackedPart.RightHand).Active) switch
    {
        (false, false) => "看不到手柄。打开它们，拿到头显前面",
        (false, true) => "看不到左手柄。打开它，拿到头显前面",
        (true, false) => "看不到右手柄。打开它，拿到头显前面",
        _ => "",
    };
}
