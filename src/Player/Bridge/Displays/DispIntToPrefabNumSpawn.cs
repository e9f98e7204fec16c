using Engine.Scenes;

namespace Player.Bridge;

/// <summary>Adds a copy of the object that the number stands for.</summary>
public sealed class DispIntToPrefabNumSpawn : DisplayBase
{
    public int maxCount = 1;

    /// <summary>The oldest copies make room; else nothing is added when there are enough.</summary>
    public bool deleteWhenOverMax;

    /// <summary>What is copied, by number.</summary>
    public SceneObject?[] targetPrefabs = [];

    /// <summary>What the copies stand in; without one its own object.</summary>
    public SceneObject? spawnParent;

    /// <summary>Where copies stand, if not where their template does.</summary>
    public SceneObject? refTransform;

    private readonly List<SceneObject> resultTransforms = [];

    public int MaxCount { get => maxCount; set => maxCount = value; }

    public void Show(int index)
    {
        OnStartShow();
        if (targetPrefabs.Length == 0) Warn(" 未指定 targetPrefabs");
        else if (index < 0 || index >= targetPrefabs.Length) Warn($".Show 下标越界: {index}（列表长度 {targetPrefabs.Length}）");
        else if (targetPrefabs[index] == null) WarnOfObject($" 的 targetPrefabs[{index}] 为空");
        else if (maxCount <= 0) Warn(".maxCount 为 0，无法生成");
        else Add(targetPrefabs[index]!);
        OnEndShow();
    }

    /// <summary>Makes a copy invisible; it still counts.</summary>
    public void Hide(int spawnedIndex)
    {
        if (spawnedIndex < 0 || spawnedIndex >= resultTransforms.Count || resultTransforms[spawnedIndex] == null) return;
        foreach (var part in resultTransforms[spawnedIndex].GetAllBelow<Component>(inactiveToo: true))
            if (Looks.IsVisible(part)) part.Enabled = false;
    }

    public override void Reset()
    {
        while (resultTransforms.Count > 0) RemoveOldest();
    }

    private void Add(SceneObject template)
    {
        if (resultTransforms.Count >= maxCount && !deleteWhenOverMax) return;
        while (resultTransforms.Count >= maxCount) RemoveOldest();
        var copy = template.Copy(spawnParent != null ? spawnParent : Owner);
        if (copy == null) return;
        copy.Active = true;
        if (refTransform != null)
        {
            copy.SetPose(refTransform.Position, refTransform.Rotation);
            copy.LocalScale = refTransform.LocalScale;
        }
        resultTransforms.Add(copy);
    }

    private void RemoveOldest()
    {
        if (resultTransforms[0] != null) resultTransforms[0].Destroy();
        resultTransforms.RemoveAt(0);
    }
}
