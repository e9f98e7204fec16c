using System.Security.Cryptography;
using System.Text;

namespace RARadiz;

/// <summary>
/// Enciphers texts as the platform server does: AES without a vector, written as Base64. The same text always gives the
/// same cipher text, which peers and stored preferences rely on.
/// </summary>
/// <param name="key">A text of 16, 24 or 32 bytes.</param>
public sealed class AESUtility(string key)
{
    private readonly Aes aes = Make(Encoding.UTF8.GetBytes(key));

    public string AESEncrypt(string encryptStr) => Convert.ToBase64String(aes.EncryptEcb(Encoding.UTF8.GetBytes(encryptStr), PaddingMode.PKCS7));

    /// <summary>Throws a <see cref="FormatException"/> or <see cref="CryptographicException"/> for what this key has not enciphered.</summary>
    public string AESDecrypt(string encryptStr) => Encoding.UTF8.GetString(aes.DecryptEcb(Convert.FromBase64String(encryptStr), PaddingMode.PKCS7));

    /// <summary>A key of 32 characters from any text.</summary>
    public static string GenerateAESKey(string input) => Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(input)).AsSpan(0, 16));

    private static Aes Make(byte[] key)
    {
        var aes = Aes.Create();
        aes.Key = key;
        return aes;
    }
}
