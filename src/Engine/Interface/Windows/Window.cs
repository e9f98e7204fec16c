using System.Numerics;
using Engine.Animation;
using Engine.Animation.Tweens;
using Engine.Content;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>What is seen of a window's opening and closing.</summary>
public enum WindowMotion { Fade, Shrink, FadeAndShrink }

/// <summary>What becomes of a window that has closed.</summary>
public enum ClosedWindow { Transparent, Off, Destroyed }

/// <summary>What a window is for, from back to front: one that asks lies before one that shows, whichever was pressed last.</summary>
public enum WindowRank { Content, Step, Page, Form, Message, Tip, Loading, Popup }

/// <summary>
/// Makes an element a window. Wherever it hangs it stands on its canvas, docked to the canvas's edges and in one row with
/// the other windows there: the one opened or pressed last lies in front. What groups above it say still holds.
/// </summary>
public sealed class Window : Component, IMethodSearchEnd
{
    private static readonly AnimatedValue<Window, float> Presence = new(window => window.presence, (window, value) => window.Appear(value));

    /// <summary>Those that are switched on, closed ones too.</summary>
    private static readonly List<Window> Present = [];

    /// <summary>Told of each window that opens, or comes with its object. Only the end of the frame lays it out.</summary>
    public static event Action<Window>? Opened;

    private Canvas? canvas;
    private Vector3 fullScale = Vector3.One;
    private float presence = 1;
    private bool isOpen = true, moving;
    private int treeVersion = -1;

    [Authored] public WindowMotion Motion { get; set; }

    /// <summary>Open for a moment only: a model behind it does not move aside.</summary>
    [Authored] public bool Passing { get; set; }

    [Authored] public ClosedWindow AfterClosing { get; set; }

    [Authored] public WindowRank Rank { get; set; }

    /// <summary>Stays where it hangs, as a part of a page that comes and goes like a window.</summary>
    [Authored] public bool InPlace { get; set; }

    /// <summary>Keeps the pointer from what lies behind until it has gone, or a double click on its last button would go through.</summary>
    [Authored] public bool HoldsPointer { get; set; }

    /// <summary>Whether it has a title bar by which learners tell which one is in front.</summary>
    internal bool IsFramed { get; set; }

    /// <summary>It stands free and is still appearing: the second half of a double click that opened it is not meant for it.</summary>
    internal bool IsArriving => IsFramed && isOpen && moving;

    /// <summary>How long opening and closing take.</summary>
    [Authored] public float Seconds { get; set; } = 0.3f;

    /// <summary>False from the moment in which it begins to close. In a template: whether it stands there from the start.</summary>
    [Authored]
    public bool IsOpen
    {
        get => isOpen;
        set
        {
            if (Awake) Go(value, atOnce: false);
            else isOpen = value;
        }
    }

    /// <summary>It has closed and is no longer seen. A window that is destroyed while it closes tells it too.</summary>
    public SceneEvent onClosed = new();

    /// <summary>Makes the window of a class from the template of the same name, and opens it.</summary>
    public static T Show<T>(SceneObject under) where T : Component
    {
        if (Store.Create(typeof(T).Name, under) is not { } made || made.Get<T>() is not { } content)
            throw new InvalidOperationException($"There is no window template {typeof(T).Name} with a component of that name");
        if (made.Get<Window>() is { } window)
        {
            window.Go(open: false, atOnce: true, tell: false);
            window.Open();
        }
        return content;
    }

    public void Open() => Open(atOnce: false);

    /// <summary>Comes to the front and appears; an object that was switched off is switched on.</summary>
    public void Open(bool atOnce)
    {
        if (!Owner.Active)
        {
            isOpen = false;
            if (Awake) Appear(0);
            Owner.Active = true;
        }
        BringToFront();
        Go(open: true, atOnce);
    }

    public void Close() => Close(atOnce: false);

    public void Close(bool atOnce) => Go(open: false, atOnce);

