using Engine.Base;
using Engine.Files;
using Engine.Interface;
using Engine.Rendering;

namespace Player.Core;

/// <summary>Makes reports into PDF documents, page by page. Takes a while: not for the main thread.</summary>
public static class PDFUtility
{
    /// <summary>Pixels a unit: small signs stay readable on paper.</summary>
    private const float Density = 1.5f;

    /// <summary>The height of a page for its width.</summary>
    private const float Share = 1.5f;

    public static byte[] CreatePDFBytes(Capture capture)
    {
        var (width, height) = (capture.Drawing.Size.X * Density, (int)MathF.Ceiling(capture.Drawing.Size.Y * Density));
        var ends = PageEnds((int)MathF.Ceiling(width), height, capture.RowEnds.Select(end => (int)MathF.Round(end * Density)));
        Log.Info("pagesCount:" + ends.Count);
        var ground = Theme.ColorOf("paper");
        // Two at a time: more would take much memory for little.
        return Pdf.Pages(ends.AsParallel().AsOrdered().WithDegreeOfParallelism(2).Select((end, page) =>
        {
            var top = page == 0 ? 0 : ends[page - 1];
            return capture.Drawing.Take(Density, top, end - top, ground).EncodeJpeg(75);
        }));
    }

    /// <summary>Writes one picture on A4, or on as many pages as it needs.</summary>
    public static void CreatePDF(Picture? texture, string pdfPath) => CreatePDFTemp(texture, bytes =>
    {
        Disk.Write(pdfPath, bytes);
        Log.Info("PDF created at: " + pdfPath);
    });

    public static void CreatePDFTemp(Picture? texture, Action<byte[]> doneAction)
    {
        if (texture is null) Log.Error("Texture is null!");
        else doneAction(Pdf.Flow(texture.EncodeJpeg()));
    }

    /// <summary>Where pages end: each is as long as it can be without cutting through a row, unless that is longer than a page.</summary>
    /// <param name="rowEnds">In any order. Below the last one there is nothing but a margin, which gets no page of its own.</param>
    public static List<int> PageEnds(int width, int height, IEnumerable<int> rowEnds)
    {
        var (page, ends, places) = ((int)MathF.Ceiling(width * Share), new List<int>(), rowEnds.Order().ToList());
        var last = places.Count > 0 ? places[^1] : height;
        for (var top = 0; top < last; top = ends[^1])
        {
            var limit = top + page;
            var fitting = places.FindLast(end => end <= limit);
            ends.Add(limit >= last ? Math.Min(limit, height) : fitting > top ? fitting : limit);
        }
        return ends;
    }
}
