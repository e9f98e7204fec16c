using System.Numerics;
using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;
using SkiaSharp;

namespace Engine.Interface;

/// <summary>Pictures of the screen's interface made by the processor, for where there is no graphics card.</summary>
public static class ScreenPicture
{
    /// <summary>What the interface on the screen shows now, over a plain ground.</summary>
    public static Picture Take(Color ground = default)
    {
        Canvases.Update();
        using var surface = SKSurface.Create(new SKImageInfo(Screen.Width, Screen.Height, SKColorType.Rgba8888, SKAlphaType.Premul));
        surface.Canvas.Clear(ground.ToSkia());
        foreach (var content in Canvases.Shown)
        {
            if (content.Canvas.InWorld) continue;
            Layer? fading = null;
            foreach (var (sheet, live, layer) in content.Items)
            {
                if (layer.Alpha <= 0) continue;
                if (layer.Fading != fading)
                {
                    if (fading is not null) surface.Canvas.Restore();
                    fading = layer.Fading;
                    if (fading is not null) Fade(fading.Group!.Alpha);
                }
                var own = fading is null ? 1 : layer.Alpha / fading.Group!.Alpha;
                if (own < 1) Fade(own);
                foreach (var graphic in sheet?.Graphics ?? [live!]) Draw(surface.Canvas, graphic, layer.Cut, ToScreen(layer.Root));
                if (own < 1) surface.Canvas.Restore();
            }
            if (fading is not null) surface.Canvas.Restore();
        }
        return Read(surface);

        void Fade(float alpha)
        {
            using var paint = new SKPaint { Color = SKColors.White.WithAlpha((byte)(alpha * 255 + 0.5f)) };
            surface.Canvas.SaveLayer(paint);
        }
    }

    internal static void Draw(SKCanvas canvas, Graphic graphic, (Vector2 Min, Vector2 Max)? cut, in Matrix4x4 layerToPixels)
    {
        var m = layerToPixels;
        canvas.Save();
        canvas.SetMatrix(new(m.M11, m.M21, m.M41, m.M12, m.M22, m.M42, 0, 0, 1));
        if (cut is { } shown) canvas.ClipRect(new(shown.Min.X, shown.Min.Y, shown.Max.X, shown.Max.Y));
        // The layer's units point up, the graphic's own down.
        canvas.Concat(SKMatrix.CreateScale(1, -1));
        canvas.Concat(Sheet.ToPixels(graphic.Place, 1, 0, 0));
        try { graphic.Paint(canvas, graphic.Place.Size.X, graphic.Place.Size.Y); }
        catch (Exception e) { Log.Error($"{graphic.GetType().Name} could not be drawn", e, graphic); }
        canvas.Restore();
    }

    private static Matrix4x4 ToScreen(SceneObject root) => root.LocalToWorld * Matrix4x4.CreateScale(1, -1, 1) * Matrix4x4.CreateTranslation(0, Screen.Height, 0);

    internal static unsafe Picture Read(SKSurface surface)
    {
        using var image = surface.Snapshot();
        var picture = new Picture(image.Width, image.Height);
        var info = new SKImageInfo(image.Width, image.Height, SKColorType.Rgba8888, SKAlphaType.Unpremul);
        fixed (byte* first = picture.Pixels) image.ReadPixels(info, (nint)first, info.RowBytes, 0, 0);
        return picture;
    }
}
