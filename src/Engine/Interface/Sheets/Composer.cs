using System.Numerics;
using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>Places the sheets of a canvas on the screen or in the world; the graphics card moves, fades and cuts them.</summary>
internal static class Composer
{
    /// <summary>Milliseconds of a frame in which a page may come. A page that opens takes longer, and the old one is still before the learner's eyes: the rest comes with the next frames.</summary>
    private const double MillisecondsOfNew = 12;

    private static FrameShare share;
    private static bool anyPage, anyPicture;

    /// <summary>A frame begins.</summary>
    public static void Begin() => (share, anyPage, anyPicture, IsComing) = (new(MillisecondsOfNew), false, false, false);

    /// <summary>A page may take several frames where the processor draws: what was seen before it stays until then.</summary>
    public static bool MayTakeFrames => Card.IsSoftware && !Time.Driven && Graphics.HasPicture;

    /// <summary>A page that was opened is not there yet.</summary>
    public static bool IsComing { get; private set; }

    /// <summary>Whether a page that comes goes on in the next frame.</summary>
    public static bool IsLate => share.IsOver;

    /// <summary>Whether something that was not seen before waits for the next frame. One thing comes in each, and all at once where nothing would be seen meanwhile.</summary>
    private static bool Waits(Sheet? sheet, Graphic? live)
    {
        if (!MayTakeFrames) return false;
        // What takes the place of something in sight, as the next page of a deck does, would leave a hole until it came.
        if (sheet is not null) return sheet is { Texture: null, TakesOver: false } && anyPage && share.IsOver;
        if (live!.Live is not { IsThere: false } picture || live.Place.SeenLive >= Time.Frame - 1) return false;
        if (anyPicture) return true;
        anyPicture = true;
        return !picture.Arrive();
    }

    public static void Compose(CanvasContent content, ref int order)
    {
        var canvas = content.Canvas;
        var whole = canvas.InWorld && canvas.Owner.Driver is Rect face
            ? new Bounds(new(face.LocalMin, 0), new(face.LocalMax, 0)).Transformed(canvas.Owner.LocalToWorld) : default;
        for (var i = 0; i < content.Items.Count; i++)
        {
            var (sheet, live, layer) = content.Items[i];
            var batch = sheet?.Batch ?? (live!.Place.Live ??= new());
            var alpha = layer.Alpha;
            // What cannot be seen is neither drawn nor kept up to date.
            if (alpha <= 0) sheet?.Rest();
            var isNew = sheet is { Texture: null };
            if (alpha <= 0 || Waits(sheet, live) || sheet is not null && !sheet.Paint(onScreen: !canvas.InWorld) || live != null && live.Live is null)
            {
                IsComing |= alpha > 0 && sheet is { IsComing: true };
                batch.Hide();
                continue;
            }
            anyPage |= isNew;
            batch.Clear();
            if (sheet is not null)
                foreach (var part in sheet.Parts) batch.Add(QuadOf(sheet, part));
            else if (live!.Owner.Driver is Rect rect) batch.Add(QuadOf(live, rect, layer));
            var place = layer.Root.LocalToWorld;
            if (canvas.InWorld)
            {
                // A hair nearer to the viewer than what lies behind it on the same canvas, and all together thinner than
                // two eyes notice: the mark of a hand would stand beside what it points at.
                place.Translation -= Vector3.Normalize(new Vector3(place.M31, place.M32, place.M33)) * (i * MathF.Min(2e-4f, 0.01f / content.Items.Count));
                (batch.InWorld, batch.Layer, batch.Order, batch.Row, batch.AlwaysInFront) = (true, canvas.Owner.Layer, canvas.Order, (whole, i), canvas.AlwaysInFront);
            }
            else
            {
                // On whole pixels letters stay sharp.
                if (sheet is not null && MathF.Abs(place.M11 - sheet.Density) < 1e-4f && place.M12 == 0) place.Translation = new(MathF.Round(place.M41), MathF.Round(place.M42), 0);
                (batch.InWorld, batch.Order) = (false, order++);
            }
            var fading = canvas.InWorld ? null : layer.Fading;
            batch.Fade = fading is null ? null : (fading, fading.Group!.Alpha);
            (batch.Place, batch.Alpha) = (place, fading is null ? alpha : alpha / fading.Group!.Alpha);
            batch.Show();
            if (live != null) live.Place.SeenLive = Time.Frame;
        }
    }

    private static Quad QuadOf(Sheet sheet, Area part)
    {
        var region = sheet.Region;
        var area = new Vector4(part.X, -part.Y - part.Height, part.X + part.Width, -part.Y) / sheet.Density;
        var (x, y) = (part.X - region.Left, part.Y - region.Top);
        return new(sheet.Texture!, area)
        {
            Source = new Vector4(x, y, x + part.Width, y + part.Height) / new Vector4(region.Width, region.Height, region.Width, region.Height),
            // What lies wholly within it is drawn without a look at it.
            Mask = sheet.Layer.Cut is { } cut && (area.X < cut.Item1.X || area.Y < cut.Item1.Y || area.Z > cut.Item2.X || area.W > cut.Item2.Y) ? new(cut.Item1, cut.Item2.X, cut.Item2.Y) : area,
        };
    }

    private static Quad QuadOf(Graphic live, Rect rect, Layer layer)
    {
        var quad = new Quad(live.Live!, new(rect.LocalMin, rect.LocalMax.X, rect.LocalMax.Y)) { Turn = live.Place.Matrix };
        live.ShapeLive(ref quad);
        if (layer.Cut is { } cut && Matrix3x2.Invert(quad.Turn, out var back))
        {
            Vector2 a = Vector2.Transform(cut.Min, back), b = Vector2.Transform(cut.Max, back);
            CutOff(ref quad, Vector2.Min(a, b), Vector2.Max(a, b));
        }
        return quad;
    }

    /// <summary>Leaves what lies in a rectangle. The mask stays, or a picture that is scrolled out would get new round corners.</summary>
    private static void CutOff(ref Quad quad, Vector2 min, Vector2 max)
    {
        var (whole, source) = (quad.Area, quad.Source);
        var part = new Vector4(MathF.Max(whole.X, min.X), MathF.Max(whole.Y, min.Y), MathF.Min(whole.Z, max.X), MathF.Min(whole.W, max.Y));
        if (part.Z <= part.X || part.W <= part.Y)
        {
            quad.Tint = Color.Clear;
            return;
        }
        var perUnit = new Vector2(source.Z - source.X, source.W - source.Y) / new Vector2(whole.Z - whole.X, whole.W - whole.Y);
        quad.Area = part;
        quad.Source = new(source.X + (part.X - whole.X) * perUnit.X, source.Y + (whole.W - part.W) * perUnit.Y,
            source.Z - (whole.Z - part.Z) * perUnit.X, source.W - (part.Y - whole.Y) * perUnit.Y);
    }
}
