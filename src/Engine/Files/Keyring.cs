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
    public static void Set(string key, string secret) => Preferences.SetText(key, secret.Length > 0 && OperatingSystem.IsWindows()
        ? Convert.ToBase64String(ProtectedData.Protect(Encoding.UTF8.GetBytes(secret), null, DataProtectionScope.CurrentUser)) : secret);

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
}
