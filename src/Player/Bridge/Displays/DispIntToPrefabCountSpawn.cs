using System.Numerics;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>Lays out as many copies of an object as the number says, in rows.</summary>
public sealed class DispIntToPrefabCountSpawn : DisplayBase
{
    /// <summary>The number is added to how many there are.</summary>
    public bool showAsDelta;
    public int maxCount = 1;

    /// <summary>What is copied.</summary>
    public SceneObject? targetPrefab;

    /// <summary>What the copies stand in; without one its own object.</summary>
    public SceneObject? spawnParent;
    public AlignType alignType;

    /// <summary>The size of the copies.</summary>
    public float scaleRatio = 1;

    /// <summary>Between the copies, and before the first one.</summary>
    public float gap;

    /// <summary>How many stand in a row; 0 for no limit.</summary>
    public int maxInARow = 5;

    private readonly List<SceneObject> resultTransforms = [];
    private int totalCount, maxCountInARow;
    private Vector3 cell, offset;

    public bool ShowAsDelta { get => showAsDelta; set => showAsDelta = value; }
    public int MaxCount { get => maxCount; set => maxCount = value; }

    public void Show(int targetCount)
    {
        OnStartShow();
        if (targetPrefab == null) Warn(" 未指定 targetPrefab");
        else ShowCount(targetPrefab, targetCount);
        OnEndShow();
    }

    public override void Reset()
    {
        Keep(0);
        totalCount = 0;
    }

    private void ShowCount(SceneObject template, int targetCount)
    {
        if (spawnParent == null) spawnParent = Owner;
        Measure(template);
        var wanted = Math.Clamp(targetCount + (showAsDelta ? (long)resultTransforms.Count : 0), 0, Math.Max(maxCount, 0));
        Keep(showAsDelta ? (int)wanted : 0);
        totalCount = (int)wanted;
        for (var i = 0; i < totalCount; i++)
        {
            if (i >= resultTransforms.Count)
            {
                var copy = template.Copy(spawnParent);
                if (copy == null) return;
                copy.LocalScale = new(scaleRatio);
                copy.Active = true;
                resultTransforms.Add(copy);
            }
            if (resultTransforms[i] == null) Warn(" 要刷新的实例不存在: index=" + i);
            else resultTransforms[i].LocalPosition = PlaceOf(i);
        }
    }

    /// <summary>Destroys the newest copies until so many are left.</summary>
    private void Keep(int count)
    {
        while (resultTransforms.Count > count)
        {
            if (resultTransforms[^1] != null) resultTransforms[^1].Destroy();
            resultTransforms.RemoveAt(resultTransforms.Count - 1);
        }
    }

    /// <summary>How much room a copy takes, at the size and with the turn that copies get.</summary>
    private void Measure(SceneObject template)
    {
        maxCountInARow = maxInARow > 0 ? maxInARow : 1000;
        if (template.GetBelow<Renderer>(inactiveToo: true) is not { } renderer)
        {
            WarnOfObject(" 的 targetPrefab 上找不到 Renderer，布局按单位尺寸估算");
            (cell, offset) = (new(scaleRatio), default);
            return;
        }
        var asCopied = Matrix4x4.CreateScale(scaleRatio) * Matrix4x4.CreateFromQuaternion(template.LocalRotation);
        // A mesh has a box of its own; that of the world around a turned thing would be too large.
        var box = renderer is MeshRenderer { Mesh: { } mesh } ? mesh.Bounds.Transformed(renderer.Owner.LocalToWorld * template.WorldToLocal * asCopied)
            : renderer.Bounds.Transformed(template.WorldToLocal * asCopied);
        (cell, offset) = (box.Size, box.Center);
    }

    private Vector3 PlaceOf(int i)
    {
        var (column, row, lastRow) = (i % maxCountInARow, i / maxCountInARow, (totalCount - 1) / maxCountInARow);
        var inRow = row < lastRow ? maxCountInARow : (totalCount - 1) % maxCountInARow + 1;
        var (left, top) = (cell.X / 2 + gap * (column + 1) + cell.X * column, -(cell.Y / 2 + gap * (row + 1) + cell.Y * row));
        var x = alignType switch
        {
            AlignType.TopCenter or AlignType.MiddleCenter or AlignType.BottomCenter => (column - (inRow - 1) / 2f) * (cell.X + gap),
            AlignType.TopRight or AlignType.MiddleRight or AlignType.BottomRight => -left,
            _ => left,
        };
        var y = alignType switch
        {
            AlignType.MiddleLeft or AlignType.MiddleCenter or AlignType.MiddleRight => (row - lastRow / 2f) * (cell.Y + gap),
            AlignType.BottomLeft or AlignType.BottomCenter or AlignType.BottomRight => -top,
            _ => top,
        };
        return new Vector3(x, y, 0) - offset;
    }
}
