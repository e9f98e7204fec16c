using Engine.Hosting;
using Silk.NET.OpenGL;

namespace Engine.Rendering;

/// <summary>Draws everything, once a frame: each camera's picture, then the interface over it.</summary>
public static class Graphics
{
    private static readonly DrawList List = new();
    private static readonly List<Camera> Cameras = [];
    private static Target? frame, scene;
    private static ShadowMap? shadows;

    /// <summary>
    /// How fine the scene is drawn; 0.5 draws a quarter of the pixels. The interface stays sharp. For machines without a
    /// graphics card.
    /// </summary>
    public static float RenderScale { get; set => field = Math.Clamp(value, 0.1f, 2); } = 1;

    /// <summary>How often an edge is sampled so that it looks smooth; 1 is not at all. 0 leaves it to the card.</summary>
    public static int Samples { get; set; }

    /// <summary>How far from the eye there are shadows, in metres.</summary>
    public static float ShadowDistance { get; set; } = 12;

    /// <summary>How many pictures lie on the graphics card.</summary>
    public static int TextureCount => Card.Count(CardObjectKind.Texture);

    public static int BufferCount => Card.Count(CardObjectKind.Buffer) + Card.Count(CardObjectKind.Renderbuffer);

    /// <summary>Whether the processor does the drawing; then fewer pixels help most.</summary>
    public static bool IsSoftware => Card.IsSoftware;

    internal static void Draw()
    {
        if (!Card.IsOpen) return;
        Card.Sweep();
        var gl = Card.Gl;
        var (width, height) = (Screen.Width, Screen.Height);
        var samples = Samples > 0 ? Samples : Card.IsSoftware ? 1 : 4;
        var scale = samples > 1 ? 1 : RenderScale;
        Fit(ref frame, width, height, 1);
        if (samples > 1 || scale != 1) Fit(ref scene, Math.Max(1, (int)(width * scale)), Math.Max(1, (int)(height * scale)), samples);
        else { scene?.Dispose(); scene = null; }

        var target = scene ?? frame!;
        target.Use();
        gl.Viewport(0, 0, (uint)target.Width, (uint)target.Height);
        gl.Disable(EnableCap.ScissorTest);
        gl.DepthMask(true);
        gl.DepthFunc(DepthFunction.Lequal);
        gl.ClearColor(0, 0, 0, 1);
        gl.Clear(ClearBufferMask.ColorBufferBit | ClearBufferMask.DepthBufferBit);

        Cameras.Clear();
        Cameras.AddRange(Camera.Seeing);
        for (var i = 1; i < Cameras.Count; i++)
            for (var j = i; j > 0 && Cameras[j].Order < Cameras[j - 1].Order; j--) (Cameras[j], Cameras[j - 1]) = (Cameras[j - 1], Cameras[j]);
        foreach (var camera in Cameras)
        {
            if (!camera.Stereo) Draw(camera, 0, target, scale);
            else
            {
                Draw(camera, -1, target, scale);
                Draw(camera, 1, target, scale);
            }
        }
        scene?.CopyTo(frame!.Framebuffer, width, height);

        frame!.Use();
        gl.Viewport(0, 0, (uint)width, (uint)height);
        QuadBatch.DrawOverlays(width, height);
        frame.CopyTo(0, width, height);
    }