    /// <summary>Before all other windows of its rank on its canvas.</summary>
    public void BringToFront()
    {
        if (canvas == null || canvas.Windows[FrontOf(canvas)] == this) return;
        canvas.Windows.Remove(this);
        canvas.Windows.Insert(FrontOf(canvas) + 1, this);
        Rect.StructureVersion++;
    }

    protected internal override void OnWake()
    {
        fullScale = Owner.LocalScale;
        if (isOpen) return;
        var group = Owner.GetOrAdd<Group>();
        group.Interactable = group.BlocksPointers = false;
        Appear(0);
    }

    protected internal override void OnEnable()
    {
        Present.Add(this);
        Stand();
        FadeIfSeen();
        if (isOpen) Opened?.Invoke(this);
    }

    protected internal override void OnDisable()
    {
        if (canvas != null) canvas.Windows.Remove(this);
        canvas = null;
        if (Present.Remove(this)) FadeIfSeen();
        Rect.StructureVersion++;
    }

    protected internal override void OnLateUpdate()
    {
        // Something above it may hang on another canvas now.
        if (treeVersion != SceneObject.TreeVersion) Stand();
    }

    protected internal override void OnDestroy()
    {
        Owner.StandOn(null);
        if (moving && !isOpen) onClosed.Invoke();
    }

    private void Stand()
    {
        treeVersion = SceneObject.TreeVersion;
        if (InPlace) return;
        var found = Owner.Parent == null ? null : Owner.Parent.GetAbove<Canvas>();
        if (ReferenceEquals(found, canvas)) return;
        if (canvas != null) canvas.Windows.Remove(this);
        canvas = found;
        if (found != null) found.Windows.Insert(FrontOf(found) + 1, this);
        Owner.StandOn(found == null ? null : found.Owner);
        Rect.StructureVersion++;
    }

    /// <summary>The place of the frontmost window that does not outrank this one; -1 if there is none.</summary>
    private int FrontOf(Canvas canvas) => canvas.Windows.FindLastIndex(window => window.Rank <= Rank);

    private void Go(bool open, bool atOnce, bool tell = true)
    {
        if (isOpen == open && !(moving && atOnce)) return;
        (isOpen, moving) = (open, true);
        var group = Owner.GetOrAdd<Group>();
        group.Interactable = open;
        group.BlocksPointers = open || HoldsPointer;
        if (open && IsActiveAndEnabled) Opened?.Invoke(this);
        if (atOnce || Seconds <= 0)
        {
            Tween.Set(this, Presence, open ? 1 : 0);
            Arrive(tell);
        }
        else Tween.To(this, Presence, open ? 1 : 0, Seconds).AsFade(() => Motion == WindowMotion.Fade && Fades.Begin(Owner, Seconds)).Then(() => Arrive(tell: true));
    }

    /// <summary>For windows that were destroyed in this frame: their own last hook comes after its picture.</summary>
    /// <returns>Whether there are any.</returns>
    internal static bool LetVanish()
    {
        var count = Present.Count;
        for (var i = Present.Count - 1; i >= 0; i--)
        {
            if (Present[i] is var window && window != null) continue;
            Present.RemoveAt(i);
            window!.FadeIfSeen();
        }
        return Present.Count < count;
    }

    /// <summary>Whoever switches it on or off, or destroys it, does not ask whether that is seen.</summary>
    private void FadeIfSeen()
    {
        if (presence > 0) Fades.Begin(Owner, Seconds);
    }

    private void Arrive(bool tell)
    {
        moving = false;
        if (isOpen) return;
        Owner.GetOrAdd<Group>().BlocksPointers = false;
        if (!tell) return;
        onClosed.Invoke();
        // Whoever was told may have opened it again.
        if (this == null || isOpen) return;
        if (AfterClosing == ClosedWindow.Off) Owner.Active = false;
        else if (AfterClosing == ClosedWindow.Destroyed) Owner.Destroy();
    }

    /// <summary>From 0, not there, to 1.</summary>
    private void Appear(float value)
    {
        presence = value;
        if (Motion != WindowMotion.Shrink) Owner.GetOrAdd<Group>().Alpha = value;
        if (Motion != WindowMotion.Fade) Owner.LocalScale = fullScale * value;
    }
}
