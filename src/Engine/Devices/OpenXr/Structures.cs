using System.Numerics;
using System.Runtime.CompilerServices;

namespace Engine.Devices.OpenXr;

// What runtimes read and write, byte for byte. Each begins with its kind; handles and paths are numbers of 64 bits, truth is a number of 32.

/// <summary>What a structure is, and a pointer to one that extends it.</summary>
internal readonly struct Kind(int number, nint next = 0)
{
    public readonly int Number = number;
    private readonly nint next = next;
}

/// <summary>Metres in a right-handed space with y up, seen along -z.</summary>
internal struct Pose()
{
    public Quaternion Rotation = Quaternion.Identity;
    public Vector3 Position;

    /// <summary>The same in the engine's left-handed space.</summary>
    public readonly Vector3 Place => new(Position.X, Position.Y, -Position.Z);
    public readonly Quaternion Turn => new(-Rotation.X, -Rotation.Y, Rotation.Z, Rotation.W);
}

/// <summary>How far an eye sees to each side, in radians: to the left and down is less than 0.</summary>
internal readonly record struct FieldOfView(float Left, float Right, float Up, float Down);

[InlineArray(64)] internal struct Text64 { private byte first; }

[InlineArray(128)] internal struct Text128 { private byte first; }

internal struct ExtensionProperties()
{
    public Kind Kind = new(2);
    public Text128 Name;
    public uint Version;
}

internal unsafe struct InstanceInfo()
{
    public Kind Kind = new(3);
    public ulong Flags;
    public Text128 Program;
    public uint ProgramVersion;
    public Text128 Engine;
    public uint EngineVersion;
    public ulong Interface = RuntimeLibrary.Version1;
    public uint LayerCount;
    public byte** Layers;
    public uint ExtensionCount;
    public byte** Extensions;
}

internal struct InstanceProperties()
{
    public Kind Kind = new(32);
    public ulong Version;
    public Text128 Name;
}

internal struct SystemInfo()
{
    public Kind Kind = new(4);
    /// <summary>Worn on the head.</summary>
    public int Form = 1;
}

internal struct GraphicsRequirements()
{
    public Kind Kind = new(1000023005);
    public ulong Lowest, Highest;
}

internal struct SessionInfo()
{
    public Kind Kind;
    public ulong Flags, System;
}

/// <summary>Extends the one above. Every system has another, but all are up to five numbers or pointers.</summary>
internal struct WindowContext
{
    public Kind Kind;
    public nint First, Second, Third, Fourth, Fifth;
}

/// <summary>Of what happened only the beginning is read, but a runtime may write all of it.</summary>
[InlineArray(4016)]
internal struct EventData
{
    private byte first;

    public static EventData Empty
    {
        get
        {
            var made = default(EventData);
            Unsafe.As<EventData, int>(ref made) = 16;
            return made;
        }
    }

    public readonly int Number => Unsafe.As<EventData, int>(ref Unsafe.AsRef(in this));

    /// <summary>When a session has changed: into which state.</summary>
    public readonly int State => Unsafe.As<byte, int>(ref Unsafe.Add(ref Unsafe.As<EventData, byte>(ref Unsafe.AsRef(in this)), 24));
}

internal struct SpaceInfo(int type)
{
    public Kind Kind = new(37);
    public int Type = type;
    public Pose Pose = new();
}

internal struct ActionSpaceInfo()
{
    public Kind Kind = new(38);
    public ulong Action, Hand;
    public Pose Pose = new();
}

internal struct SpaceLocation()
{
    public Kind Kind = new(42);
    public ulong Flags;
    public Pose Pose;

    /// <summary>Both place and turn are known. Whether they are measured or only guessed at the moment counts for nobody.</summary>
    public readonly bool IsKnown => (Flags & 3) == 3;
}

internal struct ViewSize()
{
    public Kind Kind = new(41);
    public int Width, LargestWidth, Height, LargestHeight, Samples, MostSamples;
}

internal struct ChainInfo()
{
    public Kind Kind = new(9);
    public ulong Flags;
    /// <summary>To be drawn into.</summary>
    public ulong Use = 1;
    public long Format;
    public int Samples = 1, Width, Height, Faces = 1, Layers = 1, Sizes = 1;
}

internal struct ChainImage()
{
    public Kind Kind = new(1000023004);
    public uint Texture;
}

internal struct ImageWait()
{
    public Kind Kind = new(56);
    public long Patience = long.MaxValue;
}

internal struct SessionBegin()
{
    public Kind Kind = new(10);
    /// <summary>Two eyes.</summary>
    public int Views = 2;
}

internal struct FrameState()
{
    public Kind Kind = new(44);
    /// <summary>When the eyes will see the frame, by the runtime's own clock.</summary>
    public long Time;
    public long Period;
    public uint IsSeen;
}

internal struct ViewQuestion()
{
    public Kind Kind = new(6);
    public int Views = 2;
    public long Time;
    public ulong Space;
}

internal struct ViewState()
{
    public Kind Kind = new(11);
    public ulong Flags;
}

internal struct View()
{
    public Kind Kind = new(7);
    public Pose Pose;
    public FieldOfView Field;
}

/// <summary>What one eye was shown: seen from where, how far to the sides, and in which picture.</summary>
internal struct ShownView()
{
    public Kind Kind = new(48);
    public Pose Pose;
    public FieldOfView Field;
    public ulong Chain;
    public int X, Y, Width, Height, Layer;
}

internal unsafe struct ShownWorld()
{
    public Kind Kind = new(35);
    public ulong Flags, Space;
    public uint Count = 2;
    public ShownView* Views;
}

internal unsafe struct FrameEnd()
{
    public Kind Kind = new(12);
    public long Time;
    public int Blend;
    public uint Count;
    public ShownWorld** Layers;
}
