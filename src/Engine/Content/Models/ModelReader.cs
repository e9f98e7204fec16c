using System.Buffers.Binary;
using System.Numerics;
using System.Text.Json;
using System.Text.Json.Nodes;
using Engine.Animation;
using Engine.Base;
using Engine.Content.Shapes;
using SharpGLTF.Schema2;
using SharpGLTF.Validation;
using GltfAnimation = SharpGLTF.Schema2.Animation;
using GltfMesh = SharpGLTF.Schema2.Mesh;
using Material = Engine.Rendering.Material;
using Mesh = Engine.Rendering.Mesh;

namespace Engine.Content.Models;

/// <summary>Reads glTF binary files (.glb). Safe on any thread; slow enough to belong on another than the main one.</summary>
public sealed class ModelReader
{
    // Deeper trees than any author's would end the process with a stack overflow.
    private const int MostLevels = 200;

    /// <summary>No machine shows a third as many triangles, or moves so much. Surfaces may share what they are made of, so that a small file holds any number.</summary>
    private const long MostCorners = 100_000_000;

    /// <summary>Straight pieces between two moments of a bent movement.</summary>
    private const int MostPieces = 32;

    private readonly ModelRoot root;
    private readonly int fileLength;
    private readonly List<ModelNode> nodes = [];
    private readonly Dictionary<int, int> placeOf = [];
    private readonly Dictionary<GltfMesh, Mesh?> meshes = [];
    private readonly Dictionary<Skin, ModelSkin> skins = [];
    private readonly HashSet<int> inUse = [];

    /// <summary>How many neighbours of its name stand before each part.</summary>
    private readonly List<int> numbers = [];
    private readonly Dictionary<(int Parent, string Name), int> alike = [];
    private Material[] materials = [];

    /// <summary>The model in the file; whatever is wrong with it comes as an <see cref="InvalidDataException"/> that names it.</summary>
    public static Model Read(ArraySegment<byte> file, string name)
    {
        try
        {
            CheckLevels(file);
            try { return Read(file, name, ValidationMode.Strict); }
            catch (ModelException e)
            {
                // Many a model breaks a rule that does no harm, such as a normal without a length.
                var model = Read(file, name, ValidationMode.TryFix);
                Log.Warn($"The model {name} has a fault that was passed over: {FirstLine(e)}");
                return model;
            }
        }
        catch (Exception e)
        {
            if (file.AsSpan().IndexOf("KHR_draco_mesh_compression"u8) >= 0 || file.AsSpan().IndexOf("EXT_meshopt_compression"u8) >= 0)
                throw new InvalidDataException($"The model {name} is compressed, which the player cannot read: export it again without \"Compression\"", e);
            if (!file.AsSpan().StartsWith("glTF"u8)) throw new InvalidDataException(ModelAssets.HowToExport(name), e);
            // The library throws whatever it stumbles over.
            throw new InvalidDataException($"The model {name} cannot be read: {FirstLine(e)}", e);
        }
    }

    /// <summary>The library climbs about in the tree before anybody can look at it.</summary>
    private static void CheckLevels(ReadOnlySpan<byte> file)
    {
        if (file.Length < 20) return;
        var length = (int)Math.Min(BinaryPrimitives.ReadUInt32LittleEndian(file[12..]), file.Length - 20);
        using var json = JsonDocument.Parse(file.Slice(20, length).ToArray());
        if (MomentsOf(json.RootElement) > MostCorners) throw new InvalidDataException("it has more movements than any machine holds");
        if (!json.RootElement.TryGetProperty("nodes", out var nodes)) return;
        var above = new int[nodes.GetArrayLength()];
        Array.Fill(above, -1);
        foreach (var (index, node) in nodes.EnumerateArray().Index())
            if (node.TryGetProperty("children", out var children))
                foreach (var child in children.EnumerateArray())
                    if (child.GetInt32() is var at && at >= 0 && at < above.Length) above[at] = index;
        for (var i = 0; i < above.Length; i++)
        {
            var levels = 0;
            for (var at = i; at >= 0; at = above[at])
                if (++levels > MostLevels + 1) throw new InvalidDataException($"it has more than {MostLevels} parts inside one another");
        }
    }

