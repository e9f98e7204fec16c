using System.Numerics;
using System.Runtime.InteropServices;
using Silk.NET.OpenGL;

namespace Engine.Rendering;

/// <summary>Shapes that are new in every picture, such as lines and particles: gathered here, sent to the card in one go.</summary>
internal sealed class VertexStream
{
    private Vertex[] vertices = new Vertex[1024];
    private int[] indices = new int[1536];
    private CardObject? array, corners, triangles;

    public int VertexCount { get; private set; }
    public int IndexCount { get; private set; }
    public uint Array => array!.Id;

    /// <summary>All that the corners say, to compare it.</summary>
    public ReadOnlySpan<byte> Bytes => MemoryMarshal.AsBytes(vertices.AsSpan(0, VertexCount));

    public void Clear() => (VertexCount, IndexCount) = (0, 0);

    public int Add(in Vertex vertex)
    {
        if (VertexCount == vertices.Length) System.Array.Resize(ref vertices, VertexCount * 2);
        vertices[VertexCount] = vertex;
        return VertexCount++;
    }

    public void AddTriangle(int a, int b, int c)
    {
        if (IndexCount + 3 > indices.Length) System.Array.Resize(ref indices, indices.Length * 2);
        (indices[IndexCount], indices[IndexCount + 1], indices[IndexCount + 2]) = (a, b, c);
        IndexCount += 3;
    }

    /// <summary>A flat picture with its corners at the centre plus and minus the two half sides.</summary>
    public void AddQuad(Vector3 center, Vector3 halfRight, Vector3 halfUp, Vector3 normal, Vector4 color)
    {
        var first = VertexCount;
        Add(new() { Position = center - halfRight + halfUp, Normal = normal, Place = new(0, 0), Color = color });
        Add(new() { Position = center + halfRight + halfUp, Normal = normal, Place = new(1, 0), Color = color });
        Add(new() { Position = center + halfRight - halfUp, Normal = normal, Place = new(1, 1), Color = color });
        Add(new() { Position = center - halfRight - halfUp, Normal = normal, Place = new(0, 1), Color = color });
        AddTriangle(first, first + 1, first + 2);
        AddTriangle(first, first + 2, first + 3);
    }

    /// <summary>Brings what was gathered to the card.</summary>
    public unsafe void Send()
    {
        if (IndexCount == 0) return;
        var gl = Card.Gl;
        var fresh = array is not { IsCurrent: true };
        if (fresh)
        {
            array = Card.Create(CardObjectKind.VertexArray);
            corners = Card.Create(CardObjectKind.Buffer);
            triangles = Card.Create(CardObjectKind.Buffer);
        }
        gl.BindVertexArray(array!.Id);
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, corners!.Id);
        gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, triangles!.Id);
        fixed (Vertex* first = vertices) gl.BufferData(BufferTargetARB.ArrayBuffer, (nuint)(VertexCount * sizeof(Vertex)), first, BufferUsageARB.StreamDraw);
        fixed (int* first = indices) gl.BufferData(BufferTargetARB.ElementArrayBuffer, (nuint)(IndexCount * 4), first, BufferUsageARB.StreamDraw);
        if (fresh) Vertex.Describe(gl);
    }
}
