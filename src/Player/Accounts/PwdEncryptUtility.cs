using System.Security.Cryptography;
using System.Text;

namespace Player.Accounts;

/// <summary>Ways in which servers want to have passwords.</summary>
public static class PwdEncryptUtility
{
    /// <summary>16 ASCII characters, the same here and at the server; a setting of the installation.</summary>
    public static string initialVector = "";

    public static byte[] GenerateSalt() => RandomNumberGenerator.GetBytes(16);

    public static byte[] HashPassword(byte[] bytes) => SHA256.HashData(bytes);

    public static string ByteArrayToHexString(byte[] bytes) => Convert.ToHexStringLower(bytes);

    public static string GetHashedPassword(string password) => ByteArrayToHexString(HashPassword([.. Encoding.UTF8.GetBytes(password), .. GenerateSalt()]));

    public static string EncryptPasswordAES(string password, string key)
    {
        using var aes = Aes.Create();
        aes.Key = Encoding.UTF8.GetBytes(key);
        return Convert.ToBase64String(aes.EncryptCbc(Encoding.UTF8.GetBytes(password), Encoding.ASCII.GetBytes(initialVector)));
    }

    public static string EncryptPassword(string password) => Convert.ToHexStringLower(MD5.HashData(Encoding.ASCII.GetBytes(password)));
}
