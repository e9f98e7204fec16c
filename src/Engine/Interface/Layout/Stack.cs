using System.Numerics;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>Lays its children out in a row or a column, each as large as its content needs or as it was told to be.</summary>
public sealed class Stack : Component, IMeasured
{
    public enum Across { Start, Center, End, Stretch }
    public enum Along { Start, Center, End, Between }

    private readonly List<Rect> children = [];
    private float[] lengths = [];

    /// <summary>From top to bottom instead of from left to right.</summary>
    [Authored] public bool Vertical { get; set => Set(ref field, value); } = true;

    [Authored] public float Gap { get; set => Set(ref field, value); }

    /// <summary>Left, top, right, bottom.</summary>
    [Authored] public Vector4 Inset { get; set => Set(ref field, value); }

    [Authored(Shorthand = true)] public string Padding { set => Inset = Edges.Parse(value); }

    /// <summary>How children stand across the run.</summary>
    [Authored] public Across Align { get; set => Set(ref field, value); } = Across.Stretch;

    /// <summary>Where children stand when there is room left over.</summary>
    [Authored] public Along Justify { get; set => Set(ref field, value); }

    /// <summary>The element itself becomes as wide (high) as its children need.</summary>
    [Authored] public bool FitWidth { get; set => Set(ref field, value); }
    [Authored] public bool FitHeight { get; set => Set(ref field, value); }

    public float PreferredWidth
    {
        get
        {
            var (sum, most) = (0f, 0f);
            foreach (var child in Collect())
            {
                var width = Layouts.PreferredWidth(child);
                sum += width;
                most = MathF.Max(most, width);
            }
            return Inset.X + Inset.Z + (Vertical ? most : sum + Gaps);
        }
    }

    public float PreferredHeight(float width)
    {
        var inner = width - Inset.X - Inset.Z;
        var (sum, most) = (0f, 0f);
        if (Vertical)
            foreach (var child in Collect()) sum += Layouts.PreferredHeight(child, CrossWidth(child, inner));
        else
        {
            ShareOut(inner);
            var widths = lengths.ToArray(); // measuring may come back here through a child
            var row = children.ToArray();
            for (var i = 0; i < row.Length; i++) most = MathF.Max(most, Layouts.PreferredHeight(row[i], widths[i]));
        }
        return Inset.Y + Inset.W + (Vertical ? sum + Gaps : most);
    }

    /// <summary>Whether a child's size has nothing to do with what is in it.</summary>
    internal bool GivesSizeTo(Rect child) => GivesWidthTo(child) && GivesHeightTo(child);

    // A column that is as wide as its widest child gives that one nothing.
    private bool GivesWidthTo(Rect child) => child.WantedWidth >= 0
        || Vertical && Align == Across.Stretch && !FitWidth && (Owner.Driver is not Rect own || Layouts.RunAround(own)?.GivesWidthTo(own) != false);

    private bool GivesHeightTo(Rect child) => child.WantedHeight >= 0
        || !Vertical && Align == Across.Stretch && !FitHeight && (Owner.Driver is not Rect own || Layouts.RunAround(own)?.GivesHeightTo(own) != false);

    internal void PlaceChildren()
    {
        if (Owner.Driver is not Rect own) return;
        Vector2 inner = new(own.Size.X - Inset.X - Inset.Z, own.Size.Y - Inset.Y - Inset.W);
        ShareOut(Vertical ? inner.Y : inner.X, inner.X);
        var used = Gaps;
        for (var i = 0; i < children.Count; i++) used += lengths[i];
        var left = MathF.Max(0, (Vertical ? inner.Y : inner.X) - used);
        var at = (Vertical ? Inset.Y : Inset.X) + (Justify switch { Along.Center => left / 2, Along.End => left, _ => 0 });
        var between = Justify == Along.Between && children.Count > 1 ? left / (children.Count - 1) : 0;
        for (var i = 0; i < children.Count; i++)
        {
            var (child, length) = (children[i], lengths[i]);
            if (Vertical)
            {
                var width = CrossWidth(child, inner.X);
                child.PlaceFromUpperLeft(Inset.X + Shift(inner.X - width), at, width, length);
            }
            else
            {
                var height = Align == Across.Stretch && child.WantedHeight < 0 ? inner.Y : MathF.Min(Layouts.PreferredHeight(child, length), MathF.Max(inner.Y, 0));
                child.PlaceFromUpperLeft(at, Inset.Y + Shift(inner.Y - height), length, height);
            }
            at += length + Gap + between;
        }

        float Shift(float room) => Align switch { Across.Center => room / 2, Across.End => room, _ => 0 };
    }

    /// <summary>Gives each child its length along the run: what it needs, then a share of what is left or lacking.</summary>
    private void ShareOut(float room, float width = 0)
    {
        Collect();
        if (lengths.Length < children.Count) lengths = new float[Math.Max(8, children.Count * 2)];
        var (sum, shares) = (Gaps, 0f);
        for (var i = 0; i < children.Count; i++)
        {
            lengths[i] = Vertical ? Layouts.PreferredHeight(children[i], CrossWidth(children[i], width)) : Layouts.PreferredWidth(children[i]);
            sum += lengths[i];
            shares += children[i].Grow;
        }
        var left = room - sum;
        for (var i = 0; shares > 0 && i < children.Count; i++)
        {
            var length = MathF.Max(Vertical ? children[i].MinHeight : children[i].MinWidth, lengths[i] + (room - sum) * children[i].Grow / shares);
            left += lengths[i] - length;
            lengths[i] = length;
        }
        if (left > -0.01f || Vertical) return;
        // Nobody offered to give way, or not enough: the widest does, so that a long text is cut rather than pushed out.
        var widest = -1;
        for (var i = 0; i < children.Count; i++)
            if (children[i].WantedWidth < 0 && (widest < 0 || lengths[i] > lengths[widest])) widest = i;
        if (widest >= 0) lengths[widest] = MathF.Max(children[widest].MinWidth, lengths[widest] + left);
    }

    private float CrossWidth(Rect child, float inner) =>
        child.WantedWidth >= 0 ? child.WantedWidth : Align == Across.Stretch ? inner : MathF.Min(Layouts.PreferredWidth(child), inner);

    private float Gaps => Gap * Math.Max(0, children.Count - 1);

    private List<Rect> Collect()
    {
        children.Clear();
        foreach (var child in Owner.Children)
            if (child is { Active: true, StandsApart: false, Driver: Rect { Free: false } rect } && child.Get<IMeasured>()?.TakesRoom != false) children.Add(rect);
        return children;
    }

    private void Set<T>(ref T field, T value)
    {
        field = value;
        if (Owner != null && Owner.Driver is Rect rect) Layouts.MarkDirty(rect);
    }
}
