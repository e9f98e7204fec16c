using System.Security.Cryptography;
using Engine.Base;
using Engine.Files;
using Engine.Scenes;
using Player.Core;
using RARadiz;

namespace Player.Shell;

// The remembered password. It is shown (as dots) and sent enciphered with a key made from the account, and kept by the system.
public sealed partial class LoginManagerUI
{
    private const string AccountKey = "acountKey", RememberKey = "remeber", PasswordKey = "passwordKey4", EncipheredKey = "passwordKey3", OldPasswordKey = "passwordKey", FirstUseKey = "firstUseV3";

    [NotAuthored] public bool remeberPassword;

    /// <summary>The password as it is sent; empty as long as it stands plainly in its field.</summary>
    private string secretPwd = "";

    /// <summary>Whoever takes the tick off wants nothing kept from this moment on, and not only from the next sign-in.</summary>
    public void SetRemember(bool on)
    {
        remeberPassword = on;
        Preferences.SetInt(RememberKey, on ? 1 : 0);
        if (!on) ForgetPassword();
    }

    /// <summary>The next start knows nobody.</summary>
    internal static void ForgetLearner()
    {
        Preferences.SetInt(RememberKey, 0);
        Preferences.SetText(AccountKey, "");
        ForgetPassword();
    }

    /// <summary>The old password, if it is remembered, would be refused at the next start.</summary>
    internal static void RememberChanged(string account, string password)
    {
        if (Keyring.Get(PasswordKey) != "" && account.Equals(Preferences.GetText(AccountKey), StringComparison.OrdinalIgnoreCase)) Keyring.Set(PasswordKey, Encipher(account, password));
    }

    private static void ForgetPassword()
    {
        foreach (var key in (string[])[PasswordKey, EncipheredKey, OldPasswordKey])
            if (Preferences.Has(key)) Preferences.SetText(key, "");
    }

    private static string Encipher(string account, string password) => new AESUtility(AESUtility.GenerateAESKey(account.ToLowerInvariant())).AESEncrypt(password);

    private void RecallPassword()
    {
        remeberPassword = Preferences.GetInt(RememberKey) == 1;
        if (remeberPassword)
        {
            TakeOldPassword();
            var account = Preferences.GetText(AccountKey);
            secretPwd = Keyring.Get(PasswordKey);
            acountIF.SetTextWithoutNotify(account);
            passwordIF.SetTextWithoutNotify(secretPwd);
            if (account != "") acountIF.onValueChanged.Add(TakeSomebodyElse);
            passwordIF.onValueChanged.Add(ForgetAndTell);
        }
        else
        {
            ForgetPassword();
            acountIF.SetTextWithoutNotify("");
            passwordIF.SetTextWithoutNotify("");
        }
        remeberPasswordToggle.SetIsOnWithoutNotify(remeberPassword);
        remeberPasswordToggle.onValueChanged.ClearAll();
        remeberPasswordToggle.onValueChanged.Add(SetRemember);
    }

    /// <summary>Takes over what earlier versions remembered, once, and leaves nothing of it. A password remembered since then is newer.</summary>
    private void TakeOldPassword()
    {
        var (older, oldest) = (Preferences.GetText(EncipheredKey), Preferences.GetInt(FirstUseKey, 1) == 1 ? Preferences.GetText(OldPasswordKey) : "");
        if (older == "" && oldest != "")
            try { older = Encipher(Preferences.GetText(AccountKey), new AESUtility(legacyPasswordKey).AESDecrypt(oldest)); }
            catch (Exception e) when (e is FormatException or CryptographicException) { Log.Info("The password that an earlier version remembered cannot be read", this); }
        if (older != "" && Keyring.Get(PasswordKey) == "") Keyring.Set(PasswordKey, older);
        foreach (var key in (string[])[EncipheredKey, OldPasswordKey])
            if (Preferences.Has(key)) Preferences.SetText(key, "");
        Preferences.SetInt(FirstUseKey, 0);
    }

    /// <summary>The one before him asked for his password to be kept, not he.</summary>
    private void TakeSomebodyElse(string text)
    {
        acountIF.onValueChanged.Remove(TakeSomebodyElse);
        ForgetWithAccount(text);
        remeberPasswordToggle.IsOn = false;
    }

    /// <summary>He may have given up, and another one sits there now.</summary>
    private void TakeTickOff(string text)
    {
        acountIF.onValueChanged.Remove(TakeTickOff);
        remeberPasswordToggle.IsOn = false;
    }

    /// <summary>For another account, or when it was refused or replaced: what is typed from now on is a password of its own.</summary>
    internal void ForgetWithAccount(string text)
    {
        Forget();
        passwordIF.onValueChanged.Remove(ForgetAndTell);
    }

    private void ForgetAndTell(string text)
    {
        Forget();
        passwordIF.onValueChanged.Remove(ForgetAndTell);
        TipsWinManager.Tell("系统记住的密码被修改，请重新输入完整输入密码");
    }

    private void Forget()
    {
        secretPwd = "";
        passwordIF.SetTextWithoutNotify("");
    }
}
