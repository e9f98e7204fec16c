using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Silk.NET.OpenGL;

namespace Engine.Rendering;

/// <summary>What every program of a view shares: the block of frame.glsl, value for value.</summary>
[StructLayout(LayoutKind.Sequential)]
internal struct FrameData
{
    public const int MaxLights = 8;

    public Matrix4x4 WorldToClip, WorldToShadow, WorldToMask;
    public Vector4 Eye, SunDirection, SunColor, SkyColor, HorizonColor, GroundColor, HeightPlace, HeightLook;
    public Lights LightPlace, LightColor, LightDirection;
    public Edges LightEdge;
    public int LightCount;
    private readonly int pad1, pad2, pad3;

    [InlineArray(MaxLights)]
    public struct Lights { private Vector4 first; }

    [InlineArray(MaxLights)]
    public struct Edges { private float first; }

    private static readonly CardObject?[] buffers = new CardObject?[8];
    private static int next;

    /// <summary>Hands the values to the card for all draws that follow.</summary>
    public unsafe void Use()
    {
        var gl = Card.Gl;
        // Several views in a picture take turns: writing what the card still reads would make it wait.
        ref var buffer = ref buffers[next = (next + 1) % buffers.Length];
        if (buffer is not { IsCurrent: true }) buffer = Card.Create(CardObjectKind.Buffer);
        gl.BindBufferBase(BufferTargetARB.UniformBuffer, 0, buffer.Id);
        fixed (FrameData* data = &this) gl.BufferData(BufferTargetARB.UniformBuffer, (nuint)sizeof(FrameData), data, BufferUsageARB.StreamDraw);
    }
}
