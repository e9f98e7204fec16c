/*
 * Shows received hand events on its mesh and place: red on entering, green on leaving, a climb
 * while the button is held and a fixed place on its release.
 */
using System.Numerics;
using Engine.Rendering;

namespace Player.Controllers;

/// <summary>Shows by its colour and place which events reach it.</summary>
public sealed class TestActor : Actor
{
    private const float Rise = 0.01f;

    public override void DoWnHandEnter(Hand hand)
    {
        base.DoWnHandEnter(hand);
        Show(new(1, 0, 0, 1));
    }

    public override void DoWnHandExit(Hand hand)
    {
        base.DoWnHandExit(hand);
        Show(new(0, 1, 0, 1));
    }

    public override void DoWnFuncBtnHold(Hand hand)
    {
        base.DoWnFuncBtnHold(hand);
        // Added per call and not scaled by time, so ten calls lift it 0.1.
        Owner.Position += new Vector3(0, Rise, 0);
    }

    public override void DoWnFuncBtnUp(Hand hand)
    {
        base.DoWnFuncBtnUp(hand);
        Owner.Position = new(0, 0.5f, 0);
    }

    private void Show(Color color)
    {
        if (Owner.Get<MeshRenderer>() is { } shown) shown.Material.Color = color;
    }
}
