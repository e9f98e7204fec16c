using Engine.Base;
using Silk.NET.OpenGL;

namespace Engine.Rendering;

/// <summary>
/// A picture on the graphics card. It can be made on any thread and goes to the card when it is first drawn;
/// without a card its pixels stay in main memory. Dispose it when another replaces it, or leave it to the collector.
/// </summary>
public sealed class Texture : IDisposable
{
    /// <summary>So much goes to the card at a time, when there is no hurry: one or two milliseconds of work.</summary>
    private const int PieceBytes = 4 << 20;

    private Picture? waiting;
    private CardObject? onCard;

    // A large picture on its way to the card, piece by piece.
    private CardObject? arriving;
    private int rowsThere;

    // Where the picture can be had from again after its pixels were let go, and what is shown until then.
    private byte[]? file;
    private int largest;
    private Color average;
    private Texture? standIn;
    private bool coming;

    /// <summary>Plain white.</summary>
    public static Texture White { get; } = new(new Picture(1, 1, [255, 255, 255, 255])) { Name = "White", Lasting = true };

    /// <summary>A texture that shows a picture. The picture belongs to the texture from now on.</summary>
    public Texture(Picture picture)
    {
        waiting = picture;
        (Width, Height) = (picture.Width, picture.Height);
    }

    /// <summary>A transparent texture to be filled with <see cref="Update(int, int, int, int, nint, int)"/>.</summary>
    public Texture(int width, int height)
    {
        if (width <= 0 || height <= 0) throw new ArgumentException($"A texture cannot measure {width} x {height}");
        (Width, Height) = (width, height);
        (Smaller, Changes) = (false, true);
    }

    /// <summary>
    /// A texture of a PNG or JPEG file; null when it is none. Its pixels may go while nobody sees it, and come back by
    /// themselves: made for decks and tours of many large pictures. Decodes on the calling thread.
    /// </summary>
    /// <param name="largest">So many pixels are enough for its longer side.</param>
    /// <param name="smaller">Whether it is also seen much smaller than it is; see <see cref="Smaller"/>.</param>
    public static Texture? FromFile(byte[] file, int largest = int.MaxValue, bool smaller = true)
    {
        if (Picture.Decode(file, largest) is not { } picture) return null;
        var texture = new Texture(picture) { file = file, largest = largest, average = picture.Average(), Smaller = smaller };
        TextureRoom.Add(texture);
        return texture;
    }

    public string Name { get; set; } = "";
    public int Width { get; }
    public int Height { get; }

    /// <summary>Whether the picture goes on beyond its edges instead of ending there.</summary>
    public bool Repeat { get; init; }

    /// <summary>Whether pixels are mixed when drawn larger or smaller.</summary>
    public bool Smooth { get; init; } = true;

    /// <summary>Whether smaller versions are kept, so that it does not flicker when seen from afar.</summary>
    public bool Smaller { get; init; } = true;

    /// <summary>Whether colours are multiplied by alpha already, as the pages of the interface are.</summary>
    public bool Premultiplied { get; init; }

    public bool IsDisposed { get; private set; }

    /// <summary>Drivers compile other programs for pictures of another kind.</summary>
    internal int Kind => (int.IsPow2(Width) ? 1 : 0) | (int.IsPow2(Height) ? 2 : 0) | (Repeat ? 4 : 0) | (Smooth ? 8 : 0) | (Smaller ? 16 : 0);

    /// <summary>Whether it can be seen as soon as something shows it. A large picture, or one that was let go, takes some frames to come.</summary>
    public bool IsReady => IsDisposed || !Card.IsOpen || onCard is { IsCurrent: true };

    /// <summary>Made to be filled again and again, as video is: nobody may keep a copy of its pixels.</summary>
    internal bool Changes { get; }

    /// <summary>Goes up whenever it shows something else.</summary>
    internal int Version
    {
        get
        {
            // Asked for each frame by whatever shows it.
            LastSeen = TextureRoom.Frame;
            return field;
        }
        private set;
    }

    private (long Frame, int Times, Area Place) replaced;

    /// <summary>What was replaced since a version, from the upper left; null where nobody knows.</summary>
    internal Area? ReplacedSince(int version) => replaced.Frame == Time.Frame && version + replaced.Times == Version ? replaced.Place : null;

    internal int LastSeen { get; private set; } = TextureRoom.Frame;

    /// <summary>What could be let go, in bytes.</summary>
    internal long Spare => file is not null && (waiting is not null || onCard is not null) ? Width * 4L * Height : 0;

    internal void LetGo()
    {
        waiting = null;
        LeaveCard();
    }

    private void LeaveCard()
    {
        onCard?.Dispose();
        arriving?.Dispose();
        onCard = arriving = null;
    }

    /// <summary>Each of its pixels is written before it is seen, so that nobody has to make it transparent first.</summary>
    internal bool Unset { get; init; }

