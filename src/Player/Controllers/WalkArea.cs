using Engine.Devices;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>Ground that the learner can be brought to. It has no name tag and no outline, or the whole floor would shine.</summary>
public sealed class WalkArea : Actor
{
    protected override void OnStart()
    {
        base.OnStart();
        Owner.Add<TeleportArea>(area =>
        {
            area.Manager = World.First<InteractionManager>();
            area.Provider = World.First<TeleportProvider>();
            area.InteractionLayers = Layers.AllBut(Layers.Default);
        });
    }

    public override void DoWnHandEnter(Hand hand) { }

    public override void DoWnHandExit(Hand hand) { }
}
