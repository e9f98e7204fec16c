/*
 * Checks that pictures survive encoding and decoding, that broken input decodes to null, and that
 * block copies are clipped at the edges of both pictures.
 */
using Engine.Rendering;

namespace Engine.Tests.Rendering;

public class PictureTests
{
    [Fact]
    public void A_png_keeps_every_value_and_a_jpeg_nearly()
    {
        var picture = new Picture(3, 2);
        picture[0, 0] = new(1, 0, 0, 0.5f);
        picture[2, 1] = new(0.2f, 0.4f, 0.6f);
        Assert.Equal(picture.Pixels, Picture.Decode(picture.EncodePng())!.Pixels);

        var plain = new Picture(16, 16);
        for (var i = 0; i < 256; i++) plain[i % 16, i / 16] = new(0.2f, 0.4f, 0.6f);
        var color = Picture.Decode(plain.EncodeJpeg(95))![5, 5];
        // JPEG is lossy, so the colour is compared with a tolerance; alpha comes back as 1.
        Assert.Equal(0.6f, color.B, 0.02f);
        Assert.Equal(1, color.A);
    }

    [Fact]
    public void A_damaged_file_is_no_picture()
    {
        var file = new Picture(64, 64).EncodePng();
        Assert.Null(Picture.Decode([]));
        Assert.Null(Picture.Decode("not a picture"u8));
        Assert.Null(Picture.Decode(file.AsSpan(0, file.Length / 2)));
    }

    [Fact]
    public void Blocks_are_copied_within_the_edges_of_both_pictures()
    {
        var from = new Picture(4, 4);
        for (var i = 0; i < 16; i++) from[i % 4, i / 4] = new(i / 15f, 0, 0);
        var to = new Picture(3, 30_000);
        // The block starts one column left of the source and is larger than either picture. Target
        // x = 1 gets source (0, 2), number 8, and (2, 29999) gets (1, 3), number 13; column 0
        // stays empty.
        to.Copy(from, -1, 2, 10, 10, 0, 29_998);
        Assert.Equal(0, to[0, 29_998].A);
        Assert.Equal(8 / 15f, to[1, 29_998].R, 0.01f);
        Assert.Equal(13 / 15f, to[2, 29_999].R, 0.01f);
        Assert.Equal(0, to[1, 29_997].A);
    }
}
