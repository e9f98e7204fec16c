using System.Numerics;
using Engine.Rendering;
using Engine.Scenes;
using SkiaSharp;

namespace Engine.Interface;

/// <summary>
/// An element with all below it as it was at one moment, also what a scroll view hides. It can be made into pictures on any
/// thread, piece by piece, so that even a very long one needs little memory and holds up no frame.
/// </summary>
public sealed class Drawing : IDisposable
{
    private readonly SKPicture strokes;

    /// <param name="element">Must be shown: what is switched off has no place yet.</param>
    public Drawing(SceneObject element)
    {
        Canvases.Update();
        if (element.Driver is not Rect rect) throw new ArgumentException($"{element.Name} is no element of the interface");
        Size = rect.Size;
        using var recorder = new SKPictureRecorder();
        var canvas = recorder.BeginRecording(new(0, 0, Size.X, Size.Y), useRTree: true);
        var toElement = element.WorldToLocal * Matrix4x4.CreateTranslation(-rect.LocalMin.X, -rect.LocalMin.Y - rect.Size.Y, 0) * Matrix4x4.CreateScale(1, -1, 1);
        foreach (var content in Canvases.Shown)
            foreach (var (graphic, layer) in content.Graphics)
                if (graphic.Owner.IsAtOrBelow(element)) ScreenPicture.Draw(canvas, graphic, null, layer.Root.LocalToWorld * toElement);
        strokes = recorder.EndRecording();
    }

    /// <summary>In units.</summary>
    public Vector2 Size { get; }

    /// <summary>Some rows of it, over a plain ground.</summary>
    /// <param name="density">Pixels a unit.</param>
    /// <param name="top">The first row, and how many, in pixels.</param>
    public Picture Take(float density, int top, int height, Color ground)
    {
        using var surface = SKSurface.Create(new SKImageInfo(Math.Max(1, (int)MathF.Ceiling(Size.X * density)), height, SKColorType.Rgba8888, SKAlphaType.Premul));
        surface.Canvas.Clear(ground.ToSkia());
        surface.Canvas.Translate(0, -top);
        surface.Canvas.Scale(density);
        surface.Canvas.DrawPicture(strokes);
        return ScreenPicture.Read(surface);
    }

    public void Dispose() => strokes.Dispose();
}
