using Engine.Devices;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>Ground that the learner can be brought to. It has no name tag and no outline, or the whole floor would shine.</summary>
public sealed class WalkArea : Actor
{
    private TeleportArea? reached;

    internal override Actor? AsPart => null;

    protected override void OnStart()
    {
        base.OnStart();
        reached = Owner.Add<TeleportArea>(area =>
        {
            area.Manager = World.First<InteractionManager>();
            area.Provider = World.First<TeleportProvider>();
            area.InteractionLayers = Layers.AllBut(Layers.Default);
        });
    }

    protected override void OnEnable()
    {
        base.OnEnable();
        if (reached != null) reached.Enabled = true;
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        if (reached != null) reached.Enabled = false;
    }

    public override void DoWnHandEnter(Hand hand) { }

    public override void DoWnHandExit(Hand hand) { }
}
