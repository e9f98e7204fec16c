using Engine.Base;
using Engine.Hosting;
using Engine.Input;
using Engine.Interface;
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
}
