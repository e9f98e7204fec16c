using System.Numerics;
using Engine.Base;

namespace Engine.Scenes;

public sealed partial class SceneObject
{
    private Vector3 localPosition;
    private Quaternion localRotation = Quaternion.Identity;
    private Vector3 localScale = Vector3.One;

    // Content turns a part by reading three angles, changing one and writing them back: angles worked out anew from
    // the rotation would come back as other ones beyond a pitch of 90 degrees, and the part would flip.
    private Vector3? writtenLocalEuler;
    private (Vector3 Angles, int Version)? writtenEuler;

    private Matrix4x4 localToWorld, worldToLocal;
    private Quaternion worldRotation;
    private bool poseDirty, inverseDirty = true;
    private int poseVersion;

    public Vector3 LocalPosition
    {
        get => localPosition;
        set
        {
            if (localPosition == value || RefusePose(value)) return;
            localPosition = value;
            MarkMoved();
            Driver?.PositionWritten();
            Driver?.Moved();
        }
    }

    /// <summary>What places this object by rules of its own, if anything does.</summary>
    internal IPoseDriver? Driver;

    /// <summary>For the driver: moves the object without telling the driver.</summary>
    internal void DriveLocalPosition(Vector3 position)
    {
        if (localPosition == position) return;
        localPosition = position;
        MarkMoved();
        Driver?.Moved();
    }

    public Quaternion LocalRotation
    {
        get => localRotation;
        set
        {
            var length = value.Length();
            if (!float.IsFinite(length) || length < 1e-6f) { RefusePose(new(float.NaN)); return; }
            value = Quaternion.Normalize(value);
            if (localRotation == value || RefusePose(default)) return;
            localRotation = value;
            writtenLocalEuler = null;
            MarkMoved();
            Driver?.Moved();
        }
    }

    /// <summary>Pitch, yaw and roll in degrees: the ones last written, or worked out from the rotation, in 0 to 360.</summary>
    public Vector3 LocalEuler
    {
        get => writtenLocalEuler ?? Angles.ToEuler(localRotation);
        set
        {
            if (RefusePose(value)) return;
            LocalRotation = Angles.FromEuler(value);
            writtenLocalEuler = Angles.Wrap360(value);
        }
    }

    public Vector3 LocalScale
    {
        get => localScale;
        set
        {
            if (localScale == value || RefusePose(value)) return;
            localScale = value;
            MarkMoved();
            Driver?.Moved();
        }
    }

    private SceneObject? frame;
    private List<SceneObject>? guests;

    /// <summary>What the local pose is measured in: the parent, but for a window, which stands on its canvas wherever it hangs.</summary>
    internal SceneObject? Frame => frame ?? parent;

    /// <summary>Whether it stands on another object than the one it hangs from.</summary>
    internal bool StandsApart => frame is not null;

    /// <summary>What it lies on; nothing for a window, which may hang from an icon but does not lie on it.</summary>
    internal SceneObject? Around => frame is null ? parent : null;

    /// <summary>Objects that stand on this one and hang somewhere below it.</summary>
    internal ReadOnlySpan<SceneObject> Guests => System.Runtime.InteropServices.CollectionsMarshal.AsSpan(guests);

    /// <summary>Lets the object stand on another one above its parent, or on its parent again. The local pose stays.</summary>
    internal void StandOn(SceneObject? place)
    {
        if (ReferenceEquals(frame, place)) return;
        frame?.guests!.Remove(this);
        frame = place;
        if (place is not null) (place.guests ??= []).Add(this);
        MarkMoved();
        Driver?.ParentChanged();
    }

    public Vector3 Position
    {
        get => LocalToWorld.Translation;
        set => LocalPosition = Frame is { } above ? Vector3.Transform(value, above.WorldToLocal) : value;
    }

    public Quaternion Rotation
    {
        get
        {
            UpdatePose();
            return worldRotation;
        }
        set => LocalRotation = Frame is { } above ? Quaternion.Inverse(above.Rotation) * value : value;
    }

    public Vector3 Euler
    {
        get => writtenEuler is { } written && written.Version == PoseVersion ? written.Angles
            : parent is null ? LocalEuler : Angles.ToEuler(Rotation);
        set
        {
            if (RefusePose(value)) return;
            if (parent is null) { LocalEuler = value; return; }
            Rotation = Angles.FromEuler(value);
            writtenEuler = (Angles.Wrap360(value), PoseVersion);
        }
    }

    /// <summary>The size in the world as far as three numbers can tell it.</summary>
    public Vector3 WorldScale
    {
        get
        {
            if (parent is null) return localScale;
            var unturned = LocalToWorld * Matrix4x4.CreateFromQuaternion(Quaternion.Inverse(worldRotation));
            return new(unturned.M11, unturned.M22, unturned.M33);
        }
    }

