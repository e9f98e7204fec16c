using Engine.Hosting;
using Silk.NET.OpenGL;

namespace Engine.Rendering;

/// <summary>Draws everything, once a frame: each camera's picture, then the interface over it.</summary>
public static class Graphics
{
    private static readonly List<Shot> Shots = [];
    private static readonly List<Camera> Cameras = [];
    private static Target? frame, scene;
    private static (int Scene, int Interface) drawn;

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
        // The scene has a picture of its own, so that it can stay while only the interface changes.
        Fit(ref scene, Math.Max(1, (int)(width * scale)), Math.Max(1, (int)(height * scale)), samples);
        Cameras.Clear();
        Cameras.AddRange(Camera.Seeing);
        for (var i = 1; i < Cameras.Count; i++)
            for (var j = i; j > 0 && Cameras[j].Order < Cameras[j - 1].Order; j--) (Cameras[j], Cameras[j - 1]) = (Cameras[j - 1], Cameras[j]);
        var hash = new HashCode();
        var count = 0;
        foreach (var camera in Cameras)
        {
            if (camera.Stereo) hash.Add(Prepare(camera, -1));
            hash.Add(Prepare(camera, camera.Stereo ? 1 : 0));
        }
        hash.Add(count);
        var sceneNow = hash.ToHashCode();
        var interfaceNow = QuadBatch.HashOfOverlays();
        if (sceneNow != drawn.Scene) DrawScene(count);
        if (sceneNow != drawn.Scene || interfaceNow != drawn.Interface)
        {
            scene!.CopyTo(frame!.Framebuffer, width, height);
            frame.Use();
            gl.Viewport(0, 0, (uint)width, (uint)height);
            QuadBatch.DrawOverlays(width, height);
        }
        drawn = (sceneNow, interfaceNow);
        frame!.CopyTo(0, width, height);

        int Prepare(Camera camera, int eye)
        {
            if (count == Shots.Count) Shots.Add(new());
            return Shots[count++].Prepare(camera, eye, scale);
        }
    }

    private static void DrawScene(int shots)
    {
        var gl = Card.Gl;
        scene!.Use();
        gl.Viewport(0, 0, (uint)scene.Width, (uint)scene.Height);
        gl.DepthMask(true);
        gl.DepthFunc(DepthFunction.Lequal);
        gl.ClearColor(0, 0, 0, 1);
        gl.Clear(ClearBufferMask.ColorBufferBit | ClearBufferMask.DepthBufferBit);
        for (var i = 0; i < shots; i++) Shots[i].Draw(scene);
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
        (frame, scene, drawn) = (null, null, default);
        Shots.Clear();
        (RenderScale, Samples, ShadowDistance) = (1, 0, 12);
    }

    private static void Fit(ref Target? target, int width, int height, int samples)
    {
        if (target is not null && (target.Width, target.Height, target.Samples) == (width, height, samples)) return;
        target?.Dispose();
        target = new(width, height, samples);
        drawn = default;
    }
}
