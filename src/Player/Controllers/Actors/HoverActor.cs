using Engine.Scenes;

namespace Player.Controllers;

/// <summary>An actor that tells the scene when a hand begins and ceases to point at it.</summary>
public abstract class HoverActor : Actor
{
    public SceneEvent enterEvent = new(), exitEvent = new();

    public override void DoWnHandEnter(Hand hand)
    {
        base.DoWnHandEnter(hand);
        enterEvent.Invoke();
    }

    public override void DoWnHandExit(Hand hand)
    {
        base.DoWnHandExit(hand);
        exitEvent.Invoke();
    }
}
