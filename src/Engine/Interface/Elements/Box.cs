using Engine.Rendering;
using Engine.Scenes;
using SkiaSharp;

namespace Engine.Interface;

/// <summary>A filled rectangle with round corners: the ground of windows, cards, buttons and fields.</summary>
public sealed class Box : Graphic
{
    private static readonly Dictionary<string, (string Fill, string Edge, float EdgeWidth, float Radius, ShadowKind Shadow, bool Light)> Looks = new()
    {
        ["window"] = ("panel", "hair", 1, 18, ShadowKind.Window, true),
        ["behind"] = ("panel", "hair", 1, 18, ShadowKind.Behind, true),
        ["bar"] = ("bar", "hair", 1, 16, ShadowKind.PopUp, true),
        ["popup"] = ("ink2", "hair", 1, 12, ShadowKind.PopUp, true),
        ["toast"] = ("ink0", "edge", 1, 14, ShadowKind.Window, true),
        ["card"] = ("ink2", "none", 0, 14, ShadowKind.None, false),
        ["well"] = ("ink0", "hair", 1, 12, ShadowKind.None, false),
        ["paper"] = ("paper", "none", 0, 12, ShadowKind.None, false),
        ["tip"] = ("tip", "none", 0, 8, ShadowKind.Tip, false),
        ["line"] = ("hair", "none", 0, 0, ShadowKind.None, false),
        ["plain"] = ("none", "none", 0, 0, ShadowKind.None, false),
    };

    private string look = "plain";

    /// <summary>A ready-made ground: window, bar, popup, toast, card, well, paper, tip, line or plain.</summary>
    [Authored(Shorthand = true)]
    public string Look
    {
        get => look;
        set
        {
            if (!Looks.TryGetValue(value, out var found)) throw new FormatException($"there is no look {value}, only {string.Join(", ", Looks.Keys)}");
            look = value;
            (Fill, Edge, EdgeWidth, Radius, Shadow, TopLight) =
                (Theme.ColorOf(found.Fill), Theme.ColorOf(found.Edge), found.EdgeWidth, found.Radius, found.Shadow, found.Light);
        }
    }

    [Authored] public Color Fill { get; set => Set(ref field, value); } = Color.Clear;
    [Authored] public Color Edge { get; set => Set(ref field, value); } = Color.Clear;
    [Authored] public float EdgeWidth { get; set => Set(ref field, value); }
    [Authored] public float Radius { get; set => Set(ref field, value); }
    [Authored] public Corners Corners { get; set => Set(ref field, value); }
    [Authored] public ShadowKind Shadow { get; set { Set(ref field, value); Rect.PlaceVersion++; } }
    [Authored] public bool TopLight { get; set => Set(ref field, value); }

    /// <summary>Shows the ring of the keyboard's focus around it.</summary>
    public bool FocusRing { get; set { if (field != value) { field = value; Repaint(); Rect.PlaceVersion++; } } }

    /// <summary>Takes on the look of a widget in one of its states.</summary>
    public void Show(in Ground ground, WidgetState state)
    {
        (Fill, Edge, EdgeWidth) = (ground.Fill, ground.Edge, ground.EdgeWidth);
        FocusRing = state.HasFlag(WidgetState.Focused);
    }

    /// <summary>One colour behind a whole page needs no pixels of its own.</summary>
    protected internal override Texture? Live => Card.IsOpen && IsGround ? Texture.White : null;

    private bool IsGround => Fill.A > 0 && Radius == 0 && IsOnlyFilled && Image.IsLarge(this);

    private bool IsOnlyFilled => (Edge.A <= 0 || EdgeWidth <= 0) && Shadow == ShadowKind.None && !TopLight && !FocusRing;

    protected internal override void ShapeLive(ref Quad quad) => quad.Tint = Fill;

    protected internal override float Overflow => MathF.Max(Brush.Reach(Shadow), FocusRing ? Controls.RingReach : 0);

    protected internal override bool IsClear => Fill.A <= 0 && IsOnlyFilled;

    protected internal override void Paint(SKCanvas canvas, float width, float height)
    {
        var area = SKRect.Create(width, height);
        if (FocusRing && RingIsCut()) area.Inflate(-Controls.RingReach, -Controls.RingReach);
        var radius = MathF.Min(Radius, MathF.Min(width, height) / 2);
        if (Corners != Corners.All)
        {
            canvas.ClipRect(area);
            area = Brush.RoundedAs(area, radius, Corners);
        }
        Brush.Shadow(canvas, area, radius, Shadow);
        Brush.Fill(canvas, area, radius, Fill);
        Brush.Edge(canvas, area, radius, Edge, EdgeWidth);
        if (TopLight) Brush.TopLight(canvas, area, radius);
        if (FocusRing) Brush.FocusRing(canvas, area, radius);
    }

    /// <summary>The rows of a list fill it from side to side, and the first one begins at its edge: there the row makes room for its ring.</summary>
    private bool RingIsCut()
    {
        if (Owner.Driver is not Rect own || Owner.GetAbove<Clip>() is not { } clip || clip.Owner.Driver is not Rect view) return false;
        var (low, _, high, _) = own.WorldCorners;
        var (from, to) = (clip.Owner.PointToLocal(low), clip.Owner.PointToLocal(high));
        return MathF.Min(from.X - view.LocalMin.X, view.LocalMax.X - to.X) < Controls.RingReach || view.LocalMax.Y - to.Y < Controls.RingReach;
    }

    private void Set<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value)) return;
        var wasGround = IsGround;
        field = value;
        Repaint();
        if (IsGround != wasGround) Rect.StructureVersion++;
    }
}
