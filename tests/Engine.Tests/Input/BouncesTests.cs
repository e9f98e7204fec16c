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

    private void Tell(InputKind kind, double after)
    {
        now += after;
        button.Take(new(kind) { Position = new(70, 0) }, now);
        Frames();
    }
}
