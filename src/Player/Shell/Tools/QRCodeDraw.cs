using Engine.Base;
using Engine.Files;
using Engine.Rendering;
using ZXing;
using ZXing.QrCode;

namespace Player.Shell;

/// <summary>Turns texts into codes that a camera reads.</summary>
public static class QRCodeDraw
{
    private const int FileSize = 512;

    public static Picture GeneQRCode(string text, int width, int height)
    {
        var writer = new BarcodeWriterPixelData { Format = BarcodeFormat.QR_CODE, Options = new QrCodeEncodingOptions { CharacterSet = "UTF-8", Width = width, Height = height, Margin = 1 } };
        // Black and white: the order of the colours does not matter.
        var code = writer.Write(text);
        return new(code.Width, code.Height, code.Pixels);
    }

    public static Texture ShowQRCode(string text, int width, int height) => new(GeneQRCode(text, width, height));

    /// <summary>Writes a picture file, and tells in words for the learner what became of it.</summary>
    public static void DrawQRCode(string text, string path, Action<string> done)
    {
        try
        {
            Disk.Write(path, GeneQRCode(text, FileSize, FileSize).EncodePng());
            done("已生成资源二维码，请在所选目标文件夹中查看。");
        }
        catch (Exception e) when (e is WriterException or IOException or UnauthorizedAccessException or ArgumentException)
        {
            Log.Error("The code cannot be written", e);
            done("生成二维码错误");
        }
    }
}
