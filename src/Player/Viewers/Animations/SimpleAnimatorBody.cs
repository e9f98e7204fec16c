/*
 * Finds the layer that holds a named state and plays it there, pauses by setting the animator's
 * speed to 0, and keeps the scaled length in duaration.
 */
using Engine.Animation;
using Engine.Scenes;

namespace Player.Viewers;

/// <summary>Plays the states of an animator: the one it begins in, or one for each section.</summary>
public sealed class SimpleAnimatorBody : SimpleAniBody
{
    public Animator? animator;
    public float speedScale = 1;

    protected override (Component? Component, string Name) Driven => (animator, nameof(animator));

    protected override void PlayAll()
    {
        if (animator!.layers.FirstOrDefault()?.States.FirstOrDefault() is { } first) Play(first.Name);
    }

    protected override void Play(string name)
    {
        // If no layer has the state, FindIndex gives -1, which becomes layer 0.
        var layer = Math.Max(0, animator!.layers.FindIndex(layer => layer.States.Exists(state => state.Name == name)));
        Run(true);
        animator.Play(name, layer);
        animator.Advance(0);
        // A length of 3 at speedScale 2 gives 1.5; without a current state it is 0.
        duaration = (animator.CurrentState(layer)?.Length ?? 0) / speedScale;
    }

    protected override void Run(bool on) => animator!.Speed = on ? speedScale : 0;
}
