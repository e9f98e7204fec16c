using System.Runtime.InteropServices;
using SkiaSharp;

namespace Engine.Rendering;

/// <summary>
/// A picture in main memory, of any height: four bytes a pixel (red, green, blue, alpha, not premultiplied),
/// the upper row first. To show one in the scene, make a <see cref="Texture"/> of it.
/// </summary>
public sealed class Picture
{
    public Picture(int width, int height) : this(width, height, new byte[checked(width * height * 4)]) { }

    public Picture(int width, int height, byte[] pixels)
    {
        if (width <= 0 || height <= 0 || pixels.Length != (long)width * height * 4)
            throw new ArgumentException($"{pixels.Length} bytes are no picture of {width} x {height}");
        (Width, Height, Pixels) = (width, height, pixels);
    }

    public int Width { get; }
    public int Height { get; }
    public byte[] Pixels { get; }

    public Color this[int x, int y]
    {
        get
        {
            var i = (y * Width + x) * 4;
            return new(Pixels[i] / 255f, Pixels[i + 1] / 255f, Pixels[i + 2] / 255f, Pixels[i + 3] / 255f);
        }
        set
        {
            var i = (y * Width + x) * 4;
            (Pixels[i], Pixels[i + 1], Pixels[i + 2], Pixels[i + 3]) = (Byte(value.R), Byte(value.G), Byte(value.B), Byte(value.A));
            static byte Byte(float channel) => (byte)(Math.Clamp(channel, 0, 1) * 255 + 0.5f);
        }
    }

    /// <summary>Reads a PNG or JPEG file, upright as its camera held it; null when the bytes are no whole picture.</summary>
    /// <param name="largest">Its longer side gets no more pixels than these, and large files are not even read that finely.</param>
    public static Picture? Decode(ReadOnlySpan<byte> file, int largest = int.MaxValue)
    {
        using var data = SKData.CreateCopy(file);
        using var codec = SKCodec.Create(data);
        if (codec is null || codec.Info.Width <= 0 || codec.Info.Height <= 0 || (long)codec.Info.Width * codec.Info.Height * 4 > Array.MaxLength)
            return null;
        var share = Math.Min(1, largest / (float)Math.Max(codec.Info.Width, codec.Info.Height));
        // The next size above that the file can be read in at once; many know only their own.
        var size = share < 1 ? codec.GetScaledDimensions(share) : codec.Info.Size;
        if (Math.Max(size.Width, size.Height) < largest && share < 1) size = codec.Info.Size;
        var info = new SKImageInfo(size.Width, size.Height, SKColorType.Rgba8888, SKAlphaType.Unpremul, SKColorSpace.CreateSrgb());
        var picture = new Picture(info.Width, info.Height);
        unsafe
        {
            fixed (byte* pixels = picture.Pixels)
                if (codec.GetPixels(info, (nint)pixels) != SKCodecResult.Success) return null;
        }
        if (Math.Max(size.Width, size.Height) > largest)
            picture = picture.Resized(Math.Max(1, (int)MathF.Round(codec.Info.Width * share)), Math.Max(1, (int)MathF.Round(codec.Info.Height * share)));
        return picture.Upright(codec.EncodedOrigin);
    }

    /// <summary>The same on another thread, so that no frame waits.</summary>
    public static Task<Picture?> DecodeAsync(byte[] file) => Task.Run(() => Decode(file));

    public byte[] EncodePng() => Encode(SKEncodedImageFormat.Png, 100);

    /// <summary>Transparent parts turn black: the format knows no transparency. No side may be longer than 65,535.</summary>
    public byte[] EncodeJpeg(int quality = 90) => Encode(SKEncodedImageFormat.Jpeg, Math.Clamp(quality, 1, 100));

    /// <summary>Copies a block of pixels out of another picture; what lies outside either of them is left out.</summary>
    public void Copy(Picture from, int fromX, int fromY, int width, int height, int toX, int toY)
    {
        var left = Math.Max(0, Math.Max(-fromX, -toX));
        var top = Math.Max(0, Math.Max(-fromY, -toY));
        var right = Math.Min(width, Math.Min(from.Width - fromX, Width - toX));
        var bottom = Math.Min(height, Math.Min(from.Height - fromY, Height - toY));
        if (right <= left) return;
        for (var y = top; y < bottom; y++)
            from.Pixels.AsSpan(((fromY + y) * from.Width + fromX + left) * 4, (right - left) * 4)
                .CopyTo(Pixels.AsSpan(((toY + y) * Width + toX + left) * 4));
    }

