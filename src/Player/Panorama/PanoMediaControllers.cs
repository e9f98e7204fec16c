/*
 * Connects the controls of a panorama in a scene to its renderer. The base class calls
 * InitializeUI from OnStart, and PanoVideoController overrides that to bind its buttons to
 * PanoVideoRenderer; PanoImageController only holds its renderer.
 */
using Engine.Interface;
using Engine.Scenes;

namespace Player.Panorama;

/// <summary>What works a panorama that stands in a scene by itself.</summary>
public abstract class PanoMediaControllerBase : Component
{
    public Group? displayCanvasGroup;

    protected override void OnStart() => InitializeUI();

    public virtual void InitializeUI() { }
    public virtual void ShowController() { }
    public virtual void HideController() { }
}

public sealed class PanoImageController : PanoMediaControllerBase
{
    public PanoImageRenderer? panoImageRenderer;
}

/// <summary>Buttons for a film or a live stream; each may be missing.</summary>
public sealed class PanoVideoController : PanoMediaControllerBase
{
    public PanoVideoRenderer? panoVideoRenderer;
    public Button? playButton, pauseButton, stopButton, muteButton, clearButton;

    public override void InitializeUI()
    {
        // Without a renderer there is nothing to bind, and the buttons are left alone.
        if (panoVideoRenderer == null) return;
        Bind(playButton, panoVideoRenderer.Play);
        Bind(pauseButton, panoVideoRenderer.Pause);
        Bind(stopButton, panoVideoRenderer.Stop);
        Bind(muteButton, panoVideoRenderer.ToggleMute);
        Bind(clearButton, panoVideoRenderer.ClearCurrentMedia);
    }

    /// <summary>
    /// Skips a missing button. It adds and never removes, so each further call of InitializeUI adds
    /// the actions once more.
    /// </summary>
    private static void Bind(Button? button, Action action)
    {
        if (button != null) button.onClick.Add(action);
    }
}
