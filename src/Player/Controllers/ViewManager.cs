using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>Keeps the views that the learner can go back to.</summary>
[OneInProgram]
public sealed class ViewManager : Component
{
    private const string Desktop = "[BaseManager]/CanvasesManager/HomeScreen/Desktop";

    /// <summary>How many pixels wide the pictures of the learner's own views are.</summary>
    private const int ThumbnailWidth = 384;

    /// <summary>Who goes back to a view that is no farther off than this sees nothing happen.</summary>
    private const float AsGoodAsThere = 0.05f;

    public static ViewManager? Instance => World.Latest<ViewManager>();

    /// <summary>Where the learner stood when the present scene began, and the same of the scenes before it, newest last.</summary>
    [NotAuthored] public View mainSceneView = new();
    public readonly List<View> mainSceneViewList = [];

    /// <summary>Where the learner stood when resources in 3D were opened, newest last.</summary>
    public readonly List<View> sourseEndViewList = [];

    /// <summary>The way back from a closed resource is left to the change of scenes that follows.</summary>
    [NotAuthored] public bool willDelayToGetSourseEndViewList;

    /// <summary>The places to which the current resource has led the learner, newest last.</summary>
    public readonly List<View> keyViewList = [];

    /// <summary>Where the current resource has led him first.</summary>
    public View? FirstKeyView { get; private set; }

    /// <summary>The views that the learner took himself.</summary>
    public readonly List<View> customViewList = [];

    // The window that lists the learner's own views.
    [NotAuthored] public Action<View>? actionAddViewUI, actionRemoveViewUI;
    [NotAuthored] public Action? actionResetViewUI;

    private int timesCleared;

    /// <summary>Where the learner is being led back to.</summary>
    private View? ahead;

    /// <summary>The learner is on his way back to where he stood.</summary>
    public bool IsLeadingBack => ahead is not null;

    protected override void OnStart()
    {
        AddSceneInitialView();
        SetKeyView();
        // Nothing has led the learner there.
        FirstKeyView = null;
    }

    protected override void OnDestroy() => DropPictures();

    /// <summary>Notes the present view as the one in which the scene began.</summary>
    public void AddSceneInitialView()
    {
        Log.Info("添加场景初始视点");
        if (Take("初始视点", 0.8f) is not { } view) return;
        // The way back would lead into the scene before.
        ClearKeyView();
        mainSceneView = view;
        mainSceneViewList.Add(view);
    }

    /// <summary>Forgets where the present scene began, for the one before it.</summary>
    public void RemoveCurMainInitialView()
    {
        if (mainSceneViewList.Count > 0) mainSceneViewList.RemoveAt(mainSceneViewList.Count - 1);
        if (mainSceneViewList.Count > 0) mainSceneView = mainSceneViewList[^1];
    }

    public void GoToTheSceneInitialView() => GotoView(mainSceneView);

    /// <summary>Notes the present view as a key view of the current resource, unless it is the last one still.</summary>
    public void SetKeyView()
    {
        if (Take("", 1) is not { } view) return;
        NoteFirst(view);
        if (keyViewList.Count == 0 || !keyViewList[^1].Shows(view)) keyViewList.Add(view);
    }

    /// <summary>Notes the present view as the first of the current resource, if nothing has led the learner there.</summary>
    public void NoteFirstKeyView() => NoteFirst(Take("", 1));

    private void NoteFirst(View? view)
    {
        if (FirstKeyView is not null) return;
        // Where the learner was before, or the view stood before there was anything to see, is no way back.
        keyViewList.Clear();
        FirstKeyView = view;
    }

    public void ClearKeyView()
    {
        keyViewList.Clear();
        FirstKeyView = null;
    }

    /// <summary>Leads back to the last key view that shows something else than the learner sees now, once.</summary>
    public void BackPreKeyViewAboutCurSource()
    {
        keyViewList.RemoveRange(WaysBack, keyViewList.Count - WaysBack);
        GoBack(keyViewList);
    }

    /// <summary>How many key views there are to go back to: the last ones may show what the learner sees anyway.</summary>
    public int WaysBack
    {
        get
        {
            var present = Take("", 1);
            return keyViewList.FindLastIndex(view => present is null || !view.Shows(present, AsGoodAsThere)) + 1;
        }
    }

    /// <summary>Notes where the learner stands before a resource in 3D opens.</summary>
    public void SetCur3DSourceEndView()
    {
        // Who opens the next one before he is back comes back to the same place.
        if (((willDelayToGetSourseEndViewList ? sourseEndViewList.LastOrDefault() : ahead) ?? Take("", 1)) is { } view) sourseEndViewList.Add(view);
    }

