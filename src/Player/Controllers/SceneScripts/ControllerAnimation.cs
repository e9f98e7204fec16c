using System.Numerics;
using Engine.Animation;
using Engine.Devices;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>Moves the model of a headset's controller as its keys and its stick are moved. States last as long as a key goes down and up: their middle is the key pressed home.</summary>
public abstract class ControllerAnimation(TrackedPart part, string side, string firstKey, string secondKey) : Component
{
    /// <summary>How far the stick leans, in degrees.</summary>
    protected const float n = 20;

    /// <summary>A layer each, in this order.</summary>
    private readonly string[] states = [$"{side}_Default", $"{side}_Grip", $"{side}_Trigger", $"{side}_{firstKey}", $"{side}_{secondKey}", $"{side}_Menu"];

    private readonly float[] shown = new float[6];

    private bool gripped;

    public Animator? animator;

    protected override void OnWake()
    {
        if (animator == null) animator = Owner.Get<Animator>();
    }

    protected override void OnLateUpdate()
    {
        if (animator == null) return;
        Show(3, Read("PrimaryButton"));
        Show(4, Read("SecondaryButton"));
        var grips = Read("GripButton") != 0;
        if (gripped && !grips) animator.Play(states[0]);
        gripped = grips;
        Show(1, Read("Grip"));
        Show(5, Read("MenuButton"));
        var trigger = Read("Trigger");
        Show(2, trigger);
        if (trigger != 0) animator.SetFloat("Trigger", trigger);
        Lean(new Vector2(Read("Primary2DAxis_Horizontal"), Read("Primary2DAxis_Vertical")) * n);
    }

    protected abstract void Lean(Vector2 stick);

    private float Read(string control) => Tracked.Get(part).Axis(control);

    /// <summary>A key that rests costs nothing.</summary>
    private void Show(int layer, float pressed)
    {
        if (shown[layer] == pressed) return;
        shown[layer] = pressed;
        animator!.Play(states[layer], layer, pressed / 2);
    }
}
