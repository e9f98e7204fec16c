using System.Numerics;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>
/// Lays the active children of an object out in rows of equal cells, each with the middle of what it shows in the middle of
/// its cell. Does so again whenever children come, go, are switched or have loaded something.
/// </summary>
public sealed class DispTransformsToRowRank : DisplayBase
{
    /// <summary>Without one its own object.</summary>
    public SceneObject? targetTransformsParent;
    public AlignType alignType;

    /// <summary>A cell, in the parent's units.</summary>
    public Vector3 boundsSize = Vector3.One;

    /// <summary>Makes every child as large as its cell allows.</summary>
    public bool forceFixToSpace;

    /// <summary>Between the cells, and before the first one.</summary>
    public float gap;

    /// <summary>How many stand in a row; 0 for no limit.</summary>
    public int maxInARow = 5;

    private readonly List<SceneObject> targetTransforms = [];
    private readonly List<Component> parts = [];
    private int totalCount, lastChildCount = -1, maxCountInARow;
    private bool isShowing;

    /// <summary>To be called when something has loaded what may change its size: rows that it stands in follow.</summary>
    internal static void Resized(SceneObject changed)
    {
        foreach (var rows in World.All<DispTransformsToRowRank>())
            if (rows.targetTransformsParent != null && !ReferenceEquals(changed, rows.targetTransformsParent) && changed.IsAtOrBelow(rows.targetTransformsParent)) rows.lastChildCount = -1;
    }

    public void Show()
    {
        if (isShowing) return;
        isShowing = true;
        try
        {
            OnStartShow();
            if (targetTransformsParent == null) targetTransformsParent = Owner;
            Arrange(targetTransformsParent);
            OnEndShow();
        }
        finally { isShowing = false; }
    }

    /// <summary>Everything is laid out anew in the next frame.</summary>
    public override void Reset()
    {
        targetTransforms.Clear();
        (totalCount, lastChildCount) = (0, -1);
    }

    protected override void OnWake()
    {
        if (targetTransformsParent == null) targetTransformsParent = Owner;
    }

    protected override void OnEnable()
    {
        lastChildCount = targetTransformsParent!.ChildCount;
        foreach (var child in targetTransformsParent.Children)
            if (child.Active)
            {
                Show();
                return;
            }
    }

    protected override void OnLateUpdate()
    {
        if (targetTransformsParent != null && !(targetTransformsParent.ChildCount == lastChildCount && IsAsArranged())) Show();
    }

    /// <summary>Whether the same active children stand in the same order as when they were laid out.</summary>
    private bool IsAsArranged()
    {
        var count = 0;
        foreach (var child in targetTransformsParent!.Children)
            if (child.Active && (count >= targetTransforms.Count || !ReferenceEquals(targetTransforms[count++], child))) return false;
        return count == targetTransforms.Count;
    }

    private void Arrange(SceneObject parent)
    {
        maxCountInARow = maxInARow > 0 ? maxInARow : 1000;
        targetTransforms.Clear();
        foreach (var child in parent.Children)
            if (child.Active) targetTransforms.Add(child);
        totalCount = targetTransforms.Count;
        lastChildCount = parent.ChildCount;
        if (totalCount == 0) Warn(" 没有可排列的激活子物体");
        for (var i = 0; i < totalCount; i++) Place(parent, targetTransforms[i], i);
        if (totalCount > 0) Resized(parent);
    }

    private void Place(SceneObject parent, SceneObject child, int i)
    {
        var box = Measure(parent, child);
        if (forceFixToSpace && FitFactor(box.Size, parent.WorldScale) is var factor && factor != 1)
        {
            child.LocalScale *= factor;
            box = Measure(parent, child);
        }
        var (center, old) = (parent.PointToLocal(box.Center), child.LocalPosition);
        child.LocalPosition = CellOf(i) + old - center;
    }

    private Vector3 CellOf(int i)
    {
        var (width, height) = (MathF.Max(boundsSize.X, 0.0001f), MathF.Max(boundsSize.Y, 0.0001f));
        var (column, row, lastRow) = (i % maxCountInARow, i / maxCountInARow, (totalCount - 1) / maxCountInARow);
        var inRow = row < lastRow ? maxCountInARow : (totalCount - 1) % maxCountInARow + 1;
        var (left, top) = (width / 2 + column * width + gap * (column + 1), -(height / 2 + row * height + gap * (row + 1)));
        var x = alignType switch
        {
            AlignType.TopCenter or AlignType.MiddleCenter or AlignType.BottomCenter => (column - (inRow - 1) / 2f) * (width + gap),
            AlignType.TopRight or AlignType.MiddleRight or AlignType.BottomRight => -left,
            _ => left,
        };
        var y = alignType switch
        {
            AlignType.MiddleLeft or AlignType.MiddleCenter or AlignType.MiddleRight => -(row - lastRow / 2f) * (height + gap),
            AlignType.BottomLeft or AlignType.BottomCenter or AlignType.BottomRight => -top,
            _ => top,
        };
        return new(x, y, 0);
    }

    /// <summary>The box of the world around all that the child shows or would show, else around its elements, else a cell.</summary>
    private Bounds Measure(SceneObject parent, SceneObject child)
    {
        parts.Clear();
        child.CollectBelow(parts, inactiveToo: true);
        Bounds seen = default, elements = default;
        foreach (var part in parts)
        {
            if (part is Renderer renderer) seen = seen.Union(renderer.Bounds);
            else if (part is SceneText text) seen = seen.Union(text.Bounds);
            else if (part is Rect rect)
            {
                var (a, b, c, d) = rect.WorldCorners;
                elements = elements.Union(Bounds.Of([a, b, c, d]));
            }
        }
        parts.Clear();
        if (seen.Size.LengthSquared() > 1e-12f) return seen;
        if (elements.Size.LengthSquared() > 1e-12f) return elements;
        var half = Vector3.Max(boundsSize * parent.WorldScale, new(0.0001f)) / 2;
        return new(child.Position - half, child.Position + half);
    }

    private float FitFactor(Vector3 size, Vector3 scale)
    {
        const float flat = 0.00001f;
        var factor = MathF.Min(size.X > flat ? boundsSize.X * scale.X / size.X : float.PositiveInfinity, size.Y > flat ? boundsSize.Y * scale.Y / size.Y : float.PositiveInfinity);
        return float.IsFinite(factor) && factor > 0.00000001f ? factor : 1;
    }
}
