using Engine.Hosting;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>Keeps the views that the learner can go back to.</summary>
public sealed class ViewManager : Component
{
    public static ViewManager? Instance;

    /// <summary>Where the learner stood when the present scene began, and the same of the scenes before it, newest last.</summary>
    [NotAuthored] public View mainSceneView = new();
    public readonly List<View> mainSceneViewList = [];

    /// <summary>Where the learner stood when resources in 3D were opened, newest last.</summary>
    public readonly List<View> sourseEndViewList = [];

    /// <summary>The way back from a closed resource is left to the change of scenes that follows.</summary>
    [NotAuthored] public bool willDelayToGetSourseEndViewList;

    protected override void OnWake() => Instance = this;

    /// <summary>Notes the present view as a key view of the current resource.</summary>
    public void SetKeyView() { }

    /// <summary>Notes the present view as the one in which the scene began.</summary>
    public void AddSceneInitialView()
    {
        Log.Info("添加场景初始视点");
        if (!CtrllerManager.TryGetHead(out var head)) return;
        var (eye, camera) = (head.Carrier, head.headRootTran != null && head.mainCams.Length > 0 ? head.mainCams[0] : head.myMainCam);
        mainSceneView = new()
        {
            camPos = eye.Position,
            camEulur = eye.Euler,
            targetPos = eye.PointToWorld(new(0, 0, 0.8f)),
            fieldOfView = camera == null ? 60 : camera.FieldOfView,
        };
        mainSceneViewList.Add(mainSceneView);
    }

    public void RemoveCurMainInitialView()
    {
        if (mainSceneViewList.Count > 0) mainSceneViewList.RemoveAt(mainSceneViewList.Count - 1);
        if (mainSceneViewList.Count > 0) mainSceneView = mainSceneViewList[^1];
    }

    public void GoToTheSceneInitialView() => GotoView(mainSceneView);

    /// <summary>Leads back to where the learner stood before the last resource was opened.</summary>
    public void BackPreSourceEndView()
    {
        if (sourseEndViewList.Count == 0) return;
        var view = sourseEndViewList[^1];
        sourseEndViewList.RemoveAt(sourseEndViewList.Count - 1);
        GotoView(view);
    }

    public void GotoView(View view)
    {
        if (CtrllerManager.TryGetHead(out var head)) head.AlignHeadToView(view.camPos, view.camEulur, view.targetPos, view.fieldOfView, null);
    }
}
