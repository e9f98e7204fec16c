using System.Numerics;
using Engine.Animation;
using Engine.Animation.Tweens;
using Engine.Base;
using Engine.Content;
using Engine.Files;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Worlds;

// What the learner sees of a change of scenes: the portal before him, then the new scene from where its author's camera stands.
public sealed partial class CussesManager
{
    private const float ClosingTime = 0.4f;

    /// <summary>How large the portal's picture is before it is scaled.</summary>
    private static readonly Vector2 PictureSize = new(2.4f, 1.35f);

    /// <summary>Something else covers the screen while the next scene comes; no portal is needed.</summary>
    [NotAuthored] public bool isCovered;

    public SceneObject? LoadTransitionScene(Texture? thumbnail)
    {
        if (isCovered) return null;
        if (thumbnail is null) return TransitionScenePortalTran = MakePage();
        if (transitionScenePrefab == null || !CtrllerManager.TryGetHead(out var head) || head.myMainCam == null) return null;
        var size = MathF.Abs(0.8f * MathF.Tan(float.DegreesToRadians(head.myMainCam.FieldOfView) / 2));
        var portal = transitionScenePrefab.Copy(head.mainCams.Length > 1 ? head.headRootTran : head.myMainCam.Owner);
        portal.Name = "PortalTran";
        (portal.LocalPosition, portal.LocalScale) = (Vector3.UnitZ, new(size, size, size / 2));
        if (portal.Find("Particle System") is { } cloud) cloud.LocalScale = new(size, size / 2, size);
        if (portal.Find("PortalThumbnail") is { } card && card.Get<Renderer>() is { } picture)
        {
            picture.Material.SetTexture("_BaseMap", thumbnail);
            picture.Material.SetTexture("_EmissionMap", thumbnail);
        }
        // Its first picture may come before its animation moves, which begins with nothing to be seen.
        portal.Get<Animator>()?.Advance(0);
        return TransitionScenePortalTran = portal;
    }

    /// <summary>Without a picture of the scene there is nothing to look through: a page with its name stands until it has come.</summary>
    private SceneObject? MakePage()
    {
        var page = Store.Create("TransitionPage", Owner);
        if (page == null) return null;
        if (arriving is { } unit) page.GetBelow<Label>()!.Text = unit.name is not "" ? unit.name : NameOf(unit.url);
        Fades.Begin(page, ClosingTime);
        // In space it is a board before the learner.
        Graphics.CoverScene(page, CtrllerManager.instance is var manager && manager != null && manager.Device.IsFlat);
        return page;
    }

    /// <summary>What the settings call a scene, or else its file.</summary>
    private static string NameOf(string url)
    {
        var file = Address.NameWithoutEnding(url);
        return KnownUnits.Find(known => Address.NameWithoutEnding(known.url) == file)?.name ?? file.Replace("[cuss]", "");
    }

    private IEnumerator<IWait?> FadePage(SceneObject page, Group group)
    {
        // Whoever sends it away does so before the scene enters, and the scene is to be seen whole.
        yield return null;
        yield return Wait.Until(() => asyncOperation is null && !Graphics.IsSceneArriving);
        group.BlocksPointers = false;
        Graphics.CoverScene(page, false);
        Tween.Alpha(group, 0, ClosingTime).Then(() => page.Destroy());
    }

    /// <summary>Lets the portal open up around the view. Its picture stays until the scene can take its place, and goes after the time if none comes.</summary>
    public IEnumerator<IWait?> UnloadTransitionScene(SceneObject? portal, float duration)
    {
        if (portal == null) yield break;
        if (portal.Get<Animator>() is { } animator) animator.SetBool("Close", true);
        // Larger than the view it would only be coarse.
        var whole = CtrllerManager.TryGetHead(out var head) && head.myMainCam != null
            ? 2 * head.myMainCam.HalfHeight * MathF.Max(1 / PictureSize.Y, Screen.Size.X / Screen.Size.Y / PictureSize.X) : float.MaxValue;
        for (var begun = Time.Now; portal != null && (Time.Now - begun < duration || asyncOperation is { IsDone: false });)
        {
            // 1.08 in each frame of a sixtieth of a second.
            if (portal.LocalScale.X < whole) portal.LocalScale *= MathF.Pow(1.08f, Time.Delta * 60);
            yield return null;
        }
        if (portal == null) yield break;
        Graphics.ExchangeScene();
        portal.Destroy();
    }

    public void CloseTransition(SceneObject? portal)
    {
        if (portal == null || portal != TransitionScenePortalTran) return;
        TransitionScenePortalTran = null;
        var page = portal.GetBelow<Group>();
        if (page != null) StartRoutine(FadePage(portal, page));
        else StartRoutine(UnloadTransitionScene(portal, ClosingTime));
    }

    private void SetUpView()
    {
        if (asyncOperation is not { IsDone: true } load) return;
        asyncOperation = null;
        if (!load.Failed && CtrllerManager.TryGetHead(out _)) CtrllerUtility.SilenceScene(Owner.Root);
        // Without a rig the scene's own camera is all there is to see by.
        if (!load.Failed && CtrllerManager.TryGetHead(out var head)) ShowNewScene(head);
        alignMainCamera = false;
    }

    private void ShowNewScene(Head head)
    {
        var views = ViewManager.Instance;
        // Whoever has opened the next scene by now comes back to this one, and not to where he stood before it came.
        var leadsOn = wish is not null;
        var goesBack = views != null && views.willDelayToGetSourseEndViewList;
        var chosen = World.First<IFirstView>() is var view && view.IsAlive() && view.FirstCamera != null;
        if (alignMainCamera && chosen) (myMainCamera, myMainCameraTarget) = (view!.FirstCamera, view.FirstTarget);
        else if (alignMainCamera)
        {
            // What hangs from our own root was there before the scene: the rig, and resources with their preset cameras.
            var cameras = World.All<Camera>(inactiveToo: true).FindAll(camera => camera.Owner.Layer != Layers.GeneralCtrller && camera.Owner.Root != Owner.Root);
            myMainCamera = cameras.Find(camera => camera.Owner.Tag == "MainCamera") ?? cameras.FirstOrDefault();
            myMainCameraTarget = myMainCamera == null ? null : CtrllerUtility.ParsePreCamTarget(myMainCamera, 1.5f);
        }
        // One that was given up for the next, since its server was silent, comes for the first time: he has stood nowhere in it.
        var isNew = goesBack && alignMainCamera && arriving is { } unit && unit.url != mainSceneUnit?.url && !seen.Contains(unit.url);
        if (goesBack)
        {
            views!.RemoveCurMainInitialView();
            if (isNew) views.EndSourceEndView();
            else views.BackPreSourceEndView();
            views.willDelayToGetSourseEndViewList = false;
            head.ClearCurCamEffect();
        }
        var aligns = alignMainCamera && (!goesBack || isNew);
        if (aligns && chosen) head.AlignHeadToPreCamWithEffect(myMainCamera!, myMainCameraTarget, Aligned);
        else if (aligns && myMainCamera != null) head.AlignHeadToPreCam(myMainCamera, myMainCameraTarget, Aligned, false, false);
        else if (aligns) head.AlignHeadToTarget(new(0, 1.7f, 0), new(0.5f), Aligned);
        if (alignMainCamera && myMainCamera != null) head.actionInitializeCameraEffect?.Invoke(myMainCamera);

        void Aligned()
        {
            Log.Info("对准完毕，设置场景初始视点");
            if (views == null) return;
            views.AddSceneInitialView();
            if (leadsOn) views.RenewSourceEndView();
        }
    }
}
