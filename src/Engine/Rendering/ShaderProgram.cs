using System.Numerics;
using System.Security.Cryptography;
using System.Text;
using Engine.Base;
using Silk.NET.OpenGL;

namespace Engine.Rendering;

/// <summary>A program on the card, made of the GLSL files in Shaders.</summary>
internal sealed class ShaderProgram
{
    /// <summary>Names of the texture slots, the same in every program.</summary>
    private static readonly string[] Samplers = ["baseMap", "surfaceMap", "normalMap", "emissionMap", "occlusionMap", "shadowMap", "maskMap", "heightMap", "sceneThen", "sceneNow", "notes"];
    public const int ShadowSlot = 5, MaskSlot = 6, HeightSlot = 7, SceneThenSlot = 8, SceneNowSlot = 9, NotesSlot = 10, MaxBones = 256;

    private static readonly Dictionary<(ShaderFeatures, int), ShaderProgram> Surfaces = [];
    private static readonly Dictionary<(string, int), ShaderProgram> Others = [];

    private readonly CardObject program;
    private readonly Dictionary<string, int> places = [];

    public readonly int Model, Material;
    public readonly bool IsSkinned;

    /// <summary>The program that draws surfaces with these features.</summary>
    /// <param name="way">
    /// How it is used. Where the processor draws, the driver compiles a program for each way, 100 milliseconds and more, and keeps
    /// that from start to start; but of one program it finds only the first way again. So each way has its own.
    /// </param>
    public static ShaderProgram Surface(ShaderFeatures features, int way)
    {
        if (!Card.IsSoftware) way = 0;
        if (!Surfaces.TryGetValue((features, way), out var known)) Surfaces[(features, way)] = known = new(features.HasFlag(ShaderFeatures.FromNotes) ? "screen" : "surface", "surface", Defines(features));
        return known;
    }

    /// <summary>A program by the names of its two files, parted by a space where they differ.</summary>
    public static ShaderProgram Of(string name, int way = 0)
    {
        if (!Card.IsSoftware) way = 0;
        if (Others.TryGetValue((name, way), out var known)) return known;
        var blank = name.IndexOf(' ');
        return Others[(name, way)] = blank < 0 ? new(name, name, "") : new(name[..blank], name[(blank + 1)..], "");
    }

    /// <summary>How many there are for surfaces.</summary>
    public static int Count => Surfaces.Count;

    public static void Reset()
    {
        Surfaces.Clear();
        Others.Clear();
    }

    private ShaderProgram(string vertex, string fragment, string defines)
    {
        var gl = Card.Gl;
        program = Card.Create(CardObjectKind.Program);
        uint[] shaders = [Compile(ShaderType.VertexShader, $"{vertex}.vert.glsl", defines), Compile(ShaderType.FragmentShader, $"{fragment}.frag.glsl", defines)];
        foreach (var shader in shaders) gl.AttachShader(program.Id, shader);
        gl.LinkProgram(program.Id);
        foreach (var shader in shaders)
        {
            gl.DetachShader(program.Id, shader);
            gl.DeleteShader(shader);
        }
        if (gl.GetProgram(program.Id, ProgramPropertyARB.LinkStatus) == 0)
            Log.Error($"The shader {vertex} {fragment} cannot be linked: {gl.GetProgramInfoLog(program.Id)}");
        Use();
        for (var slot = 0; slot < Samplers.Length; slot++)
            if (gl.GetUniformLocation(program.Id, Samplers[slot]) is >= 0 and var place) gl.Uniform1(place, slot);
        BindBlock("Frame", 0);
        BindBlock("Bones", 1);
        Model = Place("model");
        Material = Place("material");
        IsSkinned = defines.Contains("SKINNED");
    }

    /// <summary>Draws the whole picture, or a part of it, with the program in use, over whatever is there.</summary>
    public static void Fill(Area? only = null)
    {
        var gl = Card.Gl;
        Card.Limit(only);
        gl.Disable(EnableCap.DepthTest);
        gl.Disable(EnableCap.CullFace);
        gl.Disable(EnableCap.Blend);
        Card.BindEmptyArray();
        gl.DrawArrays(PrimitiveType.Triangles, 0, 3);
        Card.Limit(null);
    }

    public void Use() => Card.Gl.UseProgram(program.Id);

    public unsafe void Set(string name, in Vector4 value) => Card.Gl.Uniform4(Place(name), value.X, value.Y, value.Z, value.W);

    public unsafe void Set(string name, in Matrix4x4 value)
    {
        fixed (Matrix4x4* first = &value) Card.Gl.UniformMatrix4(Place(name), 1, false, (float*)first);
    }

    private int Place(string name)
    {
        if (!places.TryGetValue(name, out var place)) places[name] = place = Card.Gl.GetUniformLocation(program.Id, name);
        return place;
    }

    private void BindBlock(string name, uint place)
    {
        var block = Card.Gl.GetUniformBlockIndex(program.Id, name);
        if (block != uint.MaxValue) Card.Gl.UniformBlockBinding(program.Id, block, place);
    }

    private static uint Compile(ShaderType type, string file, string defines)
    {
        var gl = Card.Gl;
        var shader = gl.CreateShader(type);
        gl.ShaderSource(shader, $"#version 330 core\n#define MAX_BONES {MaxBones}\n{defines}{Source("frame.glsl")}{Source(file)}");
        gl.CompileShader(shader);
        if (gl.GetShader(shader, ShaderParameterName.CompileStatus) == 0) Log.Error($"The shader {file} cannot be compiled: {gl.GetShaderInfoLog(shader)}");
        return shader;
    }

    /// <summary>Differs when anything in the files does.</summary>
    public static string Sources
    {
        get
        {
            var files = typeof(ShaderProgram).Assembly.GetManifestResourceNames().Where(static name => name.EndsWith(".glsl")).Order();
            return Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(string.Concat(files.Select(Source)))));
        }
    }

    private static string Source(string file)
    {
        using var stream = typeof(ShaderProgram).Assembly.GetManifestResourceStream(file) ?? throw new FileNotFoundException(file);
        return new StreamReader(stream).ReadToEnd();
    }

    /// <summary>MetallicGlossMap becomes "#define METALLIC_GLOSS_MAP".</summary>
    private static string Defines(ShaderFeatures features)
    {
        var text = new StringBuilder();
        foreach (var feature in Enum.GetValues<ShaderFeatures>())
        {
            if (feature == ShaderFeatures.None || !features.HasFlag(feature)) continue;
            text.Append("#define ");
            var name = feature.ToString();
            for (var i = 0; i < name.Length; i++)
            {
                if (i > 0 && char.IsUpper(name[i])) text.Append('_');
                text.Append(char.ToUpperInvariant(name[i]));
            }
            text.Append('\n');
        }
        return text.ToString();
    }
}
