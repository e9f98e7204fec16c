/*
 * Makes PDF files from JPEG pictures and reads them back with PdfSharp to check their pages. Pages
 * gives each picture a page of its own, and Flow spreads one tall picture over several. Striped
 * draws the pictures for both.
 */
using Engine.Files;
using Engine.Rendering;
using PdfSharp.Pdf.IO;

namespace Engine.Tests.Files;

public class PdfTests
{
    [Fact]
    public void Pages_hold_their_pictures_byte_for_byte()
    {
        byte[][] jpegs = [Striped(1000, 1500).EncodeJpeg(75), Striped(1000, 1).EncodeJpeg(75)];
        var pdf = Pdf.Pages(jpegs);
        // A pixel becomes half a point, so 1000 by 1500 gives 500 by 750. The picture that is one
        // pixel high gets a page of the same size.
        Assert.Equal([(500, 750), (500, 750)], Sizes(pdf));
        // The JPEG bytes must stand in the file unchanged, neither encoded again nor packed once
        // more.
        Assert.All(jpegs, jpeg => Assert.True(pdf.AsSpan().IndexOf(jpeg) > 0));
        Assert.Equal(-1, pdf.AsSpan().IndexOf("FlateDecode"u8));
    }

    /// <summary>
    /// At the full width of 595 points, 100 by 320 would be 1904 points high, more than two pages
    /// of 842, hence three.
    /// </summary>
    [Theory]
    [InlineData(1000, 900, 1)]
    [InlineData(100, 320, 3)]
    public void A_picture_flows_over_as_many_pages_as_it_needs(int width, int height, int pages)
    {
        var pdf = Pdf.Flow(Striped(width, height).EncodeJpeg());
        Assert.Equal(Enumerable.Repeat((595, 842), pages), Sizes(pdf));
    }

    private static (int, int)[] Sizes(byte[] pdf)
    {
        // The casts below cut off fractions, so a height of 841.9 would count as 841.
        using var document = PdfReader.Open(new MemoryStream(pdf), PdfDocumentOpenMode.Import);
        return [.. document.Pages.Cast<PdfSharp.Pdf.PdfPage>().Select(page => ((int)page.Width.Point, (int)page.Height.Point))];
    }

    /// <summary>Dark at the top, lighter downwards, a red edge around.</summary>
    private static Picture Striped(int width, int height)
    {
        var picture = new Picture(width, height);
        for (var y = 0; y < height; y++)
            for (var x = 0; x < width; x++)
            {
                var edge = x < 3 || y < 3 || x >= width - 3 || y >= height - 3;
                // Four bytes for each pixel, row after row: at a width of 1000, x = 2 and y = 1
                // start at 4008.
                var at = (y * width + x) * 4;
                (picture.Pixels[at], picture.Pixels[at + 1], picture.Pixels[at + 2], picture.Pixels[at + 3]) = edge ? ((byte)255, (byte)0, (byte)0, (byte)255) : ((byte)(x * 255 / width), (byte)(y / 20 % 2 * 100), (byte)(y * 255 / height), (byte)255);
            }
        return picture;
    }
}
