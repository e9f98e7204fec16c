/*
 * Checks ModelReader against the sample models and against small GLB files put together in memory.
 * Square and Moving write the JSON and numbers for a case and Glb packs them into a file, while
 * FirstNormal finds bytes to spoil in a sample. Worlds works out where the nodes of a model stand,
 * in one pass that needs parents to come before their children. Files that are refused must end in
 * an InvalidDataException, a harmless fault in a warning, and a failed Assets.Load in null and an
 * error.
 */
using System.Numerics;
using Engine.Animation;
using Engine.Base;
using Engine.Content;
using Engine.Content.Models;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Tests.Content.Models;

public class ModelTests : EngineTest
{
    internal static readonly string Folder = Path.Combine(FindRoot(), "content", "models");

    private static string FindRoot()
    {
        // Climbs from the directory of the running tests to the one that holds Player.slnx. If
        // none up to the root has it, the path becomes null and Path.Combine throws.
        var at = AppContext.BaseDirectory;
        while (!File.Exists(Path.Combine(at, "Player.slnx"))) at = Path.GetDirectoryName(at)!;
        return at;
    }

    private static Model Load(string name) => ModelReader.Read(File.ReadAllBytes(Path.Combine(Folder, $"{name}.glb")), name);

    [Theory]
    [InlineData("boiler", "BoilerRoom", 4)]
    [InlineData("figure", "Head", 5)]
    [InlineData("gearbox", "Gearbox", 2)]
    [InlineData("laboratory", "Laboratory", 3)]
    [InlineData("microscope", "Microscope", 5)]
    [InlineData("pump", "Pump", 2)]
    [InlineData("robot-arm", "Gripper", 3)]
    [InlineData("titration", "FlaskPink", 19)]
    public void EverySampleModelLoadsWithSoundSurfaces(string name, string node, int clips)
    {
        var model = Load(name);
        Assert.NotNull(model.Find(node));
        Assert.Equal(clips, model.Clips.Length);
        // A root has a negative parent and passes too. Worlds relies on this order, since it
        // multiplies by the parent's matrix as soon as it reaches a node.
        for (var i = 0; i < model.Nodes.Length; i++) Assert.True(model.Nodes[i].Parent < i);
        // Clear plastic is seen through, so its inner side faces us as well.
        foreach (var part in model.Nodes.Where(part => part.Mesh is { } surface && !surface.Materials.Any(material => material.Transparent)))
        {
            var mesh = part.Mesh!;
            Assert.Equal(mesh.Parts.Length, mesh.Materials.Length);
            Assert.Equal(mesh.Indices.Length, mesh.Parts.Sum(run => run.Count));
            Assert.Equal(mesh.Positions.Length, mesh.Normals!.Length);
            // Triangles must be clockwise seen from outside, where the normals point.
            var right = 0;
            for (var t = 0; t < mesh.Indices.Length; t += 3)
            {
                int a = mesh.Indices[t], b = mesh.Indices[t + 1], c = mesh.Indices[t + 2];
                // With X to the right and +Z forward, this product points to the side from which
                // a, b, c run clockwise: (0, 0, 0), (0, 1, 0), (1, 0, 0) gives (0, 0, -1), towards
                // a viewer who looks along +Z. The three normals are summed without dividing,
                // since the sign alone counts; a triangle without area gives 0 and passes.
                var face = Vector3.Cross(mesh.Positions[b] - mesh.Positions[a], mesh.Positions[c] - mesh.Positions[a]);
                if (Vector3.Dot(face, mesh.Normals[a] + mesh.Normals[b] + mesh.Normals[c]) >= 0) right++;
            }
            // Of 100 triangles at least 96 must agree. A mesh without triangles fails, as 0 is not
            // above 0.
            Assert.True(right > mesh.Indices.Length / 3 * 0.95, $"{part.Name}: only {right} of {mesh.Indices.Length / 3} triangles face outwards");
        }
    }

