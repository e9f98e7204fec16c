using System.Security.Cryptography;
using System.Text;
using Engine.Files;

namespace Player.Core;

/// <summary>
/// Texts under RSA keys as outside platforms exchange them: keys, ciphers and signatures as Base64, keys with or without their
/// marks.
/// </summary>
public static class RSAFromPkcs8
{
    /// <summary>The encoding of plain texts where none is named.</summary>
    public const string DEFAULT_CHARSET = "UTF-8";

    private const string PrivateMark = "PRIVATE KEY", PublicMark = "PUBLIC KEY";

    /// <param name="signType">"RSA2" signs over SHA-256, all else over SHA-1.</param>
    public static string SignByPrivateKey(string content, string privateKey, string inputCharset, string signType)
    {
        using var key = RsaKeys.Read(privateKey);
        return Convert.ToBase64String(key.SignData(BytesOf(content, inputCharset), DigestOf(signType), RSASignaturePadding.Pkcs1));
    }

    /// <summary>Whether the signature is right; one that came through an address may have lost its plus signs there.</summary>
    public static bool VerifyByPublicKey(string content, string signedString, string publicKey, string inputCharset, string signType) =>
        Verify(content, signedString.Replace("%2B", "+").Replace(' ', '+'), publicKey, inputCharset, signType);

    public static bool VerifyByPrivateKey(string content, string signedString, string privateKey, string inputCharset, string signType) =>
        Verify(content, signedString, privateKey, inputCharset, signType);

    public static string Encrypt(string content, string publicKey, string inputCharset)
    {
        using var key = RsaKeys.Read(publicKey);
        return Convert.ToBase64String(key.Encipher(BytesOf(content, inputCharset)));
    }

    public static string Decrypt(string resData, string privateKey, string inputCharset)
    {
        using var key = RsaKeys.Read(privateKey);
        return CharsetOf(inputCharset).GetString(key.Decipher(Convert.FromBase64String(resData)));
    }

    public static string Pkcs8PrivateKeyFormat(string key) => Mark(key, PrivateMark);
    public static string Pkcs8PrivateKeyFormatRemove(string key) => Unmark(key, PrivateMark);
    public static string PublicKeyFormat(string key) => Mark(key, PublicMark);
    public static string PublicKeyFormatRemove(string key) => Unmark(key, PublicMark);

    internal static string Mark(string key, string mark) => key.StartsWith($"-----BEGIN {mark}-----", StringComparison.Ordinal) ? key
        : string.Join("\r\n", [$"-----BEGIN {mark}-----", .. key.Chunk(64).Select(line => new string(line)), $"-----END {mark}-----"]);

    internal static string Unmark(string key, string mark) => !key.StartsWith($"-----BEGIN {mark}-----", StringComparison.Ordinal) ? key
        : key.Replace($"-----BEGIN {mark}-----", "").Replace($"-----END {mark}-----", "").Replace("\r\n", "");

    private static bool Verify(string content, string signature, string publicKey, string charset, string signType)
    {
        using var key = RsaKeys.Read(publicKey);
        return key.VerifyData(BytesOf(content, charset), Convert.FromBase64String(signature), DigestOf(signType), RSASignaturePadding.Pkcs1);
    }

    private static HashAlgorithmName DigestOf(string signType) => signType == "RSA2" ? HashAlgorithmName.SHA256 : HashAlgorithmName.SHA1;

    private static byte[] BytesOf(string text, string charset) => CharsetOf(charset).GetBytes(text);

    private static Encoding CharsetOf(string name) => Encoding.GetEncoding(name.Length > 0 ? name : DEFAULT_CHARSET);
}
