using System.Numerics;
using Engine.Base;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>
/// The root of a piece of interface. On the screen its units are scaled to the window, and world positions of what is
/// on it are real pixels; in the world it stands where its object stands, seen from behind its forward axis. One inside
/// another keeps the windows below it to its own rectangle.
/// </summary>
public sealed class Canvas : Component
{
    private bool hangsItself, isStrangers;

    /// <summary>Hangs in the scene instead of lying on the screen. Can be changed at any time. One inside another goes with it.</summary>
    [Authored]
    public bool InWorld
    {
        get => hangsItself || Owner != null && Owner.Parent != null && Owner.Parent.GetAbove<Canvas>() is { InWorld: true };
        set { hangsItself = value; Rect.StructureVersion++; }
    }

    /// <summary>In the world: no thing hides it or takes its clicks, however near, and pictures that cameras take of the scene do not show it. One inside another goes with it.</summary>
    [Authored]
    public bool AlwaysInFront
    {
        get => field || !hangsItself && Owner != null && Owner.Parent != null && Owner.Parent.GetAbove<Canvas>() is { AlwaysInFront: true };
        set;
    }

    /// <summary>The size that the interface was designed for; the screen shows at least this many units.</summary>
    [Authored] public Vector2 ReferenceSize { get; set; } = new(1920, 1080);

    /// <summary>Pixels a unit, whatever the screen's size; 0 works it out from the reference size.</summary>
    [Authored] public float FixedFactor { get; set; }

    /// <summary>What a bundle brings lies below this: in front of all stands what the program itself asks.</summary>
    public const int EndOfContent = 99;

    /// <summary>What a stranger's bundle brings lies below this: the way out and its name stay in sight, or it could pass for a page of the program.</summary>
    public const int EndOfStrangers = 19;

    /// <summary>Canvases with higher numbers lie in front.</summary>
    [Authored] public int Order { get => Owner != null && Owner.Origin.Length > 0 ? Math.Min(Wanted, (isStrangers ? EndOfStrangers : EndOfContent) - 1) : Wanted; set => Wanted = value; }

    /// <summary>The number that it was given, which decides between two that would lie higher than they may.</summary>
    internal int Wanted { get; private set { field = value; Rect.StructureVersion++; } }

    /// <summary>A canvas inside another one is ordered by its own number instead of lying where it stands in the tree.</summary>
    [Authored] public bool OwnOrder { get; set { field = value; Rect.StructureVersion++; } }

    /// <summary>Pixels a unit.</summary>
    public float Factor => InWorld ? 1 : FixedFactor > 0 ? FixedFactor
        : MathF.Min(Screen.Width / ReferenceSize.X, Screen.Height / ReferenceSize.Y);

    /// <summary>The windows that stand on it, from back to front, wherever below it they hang.</summary>
    internal readonly List<Window> Windows = [];

    /// <summary>Whether it is drawn apart from whatever it may hang in.</summary>
    internal bool StandsAlone => OwnOrder || hangsItself || Owner.Parent == null || Owner.Parent.GetAbove<Canvas>() == null;

    /// <summary>Counts every canvas that has come into sight, for those who treat new ones.</summary>
    public static int Appeared { get; private set; }

    /// <summary>The size of the screen in units of the interface.</summary>
    public Vector2 UnitsOnScreen => Screen.Size / MathF.Min(Screen.Width / ReferenceSize.X, Screen.Height / ReferenceSize.Y);

    protected internal override void OnWake()
    {
        isStrangers = !Fence.IsFree(Owner.Origin);
        Fit();
    }

    protected internal override void OnEnable()
    {
        Appeared++;
        // What a scene brings whole changes nothing later that would lay it out.
        if (Owner.Driver is Rect rect) Layouts.MarkDirty(rect);
    }

    /// <summary>What it hangs from may have been moved, turned or made larger.</summary>
    internal void StayOnScreen()
    {
        if (InWorld || Owner.Parent == null || Owner.Driver is not Rect rect || Owner.Parent.GetAbove<Canvas>() != null) return;
        var place = new Vector3(Screen.Size * rect.Pivot, 0);
        if (Vector3.DistanceSquared(Owner.Position, place) > 0.01f || MathF.Abs(Owner.WorldScale.X - Factor) > 1e-3f || MathF.Abs(Owner.Rotation.W) < 0.99999f) Fit();
    }

    /// <summary>Brings a canvas on the screen to the screen's present size.</summary>
    internal void Fit()
    {
        if (InWorld || Owner.Driver is not Rect rect || Owner.Parent != null && Owner.Parent.GetAbove<Canvas>() != null) return;
        var factor = Factor;
        (rect.AnchorMin, rect.AnchorMax) = (new(0.5f), new(0.5f));
        rect.SizeDelta = Screen.Size / factor;
        Owner.Rotation = Quaternion.Identity;
        Owner.Position = new(Screen.Size * rect.Pivot, 0);
        var above = Owner.Parent != null ? Owner.Parent.WorldScale : Vector3.One;
        Owner.LocalScale = new Vector3(factor) / above;
    }
}