    /// <summary>Leads back to where the learner stood before the last resource was opened.</summary>
    public void BackPreSourceEndView()
    {
        if (sourseEndViewList.Count == 0 || !CtrllerManager.TryGetHead(out var head)) return;
        var view = ahead = sourseEndViewList[^1];
        sourseEndViewList.RemoveAt(sourseEndViewList.Count - 1);
        view.RestoreLooks();
        head.AlignHeadToView(view.camPos, view.camEulur, view.targetPos, view.fieldOfView, () => { if (ahead == view) ahead = null; });
    }

    /// <summary>A scene has come since the last resource was opened: the present view is the one to come back to.</summary>
    public void RenewSourceEndView()
    {
        if (sourseEndViewList.Count == 0) return;
        ForgetSourceEndView();
        SetCur3DSourceEndView();
    }

    /// <summary>Somebody else has led the learner back: only what his cameras show is left to do.</summary>
    public void EndSourceEndView()
    {
        sourseEndViewList.LastOrDefault()?.RestoreLooks();
        ForgetSourceEndView();
    }

    /// <summary>Somebody else leads the learner back.</summary>
    public void ForgetSourceEndView() => ForgetSourceEndView(sourseEndViewList.Count - 1);

    /// <param name="place">Counted from the resource that was opened first.</param>
    /// <returns>The view that is forgotten; none if there was no such resource.</returns>
    public View? ForgetSourceEndView(int place)
    {
        if (place < 0 || place >= sourseEndViewList.Count) return null;
        var view = sourseEndViewList[place];
        sourseEndViewList.RemoveAt(place);
        return view;
    }

    /// <summary>Keeps the present view for the learner, with a picture of the scene as soon as it can be seen.</summary>
    public void AddCustomPresetView()
    {
        Log.Info("添加自定义资源视点");
        if (Take("自定义资源视点", 0.5f) is not { } view) return;
        if (World.First<IPanorama>() is var panorama && panorama.IsAlive()) view.Way = panorama.WayHere;
        StartRoutine(Picture(view));
    }

    /// <summary>Takes a view off the list that the learner sees.</summary>
    public void RemoveCustomView(View? view)
    {
        if (view is not null) actionRemoveViewUI?.Invoke(view);
    }

    public void ClearCustomView()
    {
        timesCleared++;
        actionResetViewUI?.Invoke();
        DropPictures();
        customViewList.Clear();
    }

    public void GotoView(View view)
    {
        if (view.Way is { } way) way(Go);
        else Go();

        void Go()
        {
            if (CtrllerManager.TryGetHead(out var head)) head.GoByChoice(() => head.AlignHeadToView(view.camPos, view.camEulur, view.targetPos, view.fieldOfView, null));
        }
    }

    private void GoBack(List<View> views)
    {
        if (views.Count == 0) return;
        var view = views[^1];
        views.RemoveAt(views.Count - 1);
        GotoView(view);
    }

    /// <summary>
    /// The present view. It looks at what the view turns about, or else, as in first person, at a place so far ahead.
    /// </summary>
    private static View? Take(string name, float ahead)
    {
        if (!CtrllerManager.TryGetRig(out var rig) || rig.head == null) return null;
        var (head, eye) = (rig.head, rig.head.Carrier);
        var camera = head.headRootTran != null && head.mainCams.Length > 0 ? head.mainCams[0] : head.myMainCam;
        // At a station, how far off that is also says how large he is.
        if (head is VoxelHead station) ahead = station.initialDist;
        var view = new View
        {
            name = name,
            camPos = eye.Position,
            camEulur = eye.Euler,
            targetPos = !rig.IsFirstPerson && rig.thirdPersonRoot != null ? rig.thirdPersonRoot.Position : eye.PointToWorld(new(0, 0, ahead)),
            fieldOfView = camera == null ? 60 : camera.FieldOfView,
        };
        view.NoteLooks(head.ViewCameras);
        return view;
    }

    private IEnumerator<IWait?> Picture(View view)
    {
        var cleared = timesCleared;
        while (World.Find(Desktop) is not null) yield return null;
        while (CtrllerManager.TryGetHead(out var head) && head.myMainCam != null && head.myMainCam.Owner.Find("PortalTran") is not null) yield return null;
        yield return Wait.EndOfFrame;
        // It belonged to a resource that has been left meanwhile.
        if (cleared != timesCleared) yield break;
        Log.Info("截取视点缩略图");
        if (Graphics.CaptureScene(ThumbnailWidth) is { } picture) view.thumbnail = new(picture) { Name = view.name };
        customViewList.Add(view);
        actionAddViewUI?.Invoke(view);
    }

    private void DropPictures()
    {
        foreach (var view in customViewList) view.thumbnail?.Dispose();
    }
}
