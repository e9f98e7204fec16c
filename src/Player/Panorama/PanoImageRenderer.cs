using Engine.Rendering;
using Engine.Scenes;

namespace Player.Panorama;

/// <summary>Shows pictures on the panorama screen.</summary>
public sealed class PanoImageRenderer : Component
{
    /// <summary>The one on this object if not set.</summary>
    public Renderer? targetRenderer;

    /// <summary>Without a picture the screen is white.</summary>
    public void RenderImage(Texture? picture)
    {
        // Its object may never have been switched on.
        if (targetRenderer == null) targetRenderer = Owner.Get<Renderer>();
        if (targetRenderer == null) return;
        targetRenderer.Owner.Active = true;
        targetRenderer.Material.MainTexture = picture ?? Texture.White;
    }

    public void HideScreen()
    {
        if (targetRenderer != null) targetRenderer.Owner.Active = false;
    }
}