    [Fact]
    public void AFigureFacesForwardWithItsRightHandOnTheRight()
    {
        var model = Load("figure");
        var worlds = Worlds(model, null, 0);
        Assert.True(worlds[Index(model, "RightHand")].Translation.X > 0.1f);
        Assert.True(worlds[Index(model, "LeftHand")].Translation.X < -0.1f);
        Assert.True(worlds[Index(model, "LeftToe")].Translation.Z > worlds[Index(model, "LeftFoot")].Translation.Z);

        // The skin was made with the arms spread; carried by its joints they hang down.
        var part = model.Find("Skin")!;
        var skin = part.Skin!;
        var carried = part.Mesh!.Positions.Select((corner, i) =>
        {
            var (bones, shares) = (part.Mesh.BoneIndices![i], part.Mesh.BoneWeights![i]);
            var moved = Vector3.Zero;
            // The inverse bind takes the corner into the joint's own space, the joint's world
            // matrix takes it from there to where the joint stands now, and the shares weigh the
            // four results. Vectors are rows here, so the matrix that is applied first stands on
            // the left.
            for (var b = 0; b < 4; b++)
                moved += shares[b] * Vector3.Transform(corner, skin.InverseBinds[(int)bones[b]] * worlds[skin.Joints[(int)bones[b]]]);
            return moved;
        }).ToArray();
        var bounds = Bounds.Of(carried);
        Assert.True(bounds.Size.X < 0.6f && bounds.Min.Y is > 0.65f and < 0.75f && bounds.Max.Y is > 1.6f and < 1.7f, $"{bounds}");
        var pointing = Worlds(model, model.FindClip("Point"), 2);
        Assert.True(pointing[Index(model, "RightHand")].Translation.Z > 0.3f);
    }

    [Fact]
    public void HiddenPartsNotesPiecesAndLooksAreRead()
    {
        var titration = Load("titration");
        Assert.True(titration.Find("FlaskPink")!.Hidden);
        Assert.False(titration.Find("Flask")!.Hidden);
        Assert.Contains(titration.Materials, material => material is { Transparent: true, TwoSided: true });
        Assert.Contains(titration.Materials, material => material.MainTexture is { Width: > 1 });
        Assert.Equal(9.7f, titration.FindClip("LeakCheck")!.Length, 1e-3f);

        var laboratory = Load("laboratory");
        Assert.Contains(laboratory.Nodes, node => node.Notes.TryGetValue("label", out var label) && label == "氯化钠 NaCl");
        Assert.Contains(laboratory.Nodes, node => node.Mesh?.Colors is not null);

        // Its surfaces in several materials are pieces without a name; they come as one mesh with several parts.
        var pump = Load("pump");
        Assert.DoesNotContain(pump.Nodes, node => node.Name.StartsWith("Node", StringComparison.Ordinal));
        Assert.Contains(pump.Nodes, node => node.Mesh?.Parts.Length > 1);
    }

    [Fact]
    public void ADamagedFileGivesOneClearError()
    {
        var file = File.ReadAllBytes(Path.Combine(Folder, "robot-arm.glb"));
        var random = new Random(5);
        var failed = 0;
        for (var run = 0; run < 60; run++)
        {
            // Each fifth run cuts the file short, perhaps to nothing, which the length test in the
            // loop below allows for; the others work on a copy, so that file stays whole. Either
            // way up to 20 bytes are then overwritten. The fixed seed repeats the same damage each
            // time.
            var damaged = run % 5 == 0 ? file[..random.Next(file.Length)] : (byte[])file.Clone();
            // The description at the front breaks in more ways than the numbers behind it.
            for (var i = 0; i < 1 + run % 20 && damaged.Length > 0; i++) damaged[random.Next(Math.Min(damaged.Length, 60_000))] = (byte)random.Next(256);
            // Damage that can still be read is accepted, but an exception of another type is not
            // caught here and fails the test.
            try { ModelReader.Read(damaged, "damaged"); }
            catch (InvalidDataException e)
            {
                failed++;
                Assert.StartsWith("The model damaged cannot be read: ", e.Message);
                Assert.DoesNotContain('\n', e.Message);
            }
        }
        // Without this count the checks in the catch block might not run at all and the test would
        // still pass.
        Assert.True(failed > 30);
    }

    [Fact]
    public void AModelWithAFaultThatDoesNoHarmLoadsWithAWarning()
    {
        var file = File.ReadAllBytes(Path.Combine(Folder, "pump.glb"));
        // Twelve bytes are the three floats of one normal, which becomes (0, 0, 0). The reader has
        // to put one of about length 1 in its place.
        new byte[12].CopyTo(file, FirstNormal(file));
        var model = ModelReader.Read(file, "pump.glb");
        Assert.Contains(LogLines, line => line.Level == LogLevel.Warning && line.Text.StartsWith("The model pump.glb has a fault"));
        Assert.All(model.Nodes.Where(node => node.Mesh is not null).SelectMany(node => node.Mesh!.Normals!), normal => Assert.InRange(normal.Length(), 0.9f, 1.1f));
    }

