using System.Numerics;
using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;
using SkiaSharp;

namespace Engine.Interface;

/// <summary>A text that stands in the scene like a thing: read from behind its forward axis, hidden by what stands before it.</summary>
public sealed class SceneText : Component, IText
{
    /// <summary>Pixels a letter is high in its picture: sharp from a metre away, and cheap.</summary>
    private const float LetterPixels = 56;

    /// <summary>Milliseconds of a frame for texts that come: a room may have a hundred.</summary>
    private const double MillisecondsForNew = 12;

    /// <summary>Where other things have taken the frame, as when a scene wakes.</summary>
    private const double Fewest = 2;

    private static (long Frame, FrameShare Share) turn;

    private readonly QuadBatch batch = new() { InWorld = true };
    private Texture? texture;
    private int seenPose = -1;
    private bool stale = true;

    [Authored] public string Text { get; set { if (field != value) { field = value ?? ""; stale = true; } } } = "";
    [Authored] public Color Color { get; set { if (field != value) { field = value; stale = true; } } } = Color.White;

    /// <summary>How high the letters are, in metres.</summary>
    [Authored] public float LetterSize { get; set { field = value; stale = true; } } = 0.05f;

    /// <summary>Breaks lines at this width in metres; 0 only where the text does.</summary>
    [Authored] public float Width { get; set { field = value; stale = true; } }
    [Authored] public TextAlign Align { get; set { field = value; stale = true; } } = TextAlign.Center;
    [Authored] public bool Bold { get; set { field = value; stale = true; } }

    /// <summary>Whether tags such as &lt;b&gt; are read.</summary>
    [Authored] public bool Rich { get; set { field = value; stale = true; } } = true;

    /// <summary>How high all its lines are together, in its own metres.</summary>
    public float Height
    {
        get
        {
            if (Text.Length == 0 || LetterSize <= 0) return 0;
            var (block, _, perMetre) = Set();
            return block.Height / perMetre;
        }
    }

    /// <summary>The world-aligned box around its letters, also while it is switched off.</summary>
    public Bounds Bounds
    {
        get
        {
            if (Text.Length == 0 || LetterSize <= 0) return default;
            var (block, _, perMetre) = Set();
            var half = new Vector3(Width > 0 ? Width : block.Width / perMetre, block.Height / perMetre, 0) / 2;
            return new Bounds(-half, half).Transformed(Owner.LocalToWorld);
        }
    }

    protected internal override void OnEnable() => (stale, seenPose) = (true, -1);

    protected internal override void OnLateUpdate()
    {
        if (stale && (texture is not null || HasTurn)) Draw();
        if (texture is null || seenPose == Owner.PoseVersion) return;
        seenPose = Owner.PoseVersion;
        (batch.Place, batch.Layer) = (Owner.LocalToWorld, Owner.Layer);
    }

    private static bool HasTurn
    {
        get
        {
            if (turn.Frame != Time.Frame) turn = (Time.Frame, new(Math.Max(Fewest, MillisecondsForNew - Time.MillisecondsOfFrame / 2)));
            if (!turn.Share.IsOver || !Graphics.HasPicture) return true;
            Arrival.Wait();
            return false;
        }
    }

    protected internal override void OnDisable()
    {
        batch.Hide();
        texture?.Dispose();
        texture = null;
    }

    private unsafe void Draw()
    {
        stale = false;
        texture?.Dispose();
        texture = null;
        batch.Clear();
        if (Text.Length == 0 || LetterSize <= 0) { batch.Hide(); return; }
        var (block, width, perMetre) = Set();
        const int edge = 4; // letters may reach beyond their line
        var info = new SKImageInfo(Math.Min((int)MathF.Ceiling(width) + 2 * edge, 4096), Math.Min((int)MathF.Ceiling(block.Height) + 2 * edge, 4096), SKColorType.Rgba8888, SKAlphaType.Premul);
        var picture = new Picture(info.Width, info.Height);
        fixed (byte* pixels = picture.Pixels)
        {
            using var surface = SKSurface.Create(info, (nint)pixels, info.RowBytes);
            block.Draw(surface.Canvas, edge, edge);
        }
        texture = new(picture) { Name = "Text", Premultiplied = true };
        var half = new Vector2(info.Width, info.Height) / perMetre / 2;
        batch.Add(new Quad(texture, new(-half.X, -half.Y, half.X, half.Y)));
        seenPose = -1;
        batch.Show();
    }

    private (TextBlock Block, float Width, float PerMetre) Set()
    {
        var perMetre = LetterPixels / LetterSize;
        var look = new TextLook(LetterPixels, LetterPixels * 1.4f, Bold) { Color = Color, Align = Align, Wrap = Width > 0, Rich = Rich };
        var block = TextBlock.Set(Text, look, Width > 0 ? Width * perMetre : float.PositiveInfinity);
        return (block, Width > 0 ? Width * perMetre : block.Width, perMetre);
    }
}
