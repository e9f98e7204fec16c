using Engine.Devices;
using Engine.Physics;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Tests.Controllers;

/// <summary>The small scripts that scenes and models of controllers carry.</summary>
public sealed class SceneScriptsTests : RigTest
{
    /// <summary>A controller whose keys and stick are moved by name.</summary>
    private sealed class Controller : Dictionary<string, float>, ITracked
    {
        public bool Active => true;
        public System.Numerics.Vector3 Position => default;
        public System.Numerics.Quaternion Rotation => System.Numerics.Quaternion.Identity;
        public void Read() { }
        public bool Button(int number) => false;
        public float Axis(string name) => this.GetValueOrDefault(name);
        public void Vibrate(int mode) { }
    }

    [Fact]
    public void TheModelOfAControllerMovesWithItsKeysAndStick()
    {
        var controller = new Controller { ["Trigger"] = 1, ["Primary2DAxis_Vertical"] = 1 };
        Use(InteractiveType.PicoVR);
        Tracked.Get(TrackedPart.RightHand).Driver = controller;
        Frames(3);
        var model = World.First<RightControlleranim>()!;
        var pressed = model.Owner.Find("Trigger")!.LocalRotation;
        Assert.Equal(340, model.R_Axis!.LocalEuler.Z, 1);
        controller.Clear();
        Frames(3);
        Assert.NotEqual(pressed, model.Owner.Find("Trigger")!.LocalRotation);
        Assert.Equal(0, model.R_Axis.LocalEuler.Z, 1);
        Assert.Empty(Errors);
    }

    [Fact]
    public void BodiesReturnWhileTheMenuKeyIsHeld()
    {
        var controller = new Controller();
        Tracked.Get(TrackedPart.RightHand).Driver = controller;
        var ball = new SceneObject("Ball") { Position = new(0, 5, 0) };
        ball.Add<SphereCollider>();
        ball.Add<RigidBody>();
        ball.Add<TransformReset>();
        Seconds(0.5);
        Assert.True(ball.Position.Y < 4.5f);
        controller["MenuButton"] = 1;
        Seconds(0.5);
        Assert.Equal(5, ball.Position.Y, 0.05f);
    }

    [Fact]
    public void WhatIsLookedAtIsTold()
    {
        var told = new List<string>();
        SceneObject Thing(string name, float x)
        {
            var thing = new SceneObject(name) { Position = new(x, 0, 3) };
            thing.Add<BoxCollider>();
            thing.Add<Told>(made => made.List = told);
            return thing;
        }
        var (first, second) = (Thing("first", 0), Thing("second", 3));
        var eye = new SceneObject("Eye");
        eye.Add<CameraPointer>();
        Frames(2);
        eye.LocalEuler = new(0, 45, 0);
        Frames(2);
        eye.LocalEuler = new(0, 180, 0);
        Frames(2);
        Assert.Equal(["enter first", "exit first", "enter second", "exit second"], told);
    }

    private sealed class Told : Component
    {
        public List<string> List = [];

        public void OnPointerEnter() => List.Add($"enter {Owner.Name}");

        public void OnPointerExit() => List.Add($"exit {Owner.Name}");
    }
}
