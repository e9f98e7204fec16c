using System.Numerics;
using Engine.Base;
using Engine.Scenes;
using Silk.NET.OpenGL;

namespace Engine.Rendering;

/// <summary>
/// Keeps the old scene's picture before the learner's eyes until the new one stands whole; then one fades into the other.
/// Nobody sees a laboratory being furnished.
/// </summary>
internal sealed class Curtain
{
    private const double FadeTime = 0.4, Patience = 10;

    /// <summary>What the view needs is known only when the learner has been brought to his place.</summary>
    private const int FramesToSettle = 4;

    private readonly QuadBatch quads = new();
    private Texture? old;
    private Quad? picture;
    private double begun;
    private int whole;

    /// <summary>A scene has come of which not everything can be seen yet.</summary>
    public bool IsDown { get; private set; }

    public bool IsFading { get; private set; }

    /// <summary>Whether the old picture has been taken along.</summary>
    public bool IsKept => picture is not null;

    public void Lower() => (IsDown, begun, whole) = (true, Time.Real, 0);

    /// <summary>After a look at what the new scene needs: whether the old picture has to stay in this frame.</summary>
    public bool Stays(bool isThere)
    {
        if (!IsDown) return false;
        whole = Arrival.IsComplete ? whole + 1 : 0;
        // Where there is nothing to keep, or the clock is driven, nothing is waited for.
        if (isThere && !Time.Driven && whole < FramesToSettle && Time.Real - begun < Patience) return true;
        (IsDown, IsFading, begun) = (false, isThere && !Time.Driven, Time.Real);
        return false;
    }

    /// <summary>Takes the old picture along, before the new one is drawn.</summary>
    public void Keep(Target from, Target frame)
    {
        from.CopyTo(frame.Framebuffer, frame.Width, frame.Height);
        frame.Use();
        picture = Backdrop.Keep(ref old, new(Vector3.Zero, new(frame.Width, frame.Height, 0)), frame.Width, frame.Height);
    }

    /// <summary>Draws what is left of the old picture over the new one.</summary>
    public void Draw(int width, int height)
    {
        var left = 1 - (Time.Real - begun) / FadeTime;
        if (left <= 0 || picture is not { } quad || (old!.Width, old.Height) != (width, height))
        {
            IsFading = false;
            old?.Dispose();
            (old, picture) = (null, null);
            return;
        }
        quad.Tint = new(1, 1, 1, (float)left);
        quads.Clear();
        quads.Add(quad);
        Card.Gl.Disable(EnableCap.DepthTest);
        quads.Draw(QuadBatch.ToClip(width, height));
    }
}
