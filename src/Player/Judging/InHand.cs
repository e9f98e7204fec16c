using System.Numerics;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Judging;

/// <summary>How large a thing is that hangs from a hand.</summary>
internal static class InHand
{
    /// <summary>In a hand in space nothing is longer, or it would hide what it is for.</summary>
    private const float Longest = 0.1f;

    /// <summary>Whether the hand is a pointer in a picture: a thing hangs small beside it. Otherwise it lies in the learner's own hand, as large as it is.</summary>
    public static bool IsPointer(Hand hand) => hand.MyCtrller != null && hand.MyCtrller.Device is { IsFlat: true } or { IsStereo: true, HasWand: false };

    public static SceneObject RootOf(Hand hand) => hand.myRayRootTran == null ? hand.Owner : hand.myRayRootTran;

    /// <summary>By how much farther off, and larger, a thing beside a pointer is than at arm's length.</summary>
    public static float Farther(Hand hand)
    {
        var head = hand.MyCtrller == null ? null : hand.MyCtrller.head;
        if (head == null || !IsPointer(hand)) return 1;
        // Both eyes have to see it beside the pointer, which stands on what it points at.
        if (hand.MyCtrller!.Device.IsStereo) return (hand.hittingObj ? hand.HitInfo.Distance : head.focusDistance) * 4;
        // Whoever comes close to a thing must not push the tool into it. Who stands in the scene turns about nothing.
        return head is OrbitHead { curViewL: > 0 and < 0.5f } orbit ? orbit.curViewL * 2 : 1;
    }

    /// <summary>Hangs a thing from the hand.</summary>
    /// <param name="diagonal">Its size beside a pointer.</param>
    /// <returns>Its scale there.</returns>
    public static Vector3 Hang(SceneObject thing, Hand hand, float diagonal)
    {
        var (root, size) = (RootOf(hand), CtrllerUtility.GetBounds(thing).Size);
        thing.Parent = root;
        // What cannot be seen has no size.
        if (size == default) return thing.LocalScale;
        var factor = IsPointer(hand) ? diagonal / size.Length() : MathF.Min(1, Longest * root.WorldScale.X / MathF.Max(size.X, MathF.Max(size.Y, size.Z)));
        return thing.LocalScale *= factor;
    }
}
