using Engine.Scenes;

namespace Player.Controllers;

/// <summary>What a hand looks like, for scenes that say it. Only a shape made for a hand has a mark.</summary>
public sealed class HandShape : Component
{
    public Hand? myHand;
    public SceneObject? handModelPrefab;
    public bool isLaser;
    public float hitPointObjScale = 0.01f;
    public SceneObject? hitPointGObj, laserLineTran;

    public HandShape() { }

    public HandShape(Hand hand)
    {
        myHand = hand;
        hitPointGObj = HandRay.Piece("hitPointGObj", "sphere", "AttachObj/LaserPointMat", hand.myTransform == null ? hand.Owner : hand.myTransform, new(hitPointObjScale));
        hitPointGObj.LocalPosition = new(0, 0, 100);
        hitPointGObj.Active = false;
    }
}
