using Engine.Base;
using Engine.Rendering;

namespace Engine.Devices.OpenXr;

/// <summary>Draws what a camera sees from two places at once, side by side. Shadows, what stands on the ground and the windows' pictures are the same for both.</summary>
internal sealed class EyeDrawer : IDisposable
{
    private readonly Shot left = new(), right = new();
    private Target? scene, both;

    /// <summary>Gathers what is seen, and brings what is new of it onto the card.</summary>
    public void Prepare(Camera camera, in CameraView ofLeft, in CameraView ofRight)
    {
        left.Prepare(camera, ofLeft, ofRight, 1, null);
        right.Prepare(camera, ofRight, null, 1, left);
    }

    /// <param name="width">Of both together.</param>
    public Target Draw(int width, int height)
    {
        Graphics.Fit(ref scene, width, height, Graphics.SamplesOf(fine: true));
        Graphics.Clear(scene!);
        left.Draw(scene!, fine: true);
        right.Draw(scene!, fine: true);
        // Only a plain copy of smooth edges can go elsewhere, into a picture of another kind or size.
        Graphics.Fit(ref both, width, height, 1, deep: false);
        scene!.CopyTo(both!.Framebuffer, width, height);
        return both;
    }

    /// <summary>The part of the left picture's middle that has the window's shape; nothing if none was drawn yet.</summary>
    public (Target, Area)? ForWindow
    {
        get
        {
            if (both is null) return null;
            var scale = MathF.Min(both.Width / 2f / Screen.Width, both.Height / (float)Screen.Height);
            var (width, height) = ((int)(Screen.Width * scale), (int)(Screen.Height * scale));
            return (both, new((both.Width / 2 - width) / 2, (both.Height - height) / 2, width, height));
        }
    }

    public void Dispose()
    {
        scene?.Dispose();
        both?.Dispose();
    }
}
