/*
 * Hashes in one call without keeping state; the text overloads only encode and pass on to the byte
 * ones.
 */
using System.Security.Cryptography;
using System.Text;

namespace Engine.Files;

/// <summary>Digests of texts, taken of their UTF-8 bytes, in lower-case hexadecimal digits.</summary>
public static class Digest
{
    public static string Md5(string text) => Md5(Encoding.UTF8.GetBytes(text));

    /// <summary>
    /// 16 bytes of digest give 32 digits.
    /// </summary>
    public static string Md5(byte[] bytes) => Convert.ToHexStringLower(MD5.HashData(bytes));

    public static string Sha256(string text) => Sha256(Encoding.UTF8.GetBytes(text));

    public static string Sha256(byte[] bytes) => Convert.ToHexStringLower(SHA256.HashData(bytes));

    /// <summary>
    /// The key counts as text too: one written in hexadecimal digits is not decoded first.
    /// </summary>
    public static string HmacSha256(string key, string text) =>
        Convert.ToHexStringLower(HMACSHA256.HashData(Encoding.UTF8.GetBytes(key), Encoding.UTF8.GetBytes(text)));
}
