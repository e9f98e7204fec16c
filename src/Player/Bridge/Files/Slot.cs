using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>What shows a picture: an element of the interface, or the surface of a thing.</summary>
internal sealed class Slot(Component shows)
{
    public static Slot? Of(SceneObject target) => target.Get<Image>() is { } image ? new(image) : target.Get<Renderer>() is { } renderer ? new(renderer) : null;

    public void Show(Texture? picture)
    {
        if (shows is Image image) image.Texture = picture;
        else if (shows is Renderer renderer) renderer.Material.MainTexture = picture;
    }
}
