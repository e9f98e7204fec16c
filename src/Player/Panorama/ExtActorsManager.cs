using System.Numerics;
using Engine.Base;
using Engine.Scenes;

namespace Player.Panorama;

/// <summary>Puts the marks of a node where they belong in its picture.</summary>
[OneInProgram]
public sealed class ExtActorsManager : Component
{
    /// <summary>How far off they stand, before the picture, by the size of the pivot.</summary>
    private const float Distance = 16;

    /// <summary>The tour whose ids count if none has been linked.</summary>
    [NotAuthored] public PanoSrc? panoSrc;

    public SceneObject extActorPrefab = null!, extNodePrefab = null!;

    /// <summary>Holds them all. It turns with the picture, but does not grow with it.</summary>
    public SceneObject prefabsParent = null!;

    private int turned = -1;

    public static ExtActorsManager? Instance => World.Latest<ExtActorsManager>();

    private static SceneObject Pivot => PanoSourcePlayer.Instance!.panoScreen.Parent!;

    protected override void OnLateUpdate()
    {
        // The scene has this all the time, and mostly nothing turns.
        var pivot = Pivot;
        if (turned == pivot.PoseVersion) return;
        turned = pivot.PoseVersion;
        prefabsParent.Rotation = pivot.Rotation;
    }

    public void InitializePanoActors(PanoNode node)
    {
        ClearAllExtActors();
        prefabsParent.Rotation = Pivot.Rotation;
        foreach (var mark in node.extActors) InitializeExtActor(mark);
        foreach (var way in node.extPanoNodes) InitializeExtPanoNode(way);
    }

    public void ClearAllExtActors()
    {
        for (var i = prefabsParent.ChildCount - 1; i >= 0; i--) prefabsParent.Child(i).Destroy();
    }

    public void InitializeExtActor(ExtActor mark)
    {
        var actor = Place(extActorPrefab, mark.rotOffsetY, mark.rotOffsetX, mark.scale).GetOrAdd<PanoExtEventActor>();
        (actor.actorName, actor.targetEvents) = (mark.actorName, mark.targetEvents);
    }

    public void InitializeExtPanoNode(ExtPanoNode way)
    {
        var actor = Place(extNodePrefab, way.rotOffsetY, way.rotOffsetX, way.scale).GetOrAdd<PanoExtNodeActor>();
        actor.targetNode = PanoUtility.GetNode(panoSrc, way.targetNodeID);
        actor.actorName = actor.targetNode?.name ?? "";
    }

    /// <summary>A place at two angles in degrees, to the right and up.</summary>
    public static Vector3 CalculateLocalPosition(float horizontal, float vertical, float distance) => PanoScreen.Towards(horizontal, vertical) * distance;

    public void HideAllExtActors()
    {
        Log.Info("隐藏所有扩展交互体", this);
        prefabsParent.Active = false;
    }

    public void ShowAllExtActors()
    {
        Log.Info("显示所有扩展交互体", this);
        prefabsParent.Active = true;
    }

    private SceneObject Place(SceneObject template, float right, float up, float scale)
    {
        var mark = template.Copy(prefabsParent);
        mark.LocalPosition = CalculateLocalPosition(right, up, Distance * Pivot.LocalScale.X);
        mark.LocalRotation = Angles.LookAlong(mark.LocalPosition, Vector3.UnitY);
        mark.LocalScale *= scale;
        mark.Active = true;
        return mark;
    }
}
