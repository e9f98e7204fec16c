using Engine.Animation;
using Engine.Animation.Tweens;
using Engine.Base;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.CourseModel;

namespace Player.Chat;

// The figure of the resource, which reads the answers aloud in a picture beside the conversation.
public sealed partial class VeltranoAIAgentWin
{
    /// <summary>The picture takes so much of the window's width.</summary>
    private const float AvatarWidth = 360;

    [Part] public Toggle avatarVisibleToggle = null!;

    /// <summary>The conversation.</summary>
    [Part("Main")] public Rect mainContentRT = null!;
    [Part("Avatar")] public Image aiAvatarObj = null!;

    private SceneObject? avatarBodyTransform;
    private Animator? avatarBodyAnimator;
    private Camera? avatarCamera;
    private Texture? avatarRenderTex2D;
    private bool isAvatarShown;

    /// <summary>Those of the scene, which do not see the figure while it is in the window.</summary>
    private readonly List<Camera> blind = [];
    private static readonly int FigureMask = Layers.Mask(Layers.Character);

    /// <summary>How much wider the window is now.</summary>
    private float room;
    private Tween? making;

    public void ShowAvatar()
    {
        if (avatarBodyTransform == null || !avatarVisibleToggle.IsOn)
        {
            HideAvatar();
            return;
        }
        isAvatarShown = true;
        MakeRoom(AvatarWidth, 0.2f);
        avatarBodyTransform.Active = aiAvatarObj.Owner.Active = true;
        if (avatarCamera == null) return;
        avatarCamera.Enabled = true;
        KeepInWindow();
        StartRoutine(AppearWhole());
    }

    public void HideAvatar() => HideAvatar(atOnce: false);

    /// <summary>For whoever wires the figure: its animator may know more than talking.</summary>
    public void SetBoolParam(string name, bool value)
    {
        if (avatarBodyAnimator != null) avatarBodyAnimator.SetBool(name, value);
    }

    public void SetIntParam(string name, int value)
    {
        if (avatarBodyAnimator != null) avatarBodyAnimator.SetInteger(name, value);
    }

    public void SetFloatParam(string name, float value)
    {
        if (avatarBodyAnimator != null) avatarBodyAnimator.SetFloat(name, value);
    }

    protected override void OnDestroy() => avatarRenderTex2D?.Dispose();

    private void TriggerAvatar(string name)
    {
        if (avatarBodyAnimator != null) avatarBodyAnimator.SetTrigger(name);
    }

    private void HideAvatar(bool atOnce)
    {
        isAvatarShown = false;
        if (atOnce) SwitchAvatarOff();
        MakeRoom(0, atOnce ? 0 : 0.3f);
    }

    /// <summary>A new figure comes part by part, which nobody needs to see.</summary>
    private IEnumerator<IWait?> AppearWhole()
    {
        aiAvatarObj.Enabled = false;
        var latest = Time.Now + 5;
        for (var whole = 0; whole < 3 && Time.Now < latest; whole = Graphics.IsWhole ? whole + 1 : 0) yield return null;
        aiAvatarObj.Enabled = true;
    }

    /// <summary>The figure stands in the resource's scene, where the learner does not meet it.</summary>
    private void KeepInWindow()
    {
        foreach (var camera in World.All<Camera>(inactiveToo: true))
        {
            if (camera == avatarCamera || (camera.Mask & FigureMask) == 0) continue;
            camera.Mask &= ~FigureMask;
            blind.Add(camera);
        }
    }

    private void SwitchAvatarOff()
    {
        foreach (var camera in blind)
            if (camera != null) camera.Mask |= FigureMask;
        blind.Clear();
        if (avatarCamera != null) avatarCamera.Enabled = false;
        if (avatarBodyTransform != null) avatarBodyTransform.Active = false;
        aiAvatarObj.Owner.Active = false;
    }

    /// <summary>The window grows by what the picture takes, so that the conversation stays where it is and as wide.</summary>
    private void MakeRoom(float width, float seconds)
    {
        making?.Stop();
        making = Tween.Number(this, room, width, seconds, now =>
        {
            room = now;
            var panel = questionAnswerWin.Owner.Get<Rect>()!;
            panel.SetSize(new(panel.WantedWidth + now, panel.Size.Y));
            (mainContentRT.SizeDelta, mainContentRT.Offset) = (new(-now, 0), new(now / 2, 0));
        }).Then(() => { if (!isAvatarShown) SwitchAvatarOff(); });
    }

    /// <summary>Looks for the figure of the entry. One that has none keeps that of the scene around it.</summary>
    private void FindAvatar()
    {
        var root = curQVSrcCell?.MyMainBody;
        if (root == null || ResourceKind.Of(curQVSrcCell!.Type).Role == SceneRole.None) avatarBodyTransform = null;
        else if (root.GetAllBelow<IAvatarPlace>(inactiveToo: true).Find(place => place.AvatarPlace != null) is { } named && named.IsAlive()) avatarBodyTransform = named.AvatarPlace;
        else if (avatarBodyTransform == null && ResourceKind.Of(curQVSrcCell.Type).StaysAround) avatarBodyTransform = World.Find("AvatarBodyTransform");
        (avatarCamera, avatarBodyAnimator) = (null, null);
        if (avatarBodyTransform is var place && place != null)
        {
            place.SetLayerOfAll(Layers.Character);
            avatarBodyAnimator = place.GetBelow<Animator>(inactiveToo: true);
            if (place.GetBelow<Camera>(inactiveToo: true) is { } camera)
            {
                avatarCamera = camera;
                aiAvatarObj.Texture = avatarRenderTex2D ??= new((int)AvatarWidth, 796);
                (camera.Mask, camera.DrawsInto) = (new(Layers.Mask(Layers.Character)), avatarRenderTex2D);
            }
        }
        UpdateButtons();
        ShowAvatar();
    }
}
