/*
 * Turns mouse messages into colours: red on entering, white on leaving, and from press to release
 * a routine that picks random ones. The release stops that routine before it puts back the colour
 * read in OnStart; the other order could let a random one follow.
 */
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>Shows by its colour which messages of the mouse reach it.</summary>
public sealed class TestOnMouseUp : Component
{
    private const float Interval = 0.5f;

    private MeshRenderer? shown;
    private Color oriColor;
    private Routine? changing;

    public void OnMouseEnter() => Show(new(1, 0, 0, 1));

    public void OnMouseExit() => Show(new(1, 1, 1, 1));

    public void OnMouseDown()
    {
        // A second press without a release would otherwise leave the first loop running with its
        // handle overwritten.
        StopRoutine(changing);
        changing = StartRoutine(ChangeColor());
    }

    public void OnMouseUp()
    {
        StopRoutine(changing);
        Show(oriColor);
    }

    public void ShowOrHide()
    {
        if (shown != null) shown.Enabled = !shown.Enabled;
    }

    protected override void OnStart()
    {
        shown = Owner.Get<MeshRenderer>();
        if (shown != null) oriColor = shown.Material.Color;
    }

    private IEnumerator<IWait?> ChangeColor()
    {
        while (true)
        {
            Show(new(Random.Shared.NextSingle(), Random.Shared.NextSingle(), Random.Shared.NextSingle(), 1));
            yield return Wait.Seconds(Interval);
        }
    }

    private void Show(Color color)
    {
        if (shown != null) shown.Material.Color = color;
    }
}
