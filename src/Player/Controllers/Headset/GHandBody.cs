using Engine.Physics;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>The shape with which a hand touches things.</summary>
public sealed class GHandBody(GVRHand hand, SceneObject root)
{
    public GVRHand myHand { get; } = hand;
    public SceneObject bodyRoot { get; } = root;
    public GHandBodyCol? handBodyCol { get; private set; }
    public bool isCollidingObj { get; private set; }

    /// <summary>Makes the model's part "body" touch, as soon as it is there.</summary>
    public IEnumerator<IWait?> SetBodyCollider()
    {
        SceneObject? body;
        while ((body = Body) == null) yield return null;
        yield return null;
        body.Add<MeshCollider>(shape => (shape.Convex, shape.IsTrigger) = (true, true));
        body.Add<MovingBody>();
        handBodyCol = body.Add<GHandBodyCol>();
    }

    private SceneObject? Body => bodyRoot.GetAllBelow<Component>(inactiveToo: true).Select(static part => part.Owner).FirstOrDefault(static part => part.Name == "body");

    /// <summary>Notes for the hand what it touches now.</summary>
    public bool JudgeHandTouch()
    {
        myHand.curColList.Clear();
        isCollidingObj = handBodyCol != null && handBodyCol.IsCollidingObj;
        if (isCollidingObj) myHand.curColList.AddRange(handBodyCol!.GetCurColList);
        return isCollidingObj;
    }
}

/// <summary>Notes what comes into a hand and leaves it.</summary>
public sealed class GHandBodyCol : Component, IVolumeListener
{
    private readonly List<SceneObject> touched = [];

    public bool IsCollidingObj => GetCurColList.Count > 0;

    public List<SceneObject> GetCurColList
    {
        get
        {
            touched.RemoveAll(static thing => thing == null || !thing.ActiveInHierarchy);
            return touched;
        }
    }

    // The rig's own parts, and what no ray of a hand reaches either, are not touched.
    public void OnVolumeEnter(Collider other)
    {
        if ((HandRay.Hittable & 1 << other.Owner.Layer) != 0 && !touched.Contains(other.Owner)) touched.Add(other.Owner);
    }

    public void OnVolumeExit(Collider other) => touched.Remove(other.Owner);
}
