using System.Security.Cryptography;

namespace Engine.Files;

/// <summary>RSA keys as other platforms hand them out, and PKCS#1 v1.5 ciphers of any length under them.</summary>
public static class RsaKeys
{
    private const int PaddingBytes = 11;

    /// <summary>A private or public key from PEM text, or from the bare Base64 between its marks; throws if it is none.</summary>
    public static RSA Read(string text)
    {
        var key = RSA.Create();
        try
        {
            if (text.Contains("-----BEGIN")) key.ImportFromPem(text);
            else Import(key, Convert.FromBase64String(text));
            return key;
        }
        catch
        {
            key.Dispose();
            throw;
        }
    }

    /// <summary>Enciphers bytes in blocks as long as the key allows.</summary>
    public static byte[] Encipher(this RSA key, byte[] plain) =>
        [.. plain.Chunk(key.KeySize / 8 - PaddingBytes).SelectMany(block => key.Encrypt(block, RSAEncryptionPadding.Pkcs1))];

    /// <summary>Deciphers what was enciphered in blocks of any length.</summary>
    public static byte[] Decipher(this RSA key, byte[] cipher) =>
        [.. cipher.Chunk(key.KeySize / 8).SelectMany(block => key.Decrypt(block, RSAEncryptionPadding.Pkcs1))];

    private static void Import(RSA key, byte[] bytes)
    {
        // The marks would tell which of the four forms it is.
        foreach (var import in (Action[])[() => key.ImportPkcs8PrivateKey(bytes, out _), () => key.ImportSubjectPublicKeyInfo(bytes, out _), () => key.ImportRSAPrivateKey(bytes, out _)])
        {
            try
            {
                import();
                return;
            }
            catch (CryptographicException) { }
        }
        key.ImportRSAPublicKey(bytes, out _);
    }
}
