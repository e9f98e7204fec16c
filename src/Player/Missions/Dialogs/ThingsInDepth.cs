using System.Numerics;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Missions;

/// <summary>
/// Where things to choose from float before screens that show depth. They look as large from near by as from afar, also when the
/// view goes elsewhere meanwhile.
/// </summary>
public sealed class ThingsInDepth
{
    /// <summary>So far away the floor and what stands on it is seldom before them.</summary>
    private const float Farthest = 1;

    /// <summary>A station shows nothing that is nearer than half the way to what it turns about, and its stylus begins later.</summary>
    private const float OnTheWay = 0.8f;

    /// <summary>A station's windows leave so much of the picture's height between them.</summary>
    private const float BetweenStationsWindows = 0.65f;

    private float distance;

    public static bool IsNeeded => CtrllerManager.instance != null && CtrllerManager.instance.screenType >= ScreenType.SideBySideStereoScreen;

    public void Place(SceneObject panel, Head head)
    {
        var (eye, isStation) = (head.Owner, CtrllerManager.instance!.Device.Kind == DeviceKind.Station);
        var away = head.myCtrller == null || head.myCtrller.IsFirstPerson || eye.Parent == null ? Farthest : Vector3.Distance(eye.Position, eye.Parent.Position) * OnTheWay;
        if (!isStation) away = MathF.Min(away, Farthest);
        if (distance > 0) panel.LocalScale *= away / distance;
        else panel.LocalScale = new(head.HalfHeight / 0.3f * 0.1f * away * (isStation ? BetweenStationsWindows : 1));
        distance = away;
        panel.SetPose(eye.Position + eye.Forward * away, eye.Rotation);
    }
}