    /// <summary>Movements may share their moments, too, and bent ones become many more. What is missing is for the library to judge.</summary>
    private static long MomentsOf(JsonElement root)
    {
        var (counts, sum) = (List(root, "accessors").Select(static accessor => Number(accessor, "count")).ToArray(), 0L);
        foreach (var animation in List(root, "animations"))
        {
            var moments = List(animation, "samplers").Select(sampler => counts.ElementAtOrDefault(Number(sampler, "input")) * (IsBent(sampler) ? MostPieces : 1L)).ToArray();
            sum += List(animation, "channels").Sum(channel => moments.ElementAtOrDefault(Number(channel, "sampler")));
        }
        return sum;

        static IEnumerable<JsonElement> List(JsonElement from, string name) => from.TryGetProperty(name, out var list) ? list.EnumerateArray() : [];
        static bool IsBent(JsonElement sampler) => sampler.TryGetProperty("interpolation", out var way) && way.ValueEquals("CUBICSPLINE");
        static int Number(JsonElement from, string name) => from.TryGetProperty(name, out var number) ? number.GetInt32() : -1;
    }

    private static Model Read(ArraySegment<byte> file, string name, ValidationMode validation) =>
        new ModelReader(ModelRoot.ParseGLB(file, new ReadSettings { Validation = validation }), file.Count).Read(name);

    /// <summary>The library's texts can run over many lines.</summary>
    private static string FirstLine(Exception e) => e.Message.Trim().Split('\r', '\n')[0];

    private ModelReader(ModelRoot root, int fileLength)
    {
        this.root = root;
        this.fileLength = fileLength;
    }

    private Model Read(string name)
    {
        foreach (var animation in root.LogicalAnimations)
            foreach (var channel in animation.Channels)
                if (channel.TargetNode is { } node) inUse.Add(node.LogicalIndex);
        foreach (var skin in root.LogicalSkins)
            foreach (var joint in skin.Joints) inUse.Add(joint.LogicalIndex);

        if (root.LogicalMeshes.Concat(root.LogicalNodes.Where(IsPiece).Select(static piece => piece.Mesh)).Sum(CornersOf) > MostCorners) throw new InvalidDataException("it has more triangles than any machine shows");

        materials = ModelLooks.Read(root, name);
        var scene = root.DefaultScene ?? (root.LogicalScenes.Count > 0 ? root.LogicalScenes[0] : throw new InvalidDataException("it holds no scene"));
        foreach (var child in scene.VisualChildren) AddNode(child, -1, 0);
        foreach (var (skin, joints) in skins) ReadJoints(skin, joints.Joints);

        return new()
        {
            Name = name,
            Nodes = [.. nodes],
            Materials = materials,
            Clips = [.. root.LogicalAnimations.Select(ReadClip)],
        };
    }

    private void AddNode(Node node, int parent, int level)
    {
        if (level > MostLevels) throw new InvalidDataException($"it has more than {MostLevels} parts inside one another");
        if (!placeOf.TryAdd(node.LogicalIndex, nodes.Count)) throw new InvalidDataException("a node hangs in two places");
        var pose = node.LocalTransform.GetDecomposed();
        var notes = new Dictionary<string, string>();
        if (node.Extras is JsonObject extras)
            foreach (var (key, value) in extras) notes[key] = value?.ToString() ?? "";

        // A node without a name is one more piece of its parent's surface, usually in another material.
        var pieces = node.VisualChildren.Where(IsPiece).ToArray();
        nodes.Add(new()
        {
            Name = NameOf(node),
            Parent = parent,
            Position = Mirror.Point(pose.Translation),
            Rotation = Mirror.Rotation(pose.Rotation),
            Scale = pose.Scale,
            Hidden = notes.Remove("hidden", out var hidden) && hidden == "true",
            Notes = notes,
            Mesh = ReadMesh(node, pieces),
            Skin = node.Skin is { } skin ? ReadSkin(skin) : null,
        });
        var place = nodes.Count - 1;
        numbers.Add(alike.GetValueOrDefault((parent, nodes[place].Name)));
        alike[(parent, nodes[place].Name)] = numbers[place] + 1;
        foreach (var child in node.VisualChildren)
            if (!pieces.Contains(child)) AddNode(child, place, level + 1);
    }

    private bool IsPiece(Node node) =>
        string.IsNullOrEmpty(node.Name) && node.Mesh is not null && node.Skin is null && node.Extras is null &&
        !node.VisualChildren.Any() && !inUse.Contains(node.LogicalIndex);

    private static long CornersOf(GltfMesh mesh) => mesh.Primitives.Sum(static surface => (long)((surface.IndexAccessor ?? surface.GetVertexAccessor("POSITION"))?.Count ?? 0));

    private static string NameOf(Node node) => string.IsNullOrEmpty(node.Name) ? $"Node{node.LogicalIndex}" : node.Name;

