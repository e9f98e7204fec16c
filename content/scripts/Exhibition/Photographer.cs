using Engine.Rendering;
using Player.Bridge;
using Player.Viewers;

namespace Exhibition;

/// <summary>Takes a photograph with the camera on its object, and hands it to the output there.</summary>
public sealed class Photographer : HotFixClassBase
{
    private Camera? camera;
    private Texture? picture;
    private int frames, wanted;

    public override void Awake() => camera = myTransform!.Get<Camera>();

    public override void VDefaultVoidMethod()
    {
        if (camera == null || ++wanted > 1) return;
        Look();
    }

    private void Look()
    {
        if (picture == null) camera!.DrawsInto = picture = new Texture(1280, 720);
        // It has drawn after the first of these frames.
        frames = 3;
        camera!.Enabled = true;
    }

    public override void Update()
    {
        if (frames == 0 || --frames > 0) return;
        myTransform!.Get<WOutTextureToPngFile>()!.Out(picture);
        camera!.Enabled = false;
        if (--wanted > 0) Look();
    }
}