    /// <summary>Outlives every window: its pixels are kept, so that it can go to the card again, and it is never disposed.</summary>
    internal bool Lasting { get; init; }

    /// <summary>Replaces a rectangle, counted from the upper left. Rows lie <paramref name="rowBytes"/> apart.</summary>
    public unsafe void Update(int x, int y, int width, int height, nint pixels, int rowBytes)
    {
        if (x < 0 || y < 0 || width <= 0 || height <= 0 || x + width > Width || y + height > Height || rowBytes < width * 4)
            throw new ArgumentOutOfRangeException(nameof(width), $"({x}, {y}, {width}, {height}) does not lie in {Width} x {Height}");
        if (IsDisposed) return;
        Version++;
        if (replaced.Frame != Time.Frame) replaced = (Time.Frame, 0, default);
        replaced = (Time.Frame, replaced.Times + 1, replaced.Place.Union(new(x, y, width, height)));
        if (file is not null)
        {
            // From now on it shows something else than its file.
            if (onCard is not { IsCurrent: true }) waiting ??= Read();
            file = null;
        }
        if (!Card.IsOpen || Width > Card.MaxTextureSize || Height > Card.MaxTextureSize)
        {
            waiting ??= Read();
            for (var row = 0; row < height; row++)
                new ReadOnlySpan<byte>((byte*)pixels + (long)row * rowBytes, width * 4).CopyTo(waiting.Pixels.AsSpan(((y + row) * Width + x) * 4));
            LeaveCard();
            return;
        }
        Card.Gl.PixelStore(PixelStoreParameter.UnpackRowLength, rowBytes / 4);
        if ((width, height) == (Width, Height) && onCard is not { IsCurrent: true })
        {
            // All of it comes at once: it need not be made empty first.
            waiting = null;
            LeaveCard();
            Card.Gl.ActiveTexture(TextureUnit.Texture0);
            onCard = MakePlace();
            Card.Gl.TexImage2D(TextureTarget.Texture2D, 0, InternalFormat.Rgba8, (uint)width, (uint)height, 0, PixelFormat.Rgba, PixelType.UnsignedByte, (void*)pixels);
        }
        else
        {
            Bind(0);
            Card.Gl.TexSubImage2D(TextureTarget.Texture2D, 0, x, y, (uint)width, (uint)height, PixelFormat.Rgba, PixelType.UnsignedByte, (void*)pixels);
        }
        Card.Gl.PixelStore(PixelStoreParameter.UnpackRowLength, 0);
        if (Smaller) Card.Gl.GenerateMipmap(TextureTarget.Texture2D);
    }

    /// <summary>The pixels, brought back to main memory.</summary>
    public unsafe Picture Read()
    {
        var copy = new Picture(Width, Height);
        if (waiting is not null) waiting.Pixels.CopyTo(copy.Pixels, 0);
        else if (onCard is { IsCurrent: true })
        {
            Bind(0);
            fixed (byte* pixels = copy.Pixels)
                Card.Gl.GetTexImage(TextureTarget.Texture2D, 0, PixelFormat.Rgba, PixelType.UnsignedByte, pixels);
        }
        else if (file is not null) return Picture.Decode(file, largest) ?? copy;
        return copy;
    }

    /// <summary>The same without a copy, where they are in main memory already: to be looked at only.</summary>
    internal Picture Look() => waiting ?? Read();

    /// <summary>Frees the picture's place on the card at once; drawn afterwards it is white.</summary>
    public void Dispose()
    {
        if (Lasting) return;
        IsDisposed = true;
        Version++;
        (waiting, file) = (null, null);
        LeaveCard();
    }

    public override string ToString() => $"{Name} ({Width} x {Height})";

    /// <summary>Makes it the picture that shaders read from a slot.</summary>
    internal void Bind(int slot)
    {
        if (IsDisposed) { White.Bind(slot); return; }
        if (file is not null && waiting is null && onCard is not { IsCurrent: true })
        {
            BringBack(file);
            standIn ??= new(new Picture(1, 1) { [0, 0] = average });
            standIn.Bind(slot);
            return;
        }
        Card.Gl.ActiveTexture(TextureUnit.Texture0 + slot);
        if (onCard is not { IsCurrent: true }) Upload();
        else Card.Gl.BindTexture(TextureTarget.Texture2D, onCard.Id);
    }

    internal void HasBeenDrawnInto()
    {
        Version++;
        if (!Smaller) return;
        Bind(0);
        Card.Gl.GenerateMipmap(TextureTarget.Texture2D);
    }

    /// <summary>Whether binding it costs nothing: it lies on the card, or something stands in for it.</summary>
    internal bool IsThere => IsDisposed || onCard is { IsCurrent: true } || file is not null && waiting is null;

