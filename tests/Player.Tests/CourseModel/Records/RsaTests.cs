using System.Security.Cryptography;
using Player.Core;

namespace Player.Tests.CourseModel.Records;

/// <summary>What openssl has made is read, and what is made here goes through the other's key.</summary>
public class RsaTests
{
    private static string Bare(string key) => string.Concat(key.Split('\n').Select(line => line.Trim()).Where(line => !line.StartsWith("-----")));

    [Fact]
    public void CiphersAndSignaturesOfOthersAreRead()
    {
        foreach (var key in (string[])[OpensslSamples.PrivateKey, Bare(OpensslSamples.PrivateKey), OpensslSamples.Pkcs1Key, Bare(OpensslSamples.Pkcs1Key)])
        {
            Assert.Equal(OpensslSamples.Plain, RSAFromPkcs8.Decrypt(OpensslSamples.Cipher, key, ""));
            Assert.Equal(OpensslSamples.Sha256Signature, RSAFromPkcs1.SignByPrivateKey(OpensslSamples.Plain, key, "", "RSA2"));
            Assert.Equal(OpensslSamples.Sha1Signature, RSAFromPkcs8.SignByPrivateKey(OpensslSamples.Plain, key, "UTF-8", "RSA"));
        }
        var throughAnAddress = OpensslSamples.Sha256Signature.Replace('+', ' ');
        Assert.True(RSAFromPkcs8.VerifyByPublicKey(OpensslSamples.Plain, throughAnAddress, Bare(OpensslSamples.PublicKey), "", "RSA2"));
        Assert.False(RSAFromPkcs8.VerifyByPublicKey(OpensslSamples.Plain + " ", throughAnAddress, OpensslSamples.PublicKey, "", "RSA2"));
    }

    [Fact]
    public void LongTextsGoThroughInBlocks()
    {
        var text = new string('滴', 100);
        Assert.Equal(text, RSAFromPkcs8.Decrypt(RSAFromPkcs8.Encrypt(text, OpensslSamples.PublicKey, ""), OpensslSamples.PrivateKey, ""));
        using var key = RSA.Create();
        key.ImportFromPem(OpensslSamples.PrivateKey);
        var cipher = RSAUtils.RSAEncryptByPublicKey(new('a', 100), key.ToXmlString(false));
        Assert.Equal((256, new('a', 100)), (Convert.FromBase64String(cipher).Length, RSAUtils.RSADecrypt(key.ToXmlString(true), cipher)));
    }

    [Fact]
    public void MarksAreSetAndTaken()
    {
        var key = Bare(OpensslSamples.PrivateKey);
        var marked = RSAFromPkcs8.Pkcs8PrivateKeyFormat(key);
        Assert.Equal(OpensslSamples.PrivateKey.ReplaceLineEndings("\r\n"), marked);
        Assert.Equal((marked, key), (RSAFromPkcs8.Pkcs8PrivateKeyFormat(marked), RSAFromPkcs8.Pkcs8PrivateKeyFormatRemove(marked)));
    }
}
