using System.Security.Cryptography;
using System.Text;
using Engine.Base;
using Engine.Files;
using Engine.Net;

namespace Player.Shell;

/// <summary>
/// Who vouches for a new version of the program: the key of whoever publishes it, or else the way on which it comes. The key
/// is read where the program lies, so that neither a learner's copy of the settings nor a server can exchange it.
/// </summary>
public static class UpdateKey
{
    /// <summary>Where the public key lies below the program's resources.</summary>
    public const string Setting = "SystemSetting/UpdateKey.pem";

    private static string Place => Address.Join(Folders.Resources, Setting);

    /// <summary>Why a version may not be installed, for the learner and whoever can change it; null if it may.</summary>
    /// <param name="url">Where its package comes from.</param>
    public static string? Complaint(string url, string signature)
    {
        if (File.Exists(Place)) return signature.Length > 0 ? null : "没有人为这个安装包担保：它没有签名，所以不能安装。请管理员用学校的密钥发布它。";
        return !WebAddress.IsWeb(url) || new Uri(url) is { Scheme: "https" } or { IsLoopback: true } ? null
            : "没有人为这个安装包担保：它不经加密传来，途中可能被调换，所以不能安装。请管理员改用 HTTPS 服务器，或者"
            // Whoever has signed it would do so again and again: the key has to be here first.
            + (signature.Length > 0 ? "重新复制用学校密钥发布的程序：这里的程序还没有密钥，认不出签名。" : "用学校的密钥发布它。");
    }

    /// <summary>Whether a package is the one that was signed, where a key is there to ask.</summary>
    internal static bool Fits(NewVersion version, Stream package)
    {
        if (!File.Exists(Place)) return true;
        try
        {
            using var key = ECDsa.Create();
            key.ImportFromPem(File.ReadAllText(Place));
            return key.VerifyData(Signed(version.Type, version.Id, package), Convert.FromBase64String(version.Signature), HashAlgorithmName.SHA256, DSASignatureFormat.Rfc3279DerSequence);
        }
        catch (Exception e) when (e is CryptographicException or ArgumentException or FormatException)
        {
            Log.Error("The package's signature cannot be checked", e);
            return false;
        }
    }

    /// <summary>What players need to know of a private key.</summary>
    public static string PublicPart(string privateKey)
    {
        using var key = ECDsa.Create();
        key.ImportFromPem(privateKey);
        return key.ExportSubjectPublicKeyInfoPem();
    }

    /// <summary>Signs a package with the private key that belongs to the public one.</summary>
    public static string Sign(string privateKey, string type, string id, Stream package)
    {
        using var key = ECDsa.Create();
        key.ImportFromPem(privateKey);
        return Convert.ToBase64String(key.SignData(Signed(type, id, package), HashAlgorithmName.SHA256, DSASignatureFormat.Rfc3279DerSequence));
    }

    private static byte[] Signed(string type, string id, Stream package) => Encoding.UTF8.GetBytes($"{type}\n{id}\n{Convert.ToHexStringLower(SHA256.HashData(package))}");
}
