using System.Numerics;
using Engine.Base;
using Engine.Hosting;
using Engine.Input;
using Engine.Interface;
using Engine.Physics;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Tests.Controllers;

/// <summary>What hands point with in space, as it is drawn.</summary>
public sealed class MarkSightTests : RigTest
{
    private readonly Engine.Hosting.Window window = Engine.Hosting.Window.Open("test", 640, 640);

    protected override AppOptions Options => base.Options with { Window = window };

    public override void Dispose()
    {
        base.Dispose();
        window.Dispose();
    }

    [Fact]
    public void TheMarkIsSeenOnTheButtonsOfAWindow()
    {
        Use(InteractiveType.SpaceMouseCtrllerAt1PassQuadBuffer);
        var canvas = Board().Owner.GetAbove<Canvas>()!;
        canvas.Order = 30;
        // Each fades by itself, and so lies a little nearer than the one before.
        for (var i = 0; i < 40; i++)
        {
            var part = new SceneObject("Part", canvas.Owner);
            part.Add<Rect>(rect => rect.SetSize(new(600, 600)));
            part.Add<Group>();
            part.Add<Box>(box => box.Look = "window");
        }
        ScriptedInput.Move(Screen.Width / 2, Screen.Height / 2);
        Seconds(0.5);
        Assert.True(Rig.mainHand!.overUI);
        var picture = Graphics.Capture()!;
        var red = 0;
        for (var x = 0; x < picture.Width; x++)
            for (var y = 0; y < picture.Height; y++)
                if (picture[x, y] is { R: > 0.7f, G: < 0.5f, B: < 0.5f }) red++;
        Assert.True(red > 3, "nobody sees where he points");
        Assert.Empty(Errors);
    }

    /// <summary>Who holds his hand low points past below a window at what is seen above it.</summary>
    [Theory]
    [InlineData(InteractiveType.PicoVR, 1, 0.23f, 0.35f)]
    [InlineData(InteractiveType.VoxelCtrller, 2, 0.1f, 0.15f)]
    public void ARayThatPassesBehindAWindowStrikesNothingOut(InteractiveType type, float away, float above, float pointsAt)
    {
        Use(type);
        var eye = Rig.head!.myMainCam!;
        eye.Stereo = false;
        var canvas = new SceneObject("Window") { LocalScale = new(0.001f) };
        canvas.SetPose(eye.Owner.PointToWorld(new(0, above, away)), eye.Owner.Rotation);
        canvas.Add<Rect>(rect => rect.SetSize(new(600, 60)));
        canvas.Add<Canvas>(shown => (shown.InWorld, shown.AlwaysInFront, shown.Order) = (true, true, 30));
        canvas.Add<Box>(box => box.Look = "window");
        new SceneObject("Hill") { Position = eye.Owner.PointToWorld(new Vector3(0, pointsAt, away) * (30 / away)) }.Add<BoxCollider>(hill => hill.Size = new(8));
        var seen = eye.WorldToScreen(eye.Owner.PointToWorld(new(0, pointsAt, away)));
        ScriptedInput.Move(seen.X, seen.Y);
        Seconds(0.5);
        Assert.True(!Rig.mainHand!.overUI && Rig.mainHand.hittingObj);
        var (picture, at) = (Graphics.Capture()!, eye.WorldToScreen(canvas.Position));
        float Light(int across, int up) => picture[(int)at.X + across, picture.Height - 1 - (int)at.Y - up] is var pixel ? pixel.R + pixel.G + pixel.B : 0;
        var struck = Enumerable.Range(0, 120 * 20).Count(i => MathF.Abs(Light(i % 120 - 60, i / 120 - 10) - Light(-60, 0)) > 0.3f);
        Assert.True(struck == 0, $"{struck} pixels");
        Assert.Empty(Errors);
    }
}