    [Fact]
    public void ACompressedModelSaysWhatToDo()
    {
        var text = """{"asset":{"version":"2.0"},"extensionsUsed":["KHR_draco_mesh_compression"],"extensionsRequired":["KHR_draco_mesh_compression"],"scenes":[{"nodes":[0]}],"nodes":[{"name":"A"}]}""";
        Assert.Contains("export it again without", Assert.Throws<InvalidDataException>(() => ModelReader.Read(Glb(text), "a.glb")).Message);
    }

    /// <summary>Many programs give all materials of a part one list of corners. Each surface took the whole list: a part in fifty materials was fifty times as large.</summary>
    [Fact]
    public void SurfacesThatShareTheirCornersTakeTheirOwn()
    {
        // The list holds corner 0 at (0, 0), 1 at (1, 0), 2 at (0, 1) and 3 at (1, 1). Each
        // surface keeps the three it uses, 6 in all and not 8, and the last two of each triangle
        // change places: 1 2 3 comes out as 10 11 01. Abs leaves the sign of X out of the
        // comparison.
        var mesh = ModelReader.Read(Square(1, [1, 2, 3], [3, 2, 0]), "a.glb").Nodes[0].Mesh!;
        Assert.Equal((6, "10 11 01 11 00 01"), (mesh.Positions.Length, string.Join(' ', mesh.Indices.Select(place => $"{MathF.Abs(mesh.Positions[place].X)}{mesh.Positions[place].Y}"))));
    }

    /// <summary>Files leave out the poses of joints that stand as they are. The program ended when such a figure was drawn.</summary>
    [Fact]
    public void ASkinNeedsNoPosesOfItsJoints()
    {
        // Positions and joint numbers have no buffer view, which glTF reads as zeros: the three
        // corners lie at the origin and hang on joint 0 with weight 1. The skin names no inverse
        // bind matrices.
        var file = Glb("""
            {"asset":{"version":"2.0"},"scenes":[{"nodes":[0,1]}],"nodes":[{"name":"Joint"},{"name":"A","mesh":0,"skin":0}],"skins":[{"joints":[0]}],"meshes":[{"primitives":[{"attributes":{"POSITION":0,"JOINTS_0":1,"WEIGHTS_0":2}}]}],
            "buffers":[{"byteLength":48}],"bufferViews":[{"buffer":0,"byteLength":48}],"accessors":[{"componentType":5126,"count":3,"type":"VEC3","min":[0,0,0],"max":[0,0,0]},{"componentType":5121,"count":3,"type":"VEC4"},{"bufferView":0,"componentType":5126,"count":3,"type":"VEC4"}]}
            """, [.. Enumerable.Repeat((float[])[1, 0, 0, 0], 3).SelectMany(static weights => weights).SelectMany(BitConverter.GetBytes)]);
        var part = ModelReader.Read(file, "a.glb").Find("A")!;
        // The object serves as its own joint. Its place comes out as the centre of the bounds if
        // the reader filled in a matrix that moves nothing for the missing pose.
        var figure = new SceneObject("Figure") { LocalPosition = new(1, 2, 3) }.Add<SkinnedMeshRenderer>(renderer => (renderer.Mesh, renderer.Bones, renderer.InverseBinds) = (part.Mesh, [renderer.Owner], part.Skin!.InverseBinds));
        Assert.Equal(new(1, 2, 3), figure.Bounds.Center);
    }

    /// <summary>Some kilobytes would take all memory.</summary>
    [Fact]
    public void AModelOfTooManySurfacesIsRefused()
    {
        // One index list of 120,000 bytes holds 20,000 triangles; used by 2000 surfaces, it stands
        // for 40 million.
        var file = Square(2000, [.. Enumerable.Repeat((ushort[])[1, 2, 3], 20_000).SelectMany(static triangle => triangle)]);
        Assert.Contains("more triangles than any machine shows", Assert.Throws<InvalidDataException>(() => ModelReader.Read(file, "a.glb")).Message);
    }

