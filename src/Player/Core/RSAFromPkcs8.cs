using System.Text;
using Engine.Files;

namespace Player.Core;

/// <summary>Texts under RSA keys, both as Base64, as outside platforms exchange them.</summary>
public static class RSAFromPkcs8
{
    /// <param name="inputCharset">The encoding of the plain text; UTF-8 if empty.</param>
    public static string Decrypt(string resData, string privateKey, string inputCharset)
    {
        using var key = RsaKeys.Read(privateKey);
        return Encoding.GetEncoding(inputCharset.Length > 0 ? inputCharset : "UTF-8").GetString(key.Decipher(Convert.FromBase64String(resData)));
    }
}
