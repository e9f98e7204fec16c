using PdfSharp.Drawing;
using PdfSharp.Pdf;

namespace Engine.Files;

/// <summary>PDF documents made of JPEG pictures, which go in as they are. Takes as long as the pictures are large: not for the main thread.</summary>
public static class Pdf
{
    private const double PageWidth = 500, PageHeight = 750, PageMargin = 46;
    private const double A4Width = 595, A4Height = 842, A4Margin = 36, FlowWidth = 500;

    /// <summary>One JPEG picture a page of 500 x 750 points, as wide as the margins allow and right below the upper one.</summary>
    public static byte[] Pages(IEnumerable<byte[]> jpegs)
    {
        using var document = New();
        foreach (var jpeg in jpegs)
        {
            using var picture = XImage.FromStream(new MemoryStream(jpeg));
            var width = PageWidth - 2 * PageMargin;
            Draw(document, picture, PageWidth, PageHeight, new(PageMargin, PageMargin, width, width * picture.PixelHeight / picture.PixelWidth));
        }
        return Saved(document);
    }

    /// <summary>One picture on A4, in the middle, 500 points wide; one too high for a page goes on on the next.</summary>
    public static byte[] Flow(byte[] jpeg)
    {
        using var document = New();
        using var picture = XImage.FromStream(new MemoryStream(jpeg));
        var height = FlowWidth * picture.PixelHeight / picture.PixelWidth;
        for (var shown = 0.0; shown < height; shown += A4Height - 2 * A4Margin)
            Draw(document, picture, A4Width, A4Height, new((A4Width - FlowWidth) / 2, A4Margin - shown, FlowWidth, height));
        return Saved(document);
    }

    // The library leaves packed streams without their checksum, which strict readers object to.
    private static PdfDocument New() => new() { Options = { CompressContentStreams = false } };

    private static void Draw(PdfDocument document, XImage picture, double width, double height, XRect place)
    {
        var page = document.AddPage();
        (page.Width, page.Height) = (XUnit.FromPoint(width), XUnit.FromPoint(height));
        using var drawing = XGraphics.FromPdfPage(page);
        // Only what flows over the page reaches into its margins.
        if (height == A4Height) drawing.IntersectClip(new XRect(0, A4Margin, width, height - 2 * A4Margin));
        drawing.DrawImage(picture, place);
    }

    private static byte[] Saved(PdfDocument document)
    {
        using var stream = new MemoryStream();
        document.Save(stream, closeStream: false);
        return stream.ToArray();
    }
}
