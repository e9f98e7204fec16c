using System.Numerics;
using Engine.Physics;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>Tells what lies straight ahead that it is looked at, and when it no longer is.</summary>
public sealed class CameraPointer : Component
{
    private const float MaxDistance = 10;

    private SceneObject? gazed;

    protected override void OnUpdate()
    {
        var ahead = Vector3.Transform(Vector3.UnitZ, Owner.Rotation);
        var met = Colliders.Raycast(new(Owner.Position, ahead), out var hit, MaxDistance) ? hit.Collider.Owner : null;
        if (met == gazed) return;
        if (gazed != null) gazed.Send("OnPointerExit", this, Owner);
        gazed = met;
        if (gazed != null) gazed.Send("OnPointerEnter", this, Owner);
    }
}
