/*
 * Builds one-triangle GLB files in memory and checks what the engine takes from their materials,
 * pictures and names. Triangle makes the file and lets its caller paint the material;
 * ModelReader.Read turns the bytes into a model whose colour, texture and corner coordinates are
 * compared. The last test writes such a file into a ContentFolder instead and lets Packer.Check go
 * through the XML that refers to it. Where Errors.Single is used, a second error would fail the
 * test too.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using Engine.Base;
using Engine.Content;
using Engine.Content.Models;
using Engine.Rendering;
using SharpGLTF.Schema2;

namespace Engine.Tests.Content.Models;

public class ModelLooksTests : EngineTest
{
    private static readonly Vector3[] Corners = [Vector3.Zero, Vector3.UnitX, Vector3.UnitY];

    /// <summary>A triangle in one material.</summary>
    private static byte[] Triangle(Action<ModelRoot, SharpGLTF.Schema2.Material> paint, float size = 1)
    {
        var root = ModelRoot.CreateModel();
        var material = root.CreateMaterial("Paint");
        paint(root, material);
        var surface = root.CreateMesh("Triangle").CreatePrimitive();
        surface.Material = material;
        surface.SetVertexAccessor("POSITION", Values(Corners.Select(corner => corner * size), DimensionType.VEC3));
        surface.SetVertexAccessor("TEXCOORD_0", Values([Vector2.Zero, Vector2.UnitX, Vector2.UnitY], DimensionType.VEC2));
        // This set differs from the first in its first corner alone, (1, 1) in place of (0, 0), so
        // that corner tells which set the reader took.
        surface.SetVertexAccessor("TEXCOORD_1", Values([Vector2.One, Vector2.UnitX, Vector2.UnitY], DimensionType.VEC2));
        root.UseScene(0).CreateNode("阀#2").Mesh = root.LogicalMeshes[0];
        return root.WriteGLB().ToArray();

        Accessor Values<T>(IEnumerable<T> values, DimensionType type) where T : struct
        {
            var accessor = root.CreateAccessor();
            // The count is that of Corners whatever is passed in, so there must be three values.
            // Each call has a buffer view of its own, hence the offset 0.
            accessor.SetVertexData(root.UseBufferView(MemoryMarshal.AsBytes<T>(values.ToArray()).ToArray()), 0, Corners.Length, new SharpGLTF.Memory.AttributeFormat(type));
            return accessor;
        }
    }

    private static Image Picture(ModelRoot root, string name, int width)
    {
        var image = root.CreateImage(name);
        image.Content = new(new Picture(width, 1).EncodePng());
        return image;
    }

    [Fact]
    public void OlderMaterialsHaveTheirColoursAndTiledPicturesAreTiled()
    {
        var model = ModelReader.Read(Triangle((root, material) =>
        {
            material.InitializePBRSpecularGlossiness(useFallback: true);
            var colour = material.FindChannel("Diffuse")!.Value;
            colour.Color = new(1, 0, 0, 1);
            colour.SetTexture(0, Picture(root, "Tiles", 2));
            // Corner (1, 0) is scaled to (4, 0), turned to (0, -4) and moved to (0.5, -4); corner
            // (0, 1) goes through (0, 2) and (2, 0) to (2.5, 0).
            colour.SetTransform(new(0.5f, 0), new(4, 2), MathF.PI / 2);
        }), "a.glb");
        Assert.InRange(model.Materials[0].Color.R, 0.99f, 1);
        Assert.Equal(0, model.Materials[0].Color.G);
        Assert.NotNull(model.Materials[0].MainTexture);
        // Four times as many side by side, turned against the clock, then moved.
        Assert.All(model.Nodes[0].Mesh!.Uvs!.Zip([new(0.5f, 0), new Vector2(0.5f, -4), new(2.5f, 0)]), pair => Assert.Equal(0, Vector2.Distance(pair.First, pair.Second), 1e-5f));
    }

    /// <summary>It was laid out as the light that is baked for the model.</summary>
    [Fact]
    public void APictureLiesAsItsMaterialSays()
    {
        var model = ModelReader.Read(Triangle((root, material) =>
        {
            material.InitializePBRMetallicRoughness();
            material.FindChannel("BaseColor")!.Value.SetTexture(1, Picture(root, "Tiles", 2));
        }), "a.glb");
        Assert.Equal([Vector2.One, Vector2.UnitX, Vector2.UnitY], model.Nodes[0].Mesh!.Uvs!);
    }

    [Fact]
    public void APictureThatNoCardTakesIsLeftOutAndNamed()
    {
        var model = ModelReader.Read(Triangle((root, material) =>
        {
            material.InitializePBRMetallicRoughness();
            material.FindChannel("BaseColor")!.Value.SetTexture(0, Picture(root, "Wall", 8193));
        }), "hall.glb");
        Assert.Null(model.Materials[0].MainTexture);
        Assert.StartsWith("hall.glb: its picture Wall is 8193 x 1 large", Errors.Single());
    }

    [Fact]
    public void FilesAndPartsMayHaveANumberSignAndOtherModelsSayHowToExportThem()
    {
        using var folder = new ContentFolder();
        // File and node both have a number sign in their names: cut at the first sign, "水泵
        // #1.glb#阀#2" would lose its file, and cut at the last, the node would be called 2. The
        // numbers in the messages below count the rows of A.xml, so an added row shifts them.
        var place = folder.Source(("pump[struct]/bundle.xml", "<Bundle><Asset path=\"A.xml\" /></Bundle>"), ("pump[struct]/B.fbx", "Kaydara"), ("pump[struct]/A.xml", """
            <Object>
              <Object name="Whole" from="水泵 #1.glb" />
              <Object name="Valve" from="水泵 #1.glb#阀#2"> <MeshRenderer mesh="水泵 #1.glb#阀#2" /> </Object>
              <Object from="B.fbx" />
            </Object>
            """)).Name;
        // Source writes only text but has made the directory, so the binary model comes after it.
        // The 300 in the warning is the extent along X or Y, not the 424 of the slanted side.
        File.WriteAllBytes(Path.Combine(place, "pump[struct]", "水泵 #1.glb"), Triangle((_, _) => { }, size: 300));
        Assert.Equal(1, Packer.Check(Path.Combine(place, "pump[struct]")));
        Assert.Equal("A.xml(4): B.fbx cannot be used: B.fbx is no model that can be read; export it as \"glTF Binary\" (.glb)", Errors.Single());
        // That is a question and no mistake: a thing may be as large.
        Assert.StartsWith("A.xml(2): 水泵 #1.glb is 300 m large", LogLines.Single(line => line.Level == LogLevel.Warning).Text);
    }
}
