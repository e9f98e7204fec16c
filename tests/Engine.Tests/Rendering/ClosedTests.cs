using System.Numerics;
using Engine.Content.Shapes;
using Engine.Rendering;

namespace Engine.Tests.Rendering;

/// <summary>Closed shapes throw shades with the sides that the sun sees; through any other the light would shine.</summary>
public class ClosedTests
{
    [Fact]
    public void OnlyWhatHasNoHoleIsClosed()
    {
        var box = Shape.Box(Vector3.One);
        Assert.True(Closed.Is(box));
        Assert.False(Closed.Is(new("without a triangle", box.Positions, box.Indices[3..])));
        Assert.False(Closed.Is(Shape.Plane(1, 1)));
        Assert.False(Closed.Is(new("half of glass", box.Positions, box.Indices) { Parts = [new(0, 18), new(18, box.Indices.Length - 18)] }));
    }
}
