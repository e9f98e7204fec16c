/*
 * Checks the meshes that ShapeText.Parse builds from one-line descriptions such as "cylinder 2 3
 * r0.1". One test measures size, enclosed volume, normals and texture coordinates, another looks
 * where the picture's corner lies, and the last compares the messages for wrong texts. Nothing
 * here needs a running engine or shared state, so each case stands alone.
 */
using System.Numerics;
using Engine.Content.Shapes;

namespace Engine.Tests.Content.Shapes;

public class ShapeTests
{
    /// <summary>A closed surface whose triangles all face outwards encloses the right volume; one turned triangle spoils it.</summary>
    [Theory]
    [InlineData("box", 1, 1, 1, 1)]
    [InlineData("box 0.4 0.1 0.2 r0.01", 0.4f, 0.1f, 0.2f, 0.0079f)]
    [InlineData("sphere 2", 2, 2, 2, 4.189f)]
    [InlineData("cylinder 2 3", 2, 3, 2, 9.425f)]
    [InlineData("cylinder 2 3 r0.1", 2, 3, 2, 9.4f)]
    [InlineData("capsule 1 3", 1, 3, 1, 2.094f)]
    [InlineData("lathe 0,0 1,0 1,2 0.9,2 0.9,0.1 0,0.1", 2, 2, 2, 1.448f)] // a beaker
    [InlineData("extrude 0.5 0,0 2,0 2,1 1,1 1,2 0,2", 2, 2, 0.5f, 1.5f)] // an angle, first one way round
    [InlineData("extrude 0.5 0,2 1,2 1,1 2,1 2,0 0,0", 2, 2, 0.5f, 1.5f)] // then the other
    public void AShapeHasItsSizeAndIsClosed(string text, float x, float y, float z, float volume)
    {
        // The expected volumes come from geometry. A capsule's height includes its caps: "capsule
        // 1 3" is a cylinder of length 2 (1.571) and a sphere of diameter 1 (0.524), together
        // 2.094. The beaker is 6.283 outside less 4.835 inside. The angle has an area of 3 and a
        // depth of 0.5.
        var mesh = ShapeText.Parse(text);
        Assert.True(Vector3.Distance(new(x, y, z), mesh.Bounds.Size) < 0.01f, $"{mesh.Bounds.Size}");
        var enclosed = 0f;
        for (var i = 0; i < mesh.Indices.Length; i += 3)
        {
            Vector3 a = mesh.Positions[mesh.Indices[i]], b = mesh.Positions[mesh.Indices[i + 1]], c = mesh.Positions[mesh.Indices[i + 2]];
            // The signed volume of the pyramid from the origin to this triangle. What lies outside
            // the shape cancels out over a closed surface, wherever the origin is.
            enclosed += Vector3.Dot(a, Vector3.Cross(b, c)) / 6;
        }
        // Two percent leaves room for round shapes made of flat faces. The sign counts: a surface
        // turned inside out gives a ratio of -1 and fails.
        Assert.True(MathF.Abs(enclosed / volume - 1) < 0.02f, $"encloses {enclosed}, not {volume}");
        Assert.All(mesh.Normals!, normal => Assert.Equal(1, normal.Length(), 1e-3f));
        Assert.All(mesh.Uvs!, uv => Assert.True(uv.X is >= -1e-3f and <= 1.001f && uv.Y is >= -1e-3f and <= 1.001f, $"{uv}"));
    }

    /// <summary>For someone in front, the picture's upper left corner is at the upper left.</summary>
    [Theory]
    [InlineData("box 2", 1, 1, 1)]
    [InlineData("quad 2 2", -1, 1, 0)]
    [InlineData("plane 2 2", 1, 0, -1)]
    [InlineData("cylinder 2 2", 0, 1, -1)] // the seam is behind
    public void PicturesStandUprightAndAreNotMirrored(string text, float x, float y, float z)
    {
        var mesh = ShapeText.Parse(text);
        // Texture coordinate (0, 0) is the picture's upper left corner. One matching vertex is
        // enough, as a corner of a box can occur several times with different coordinates.
        Assert.Contains(Enumerable.Range(0, mesh.Positions.Length), i =>
            Vector3.Distance(mesh.Positions[i], new(x, y, z)) < 1e-4f && mesh.Uvs![i].Length() < 1e-4f);
    }

    /// <summary>
    /// Numbers are checked for count and range: a box is accepted above with none, one or three
    /// sizes but not with two, a diameter may not be negative, and a lathe needs more than one
    /// point.
    /// </summary>
    [Theory]
    [InlineData("spere", "there is no shape \"spere\"; did you mean sphere?")]
    [InlineData("box 1 2", "\"box 1 2\" is not written as \"box WIDTH HEIGHT DEPTH rRADIUS\"")]
    [InlineData("sphere -1", "\"sphere -1\" is not written as \"sphere DIAMETER\"")]
    [InlineData("lathe 0,0", "\"lathe 0,0\" is not written as \"lathe RADIUS,HEIGHT RADIUS,HEIGHT ...\"")]
    public void AWrongTextSaysWhatIsExpected(string text, string message) =>
        Assert.Equal(message, Assert.Throws<FormatException>(() => ShapeText.Parse(text)).Message);
}