    private Mesh? ReadMesh(Node node, Node[] pieces)
    {
        var own = node.Mesh is { } mesh ? ReadMesh(mesh, NameOf(node)) : null;
        if (pieces.Length == 0) return own;
        var all = new List<(Mesh, Matrix4x4)>();
        if (own is not null) all.Add((own, Matrix4x4.Identity));
        foreach (var piece in pieces)
            if (ReadMesh(piece.Mesh, NameOf(node)) is { } surface) all.Add((surface, Mirror.Matrix(piece.LocalMatrix)));
        return all.Count == 0 ? null : Shape.Join(NameOf(node), all);
    }

    private Mesh? ReadMesh(GltfMesh mesh, string name)
    {
        if (!meshes.TryGetValue(mesh, out var known)) meshes[mesh] = known = ModelSurface.Read(mesh, name, materials, fileLength);
        return known;
    }

    private ModelSkin ReadSkin(Skin skin)
    {
        if (!skins.TryGetValue(skin, out var known))
            skins[skin] = known = new(new int[skin.JointsCount], [.. skin.InverseBindMatrices.Select(Mirror.Matrix)]);
        return known;
    }

    // A skin may stand before its joints, so these are filled in when all parts are known.
    private void ReadJoints(Skin skin, int[] joints)
    {
        for (var i = 0; i < joints.Length; i++)
            if (!placeOf.TryGetValue(skin.Joints[i].LogicalIndex, out joints[i])) throw new InvalidDataException("a joint is not part of the scene");
    }

    private AnimationClip ReadClip(GltfAnimation animation)
    {
        var tracks = new List<ClipTrack>();
        foreach (var channel in animation.Channels)
        {
            if (channel.TargetNode is not { } node || !placeOf.TryGetValue(node.LogicalIndex, out var place)) continue;
            var (target, way) = TargetOf(place);
            switch (channel.TargetNodePath)
            {
                case PropertyPath.translation:
                    Add("at", ReadCurve(channel.GetTranslationSampler(), v => new(Mirror.Point(v), 0)));
                    break;
                case PropertyPath.rotation:
                    Add("rotation", ReadCurve(channel.GetRotationSampler(), q => Mirror.Rotation(q).AsVector4(), turns: true));
                    break;
                case PropertyPath.scale:
                    Add("scale", ReadCurve(channel.GetScaleSampler(), v => new(v, 0)));
                    break;
            }

            void Add(string member, Curve curve) => tracks.Add(new() { Target = target, Way = way, Member = member, Curve = curve });
        }
        return new() { Name = animation.Name ?? $"Clip{animation.LogicalIndex}", Tracks = tracks };
    }

    private static Curve ReadCurve<T>(IAnimationSampler<T> sampler, Func<T, Vector4> convert, bool turns = false)
    {
        var shape = turns ? CurveShape.Turn : CurveShape.Line;
        (float Time, T Value)[] keys;
        if (sampler.InterpolationMode == AnimationInterpolationMode.CUBICSPLINE)
        {
            // Bent between its keys: straight pieces of a thirtieth of a second follow it closely enough, and so many however slow it is.
            var bent = sampler.CreateCurveSampler(true);
            var times = sampler.GetCubicKeys().Select(key => key.Item1).ToArray();
            keys = [.. times.Zip(times.Skip(1)).SelectMany(static piece => Between(piece.First, piece.Second)).Append(times[^1]).Select(time => (time, bent.GetPoint(time)))];
        }
        else
        {
            keys = [.. sampler.GetLinearKeys()];
            if (sampler.InterpolationMode == AnimationInterpolationMode.STEP) shape = CurveShape.Step;
        }
        return new([.. keys.Select(key => key.Time)], [.. keys.Select(key => convert(key.Value))], shape);
    }

    private static IEnumerable<float> Between(float from, float to)
    {
        var pieces = (int)Math.Clamp(Math.Ceiling((to - from) * 30), 1, MostPieces);
        return Enumerable.Range(0, pieces).Select(i => from + (to - from) * i / pieces);
    }

    /// <summary>
    /// The name alone finds a part wherever an author has hung it; only a name used twice needs the whole path. Many programs call
    /// all bolts of a machine alike, so that the path has to say which of them it leads through.
    /// </summary>
    private (string Target, (string, int)[]? Way) TargetOf(int place)
    {
        var top = nodes.Count(node => node.Parent < 0) == 1 ? 0 : -1;
        if (place == top) return ("", null);
        if (nodes.Count(other => other.Name == nodes[place].Name) == 1) return (nodes[place].Name, null);
        var way = new List<(string Name, int)>();
        for (var at = place; at > top; at = nodes[at].Parent) way.Insert(0, (nodes[at].Name, numbers[at]));
        return (string.Join('/', way.Select(static step => step.Name)), [.. way]);
    }
}
