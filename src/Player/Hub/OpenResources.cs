using Player.Core;
using Player.CourseModel;

namespace Player.Hub;

/// <summary>What is open, from back to front: opened, brought to the front, closed. Knows no window.</summary>
public sealed class OpenResources
{
    public List<QVSrcCell> Entries { get; } = [];

    /// <summary>The resource in front.</summary>
    public QVSrcCell? Front => Entries.LastOrDefault();

    /// <summary>The same thing is in front already, though perhaps by another entry.</summary>
    public bool IsFront(QVSrcCell entry) => Front is { } front && (front == entry || front.Name == entry.Name && front.Url == entry.Url);

    /// <summary>Puts an entry in front.</summary>
    /// <returns>Whether that began a visit; otherwise it was open and comes back to the front.</returns>
    public bool Open(QVSrcCell entry)
    {
        var wasOpen = Entries.Remove(entry);
        Entries.Add(entry);
        if (wasOpen) return false;
        var visit = entry.BeginVisit();
        // Windows that open above a run leave alone where its record is just going.
        if (RoleOf(entry) != SceneRole.None) Installation.Current.Receiver.Serve(visit);
        return true;
    }

    /// <summary>Takes an entry out, wherever it is.</summary>
    public bool Close(QVSrcCell entry) => Entries.Remove(entry);

    /// <summary>A scene lies right below the one in front, and takes its place when that closes.</summary>
    public bool HasSceneBelowFront => Entries is [.., var below, _] && RoleOf(below) == SceneRole.Scene;

    public static SceneRole RoleOf(QVSrcCell entry) => ResourceKind.Of(entry.Type).Role;
}
