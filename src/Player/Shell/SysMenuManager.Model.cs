using System.Numerics;
using System.Runtime.CompilerServices;
using Engine.Scenes;
using Player.Controllers;
using Player.CourseModel;
using Player.Hub;

namespace Player.Shell;

// What is in front of the learner: its size, and the way back to where he saw it first.
public sealed partial class SysMenuManager
{
    /// <summary>Where the view was first in each resource that takes the place of the scene, also after others were in front.</summary>
    private readonly ConditionalWeakTable<OwnRoom, View> firstViews = [];

    /// <summary>Where models stood before they were made larger or smaller.</summary>
    private readonly ConditionalWeakTable<SceneObject, StrongBox<Vector3>> places = [];

    private void NoteFirstView()
    {
        if (World.First<OwnRoom>() is var room && room != null && ViewManager.Instance is var views && views != null && views.FirstKeyView is { } first)
            firstViews.TryAdd(room, first);
    }

    /// <summary>A resource that takes the place of the scene is the scene that the learner sees, and stands there again as it was opened.</summary>
    private void GoToTheSceneInitialView()
    {
        if (ViewManager.Instance is var views && views == null) return;
        // What was opened out of a tour stands before that.
        if (World.First<OwnRoom>() is var room && room != null && firstViews.TryGetValue(room, out var first))
        {
            scaleCurSrcSlider.Value = 1;
            if (ModelInFront is { } model && places.TryGetValue(model.MyMainBody!, out var place)) model.MyMainBody!.Position = place.Value;
            views.GotoView(first);
        }
        else if (Around is SceneRole.None or SceneRole.Panorama && World.First<IPanorama>() is var panorama && panorama.IsAlive() && panorama.ShowFirstView()) scaleCurSrcSlider.Value = 1;
        else views.GoToTheSceneInitialView();
        HideFunctionPanel();
    }

    public void FocusCurSrc()
    {
        // A whole room before the eyes would be a doll's house.
        if (World.First<OwnRoom>() is var room && room != null && room.stage == null) GoToTheSceneInitialView();
        else if (ModelInFront is { } model && CtrllerManager.TryGetHead(out var head)) head.GoByChoice(() => head.AlignGameObjectAheadOfView(model.MyMainBody!, 0.8f, null, false));
        HideFunctionPanel();
    }

    /// <summary>Starts from the size that the model had when it was first made larger or smaller. What the view looks at stays where it is.</summary>
    private void ScaleModel(float factor)
    {
        if (ModelInFront is not { } model) return;
        var body = model.MyMainBody!;
        if (model.OriLocalScaleAheadOfView == default) model.OriLocalScaleAheadOfView = body.LocalScale;
        places.TryAdd(body, new(body.Position));
        var scale = model.OriLocalScaleAheadOfView * factor;
        if (CtrllerManager.TryGetHead(out var head) && body.LocalScale.X != 0)
            body.Position = Vector3.Lerp(head.GetForwardPosition(), body.Position, scale.X / body.LocalScale.X);
        body.LocalScale = scale;
    }
}
