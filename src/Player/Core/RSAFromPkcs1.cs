namespace Player.Core;

/// <summary>The same as <see cref="RSAFromPkcs8"/> for platforms that hand out private keys in their older form.</summary>
public static class RSAFromPkcs1
{
    private const string PrivateMark = "RSA PRIVATE KEY";

    public static string SignByPrivateKey(string content, string privateKey, string inputCharset, string signType) => RSAFromPkcs8.SignByPrivateKey(content, privateKey, inputCharset, signType);

    public static bool VerifyByPublicKey(string content, string signedString, string publicKey, string inputCharset, string signType) =>
        RSAFromPkcs8.VerifyByPublicKey(content, signedString, publicKey, inputCharset, signType);

    public static string Encrypt(string content, string publicKey, string inputCharset) => RSAFromPkcs8.Encrypt(content, publicKey, inputCharset);

    public static string Decrypt(string resData, string privateKey, string inputCharset) => RSAFromPkcs8.Decrypt(resData, privateKey, inputCharset);

    public static string Pkcs1PrivateKeyFormat(string privateKey) => RSAFromPkcs8.Mark(privateKey, PrivateMark);
    public static string Pkcs1PrivateKeyFormatRemove(string formatPrivateKey) => RSAFromPkcs8.Unmark(formatPrivateKey, PrivateMark);
}
