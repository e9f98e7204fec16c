using Engine.Content;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.CourseModel;
using RARadiz;

namespace Player.Viewers;

/// <summary>The root of a simple animation: plays its body and leads the view.</summary>
[OpensKind("sani")]
public sealed class SimpleAniSrc : Component, IQVSrcCellInfo, IAvatarPlace
{
    private const float Ahead = 0.8f;

    /// <summary>Where the resource was loaded from.</summary>
    [NotAuthored] public string srcUrl = "";

    public SimpleAniBody? aniBody;

    /// <summary>Where the learner looks from; without one the model comes before the view.</summary>
    public Camera? preCamera;

    /// <summary>The view follows the camera all the time instead of going there once.</summary>
    public bool preCamAlignAlways;

    /// <summary>Where whoever answers questions about the animation stands.</summary>
    public SceneObject? aiAvatarBodyTransform;
    SceneObject? IAvatarPlace.AvatarPlace => aiAvatarBodyTransform;

    public float Progress => aniBody == null ? 0 : aniBody.progress;

    public string GetSrcUrl() => srcUrl;

    protected override void OnStart()
    {
        if (preCamera != null) LookFrom(preCamera, preCamAlignAlways);
        else if (CtrllerManager.TryGetHead(out var head)) head.AlignGameObjectAheadOfView(Owner, Ahead, null, true);
    }

    protected override void OnUpdate()
    {
        if (aniBody == null || !aniBody.isPlaying) return;
        var section = aniBody.CurrentSection;
        var (camera, follows) = preCamera != null ? (preCamera, preCamAlignAlways) : (section?.preCamera, section?.preCamAlignAlways == true);
        if (follows && camera != null) PreView.Follow(camera, TargetOf(camera));
    }

    /// <summary>Plays a section, or all of an animation that has none.</summary>
    public void PlayFromStart(int aniSectionNum)
    {
        if (aniBody == null) return;
        if (aniBody.aniSections.Length > 0)
        {
            aniBody.PlaySectionFromStart(aniSectionNum);
            if (aniBody.CurrentSection is { } section) LookFrom(section.preCamera, section.preCamAlignAlways);
            return;
        }
        aniBody.PlayDefaultFromStart();
        LookFrom(preCamera, preCamAlignAlways);
    }

    public void Pause()
    {
        if (aniBody != null) aniBody.Pause();
    }

    public void ContinuePlay()
    {
        if (aniBody != null) aniBody.ContinuePlay();
    }

    private static void LookFrom(Camera? camera, bool follows)
    {
        if (camera == null) return;
        GeneralUtility.Silence(camera);
        if (!follows) PreView.Align(camera, TargetOf(camera), false, false);
    }

    private static SceneObject? TargetOf(Camera camera) => camera.Owner.ChildCount > 0 ? camera.Owner.Child(0) : null;
}
