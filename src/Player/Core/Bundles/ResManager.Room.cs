using Engine.Scenes;

namespace Player.Core;

// Closed resources go: a lesson opens one laboratory after the other.
public sealed partial class ResManager
{
    /// <summary>How much the templates of closed resources may hold for their next opening, in bytes.</summary>
    public static long RoomForClosed = 256 << 20;

    /// <summary>What bundles have brought, the one that was closed last at the end.</summary>
    private readonly List<AssetInfo> opened = [];
    private readonly List<AssetInfo> closed = [];

    protected override void OnUpdate()
    {
        var before = closed.Count;
        for (var i = opened.Count - 1; i >= 0; i--)
        {
            if (opened[i].IsInUse) continue;
            closed.Add(opened[i]);
            opened.RemoveAt(i);
        }
        if (closed.Count > before) MakeRoom();
    }

    private void Count(AssetInfo info, SceneObject copy)
    {
        info.Count(copy);
        closed.Remove(info);
        if (!opened.Contains(info)) opened.Add(info);
    }

    private void MakeRoom()
    {
        var memory = GC.GetGCMemoryInfo();
        var room = memory.MemoryLoadBytes > memory.HighMemoryLoadThresholdBytes ? 0 : RoomForClosed;
        var held = closed.Sum(info => info.Bytes);
        while (held > room && closed.Count > 0)
        {
            held -= closed[0].Bytes;
            closed[0].LetGo();
            closed.RemoveAt(0);
        }
        // Pictures on the card weigh nothing in the collector's eyes, so it would let them lie for long.
        Task.Run(() => GC.Collect(2, GCCollectionMode.Forced, blocking: false));
    }
}