    /// <summary>A rectangle of the finished frame, in real pixels with the origin lower left. Without a window there is none.</summary>
    public static unsafe Picture? Capture(int x, int y, int width, int height)
    {
        if (frame is null || !Card.IsOpen) return null;
        (int left, int bottom) = (Math.Clamp(x, 0, frame.Width), Math.Clamp(y, 0, frame.Height));
        width = Math.Min(x + width, frame.Width) - left;
        height = Math.Min(y + height, frame.Height) - bottom;
        if (width <= 0 || height <= 0) return null;
        var upsideDown = new Picture(width, height);
        Card.Gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, frame.Framebuffer);
        fixed (byte* pixels = upsideDown.Pixels)
            Card.Gl.ReadPixels(left, bottom, (uint)width, (uint)height, PixelFormat.Rgba, PixelType.UnsignedByte, pixels);
        var picture = new Picture(width, height);
        for (var row = 0; row < height; row++) picture.Copy(upsideDown, 0, row, width, 1, 0, height - 1 - row);
        for (var i = 3; i < picture.Pixels.Length; i += 4) picture.Pixels[i] = 255;
        return picture;
    }

    /// <summary>The whole finished frame.</summary>
    public static Picture? Capture() => Capture(0, 0, Screen.Width, Screen.Height);

    internal static void Reset()
    {
        Card.Close();
        ShaderProgram.Reset();
        QuadBatch.Reset();
        OutlineDrawer.Reset();
        Surroundings.Reset();
        Renderer.Shown.Clear();
        Camera.Seeing.Clear();
        Light.Shining.Clear();
        Outline.Drawn.Clear();
        (frame, scene, shadows) = (null, null, null);
        (RenderScale, Samples, ShadowDistance) = (1, 0, 12);
    }

    private static void Draw(Camera camera, int eye, Target target, float scale)
    {
        var gl = Card.Gl;
        var view = camera.MakeView(eye, scale);
        var mask = camera.Mask.Bits;
        var features = ShaderFeatures.None;
        var sun = Light.Sun;
        if (sun != null && sun.ShadowStrength > 0 && camera.Shadows)
        {
            if (shadows is not { IsCurrent: true }) shadows = new(Card.IsSoftware ? 1024 : 2048);
            shadows.Draw(view, mask, sun.Owner, ShadowDistance);
            shadows.Bind();
            features |= ShaderFeatures.Shadows;
        }

        target.Use();
        gl.Viewport(view.X, view.Y, (uint)view.Width, (uint)view.Height);
        Clear(camera, view);

        var data = new FrameData
        {
            WorldToClip = view.WorldToClip,
            Eye = new(view.Eye, Time.Now),
            SkyColor = (Surroundings.Above.ToLinear() * Surroundings.Intensity) with { W = Surroundings.Lamps * Surroundings.Intensity },
            HorizonColor = Surroundings.Around.ToLinear() * Surroundings.Intensity,
            GroundColor = (Surroundings.Below.ToLinear() * Surroundings.Intensity) with { W = Surroundings.Exposure },
        };
        if (sun != null)
        {
            data.SunDirection = new(-sun.Owner.Forward, sun.ShadowStrength);
            data.SunColor = sun.Color.ToLinear() * sun.Intensity;
            if (shadows is not null) (data.SunColor.W, data.WorldToShadow) = (shadows.PixelSize, shadows.WorldToShadow);
        }
        if (Light.Collect(ref data, view.Eye, sun) is { } maskPicture)
        {
            maskPicture.Bind(ShaderProgram.MaskSlot);
            features |= ShaderFeatures.LightMask;
        }
        if (data.LightCount > 0) features |= ShaderFeatures.MoreLights;
        data.Use();

        List.Begin(view);
        foreach (var renderer in Renderer.Shown)
            if ((renderer.Owner.LayerMask & mask) != 0 && view.Sees(renderer.Bounds)) renderer.Collect(List, view);
        QuadBatch.Collect(List, view, mask);
        List.Sort();
        ItemDrawer.Send(List);
        ItemDrawer.Draw(List, 0, List.Count, features, view: view);
        if (Outline.Drawn.Count > 0) OutlineDrawer.Draw(view, target, mask, scale);
    }

    private static void Clear(Camera camera, in View view)
    {
        if (camera.Clear == ClearKind.Nothing) return;
        var gl = Card.Gl;
        gl.Enable(EnableCap.ScissorTest);
        gl.Scissor(view.X, view.Y, (uint)view.Width, (uint)view.Height);
        gl.DepthMask(true);
        var color = camera.Background;
        gl.ClearColor(color.R, color.G, color.B, 1);
        gl.Clear(camera.Clear == ClearKind.Background ? ClearBufferMask.ColorBufferBit | ClearBufferMask.DepthBufferBit : ClearBufferMask.DepthBufferBit);
        gl.Disable(EnableCap.ScissorTest);
    }

    private static void Fit(ref Target? target, int width, int height, int samples)
    {
        if (target is not null && (target.Width, target.Height, target.Samples) == (width, height, samples)) return;
        target?.Dispose();
        target = new(width, height, samples);
    }
}