    public Vector3 Right => Vector3.Transform(Vector3.UnitX, Rotation);
    public Vector3 Up => Vector3.Transform(Vector3.UnitY, Rotation);
    public Vector3 Forward => Vector3.Transform(Vector3.UnitZ, Rotation);

    public Matrix4x4 LocalToWorld
    {
        get
        {
            UpdatePose();
            return localToWorld;
        }
    }

    public Matrix4x4 WorldToLocal
    {
        get
        {
            UpdatePose();
            if (inverseDirty)
            {
                // An object flattened to nothing has no inverse; its inside is a point, and every place maps to it.
                if (!Matrix4x4.Invert(localToWorld, out worldToLocal)) worldToLocal = default;
                inverseDirty = false;
            }
            return worldToLocal;
        }
    }

    /// <summary>Goes up whenever the place, turn or size in the world changes, also through an object above.</summary>
    public int PoseVersion
    {
        get
        {
            UpdatePose();
            return poseVersion;
        }
    }

    public void SetPose(Vector3 position, Quaternion rotation)
    {
        Position = position;
        Rotation = rotation;
    }

    public void SetLocalPose(Vector3 position, Quaternion rotation)
    {
        LocalPosition = position;
        LocalRotation = rotation;
    }

    /// <summary>A point in the object's own space as a point in the world.</summary>
    public Vector3 PointToWorld(Vector3 point) => Vector3.Transform(point, LocalToWorld);

    public Vector3 PointToLocal(Vector3 point) => Vector3.Transform(point, WorldToLocal);

    /// <summary>A displacement (with scale) in the object's own space as one in the world.</summary>
    public Vector3 VectorToWorld(Vector3 vector) => Vector3.TransformNormal(vector, LocalToWorld);

    public Vector3 VectorToLocal(Vector3 vector) => Vector3.TransformNormal(vector, WorldToLocal);

    /// <summary>A direction (turned only) in the object's own space as one in the world.</summary>
    public Vector3 DirectionToWorld(Vector3 direction) => Vector3.Transform(direction, Rotation);

    public Vector3 DirectionToLocal(Vector3 direction) => Vector3.Transform(direction, Quaternion.Inverse(Rotation));

    /// <summary>Turns the object about an axis of the world that passes through its own place.</summary>
    public void RotateAboutWorldAxis(Vector3 axis, float degrees) =>
        Rotation = Quaternion.CreateFromAxisAngle(Vector3.Normalize(axis), float.DegreesToRadians(degrees)) * Rotation;

    public void RotateAboutOwnAxis(Vector3 axis, float degrees) =>
        LocalRotation *= Quaternion.CreateFromAxisAngle(Vector3.Normalize(axis), float.DegreesToRadians(degrees));

    /// <summary>
    /// Called when the pose in the world changes for the first time since somebody looked at it. Whoever looks from
    /// inside the call sees an object that has not quite arrived.
    /// </summary>
    internal Action? Moved;

    private void MarkMoved()
    {
        // What is dirty already has told everything below it, and nobody has looked since.
        if (poseDirty) return;
        poseDirty = true;
        Moved?.Invoke();
        foreach (var child in children)
            if (child.frame is null) child.MarkMoved();
        foreach (var guest in Guests) guest.MarkMoved();
    }

    private void UpdatePose()
    {
        if (!poseDirty) return;
        var local = Matrix4x4.CreateFromQuaternion(localRotation);
        local.M11 *= localScale.X; local.M12 *= localScale.X; local.M13 *= localScale.X;
        local.M21 *= localScale.Y; local.M22 *= localScale.Y; local.M23 *= localScale.Y;
        local.M31 *= localScale.Z; local.M32 *= localScale.Z; local.M33 *= localScale.Z;
        local.Translation = localPosition;
        if (Frame is { } above)
        {
            above.UpdatePose();
            localToWorld = local * above.localToWorld;
            worldRotation = Quaternion.Normalize(above.worldRotation * localRotation);
        }
        else
        {
            localToWorld = local;
            worldRotation = localRotation;
        }
        poseDirty = false;
        inverseDirty = true;
        poseVersion++;
    }

    private bool RefusePose(Vector3 value)
    {
        if (Life.RefuseIfDestroyed(this, "moved")) return true;
        if (float.IsFinite(value.X) && float.IsFinite(value.Y) && float.IsFinite(value.Z)) return false;
        Log.Error("A pose that is no number was refused", this);
        return true;
    }
}
