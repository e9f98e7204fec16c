using System.Numerics;
using Engine.Animation.Tweens;
using Engine.Interface;

namespace Player.Media;

// A minimised window flies into the container for its kind, and comes back from there.
public sealed partial class QVWinManager
{
    private const float FlightTime = 0.3f, SizeAtEnd = 0.02f;

    /// <summary>Where windows go when they are minimised, one for each kind.</summary>
    public MinisizeContainer?[] miniUnits = [];

    /// <summary>Without a container for its kind the window stays.</summary>
    internal void minisizeWindow(QVWindow window)
    {
        if (Array.Find(miniUnits, unit => unit != null && unit.winType == window.winType) is not { } container) return;
        var place = window.Owner.LocalPosition;
        var (low, _, high, _) = container.Owner.Get<Rect>()!.WorldCorners;
        Tween.Scale(window.Owner, SizeAtEnd, FlightTime);
        Tween.Position(window.Owner, (low + high) / 2, FlightTime).Then(() =>
        {
            window.Owner.Active = false;
            container.Add(window, restore: () =>
            {
                window.Owner.Active = true;
                window.Owner.Get<Window>()!.BringToFront();
                Tween.Scale(window.Owner, Vector3.One, FlightTime);
                Tween.LocalPosition(window.Owner, place, FlightTime);
            });
        });
    }
}
