using Engine.Rendering;

namespace Engine.Tests.Rendering;

public class PaceTests
{
    [Theory]
    [InlineData(1, 12, 1)]
    [InlineData(1, 20, 0.7f)]
    [InlineData(1, 40, 0.5f)]
    [InlineData(0.7f, 12, 0.7f)]
    [InlineData(0.7f, 7, 1)]
    [InlineData(0.5f, 20, 0.5f)]
    [InlineData(0.5f, 14, 0.7f)]
    // One step at a time, or the picture would jump to and fro.
    [InlineData(0.5f, 7, 0.7f)]
    public void ATurningViewIsAsCoarseAsTheMachineNeeds(float scale, double milliseconds, float next) => Assert.Equal(next, Pace.Next(scale, milliseconds));
}
