using Engine.Animation;
using Engine.Scenes;

namespace Player.Viewers;

/// <summary>Plays clips: the default one, or one for each section.</summary>
public sealed class SimpleAnimationBody : SimpleAniBody
{
    public ClipPlayer? animationComp;
    public float speedScale = 1;

    protected override (Component? Component, string Name) Driven => (animationComp, nameof(animationComp));

    protected override void PlayAll()
    {
        if (animationComp!.States.FirstOrDefault() is { } first) Play(first.Clip.Name);
    }

    protected override void Play(string name)
    {
        Run(true);
        // Sections are looked at in any order: one that has only begun is not done.
        animationComp!.Stop();
        animationComp.Play(name);
        animationComp.Sample();
        duaration = (animationComp.State(name)?.Length ?? 0) / speedScale;
    }

    protected override void Run(bool on)
    {
        foreach (var state in animationComp!.States) state.Speed = on ? speedScale : 0;
    }
}
