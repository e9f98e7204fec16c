using System.Numerics;
using Engine.Rendering;

namespace Engine.Interface;

/// <summary>Places the sheets of a canvas on the screen or in the world; the graphics card moves, fades and cuts them.</summary>
internal static class Composer
{
    public static void Compose(CanvasContent content, ref int order)
    {
        var canvas = content.Canvas;
        for (var i = 0; i < content.Items.Count; i++)
        {
            var (sheet, live, layer) = content.Items[i];
            var batch = sheet?.Batch ?? (live!.Place.Live ??= new());
            var alpha = layer.Alpha;
            // What cannot be seen is neither drawn nor kept up to date.
            if (alpha <= 0 || sheet is not null && !sheet.Paint() || live != null && live.Live is null)
            {
                batch.Hide();
                continue;
            }
            batch.Clear();
            if (sheet is not null) batch.Add(QuadOf(sheet));
            else if (live!.Owner.Driver is Rect rect) batch.Add(QuadOf(live, rect, layer));
            var place = layer.Root.LocalToWorld;
            if (canvas.InWorld)
            {
                // A hair nearer to the viewer than what lies behind it on the same canvas.
                place.Translation -= Vector3.Normalize(new Vector3(place.M31, place.M32, place.M33)) * (i * 2e-4f);
                (batch.InWorld, batch.Layer, batch.Order) = (true, canvas.Owner.Layer, canvas.Order);
            }
            else
            {
                // On whole pixels letters stay sharp.
                if (sheet is not null && MathF.Abs(place.M11 - sheet.Density) < 1e-4f && place.M12 == 0) place.Translation = new(MathF.Round(place.M41), MathF.Round(place.M42), 0);
                (batch.InWorld, batch.Order) = (false, order++);
            }
            (batch.Place, batch.Alpha) = (place, alpha);
            batch.Show();
        }
    }

    private static Quad QuadOf(Sheet sheet)
    {
        var region = sheet.Region;
        var area = new Vector4(region.Left, -region.Bottom, region.Right, -region.Top) / sheet.Density;
        return new(sheet.Texture!, area) { Mask = sheet.Layer.Cut is { } cut ? new(cut.Min, cut.Max.X, cut.Max.Y) : area };
    }

    private static Quad QuadOf(Graphic live, Rect rect, Layer layer)
    {
        var area = new Vector4(rect.LocalMin, rect.LocalMax.X, rect.LocalMax.Y);
        var turn = live.Place.Matrix;
        var mask = area;
        if (layer.Cut is { } cut && Matrix3x2.Invert(turn, out var back))
        {
            Vector2 a = Vector2.Transform(cut.Min, back), b = Vector2.Transform(cut.Max, back);
            mask = new(Vector2.Max(rect.LocalMin, Vector2.Min(a, b)), MathF.Min(rect.LocalMax.X, MathF.Max(a.X, b.X)), MathF.Min(rect.LocalMax.Y, MathF.Max(a.Y, b.Y)));
        }
        var quad = new Quad(live.Live!, area) { Turn = turn, Mask = mask };
        live.ShapeLive(ref quad);
        return quad;
    }
}
