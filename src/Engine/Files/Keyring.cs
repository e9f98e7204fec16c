using System.Runtime.Versioning;
using System.Security.Cryptography;
using System.Text;
using Engine.Base;

namespace Engine.Files;

/// <summary>
/// Passwords that the learner lets the program remember, by key. On Windows the system enciphers them for his account;
/// elsewhere they stand in the preferences, which nobody but him can read.
/// </summary>
public static class Keyring
{
    /// <summary>How this system enciphers for the learner's account; none where it does not. A test asks for it on other systems.</summary>
    internal static Func<byte[], byte[]>? Encipher { get; set; } = OperatingSystem.IsWindows() ? Protect : null;

    /// <summary>Keeps a secret, or forgets it with an empty text. Where the system cannot encipher it, nothing is kept.</summary>
    public static void Set(string key, string secret)
    {
        if (secret.Length > 0 && Encipher is { } encipher)
        {
            try { secret = Convert.ToBase64String(encipher(Encoding.UTF8.GetBytes(secret))); }
            // Profiles that are made anew at each sign-in, or are damaged, have no key for it.
            catch (Exception e)
            {
                Log.Warn($"The system cannot encipher for this account, so {key} is not kept: {e.Message}");
                secret = "";
            }
        }
        Preferences.SetText(key, secret);
    }

    /// <summary>Empty if there is none, or if it was kept for another account of the system.</summary>
    public static string Get(string key)
    {
        var kept = Preferences.GetText(key);
        if (kept.Length == 0 || !OperatingSystem.IsWindows()) return kept;
        try { return Encoding.UTF8.GetString(ProtectedData.Unprotect(Convert.FromBase64String(kept), null, DataProtectionScope.CurrentUser)); }
        catch (Exception e) when (e is CryptographicException or FormatException)
        {
            Log.Info($"What was kept under {key} cannot be read: {e.Message}");
            return "";
        }
    }

    [SupportedOSPlatform("windows")]
    private static byte[] Protect(byte[] plain) => ProtectedData.Protect(plain, null, DataProtectionScope.CurrentUser);
}
