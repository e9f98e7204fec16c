using Engine.Base;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Core;

/// <summary>Makes the button of its object flash, to draw the learner to it.</summary>
public sealed class ButtonHighLighter : Component
{
    /// <summary>How much brighter it gets; more would drown its label.</summary>
    private const float Strength = 1;

    public Button? myButton;

    /// <summary>Milliseconds from one flash to the next.</summary>
    public int freq = 500;

    private Routine? flashing;

    /// <summary>How bright it is when it does not flash.</summary>
    private float? usual;

    protected override void OnWake() => myButton = Owner.Get<Button>();

    public void FlashOn(float seconds)
    {
        FlashOff();
        usual = myButton != null ? myButton.Brightness : null;
        flashing = StartRoutine(Flash(seconds));
    }

    public void FlashOff()
    {
        StopRoutine(flashing);
        if (usual is { } brightness && myButton != null) myButton.Brightness = brightness;
        usual = null;
    }

    protected override void OnDisable() => FlashOff();

    private IEnumerator<IWait?> Flash(float seconds)
    {
        yield return null;
        for (var begun = Time.Now; Time.Now - begun < seconds;)
        {
            if (myButton != null) myButton.Brightness = usual!.Value + Strength * (float)((Time.Now - begun) * 1000 % freq / freq);
            yield return null;
        }
        FlashOff();
    }
}
