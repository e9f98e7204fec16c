using System.Security.Cryptography;
using Engine.Base;
using Engine.Files;
using Engine.Scenes;
using Player.Core;
using RARadiz;

namespace Player.Shell;

// The remembered password. It is kept, shown (as dots) and sent enciphered with a key made from the account.
public sealed partial class LoginManagerUI
{
    private const string AccountKey = "acountKey", RememberKey = "remeber", PasswordKey = "passwordKey3", OldPasswordKey = "passwordKey", FirstUseKey = "firstUseV3";

    [NotAuthored] public bool remeberPassword;

    /// <summary>The password as it is sent; empty as long as it stands plainly in its field.</summary>
    private string secretPwd = "";

    public void SetRemember(bool on)
    {
        remeberPassword = on;
        Preferences.SetInt(RememberKey, on ? 1 : 0);
    }

    private static string Encipher(string account, string password) => new AESUtility(AESUtility.GenerateAESKey(account.ToLowerInvariant())).AESEncrypt(password);

    private void RecallPassword()
    {
        remeberPassword = Preferences.GetInt(RememberKey) == 1;
        if (remeberPassword)
        {
            if (Preferences.GetInt(FirstUseKey, 1) == 1) TakeOldPassword();
            var account = Preferences.GetText(AccountKey);
            secretPwd = Preferences.GetText(PasswordKey);
            acountIF.SetTextWithoutNotify(account);
            passwordIF.SetTextWithoutNotify(secretPwd);
            acountIF.onValueChanged.Add(ForgetWithAccount);
            passwordIF.onValueChanged.Add(ForgetAndTell);
        }
        else
        {
            acountIF.SetTextWithoutNotify("");
            passwordIF.SetTextWithoutNotify("");
        }
        remeberPasswordToggle.SetIsOnWithoutNotify(remeberPassword);
        remeberPasswordToggle.onValueChanged.ClearAll();
        remeberPasswordToggle.onValueChanged.Add(SetRemember);
    }

    /// <summary>Takes over what earlier versions remembered, once. A password remembered since then is newer.</summary>
    private void TakeOldPassword()
    {
        var old = Preferences.GetText(OldPasswordKey);
        if (old != "" && Preferences.GetText(PasswordKey) == "")
            try { Preferences.SetText(PasswordKey, Encipher(Preferences.GetText(AccountKey), new AESUtility(legacyPasswordKey).AESDecrypt(old))); }
            catch (Exception e) when (e is FormatException or CryptographicException) { Log.Info("The password that an earlier version remembered cannot be read", this); }
        Preferences.SetInt(FirstUseKey, 0);
    }

    /// <summary>For another account, or when it was refused: what is typed from now on is a password of its own.</summary>
    private void ForgetWithAccount(string text)
    {
        Forget();
        acountIF.onValueChanged.Remove(ForgetWithAccount);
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
