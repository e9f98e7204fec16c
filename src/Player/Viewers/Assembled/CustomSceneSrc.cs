using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.Hub;
using Player.Worlds;

namespace Player.Viewers;

/// <summary>The root of a scene that takes the place of the present one. Of several in a scene, it is the one on an object whose name begins with "CussRoot".</summary>
public sealed class CustomSceneSrc : AssembledSrc, IFirstView
{
    public string sceneName = "", missionDescription = "";
    public Texture? missionImage;

    public Camera? FirstCamera => initialCam;

    public SceneObject? FirstTarget => initialCamTarget;

    /// <summary>The view would follow its camera out of a tour, or past a model, that was opened in it.</summary>
    protected override bool IsCovered => ActiveSrcListManager.Instance is var hub && hub != null && hub.Around is { } seen && seen.MyMainBody != Owner;

    protected override void OnStart()
    {
        // A change of scenes leads the view itself.
        if (CussesManager.Instance is var scenes && scenes != null && scenes.asyncOperation is not null) return;
        if (initialCam != null && CtrllerManager.TryGetHead(out var head)) head.AlignHeadToPreCamWithEffect(initialCam, initialCamTarget, null);
    }
}
