using System.Numerics;

namespace Engine.Devices.OpenXr;

// The same for what is held in the hands.

internal struct ActionSetInfo()
{
    public Kind Kind = new(28);
    public Text64 Name;
    public Text128 Title;
    public uint Priority;
}

internal unsafe struct ActionInfo()
{
    public Kind Kind = new(29);
    public Text64 Name;
    public int Type;
    public uint HandCount;
    public ulong* Hands;
    public Text128 Title;
}

internal readonly record struct Binding(ulong Action, ulong Path);

internal unsafe struct SuggestedBindings()
{
    public Kind Kind = new(51);
    public ulong Profile;
    public uint Count;
    public Binding* Bindings;
}

internal unsafe struct AttachInfo()
{
    public Kind Kind = new(60);
    public uint Count = 1;
    public ulong* Sets;
}

internal readonly record struct ActiveSet(ulong Set, ulong Hand = 0);

internal unsafe struct SyncInfo()
{
    public Kind Kind = new(61);
    public uint Count = 1;
    public ActiveSet* Sets;
}

internal struct ActionQuestion()
{
    public Kind Kind = new(58);
    public ulong Action, Hand;
}

internal struct KeyState()
{
    public Kind Kind = new(24);
    public float Value;
    public uint HasChanged;
    public long Time;
    public uint IsActive;
}

internal struct StickState()
{
    public Kind Kind = new(25);
    public Vector2 Value;
    public uint HasChanged;
    public long Time;
    public uint IsActive;
}

internal struct HapticTarget()
{
    public Kind Kind = new(59);
    public ulong Action, Hand;
}

internal struct Vibration()
{
    public Kind Kind = new(13);
    /// <summary>In nanoseconds.</summary>
    public long Duration;
    /// <summary>0 leaves it to the device.</summary>
    public float Frequency;
    public float Strength;
}
