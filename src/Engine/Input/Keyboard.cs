namespace Engine.Input;

/// <summary>
/// The keys, as they were when the frame began. While a text field has the focus, no key but a raw one is seen; nor is a
/// key that somebody uses, until it is let go.
/// </summary>
public static class Keyboard
{
    internal static readonly Switches Keys = new(Enum.GetValues<Key>().Length);
    private static readonly List<Key> TypedKeys = [];
    private static readonly HashSet<Key> Used = [];

    /// <summary>What the keyboard speaks to, if anything; the interface says so.</summary>
    internal static Func<object?> Listener { get; set; } = static () => null;

    /// <summary>Whether somebody is typing a text, so that keys mean letters.</summary>
    public static bool IsTyping => Listener() is ITextTarget;

    public static bool Held(Key key) => IsFree(key) && HeldRaw(key);

    /// <summary>Went down in this frame.</summary>
    public static bool Pressed(Key key) => IsFree(key) && PressedRaw(key);

    public static bool Released(Key key) => IsFree(key) && ReleasedRaw(key);

    /// <summary>Whoever acts on a key says so: from now on all others see it at rest until it is let go.</summary>
    public static void Use(Key key) => Used.Add(key);

    public static bool HeldRaw(Key key) => Keys.Held((int)key);
    public static bool PressedRaw(Key key) => Keys.Pressed((int)key);
    public static bool ReleasedRaw(Key key) => Keys.Released((int)key);

    public static bool Ctrl => HeldRaw(Key.LeftCtrl) || HeldRaw(Key.RightCtrl);
    public static bool Shift => HeldRaw(Key.LeftShift) || HeldRaw(Key.RightShift);
    public static bool Alt => HeldRaw(Key.LeftAlt) || HeldRaw(Key.RightAlt);

    /// <summary>The keys that were struck in this frame in their order, with the repetitions of held ones: for editing texts and moving the focus.</summary>
    public static IReadOnlyList<Key> Struck => TypedKeys;

    private static bool IsFree(Key key) => !IsTyping && !Used.Contains(key);

    internal static bool HasStruck(Predicate<Key> kind) => TypedKeys.Exists(kind);

    internal static void Strike(Key key) => TypedKeys.Add(key);

    internal static void BeginFrame()
    {
        Used.RemoveWhere(static key => !HeldRaw(key));
        Keys.BeginFrame();
        TypedKeys.Clear();
    }

    internal static void Reset()
    {
        Keys.Clear();
        TypedKeys.Clear();
        Used.Clear();
    }
}
