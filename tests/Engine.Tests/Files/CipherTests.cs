/*
 * Holds Digest to known results and RsaKeys to a round trip with a key pair made anew on each run.
 * Every exported form in the list is read and used to encipher, and the private key must get the
 * same bytes back.
 */
using System.Security.Cryptography;
using Engine.Files;

namespace Engine.Tests.Files;

public class CipherTests
{
    [Fact]
    public void Digests_are_the_published_ones()
    {
        Assert.Equal("900150983cd24fb0d6963f7d28e17f72", Digest.Md5("abc"));
        Assert.Equal("ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad", Digest.Sha256("abc"));
        Assert.Equal("f7bc83f430538424b13298e6aa6fb143ef4d59a14946175997479dbc2d1a3cd8", Digest.HmacSha256("key", "The quick brown fox jumps over the lazy dog"));
    }

    [Fact]
    public void Keys_are_read_in_every_form_and_long_texts_go_through()
    {
        using var key = RSA.Create(1024);
        // One block of a 1024-bit key takes fewer than 128 bytes, so 300 bytes come through only
        // when they are enciphered in pieces.
        var plain = RandomNumberGenerator.GetBytes(300);
        using var own = RsaKeys.Read(key.ExportPkcs8PrivateKeyPem());
        foreach (var text in (string[])[key.ExportSubjectPublicKeyInfoPem(), Convert.ToBase64String(key.ExportSubjectPublicKeyInfo()), Convert.ToBase64String(key.ExportRSAPublicKey()),
            Convert.ToBase64String(key.ExportPkcs8PrivateKey()), key.ExportRSAPrivateKeyPem(), Convert.ToBase64String(key.ExportRSAPrivateKey())])
        {
            using var other = RsaKeys.Read(text);
            Assert.Equal(plain, own.Decipher(other.Encipher(plain)));
        }
        Assert.ThrowsAny<Exception>(() => RsaKeys.Read("AAAA"));
    }
}
