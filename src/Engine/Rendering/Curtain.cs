using System.Numerics;
using Engine.Base;
using Silk.NET.OpenGL;

namespace Engine.Rendering;

/// <summary>
/// Keeps the old scene's picture before the learner's eyes until the new one stands whole; then one fades into the other.
/// Nobody sees a laboratory being furnished.
/// </summary>
internal sealed class Curtain
{
    private const float FadeTime = 0.4f;

    /// <summary>In seconds of a machine that keeps up: a slow one brings its scenes whole, too.</summary>
    private const float Patience = 10;

    /// <summary>A view that flies to its place is waited for, one that never rests is not.</summary>
    private const double PatienceWithView = 1;

    /// <summary>What the view needs is known only when the learner has been brought to his place.</summary>
    private const int FramesToSettle = 4;

    private readonly QuadBatch quads = new();
    private Texture? old;
    private Quad? picture;
    private Func<bool>? isComing;
    private double complete;
    private float waited, left;
    private int settled, view;
    private bool isReady, rests;

    /// <summary>A scene has come of which not everything can be seen yet.</summary>
    public bool IsDown { get; private set; }

    public bool IsFading { get; private set; }

    /// <summary>All has come, and it is seen from where it was a frame ago.</summary>
    public bool Rests => rests && settled > 1;

    /// <summary>The same, but for the frame that is about to be drawn: the first part of the new picture comes in that.</summary>
    public bool Settles => rests && settled > 0;

    /// <summary>Whether the old picture has been taken along.</summary>
    public bool IsKept => picture is not null;

    /// <param name="isComing">Whether more is on its way; whoever said so before still counts.</param>
    public void Lower(Func<bool>? isComing) => (IsDown, waited, complete, settled, isReady, this.isComing) = (true, 0, 0, 0, false, isComing ?? this.isComing);

    /// <summary>After a look at what the new scene needs: whether the old picture has to stay in this frame.</summary>
    /// <param name="isThere">There is an old picture to keep.</param>
    /// <param name="isCovered">Nobody sees either of them.</param>
    /// <param name="getReady">Does a part of what the new picture takes, and tells whether that was all.</param>
    public bool Stays(bool isThere, bool isCovered, int view, Func<bool> getReady)
    {
        rests = this.view == view;
        this.view = view;
        waited += Time.FadeDelta;
        // Where there is nothing to keep, or the clock is driven, nothing is waited for.
        if (isThere && !Time.Driven && waited < Patience)
        {
            // The picture before is still going.
            if (IsFading || isComing?.Invoke() == true || !Arrival.IsComplete)
            {
                (settled, complete, isReady) = (0, 0, false);
                return true;
            }
            if (complete == 0) complete = Time.Real;
            settled = rests || Time.Real - complete > PatienceWithView ? settled + 1 : 0;
            if (settled == 0) isReady = false;
            // What is new has taken its share of the frame in which the last of it came.
            if (settled > 1 && !isReady) isReady = getReady();
            if (settled < FramesToSettle || !isReady) return true;
        }
        (IsDown, IsFading, isComing, isReady, left) = (false, isThere && !isCovered && !Time.Driven, null, false, 1);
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
        if (left <= 0 || picture is not { } quad || (old!.Width, old.Height) != (width, height))
        {
            (IsFading, picture) = (false, null);
            Backdrop.Leave(ref old);
            return;
        }
        quad.Tint = new(1, 1, 1, left);
        // The first pictures of a new scene take long, and nobody should miss the fade.
        left -= Time.FadeDelta / FadeTime;
        quads.Clear();
        quads.Add(quad);
        Card.Gl.Disable(EnableCap.DepthTest);
        quads.Draw(QuadBatch.ToClip(width, height));
    }
}
