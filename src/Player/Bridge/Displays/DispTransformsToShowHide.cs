using Engine.Audio;
using Engine.Physics;
using Engine.Scenes;
using Engine.Video;

namespace Player.Bridge;

/// <summary>Shows and hides a branch of the scene with its films and sounds, while its scripts run on.</summary>
public sealed class DispTransformsToShowHide : DisplayBase
{
    /// <summary>Without one its own object.</summary>
    public SceneObject? targetTransform;

    /// <summary>Whether the branch keeps its parts; else they are looked for before every change.</summary>
    public bool childrenCountIsFixed = true;
    public bool ignoreColliders;

    /// <summary>What is left alone with everything below it. The first one is an older name of the second.</summary>
    public SceneObject?[]? exludeTransforms, excludeTransforms;

    private List<Component> parts = [];
    private bool isShowing = true, initialShowing = true;

    protected override void OnWake()
    {
        if (targetTransform == null) targetTransform = Owner;
        excludeTransforms ??= exludeTransforms;
        Collect();
        var first = parts.Find(Looks.IsVisible) is { } seen ? seen : parts.Find(static part => part is Collider);
        isShowing = initialShowing = first == null || first.Enabled;
    }

    public void Show() => Apply(true);

    public void Hide() => Apply(false);

    public void Switch() => Apply(!isShowing);

    /// <summary>As it was found.</summary>
    public override void Reset() => Apply(initialShowing);

    private void Apply(bool visible)
    {
        OnStartShow();
        if (!childrenCountIsFixed) Collect();
        foreach (var part in parts)
        {
            if (part == null) continue;
            if (part is VideoPlayer film) (visible ? film.Play : (Action)film.Pause)();
            else if (part is AudioSource sound) (visible ? sound.Play : (Action)sound.Pause)();
            else part.Enabled = visible;
        }
        isShowing = visible;
        OnEndShow();
    }

    private void Collect()
    {
        parts = targetTransform == null ? [] : targetTransform.GetAllBelow<Component>();
        parts.RemoveAll(part => !(Looks.IsVisible(part) || part is VideoPlayer or AudioSource || part is Collider && !ignoreColliders)
            || excludeTransforms is { } excluded && Array.Exists(excluded, left => left != null && part.Owner.IsAtOrBelow(left)));
    }
}
