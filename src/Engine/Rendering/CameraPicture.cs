using Silk.NET.OpenGL;

namespace Engine.Rendering;

/// <summary>What a camera needs on the card to draw into a picture. It draws only when something that it sees has changed.</summary>
internal sealed class CameraPicture : IDisposable
{
    private readonly Shot shot = new();
    private Target? scene, smooth;
    private CardObject? framebuffer;
    private (Texture? Texture, int Seen) drawn;

    public void Draw(Camera camera, Texture into)
    {
        var seen = shot.Prepare(camera, 0, 1);
        if (drawn == (into, seen)) return;
        drawn = (into, seen);
        var (gl, width, height) = (Card.Gl, into.Width, into.Height);
        Graphics.Fit(ref scene, width, height, Graphics.SamplesOf(fine: !Card.IsSoftware));
        Graphics.Clear(scene!);
        shot.Draw(scene!, fine: !Card.IsSoftware);
        // Smoothed edges cannot be copied upside down, as pictures are kept.
        Graphics.Fit(ref smooth, width, height, 1);
        scene!.CopyTo(smooth!.Framebuffer, width, height);

        if (framebuffer is not { IsCurrent: true }) framebuffer = Card.Create(CardObjectKind.Framebuffer);
        var texture = into.Id;
        gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, smooth.Framebuffer);
        gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, framebuffer.Id);
        gl.FramebufferTexture2D(FramebufferTarget.DrawFramebuffer, FramebufferAttachment.ColorAttachment0, TextureTarget.Texture2D, texture, 0);
        gl.BlitFramebuffer(0, 0, width, height, 0, height, width, 0, ClearBufferMask.ColorBufferBit, BlitFramebufferFilter.Nearest);
        // Clear things leave their clearness behind, but nothing lies behind this picture.
        gl.ColorMask(false, false, false, true);
        gl.ClearColor(0, 0, 0, 1);
        gl.Clear(ClearBufferMask.ColorBufferBit);
        gl.ColorMask(true, true, true, true);
        into.HasBeenDrawnInto();
    }

    public void Dispose()
    {
        scene?.Dispose();
        smooth?.Dispose();
        framebuffer?.Dispose();
        (scene, smooth, framebuffer, drawn) = (null, null, null, default);
    }
}
