using Engine.Base;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Core;

/// <summary>Draws the learner to the button of the same object: it flashes, and then looks as before.</summary>
public sealed class ButtonHighLighter : Component
{
    /// <summary>Milliseconds from one flash to the next.</summary>
    public int freq = 500;

    private Button? myButton;
    private Routine? flashing;

    /// <summary>Flashes for some seconds from now on.</summary>
    public void FlashOn(float duration)
    {
        FlashOff();
        flashing = StartRoutine(Flash(duration));
    }

    public void FlashOff()
    {
        StopRoutine(flashing);
        if (myButton != null) myButton.Brightness = 1;
    }

    protected override void OnWake() => myButton = Owner.Get<Button>();

    /// <summary>Routines end with it, and would leave the button bright.</summary>
    protected override void OnDisable() => FlashOff();

    private IEnumerator<IWait?> Flash(float duration)
    {
        yield return null;
        for (var start = Time.Now; Time.Now - start < duration;)
        {
            var passed = (int)Math.Round((Time.Now - start) * 1000);
            if (myButton != null) myButton.Brightness = passed % freq / 500f * 4 + 1;
            yield return null;
        }
        FlashOff();
    }
}
