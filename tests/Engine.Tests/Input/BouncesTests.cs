using Engine.Input;

namespace Engine.Tests.Input;

public class BouncesTests : EngineTest
{
    private readonly Bounces button = new();
    private double now;

    /// <summary>Whoever drags a part with a worn mouse would drop it on the way, and pay for it.</summary>
    [Fact]
    public void AButtonThatOpensForAMomentIsStillHeld()
    {
        Tell(InputKind.MouseDown, 0);
        Tell(InputKind.MouseUp, 0.5);
        Tell(InputKind.MouseDown, 0.01);
        Assert.True(Mouse.Held(0));
        Tell(InputKind.MouseUp, 1);
        // It falls where it was let go.
        Tell(InputKind.MouseMove, 0.01);
        Assert.Equal((true, 0), (Mouse.Held(0), Mouse.Position.X));
        now += 0.03;
        button.Settle(now);
        Frames();
        Assert.Equal((true, 0), (Mouse.Released(0), Mouse.Position.X));
        Frames();
        Assert.Equal(70, Mouse.Position.X);
    }

    /// <summary>A frame may end just then, and the next one take long.</summary>
    [Fact]
    public void AButtonThatOpensBetweenTwoFramesIsStillHeld()
    {
        button.Take(new(InputKind.MouseDown), 5, 0);
        button.Take(new(InputKind.MouseUp), 6, 1);
        button.Settle(6);
        Frames();
        button.Take(new(InputKind.MouseMove), 6.1);
        button.Take(new(InputKind.MouseDown), 6.1, 1.005);
        button.Settle(6.1);
        Frames();
        Assert.Equal((true, false), (Mouse.Held(0), Mouse.Pressed(0)));
    }

    [Fact]
    public void AClickIsToldAtOnceUntilTheMouseHasBounced()
    {
        foreach (var (pause, held) in new[] { (1, false), (0.01, true) })
        {
            Tell(InputKind.MouseDown, pause);
            Tell(InputKind.MouseUp, 0.1);
            Assert.Equal(held, Mouse.Held(0));
        }
    }

    /// <summary>Some systems date all that was done during a long frame by its end.</summary>
    [Fact]
    public void ClicksThatAreReadTogetherStayApart()
    {
        var presses = 0;
        for (var click = 0; click < 3; click++)
        {
            button.Take(new(InputKind.MouseDown), 5, click);
            button.Take(new(InputKind.MouseUp), 5, click + 0.8);
        }
        button.Settle(5.03);
        for (var frame = 0; frame < 6; frame++)
        {
            Frames();
            if (Mouse.Pressed(0)) presses++;
        }
        Assert.Equal(3, presses);
    }

    private void Tell(InputKind kind, double after)
    {
        now += after;
        button.Take(new(kind) { Position = new(70, 0) }, now);
        Frames();
    }
}
