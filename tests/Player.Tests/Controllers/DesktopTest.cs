using System.Numerics;
using Engine.Content;
using Engine.Hosting;
using Engine.Input;
using Engine.Physics;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Tests.Controllers;

/// <summary>A scene with the desktop's rig: the view looks along z from (0, 0, -2) at the world's origin.</summary>
public abstract class DesktopTest : PlayerTest
{
    protected readonly Ctrller Rig;
    protected readonly Simple3ndPSHeadByMouse View;

    protected DesktopTest()
    {
        Screen.Resize(1000, 1000);
        Store.Create("DesktopControls");
        Assert.True(CtrllerManager.TryGetRig(out var rig));
        Rig = rig;
        View = (Simple3ndPSHeadByMouse)rig.head!;
        Rig.thirdPersonRoot!.Position = default;
        Point(0, 0);
        Frames();
    }

    protected MouseHand Hand => (MouseHand)Rig.mainHand!;

    protected SceneObject Eye => View.Owner;

    /// <summary>Moves the pointer to a place seen from the middle of the picture, in pixels.</summary>
    protected static void Point(float x, float y) => ScriptedInput.Move(500 + x, 500 + y);

    /// <summary>A cube with its actor; 250 pixels wide where the view begins.</summary>
    protected static T Cube<T>(Vector3 at, float size = 0.5f, SceneObject? parent = null) where T : Actor, new()
    {
        var cube = new SceneObject("Cube", parent) { Position = at };
        cube.Add<BoxCollider>(box => box.Size = new(size));
        return cube.Add<T>();
    }
}
