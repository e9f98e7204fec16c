using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Engine.Scenes;
using Silk.NET.OpenGL;

namespace Engine.Rendering;

/// <summary>One call to the card, with everything that must be set for it.</summary>
internal struct DrawItem
{
    public MaterialState State;
    public Rows Model;
    public uint Array;

    /// <summary>Tells meshes apart; the card gives the name of a deleted array to the next one.</summary>
    public int Mesh;

    /// <summary>None for what was put into the stream.</summary>
    public CardMesh? Shape;
    public DrawElementsType IndexType;
    public int First, Count;

    /// <summary>Where its joints lie in the list's bones; -1 without.</summary>
    public int Bones;

    /// <summary>A piece of interface instead of a surface.</summary>
    public QuadBatch? Quads;
    public bool Mirrored, InFront;

    /// <summary>Where it is in the world.</summary>
    public Bounds Box;

    /// <summary>The first three rows of the matrix that takes its corners into the world.</summary>
    [InlineArray(3)]
    public struct Rows { private Vector4 first; }
}

/// <summary>What one view draws, put into the order that is right for blending and quick for the card.</summary>
internal sealed partial class DrawList
{
    private DrawItem[] items = new DrawItem[256];
    private ulong[] keys = new ulong[256];
    private int[] order = new int[256];

    public readonly VertexStream Stream = new();
    public readonly List<Vector4> Bones = [];

    public int Count { get; private set; }

    /// <summary>How many of the first items, once sorted, are solid.</summary>
    public int SolidCount { get; private set; }

    /// <summary>How many come before those that show over everything.</summary>
    public int CoveredCount { get; private set; }
    public bool HasFront => CoveredCount < Count;

    private Vector3 eye;

    public void Begin(in CameraView view)
    {
        eye = view.Eye;
        (Count, SolidCount) = (0, 0);
        Stream.Clear();
        Bones.Clear();
    }

    public ref readonly DrawItem this[int place] => ref items[order[place]];

    public void Add(Renderer from, CardMesh mesh, MeshPart part, MaterialState state, in Matrix4x4 toWorld, in Bounds bounds, int bones = -1)
    {
        if (state.Invisible) return;
        ref var item = ref Next(from, state, bounds, mesh.Number);
        var m = toWorld;
        item.Model[0] = new(m.M11, m.M21, m.M31, m.M41);
        item.Model[1] = new(m.M12, m.M22, m.M32, m.M42);
        item.Model[2] = new(m.M13, m.M23, m.M33, m.M43);
        item.Mirrored = Vector3.Dot(new(m.M11, m.M12, m.M13), Vector3.Cross(new(m.M21, m.M22, m.M23), new(m.M31, m.M32, m.M33))) < 0;
        (item.Array, item.Mesh, item.Shape, item.IndexType) = (mesh.Array, mesh.Number, mesh, mesh.IndexType);
        (item.First, item.Count, item.Bones) = (part.Start * mesh.IndexSize, part.Count, bones);
    }

    /// <summary>Adds what was put into the stream since the given index; its corners stand in the world already.</summary>
    public void AddStreamed(Renderer from, int firstIndex, MaterialState state, in Bounds bounds)
    {
        if (Stream.IndexCount == firstIndex || state.Invisible) return;
        ref var item = ref Next(from, state, bounds, 0);
        (item.Model[0], item.Model[1], item.Model[2]) = (Vector4.UnitX, Vector4.UnitY, Vector4.UnitZ);
        (item.Array, item.Mesh, item.Shape, item.IndexType) = (0, 0, null, DrawElementsType.UnsignedInt);
        (item.First, item.Count, item.Bones) = (firstIndex * 4, Stream.IndexCount - firstIndex, -1);
    }

    /// <summary>Adds a piece of interface that hangs in the world.</summary>
    public void Add(QuadBatch batch)
    {
        var key = Key(true, batch.AlwaysInFront, SortingLayers.Number(batch.SortingLayer), batch.Order, 3000, batch.Row?.Canvas ?? batch.Bounds, 0);
        // The last bits of the distance are less than anybody sees.
        if (batch.Row is { } row) key = key & ~0x3FFUL | (uint)Math.Min(row.Place, 0x3FF);
        ref var item = ref Next(key);
        (item.Quads, item.InFront, item.Box) = (batch, batch.AlwaysInFront, batch.Bounds);
    }

    public void Sort()
    {
        Array.Sort(keys, order, 0, Count);
        while (SolidCount < Count && keys[SolidCount] >> 62 == 0) SolidCount++;
        PutInOrder();
        CoveredCount = SolidCount;
        while (CoveredCount < Count && keys[CoveredCount] >> 62 == 1) CoveredCount++;
    }

