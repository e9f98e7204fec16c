using Silk.NET.OpenGL;

namespace Engine.Rendering;

/// <summary>
/// All that lies over the scene, as one picture. While the view turns or a machine works, the interface mostly stays as it
/// is: where the processor draws, laying that picture over the scene takes a fraction of drawing every window. A window that
/// fades is drawn over it, and so is what lies above that one; where only something small fades, all is drawn there alone.
/// </summary>
internal sealed class OverlayPicture
{
    /// <summary>Of the screen: less is drawn at once, and where more than the other changes in one picture after the other, everything would be drawn twice.</summary>
    private const float Little = 0.1f, Much = 0.5f;

    private readonly Mosaic places = new(), changed = new(), old = new(), around = new();
    private Target? picture;
    private int changes;

    /// <summary>Where the interface differs from the last finished picture. Asked once for each.</summary>
    /// <param name="screen">The size of the picture.</param>
    public Area TakeChanges(Area screen)
    {
        changed.Clear(screen);
        var all = QuadBatch.TakeChanges(changed, screen);
        foreach (var part in changed.Areas()) old.Add(part);
        changes = changed.Pixels < screen.Pixels * Much ? 0 : changes + 1;
        return all;
    }

    /// <summary>Draws the interface over a part of the scene, or over all of it.</summary>
    public void Draw(Target frame, Area? only)
    {
        var all = new Area(0, 0, frame.Width, frame.Height);
        if (only?.Pixels < all.Pixels * Little || !Bring(all))
        {
            QuadBatch.DrawOverlays(frame.Width, frame.Height, only);
            return;
        }
        frame.Use();
        if (QuadBatch.Fading is { IsEmpty: false } little)
        {
            around.Clear(all);
            foreach (var place in places.Areas()) around.Add(place);
            little = around.Remove(little);
            picture!.LayOver(around, only ?? all);
            QuadBatch.DrawOverlays(frame.Width, frame.Height, only is { } part ? little.Cut(part) : little);
            return;
        }
        picture!.LayOver(places, only ?? all);
        if (!QuadBatch.AnyFades) return;
        QuadBatch.DrawOverlays(frame.Width, frame.Height, only, rests: false);
    }

    /// <summary>Whether it holds all of the interface as it is now.</summary>
    public bool IsOnePicture(int width, int height) => !QuadBatch.AnyFades && Bring(new(0, 0, width, height));

    /// <summary>Lays it over the framebuffer in use.</summary>
    public void LayOver(bool toWindow) => picture!.LayOver(places, new(0, 0, picture.Width, picture.Height), toWindow);

    /// <summary>Brings it up to date, where it is of use.</summary>
    private bool Bring(Area all)
    {
        if (!Card.IsSoftware || changes > 1) return false;
        var before = picture;
        Graphics.Fit(ref picture, all.Width, all.Height, 1, deep: false);
        if (picture != before)
        {
            old.Clear(all);
            old.Add(all);
        }
        if (!old.IsEmpty) Renew(all);
        return true;
    }

    private void Renew(Area all)
    {
        var gl = Card.Gl;
        picture!.Use();
        gl.Viewport(0, 0, (uint)all.Width, (uint)all.Height);
        gl.ClearColor(0, 0, 0, 0);
        foreach (var part in old.Areas())
        {
            Card.Limit(part);
            gl.Clear(ClearBufferMask.ColorBufferBit);
            QuadBatch.DrawOverlays(all.Width, all.Height, part, rests: true);
        }
        Card.Limit(null);
        old.Clear(all);
        places.Clear(all);
        QuadBatch.AddPlaces(places);
    }
}
