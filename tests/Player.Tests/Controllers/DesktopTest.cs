using System.Numerics;
using Engine.Base;
using Engine.Content;
using Engine.Hosting;
using Engine.Input;
using Engine.Interface;
using Engine.Physics;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;

namespace Player.Tests.Controllers;

/// <summary>The desktop's rig in an empty scene: the view looks along z from (0, 0, -2) at the world's origin.</summary>
public abstract class DesktopTest : PlayerTest
{
    protected readonly Ctrller Rig;
    protected readonly OrbitHead View;
    protected readonly MouseHand Hand;

    protected DesktopTest()
    {
        Screen.Resize(1000, 1000);
        if (ByFinger) Launch.Current.Rig = $"{InteractiveType.TouchCtrller3rdPSAtPad}";
        Store.Create("DesktopControls");
        if (ByFinger) new SceneObject("Finger").Add<SimulatedFinger>();
        Assert.True(CtrllerManager.TryGetRig(out var rig));
        Rig = rig;
        View = (OrbitHead)rig.head!;
        Hand = (MouseHand)rig.mainHand!;
        Pivot.Position = default;
        Eye.LocalPosition = new(0, 0, -2);
        Point(400, 400);
        Frames();
    }

    /// <summary>The pointer is a finger on a tablet, which is nowhere while it presses nothing.</summary>
    protected virtual bool ByFinger => false;

    protected SceneObject Eye => View.Owner;
    protected SceneObject Pivot => Rig.thirdPersonRoot!;

    /// <summary>Moves the pointer to a place seen from the middle of the picture, in pixels.</summary>
    protected static void Point(float x, float y) => ScriptedInput.Move(500 + x, 500 + y);

    /// <summary>Presses the button, moves the pointer on in steps, and lets go.</summary>
    protected static void Drag(Vector2 from, Vector2 to, int button = 0, int steps = 10, double frame = 1 / 60.0)
    {
        Point(from.X, from.Y);
        App.Frame(frame);
        ScriptedInput.Press(button);
        App.Frame(frame);
        for (var i = 1; i <= steps; i++)
        {
            var at = Vector2.Lerp(from, to, (float)i / steps);
            Point(at.X, at.Y);
            App.Frame(frame);
        }
        ScriptedInput.Release(button);
        App.Frame(frame);
    }

    protected static void Click(float x, float y)
    {
        Point(x, y);
        Frames();
        ScriptedInput.Press();
        Frames();
        ScriptedInput.Release();
        Frames();
    }

    /// <summary>A cube that can be hit; half a metre is 217 pixels at the origin.</summary>
    protected static SceneObject Cube(float x = 0, float y = 0, float z = 0, float size = 0.5f, SceneObject? parent = null)
    {
        var cube = new SceneObject("Cube", parent) { Position = new(x, y, z) };
        cube.Add<BoxCollider>(box => box.Size = new(size));
        return cube;
    }

    /// <summary>A window on the screen, its lower left corner at a place seen from the middle.</summary>
    protected static SceneObject Panel(float x, float y, float width, float height)
    {
        var canvas = new SceneObject("Canvas");
        canvas.Add<Rect>();
        canvas.Add<Canvas>(c => c.FixedFactor = 1);
        var panel = new SceneObject("Panel", canvas);
        panel.Add<Rect>(rect =>
        {
            (rect.AnchorMin, rect.AnchorMax, rect.Pivot) = (default, default, default);
            (rect.Offset, rect.SizeDelta) = (new(500 + x, 500 + y), new(width, height));
        });
        panel.Add<Box>(box => box.Look = "window");
        return canvas;
    }
}

/// <summary>Notes what a hand tells it, in each of the three ways.</summary>
public sealed class Witness : Actor, IEnterExit, IFuncBtnDn, IFuncBtnUp, IMenuBtnUp, IFuncBtnDoubleClick
{
    public readonly List<string> Heard = [];
    public Action? WhenPressed;
    public int Held;

    public string Told
    {
        get
        {
            var all = string.Join(" ", Heard);
            Heard.Clear();
            return all;
        }
    }

    public bool IsDue;
    public override bool WaitsForDrag => IsDue;

    public bool KeepsView { set => pausingMouseRotViewWhenHolding = value; }

    public override void DoWnFuncBtnDn(Hand hand)
    {
        Heard.Add("down");
        WhenPressed?.Invoke();
    }

    public override void DoWnFuncBtnHold(Hand hand) => Held++;
    public override void DoWnFuncBtnUp(Hand hand) => Heard.Add(hand.ReleasedOnPressed ? "click" : "up");
    public override void DoWnFuncBtnDoubleClick(Hand hand) => Heard.Add("double");
    public override void DoWnMenuBtnUp(Hand hand) => Heard.Add("menu");
    public override void Select(Hand hand) => Heard.Add("select");
    public override void Unselect(Hand hand) => Heard.Add("unselect");
    public void OnHandEnter(Hand hand) => Heard.Add("enter");
    public void OnHandExit(Hand hand) => Heard.Add("exit");
    public void IActWnFuncBtnDn(Hand hand) => Heard.Add("I:down");
    public void IActWnFuncBtnUp(Hand hand) => Heard.Add("I:up");
    public void IActWnMenuBtnUp(Hand hand) => Heard.Add("I:menu");
    public void IActWnFuncBtnDoubleClick(Hand hand) => Heard.Add("I:double");
    private void OnMouseDown(Hand hand) => Heard.Add("m:down");
    private void OnMouseUp(Hand hand) => Heard.Add("m:up");
}