    private void BringBack(byte[] from)
    {
        if (coming) return;
        coming = true;
        Task.Run(() =>
        {
            Picture? picture = null;
            try { picture = Picture.Decode(from, largest); }
            catch (Exception e) { Log.Error($"The picture {Name} does not come back", e); }
            MainThread.Post(() =>
            {
                coming = false;
                EndStandIn();
                if (IsDisposed || file is null) return;
                if (picture is null) file = null;
                waiting = picture;
                Version++;
            });
        });
    }

    private void EndStandIn()
    {
        standIn?.Dispose();
        standIn = null;
    }

    /// <summary>Its name on the card, for drawing into it.</summary>
    internal uint Id
    {
        get
        {
            if (onCard is not { IsCurrent: true }) Bind(0);
            return onCard!.Id;
        }
    }

    /// <summary>Brings a piece of the picture to the card; true when all of it is there.</summary>
    internal unsafe bool Arrive()
    {
        if (waiting is not { } picture || picture.Pixels.Length <= PieceBytes || Math.Max(Width, Height) > Card.MaxTextureSize)
        {
            Bind(0);
            return true;
        }
        var gl = Card.Gl;
        gl.ActiveTexture(TextureUnit.Texture0);
        if (arriving is { IsCurrent: true }) gl.BindTexture(TextureTarget.Texture2D, arriving.Id);
        else
        {
            (arriving, rowsThere) = (MakePlace(), 0);
            gl.TexImage2D(TextureTarget.Texture2D, 0, InternalFormat.Rgba8, (uint)Width, (uint)Height, 0, PixelFormat.Rgba, PixelType.UnsignedByte, null);
        }
        var rows = Math.Min(Height - rowsThere, Math.Max(1, PieceBytes / (Width * 4)));
        fixed (byte* first = picture.Pixels)
            gl.TexSubImage2D(TextureTarget.Texture2D, 0, 0, rowsThere, (uint)Width, (uint)rows, PixelFormat.Rgba, PixelType.UnsignedByte, first + (long)rowsThere * Width * 4);
        rowsThere += rows;
        if (rowsThere < Height) return false;
        if (Smaller && Smooth) MakeSmaller(picture);
        onCard?.Dispose();
        (onCard, arriving) = (arriving, null);
        if (!Lasting) waiting = null;
        return true;
    }

    private unsafe void Upload()
    {
        var gl = Card.Gl;
        LeaveCard();
        onCard = MakePlace();
        // A picture larger than the card can take is shown smaller: better than not at all.
        var picture = waiting;
        var largest = Card.MaxTextureSize;
        if (picture is not null && (Width > largest || Height > largest))
            picture = picture.Resized(Math.Min(Width, largest), Math.Min(Height, largest));
        var (width, height) = picture is null ? (Math.Min(Width, largest), Math.Min(Height, largest)) : (picture.Width, picture.Height);
        var pixels = picture?.Pixels ?? (Unset ? null : new byte[width * height * 4]);
        fixed (byte* first = pixels)
            gl.TexImage2D(TextureTarget.Texture2D, 0, InternalFormat.Rgba8, (uint)width, (uint)height, 0, PixelFormat.Rgba, PixelType.UnsignedByte, first);
        if (Smaller && Smooth) MakeSmaller(picture);
        if (!Lasting && picture == waiting) waiting = null;
    }

    /// <summary>Gives the bound texture its smaller versions.</summary>
    private static unsafe void MakeSmaller(Picture? picture)
    {
        if (!Card.IsSoftware || picture is null)
        {
            Card.Gl.GenerateMipmap(TextureTarget.Texture2D);
            return;
        }
        // Where the processor draws, the driver first compiles a program for each kind of texture, which takes longer than the work.
        for (var level = 1; picture.Width > 1 || picture.Height > 1; level++)
        {
            picture = picture.Half();
            fixed (byte* first = picture.Pixels)
                Card.Gl.TexImage2D(TextureTarget.Texture2D, level, InternalFormat.Rgba8, (uint)picture.Width, (uint)picture.Height, 0, PixelFormat.Rgba, PixelType.UnsignedByte, first);
        }
    }

    /// <summary>An empty texture on the card, bound, that is looked at as this one is.</summary>
    private CardObject MakePlace()
    {
        var gl = Card.Gl;
        var place = Card.Create(CardObjectKind.Texture);
        gl.BindTexture(TextureTarget.Texture2D, place.Id);
        var wrap = (int)(Repeat ? TextureWrapMode.Repeat : TextureWrapMode.ClampToEdge);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureWrapS, wrap);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureWrapT, wrap);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMagFilter, (int)(Smooth ? TextureMagFilter.Linear : TextureMagFilter.Nearest));
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMinFilter,
            (int)(!Smooth ? TextureMinFilter.Nearest : Smaller ? TextureMinFilter.LinearMipmapLinear : TextureMinFilter.Linear));
        // Labels and notes are mostly read at a slant.
        if (Smaller && Smooth && Card.Slant > 1) gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMaxAnisotropy, Card.Slant);
        return place;
    }
}
