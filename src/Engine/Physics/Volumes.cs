using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Physics;

/// <summary>
/// Tells who enters a volume, stays in it and leaves it, and what solid things meet where somebody listens. While nothing
/// moves it only repeats who stays; without moving bodies it does nothing.
/// </summary>
internal static class Volumes
{
    /// <summary>What a volume notices: moving bodies with all their colliders, and walking bodies themselves.</summary>
    public static readonly List<Component> Bodies = [];

    private static readonly List<Contact> Contacts = [];
    private static readonly List<Collider> Parts = [], Near = [];
    private static readonly List<Component> Receivers = [];
    private static int seenVersion, seenTree;

    private sealed class Contact(Collider a, Collider b)
    {
        public readonly Collider A = a, B = b;
        public bool Holds = true, Told;
        public readonly bool IsSolid = IsSolid(a, b);

        // The program's own, such as a hand, feels everything. What a stranger's room throws does no step of the test in it.
        private readonly bool isFeltByA = a.Owner.Origin.Length == 0 || Fence.LetsReach(b.Owner.Origin, a.Owner);
        private readonly bool isFeltByB = b.Owner.Origin.Length == 0 || Fence.LetsReach(a.Owner.Origin, b.Owner);

        public bool IsFeltBy(Collider side) => ReferenceEquals(side, A) ? isFeltByA : isFeltByB;

        public bool Joins(Collider a, Collider b) =>
            ReferenceEquals(A, a) && ReferenceEquals(B, b) || ReferenceEquals(A, b) && ReferenceEquals(B, a);
    }

    /// <summary>Once a frame, when everything has moved.</summary>
    public static void Step()
    {
        if (Bodies.Count == 0 && Contacts.Count == 0) return;
        // Nobody sees yet what meets there, and whoever asked now would wait for them.
        if (MeshTree.AreComing && Graphics.IsSceneArriving && !Time.Driven) return;
        if (HasChanged()) Find();
        // Listeners may change anything, also what touches what; that counts in the next frame.
        for (var i = Contacts.Count - 1; i >= 0; i--)
        {
            var contact = Contacts[i];
            if (contact.Holds) continue;
            Contacts.RemoveAt(i);
            Tell(contact, "leaving a volume", static (listener, other) => listener.OnVolumeExit(other), static (listener, other) => listener.OnCollisionExit(other));
        }
        for (var i = 0; i < Contacts.Count; i++)
        {
            var contact = Contacts[i];
            if (contact.Told) Tell(contact, "staying in a volume", static (listener, other) => listener.OnVolumeStay(other), static (listener, other) => listener.OnCollisionStay(other));
            else
            {
                contact.Told = true;
                Tell(contact, "entering a volume", static (listener, other) => listener.OnVolumeEnter(other), static (listener, other) => listener.OnCollisionEnter(other));
            }
        }
    }

    public static void Reset()
    {
        Bodies.Clear();
        Contacts.Clear();
    }

    private static bool HasChanged()
    {
        if (seenVersion != ColliderRegister.Version || seenTree != SceneObject.TreeVersion) return true;
        foreach (var contact in Contacts)
            if (!contact.A.IsActiveAndEnabled || !contact.B.IsActiveAndEnabled) return true;
        return false;
    }

    private static void Find()
    {
        (seenVersion, seenTree) = (ColliderRegister.Version, SceneObject.TreeVersion);
        foreach (var contact in Contacts) contact.Holds = false;
        foreach (var body in Bodies)
        {
            if (!body.IsActiveAndEnabled) continue;
            Parts.Clear();
            if (body is Collider single) Parts.Add(single);
            else body.Owner.CollectBelow(Parts);
            foreach (var part in Parts)
            {
                if (!part.IsActiveAndEnabled || !part.HasShape) continue;
                Near.Clear();
                ColliderRegister.CollectNear(part.Bounds, Near);
                foreach (var other in Near) Check(body, part, other);
            }
        }
    }

    private static void Check(Component body, Collider part, Collider other)
    {
        if (!other.IsActiveAndEnabled || !other.HasShape) return;
        if (other.Owner.IsAtOrBelow(body.Owner)) return; // its own parts
        if (IsSolid(part, other) && !IsHeard(part) && !IsHeard(other)) return;
        Contact? known = null;
        foreach (var contact in Contacts)
            if (contact.Joins(part, other)) known = contact;
        if (known is { Holds: true } || !Meeting.Overlap(part, other)) return;
        if (known is null) Contacts.Add(new(part, other));
        else known.Holds = true;
    }

    private static bool IsSolid(Collider a, Collider b) => !a.IsTrigger && !b.IsTrigger;

    private static bool IsHeard(Collider side)
    {
        CollectReceivers(side);
        return Receivers.Exists(static receiver => receiver is ICollisionListener);
    }

    private static void Tell(Contact contact, string what, Action<IVolumeListener, Collider> ofVolume, Action<ICollisionListener, Collider> ofCollision)
    {
        if (contact.IsSolid) TellBoth(contact, "touching something", ofCollision);
        else TellBoth(contact, what, ofVolume);
    }

    private static void TellBoth<T>(Contact contact, string what, Action<T, Collider> call)
    {
        if (contact.IsFeltBy(contact.A)) Tell(contact.A, contact.B, what, call);
        if (contact.IsFeltBy(contact.B)) Tell(contact.B, contact.A, what, call);
    }

    private static void Tell<T>(Collider side, Collider other, string what, Action<T, Collider> call)
    {
        CollectReceivers(side);
        foreach (var receiver in Receivers)
        {
            if (receiver is not T listener || receiver.Destroyed) continue;
            try { call(listener, other); }
            catch (Exception e) { Log.Error($"{what} failed", e, receiver); }
        }
    }

    private static void CollectReceivers(Collider side)
    {
        Receivers.Clear();
        AddReceivers(side.Owner);
        // A hand is told of what its fingers touch.
        if (side.Owner.GetAbove<MovingBody>() is { } body && !ReferenceEquals(body.Owner, side.Owner)) AddReceivers(body.Owner);
    }

    private static void AddReceivers(SceneObject owner)
    {
        if (!owner.Destroyed && owner.ActiveInHierarchy) Receivers.AddRange(owner.Components);
    }
}