    /// <summary>A smaller or larger copy.</summary>
    public Picture Resized(int width, int height)
    {
        var result = new Picture(width, height);
        Lend(from => result.Lend(to => from.ScalePixels(to, new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear))));
        return result;
    }

    /// <summary>A copy of half the size, each pixel the mean of four; an odd last row or column is left out.</summary>
    internal Picture Half()
    {
        var half = new Picture(Math.Max(1, Width / 2), Math.Max(1, Height / 2));
        var from = MemoryMarshal.Cast<byte, uint>(Pixels);
        var to = MemoryMarshal.Cast<byte, uint>(half.Pixels.AsSpan());
        var (right, below) = (Width > 1 ? 1 : 0, Height > 1 ? Width : 0);
        for (var y = 0; y < half.Height; y++)
        {
            var row = from.Slice(2 * y * Width, below + Width);
            for (var x = 0; x < half.Width; x++)
            {
                var (a, b, c, d) = (row[2 * x], row[2 * x + right], row[2 * x + below], row[2 * x + below + right]);
                // Two channels at a time, with room between them for their sums.
                const uint two = 0x00FF00FF, round = 0x00020002;
                var even = (a & two) + (b & two) + (c & two) + (d & two) + round >> 2 & two;
                var odd = (a >> 8 & two) + (b >> 8 & two) + (c >> 8 & two) + (d >> 8 & two) + round >> 2 & two;
                to[y * half.Width + x] = even | odd << 8;
            }
        }
        return half;
    }

    /// <summary>An opaque copy out of focus, by so many pixels.</summary>
    public Picture Blurred(float pixels)
    {
        var result = new Picture(Width, Height);
        return Lend(from => result.Lend(to =>
        {
            using var surface = SKSurface.Create(to.WithAlphaType(SKAlphaType.Premul));
            using var image = SKImage.FromPixelCopy(from);
            using var paint = new SKPaint { ImageFilter = SKImageFilter.CreateBlur(pixels, pixels, SKShaderTileMode.Clamp, null, SKRect.Create(Width, Height)) };
            surface.Canvas.DrawImage(image, 0, 0, new SKSamplingOptions(SKFilterMode.Linear), paint);
            return result;
        }));
    }

    /// <summary>Roughly the colour that it has as a whole.</summary>
    internal Color Average()
    {
        var sum = System.Numerics.Vector4.Zero;
        const int steps = 16;
        for (var y = 0; y < steps; y++)
            for (var x = 0; x < steps; x++)
            {
                var color = this[(2 * x + 1) * Width / (2 * steps), (2 * y + 1) * Height / (2 * steps)];
                sum += new System.Numerics.Vector4(color.R, color.G, color.B, color.A) / (steps * steps);
            }
        return new(sum.X, sum.Y, sum.Z, sum.W);
    }

    /// <summary>Lends the pixels to the picture library for the length of a call.</summary>
    internal unsafe T Lend<T>(Func<SKPixmap, T> use)
    {
        fixed (byte* pixels = Pixels)
        {
            using var pixmap = new SKPixmap(new(Width, Height, SKColorType.Rgba8888, SKAlphaType.Unpremul, SKColorSpace.CreateSrgb()), (nint)pixels);
            return use(pixmap);
        }
    }

    private byte[] Encode(SKEncodedImageFormat format, int quality) => Lend(pixmap =>
    {
        using var data = pixmap.Encode(format, quality);
        return data?.ToArray() ?? throw new InvalidOperationException($"A picture of {Width} x {Height} cannot be written as {format}");
    });

    private Picture Upright(SKEncodedOrigin origin)
    {
        if (origin is SKEncodedOrigin.TopLeft or SKEncodedOrigin.Default) return this;
        var turned = origin >= SKEncodedOrigin.LeftTop;
        var result = turned ? new Picture(Height, Width) : new Picture(Width, Height);
        var from = MemoryMarshal.Cast<byte, int>(Pixels);
        var to = MemoryMarshal.Cast<byte, int>(result.Pixels.AsSpan());
        for (var y = 0; y < result.Height; y++)
            for (var x = 0; x < result.Width; x++)
            {
                var (fromX, fromY) = origin switch
                {
                    SKEncodedOrigin.TopRight => (Width - 1 - x, y),
                    SKEncodedOrigin.BottomRight => (Width - 1 - x, Height - 1 - y),
                    SKEncodedOrigin.BottomLeft => (x, Height - 1 - y),
                    SKEncodedOrigin.LeftTop => (y, x),
                    SKEncodedOrigin.RightTop => (y, Height - 1 - x),
                    SKEncodedOrigin.RightBottom => (Width - 1 - y, Height - 1 - x),
                    _ => (Width - 1 - y, x),
                };
                to[y * result.Width + x] = from[fromY * Width + fromX];
            }
        return result;
    }
}