    /// <summary>Two moments an hour apart were a hundred thousand, for each part that moves, and some kilobytes took all memory.</summary>
    [Fact]
    public void ASlowBentMovementTakesLittleAndTooManyAreRefused()
    {
        // A tuple is evaluated from left to right, so the file is built before the count is read
        // and its own bytes stay out of the measure.
        var (file, before) = (Moving(1, 0, 3600), GC.GetAllocatedBytesForCurrentThread());
        // Both tangents are 0, so the height follows 3t² - 2t³: at 900 of 3600 seconds t is 0.25,
        // which gives 0.1875 - 0.03125 = 0.15625.
        var curve = Assert.Single(ModelReader.Read(file, "a.glb").Clips[0].Tracks).Curve;
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 1_500_000);
        // Slow, fast in the middle, and slow again.
        Assert.Equal([0, 0.15625f, 0.5f, 1], ((float[])[0, 900, 1800, 3600]).Select(time => curve.At(time).Y));
        // The 60 animations share one list of 60,000 moments, which would become 3.6 million once
        // each had its own.
        Assert.Contains("more movements than any machine holds", Assert.Throws<InvalidDataException>(() => ModelReader.Read(Moving(60, [.. Enumerable.Range(0, 60_000).Select(static i => (float)i)]), "a.glb")).Message);
    }

    /// <summary>A node that rises by a metre between the first two moments, once in each of so many animations.</summary>
    private static byte[] Moving(int animations, params float[] times)
    {
        // A cubic spline stores three vectors for each moment, the tangent in, the value and the
        // tangent out, thus 9 floats. Offset 4 is the Y of the value, place 13 for the second
        // moment; the tangents stay 0.
        var places = new float[times.Length * 9];
        for (var i = 1; i < times.Length; i++) places[i * 9 + 4] = 1;
        byte[] numbers = [.. times.Concat(places).SelectMany(BitConverter.GetBytes)];
        var one = """{"samplers":[{"input":0,"output":1,"interpolation":"CUBICSPLINE"}],"channels":[{"sampler":0,"target":{"node":0,"path":"translation"}}]}""";
        // The first view holds the times, the second the vectors. Smallest and largest time are
        // read from the ends of the list, so it must be ascending and not empty.
        return Glb($$"""
            {"asset":{"version":"2.0"},"scenes":[{"nodes":[0]}],"nodes":[{"name":"A"}],"animations":[{{string.Join(',', Enumerable.Repeat(one, animations))}}],"buffers":[{"byteLength":{{numbers.Length}}}],
            "bufferViews":[{"buffer":0,"byteLength":{{times.Length * 4}}},{"buffer":0,"byteOffset":{{times.Length * 4}},"byteLength":{{places.Length * 4}}}],
            "accessors":[{"bufferView":0,"componentType":5126,"count":{{times.Length}},"type":"SCALAR","min":[{{times[0]}}],"max":[{{times[^1]}}]},{"bufferView":1,"componentType":5126,"count":{{times.Length * 3}},"type":"VEC3"}]}
            """, numbers);
    }

    /// <summary>A square whose surfaces take their triangles from one list of four corners.</summary>
    /// <param name="times">So often it has each of them.</param>
    private static byte[] Square(int times, params ushort[][] triangles)
    {
        byte[] numbers = [.. ((float[])[0, 0, 0, 1, 0, 0, 0, 1, 0, 1, 1, 0]).SelectMany(BitConverter.GetBytes), .. triangles.SelectMany(static places => places).SelectMany(BitConverter.GetBytes)];
        // The lists lie end to end with two bytes an index, so after one list of three the next
        // starts at byte 6 of the view. Accessor 0 holds the corners, which is why list i is
        // accessor i + 1.
        var lists = triangles.Select((places, i) => $$"""{"bufferView":1,"byteOffset":{{triangles.Take(i).Sum(static before => before.Length * 2)}},"componentType":5123,"count":{{places.Length}},"type":"SCALAR"}""");
        var surfaces = Enumerable.Repeat(triangles.Select(static (_, i) => $$"""{"attributes":{"POSITION":0},"indices":{{i + 1}}}"""), times).SelectMany(static all => all);
        return Glb($$"""
            {"asset":{"version":"2.0"},"scenes":[{"nodes":[0]}],"nodes":[{"name":"A","mesh":0}],"meshes":[{"primitives":[{{string.Join(',', surfaces)}}]}],"buffers":[{"byteLength":{{numbers.Length}}}],
            "bufferViews":[{"buffer":0,"byteLength":48},{"buffer":0,"byteOffset":48,"byteLength":{{numbers.Length - 48}}}],
            "accessors":[{"bufferView":0,"componentType":5126,"count":4,"type":"VEC3","min":[0,0,0],"max":[1,1,0]},{{string.Join(',', lists)}}]}
            """, numbers);
    }

    private static byte[] Glb(string text, params byte[] numbers)
    {
        // Chunks must be multiples of 4 bytes long, so the text is filled up with spaces.
        // Characters are counted here, not bytes, so the text must be ASCII.
        var json = System.Text.Encoding.UTF8.GetBytes(text.PadRight((text.Length + 3) / 4 * 4));
        byte[] padded = [.. numbers, .. new byte[(4 - numbers.Length % 4) % 4]];
        // Without numbers the file gets no binary chunk at all. Otherwise zeros fill it up, three
        // of them after 5 bytes.
        byte[] binary = padded.Length == 0 ? [] : [.. BitConverter.GetBytes(padded.Length), .. "BIN\0"u8, .. padded];
        // The 20 are the file's head of 12 bytes and the 8 of length and type before the JSON; the
        // length of binary already includes its own 8.
        return [.. "glTF"u8, .. BitConverter.GetBytes(2), .. BitConverter.GetBytes(json.Length + 20 + binary.Length), .. BitConverter.GetBytes(json.Length), .. "JSON"u8, .. json, .. binary];
    }

    /// <summary>Where the first surface's first normal lies in the file.</summary>
    private static int FirstNormal(byte[] file)
    {
        var length = BitConverter.ToInt32(file, 12);
        using var json = System.Text.Json.JsonDocument.Parse(file.AsMemory(20, length));
        var accessor = json.RootElement.GetProperty("accessors")[json.RootElement.GetProperty("meshes")[0].GetProperty("primitives")[0].GetProperty("attributes").GetProperty("NORMAL").GetInt32()];
        var view = json.RootElement.GetProperty("bufferViews")[accessor.GetProperty("bufferView").GetInt32()];
        // The JSON starts at byte 20, and 8 bytes of length and type lie between it and the
        // numbers. The offsets of the view and of the accessor within it add up, and a missing one
        // counts as 0.
        return 20 + length + 8 + Number(view) + Number(accessor);

        static int Number(System.Text.Json.JsonElement of) => of.TryGetProperty("byteOffset", out var offset) ? offset.GetInt32() : 0;
    }

    [Fact]
    public void SceneFilesNameSurfacesMaterialsAndClipsOfAModel()
    {
        using var source = new FolderSource(Folder);
        var jaw = Assets.Load<Mesh>(source, "robot-arm.glb#FingerLeft");
        Assert.Equal(2, jaw!.Parts.Length); // steel and rubber hang on it as parts of their own
        // A second load of the same name must give the very same object, not just an equal one.
        Assert.Same(jaw, Assets.Load<Mesh>(source, "robot-arm.glb#FingerLeft"));
        Assert.Equal("LampRed", Assets.Load<Material>(source, "robot-arm.glb#LampRed")!.Name);
        Assert.Equal(3, Assets.Load<AnimationClip>(source, "robot-arm.glb#Home")!.Length);
        Assert.Equal("box", Assets.Load<Mesh>(source, "box 1 2 3")!.Name);
        Assert.Empty(Errors);

        // A failed load does not throw but gives null and one error. Errors had to be empty until
        // here, since Collection below checks both count and order.
        Assert.Null(Assets.Load<Mesh>(source, "robot-arm.glb#FingerLeftt"));
        Assert.Null(Assets.Load<Mesh>(source, "robot.glb#FingerLeft"));
        Assert.Collection(Errors,
            text => Assert.EndsWith("robot-arm.glb has no part FingerLeftt; did you mean FingerLeft?", text),
            text => Assert.EndsWith("robot.glb#FingerLeft cannot be loaded: there is no such file", text));
    }

    private static int Index(Model model, string name) => Array.IndexOf(model.Nodes, model.Find(name));

    /// <summary>
    /// Gives the world matrix of each node at a moment of the clip, or at rest if clip is null. A
    /// track is found by node name and member and replaces the node's own position or rotation; the
    /// scale is taken from the node.
    /// </summary>
    private static Matrix4x4[] Worlds(Model model, AnimationClip? clip, float time)
    {
        var worlds = new Matrix4x4[model.Nodes.Length];
        for (var i = 0; i < worlds.Length; i++)
        {
            var node = model.Nodes[i];
            var position = Value("at")?.AsVector3() ?? node.Position;
            var rotation = Value("rotation")?.AsQuaternion() ?? node.Rotation;
            worlds[i] = Matrix4x4.CreateScale(node.Scale) * Matrix4x4.CreateFromQuaternion(rotation) * Matrix4x4.CreateTranslation(position);
            if (node.Parent >= 0) worlds[i] *= worlds[node.Parent];

            Vector4? Value(string member) =>
                clip?.Tracks.FirstOrDefault(track => track.Target == node.Name && track.Member == member)?.Curve.At(time);
        }
        return worlds;
    }
}
