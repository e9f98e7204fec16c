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

    private bool gripped;

    public Animator? animator;

    protected override void OnWake()
    {
        if (animator == null) animator = Owner.Get<Animator>();
    }

    protected override void OnLateUpdate()
    {
        if (animator == null) return;
        Show(firstKey, 3, Read("PrimaryButton"));
        Show(secondKey, 4, Read("SecondaryButton"));
        var grips = Read("GripButton") != 0;
        if (gripped && !grips) Show("Default", 0, 0);
        gripped = grips;
        Show("Grip", 1, Read("Grip"));
        Show("Menu", 5, Read("MenuButton"));
        var trigger = Read("Trigger");
        Show("Trigger", 2, trigger);
        if (trigger != 0) animator.SetFloat("Trigger", trigger);
        Lean(new Vector2(Read("Primary2DAxis_Horizontal"), Read("Primary2DAxis_Vertical")) * n);
    }

    protected abstract void Lean(Vector2 stick);

    private float Read(string control) => Tracked.Get(part).Axis(control);

    private void Show(string state, int layer, float pressed) => animator!.Play($"{side}_{state}", layer, pressed / 2);
}
