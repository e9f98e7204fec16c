using System.Security.Cryptography;
using System.Text;
using Engine.Files;

namespace Player.Core;

/// <summary>Texts under RSA keys that are written as XML.</summary>
public static class RSAUtils
{
    /// <summary>Peers of this form leave more room in a block than the padding needs.</summary>
    private const int UnusedBytes = 37;

    public static string RSAEncryptByPublicKey(string content, string publicKey)
    {
        if (string.IsNullOrEmpty(content) || string.IsNullOrEmpty(publicKey)) return "";
        using var key = Read(publicKey);
        return Convert.ToBase64String([.. Encoding.UTF8.GetBytes(content).Chunk(key.KeySize / 8 - UnusedBytes).SelectMany(block => key.Encrypt(block, RSAEncryptionPadding.Pkcs1))]);
    }

    /// <summary>Enciphers with the public part of the key.</summary>
    public static string RSAEncryptByPrivateKey(string content, string privateKey) => RSAEncryptByPublicKey(content, privateKey);

    public static string RSADecrypt(string privateKey, string content)
    {
        if (string.IsNullOrEmpty(privateKey) || string.IsNullOrEmpty(content)) return "";
        using var key = Read(privateKey);
        return Encoding.UTF8.GetString(key.Decipher(Convert.FromBase64String(content)));
    }

    private static RSA Read(string xml)
    {
        var key = RSA.Create();
        key.FromXmlString(xml);
        return key;
    }
}