    /// <summary>Tells whether the first items of two lists would look the same.</summary>
    /// <param name="shape">Only where they are counts, as for maps.</param>
    public int Hash(int count, bool shape = false)
    {
        var hash = new HashCode();
        MaterialState? state = null;
        for (var i = 0; i < count; i++)
        {
            ref readonly var item = ref this[i];
            if (item.Quads is { } quads) { hash.Add(quads.Hash()); continue; }
            if (item.State != state) hash.Add(LookOf(state = item.State, shape));
            hash.AddBytes(MemoryMarshal.AsBytes(new ReadOnlySpan<DrawItem.Rows>(in item.Model)));
            hash.Add((long)item.Mesh << 32 | (uint)item.First);
        }
        hash.AddBytes(MemoryMarshal.AsBytes(CollectionsMarshal.AsSpan(Bones)));
        hash.AddBytes(Stream.Bytes);
        return hash.ToHashCode();
    }

    /// <summary>Notes each of the first items by its look.</summary>
    public void Tell(DrawnThings things, int count, bool shape)
    {
        MaterialState? state = null;
        var stateLook = 0;
        // Whose figure or smoke has changed is not worth knowing.
        var all = new HashCode();
        all.AddBytes(MemoryMarshal.AsBytes(CollectionsMarshal.AsSpan(Bones)));
        all.AddBytes(Stream.Bytes);
        var moving = all.ToHashCode();
        for (var i = 0; i < count; i++)
        {
            ref readonly var item = ref this[i];
            var look = new HashCode();
            // Among things that can be seen through, a new order is a new picture.
            if (i >= SolidCount) look.Add(keys[i]);
            if (item.Quads is { } quads) look.Add(quads.Hash());
            else
            {
                if (item.State != state) stateLook = LookOf(state = item.State, shape);
                look.Add(stateLook);
                look.AddBytes(MemoryMarshal.AsBytes(new ReadOnlySpan<DrawItem.Rows>(in item.Model)));
                look.Add((long)item.Mesh << 32 | (uint)item.First);
                if (item.Bones >= 0 || item.Array == 0) look.Add(moving);
            }
            things.Add(Remember(i, look.ToHashCode()), item.Box);
        }
    }

    /// <summary>A lamp that blinks throws no other shade.</summary>
    private static int LookOf(MaterialState state, bool shape) => shape && !state.Features.HasFlag(ShaderFeatures.AlphaTest) ? 0 : state.Hash();

    private ref DrawItem Next(Renderer from, MaterialState state, in Bounds bounds, int mesh)
    {
        var late = state.Blended || state.Queue > 2500;
        // Same program, then same material, then same mesh: the card changes its settings as seldom as can be.
        var same = ((ulong)state.Features & 0xFFFF) << 32 | ((ulong)state.Number & 0xFFFF) << 16 | (ushort)mesh;
        // To the processor, pixels cost most: near things first hide what lies behind them, in steps of a fifth of the
        // distance, within which settings count. What the eye stands in is a room, and comes last.
        if (Card.IsSoftware && !late)
        {
            var distance = DistanceTo(bounds);
            same = (ulong)(BitConverter.SingleToUInt32Bits(distance > 0 ? distance : float.MaxValue) >> 21) << 32 | same & 0xFFFFFFFF;
        }
        ref var item = ref Next(Key(late, from.AlwaysInFront, from.LayerNumber, from.SortingOrder, state.Queue, bounds, same));
        (item.State, item.Quads, item.InFront, item.Box) = (state, null, from.AlwaysInFront, bounds);
        return ref item;
    }

    private ref DrawItem Next(ulong key)
    {
        if (Count == items.Length)
        {
            Array.Resize(ref items, Count * 2);
            Array.Resize(ref keys, Count * 2);
            Array.Resize(ref order, Count * 2);
        }
        keys[Count] = key;
        order[Count] = Count;
        return ref items[Count++];
    }

    /// <summary>
    /// From the highest bit down. Solid: 0, queue (13), what is alike (48). Transparent: 1, or 2 in front of all,
    /// sorting layer (2), sorting order (15), queue (13), far before near (32).
    /// </summary>
    private ulong Key(bool late, bool inFront, int layer, int sorting, int queue, in Bounds bounds, ulong alike)
    {
        var queueBits = (ulong)Math.Clamp(queue, 0, 8191);
        if (!late && !inFront) return queueBits << 48 | alike;
        var farFirst = ~BitConverter.SingleToUInt32Bits(DistanceTo(bounds));
        return (inFront ? 2UL : 1UL) << 62 | (ulong)(layer & 3) << 60 | (ulong)(Math.Clamp(sorting, -16384, 16383) + 16384) << 45 | queueBits << 32 | farFirst;
    }

    /// <summary>To the nearest point of the box: liquid is farther away than the glass around it.</summary>
    private float DistanceTo(in Bounds bounds) => Vector3.Distance(eye, Vector3.Clamp(eye, bounds.Min, bounds.Max));
}
