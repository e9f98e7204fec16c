using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using RARadiz;

namespace Player.Hub;

/// <summary>Stands on a resource that takes the place of the scene: while it is shown, what stands there gives way.</summary>
public sealed class OwnRoom : Component
{
    private readonly List<SceneObject> away = [];
    private SceneObject? ground;
    private float? foot;
    private bool isShown;

    /// <summary>
    /// What a model stands on that brings no room along. It stands beside the model, at its lowest point: below it, it
    /// would be measured and scaled with it.
    /// </summary>
    public SceneObject? stage;

    protected override void OnEnable()
    {
        // Unless another scene has come while all of it was hidden, and what stood here is gone.
        if (isShown && (ground != null || away.Exists(static root => root != null))) return;
        isShown = true;
        Graphics.ExchangeScene();
        foreach (var root in World.Roots.ToArray())
        {
            // Windows on the screen are no part of the room.
            if (root.Survives || !root.ActiveInHierarchy || root == Owner.Root || root.Get<OwnRoom>() is not null || root.Get<Canvas>() is { InWorld: false }) continue;
            root.Aside = true;
            away.Add(root);
        }
        if (stage == null) return;
        // Once: parts that are apart later may lie lower.
        foot ??= (GeneralUtility.GetBounds(Owner).Min.Y - Owner.Position.Y) / Scale;
        ground = stage.Copy();
        // The light comes from behind the learner, wherever he looks.
        if (CtrllerManager.TryGetHead(out var head)) ground.Euler = new(0, head.Carrier.Euler.Y, 0);
        Stand();
    }

    protected override void OnLateUpdate() => Stand();

    /// <summary>Whoever hides all parts of a model has not left it: what stands behind it would only confuse him.</summary>
    protected override void OnDisable()
    {
        if (Owner.IsHeld) Leave();
    }

    protected override void OnDestroy() => Leave();

    private void Leave()
    {
        if (!isShown) return;
        isShown = false;
        Graphics.ExchangeScene();
        if (ground != null) ground.Destroy();
        // The next resource may have come before this one goes: then it is the next one that they wait for.
        var next = World.All<OwnRoom>().FirstOrDefault(other => other != this);
        // Another scene may have come meanwhile, and what stood here is gone.
        foreach (var root in away)
            if (root == null) continue;
            else if (next != null) next.away.Add(root);
            else root.Aside = false;
        away.Clear();
    }

    private float Scale => Owner.LocalScale.Y == 0 ? 1 : Owner.LocalScale.Y;

    /// <summary>The model glides before the view and grows on its way.</summary>
    private void Stand()
    {
        if (ground != null) ground.Position = Owner.Position with { Y = Owner.Position.Y + foot!.Value * Scale };
    }
}
