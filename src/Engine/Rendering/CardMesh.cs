/*
 * Copies a Mesh into card buffers and keeps what is needed to draw it. CardMesh.Of hands out the
 * copy remembered in the mesh's OnCard, or runs the constructor when there is none or its context
 * is gone. The constructor packs the corners into one buffer, bone shares if present into a second
 * and the indices into a third, while one vertex array records how they are read. It speaks to the
 * card, so a context must be open.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using Engine.Base;
using Silk.NET.OpenGL;

namespace Engine.Rendering;

/// <summary>One corner as the card reads it.</summary>
[StructLayout(LayoutKind.Sequential)]
internal struct Vertex
{
    public Vector3 Position;
    public Vector3 Normal;
    public Vector2 Place;
    public Vector4 Color;

    /// <summary>Tells the card where in a corner each value lies.</summary>
    public static unsafe void Describe(GL gl)
    {
        // Offsets follow the order of the fields, four bytes a float: 0, 12, 24 and 32, with 48
        // from corner to corner. Moving or adding a field means changing them here too.
        var size = (uint)sizeof(Vertex);
        gl.EnableVertexAttribArray(0);
        gl.VertexAttribPointer(0, 3, VertexAttribPointerType.Float, false, size, (void*)0);
        gl.EnableVertexAttribArray(1);
        gl.VertexAttribPointer(1, 3, VertexAttribPointerType.Float, false, size, (void*)12);
        gl.EnableVertexAttribArray(2);
        gl.VertexAttribPointer(2, 2, VertexAttribPointerType.Float, false, size, (void*)24);
        gl.EnableVertexAttribArray(3);
        gl.VertexAttribPointer(3, 4, VertexAttribPointerType.Float, false, size, (void*)32);
    }
}

/// <summary>A mesh on the card.</summary>
internal sealed class CardMesh
{
    private readonly CardObject array, corners, triangles;
    private readonly CardObject? bones;

    /// <summary>
    /// Counts on across contexts, so a mesh brought to the card again gets a new number; the first
    /// is 1.
    /// </summary>
    private static int lastNumber;

    public int Number { get; } = ++lastNumber;
    public uint Array => array.Id;
    public DrawElementsType IndexType { get; }
    public int IndexSize => IndexType == DrawElementsType.UnsignedShort ? 2 : 4;

    /// <summary>False once the window that it was made for is gone.</summary>
    public bool IsCurrent => array.IsCurrent;

    /// <summary>Whether one can see none of its inside from anywhere. Found out beside the frames when first asked: until then, no.</summary>
    public bool IsClosed => (closed ??= Cores.InTurn(() => Closed.Is(mesh))) is { IsCompletedSuccessfully: true, Result: true };

    private readonly Mesh mesh;
    /// <summary>
    /// Kept so that the search starts only once for each CardMesh; if it fails, IsClosed stays
    /// false.
    /// </summary>
    private Task<bool>? closed;

    /// <summary>The mesh on the card, brought there when first asked for.</summary>
    public static CardMesh Of(Mesh mesh) => mesh.OnCard is { array.IsCurrent: true } known ? known : mesh.OnCard = new(mesh);

    private unsafe CardMesh(Mesh mesh)
    {
        this.mesh = mesh;
        var gl = Card.Gl;
        array = Card.Create(CardObjectKind.VertexArray);
        corners = Card.Create(CardObjectKind.Buffer);
        triangles = Card.Create(CardObjectKind.Buffer);
        // Must come before the buffers are filled: the attribute pointers and the index buffer are
        // recorded in the array bound at that time.
        gl.BindVertexArray(array.Id);

        var count = mesh.Positions.Length;
        var normals = mesh.Normals ?? Normals.Of(mesh.Positions, mesh.Indices);
        var vertices = new Vertex[count];
        for (var i = 0; i < count; i++)
            vertices[i] = new()
            {
                Position = mesh.Positions[i],
                Normal = normals[i],
                Place = mesh.Uvs is { } uvs ? uvs[i] : default,
                Color = mesh.Colors is { } colors ? colors[i] : Vector4.One,
            };
        Fill<Vertex>(BufferTargetARB.ArrayBuffer, corners, vertices);
        Vertex.Describe(gl);

        if (mesh.BoneIndices is { } indices && mesh.BoneWeights is { } weights)
        {
            bones = Card.Create(CardObjectKind.Buffer);
            var skin = new BoneShares[count];
            for (var i = 0; i < count; i++) skin[i] = new(indices[i], weights[i]);
            Fill<BoneShares>(BufferTargetARB.ArrayBuffer, bones, skin);
            gl.EnableVertexAttribArray(4);
            gl.VertexAttribIPointer(4, 4, VertexAttribIType.UnsignedByte, (uint)sizeof(BoneShares), (void*)0);
            gl.EnableVertexAttribArray(5);
            gl.VertexAttribPointer(5, 4, VertexAttribPointerType.Float, false, (uint)sizeof(BoneShares), (void*)4);
        }

        // With 65535 corners the highest index is 65534, which still fits into two bytes.
        if (count <= ushort.MaxValue)
        {
            IndexType = DrawElementsType.UnsignedShort;
            var shorts = new ushort[mesh.Indices.Length];
            for (var i = 0; i < shorts.Length; i++) shorts[i] = (ushort)mesh.Indices[i];
            Fill<ushort>(BufferTargetARB.ElementArrayBuffer, triangles, shorts);
        }
        else
        {
            IndexType = DrawElementsType.UnsignedInt;
            Fill<int>(BufferTargetARB.ElementArrayBuffer, triangles, mesh.Indices);
        }
        // Unbinds the array, so that an index buffer bound later does not replace this one in it.
        gl.BindVertexArray(0);
    }

    private static unsafe void Fill<T>(BufferTargetARB target, CardObject buffer, ReadOnlySpan<T> data) where T : unmanaged
    {
        Card.Gl.BindBuffer(target, buffer.Id);
        fixed (T* first = data) Card.Gl.BufferData(target, (nuint)(data.Length * sizeof(T)), first, BufferUsageARB.StaticDraw);
    }

    [StructLayout(LayoutKind.Sequential)]
    private readonly struct BoneShares
    {
        private readonly uint bones;
        private readonly Vector4 shares;

        public BoneShares(Vector4 bones, Vector4 shares)
        {
            // Packs one number into each byte, the first lowest: bones 1, 2, 0, 0 become 1 + 2 *
            // 256 = 513. Clamping keeps a number outside the range from spilling into its
            // neighbours.
            for (var i = 0; i < 4; i++) this.bones |= (uint)Math.Clamp((int)bones[i], 0, ShaderProgram.MaxBones - 1) << (i * 8);
            var sum = shares.X + shares.Y + shares.Z + shares.W;
            // Makes the shares add up to 1: 2, 1, 1, 0 become 0.5, 0.25, 0.25, 0. Without a
            // positive sum the first bone takes all, which avoids dividing by zero.
            this.shares = sum > 0 ? shares / sum : Vector4.UnitX;
        }
    }
}
