using System.Security.Cryptography;
using System.Text;

namespace LocalServer;

/// <summary>How the platform enciphers texts: with a key made from what both sides know.</summary>
public static class Cipher
{
    public static string Close(string text, string known)
    {
        using var aes = Make(known);
        return Convert.ToBase64String(aes.EncryptEcb(Encoding.UTF8.GetBytes(text), PaddingMode.PKCS7));
    }

    /// <returns>None for a text that was not enciphered so.</returns>
    public static string? Open(string text, string known)
    {
        using var aes = Make(known);
        try { return Encoding.UTF8.GetString(aes.DecryptEcb(Convert.FromBase64String(text), PaddingMode.PKCS7)); }
        catch (Exception e) when (e is FormatException or CryptographicException) { return null; }
    }

    private static Aes Make(string known)
    {
        var aes = Aes.Create();
        aes.Key = Encoding.UTF8.GetBytes(Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(known)).AsSpan(0, 16)));
        return aes;
    }
}
