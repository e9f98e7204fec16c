using Engine.Interface;
using Engine.Scenes;
using Player.Accounts;
using Player.Core;

namespace Player.Shell;

/// <summary>The learner's own page: who is signed in, and where to go from here.</summary>
public sealed class MinePage : Component
{
    private const string Guest = "访客";

    [Part] public Label initial = null!, userName = null!, userAccount = null!, orgName = null!;
    [Part] public Button signOutBtn = null!;

    protected override void OnEnable()
    {
        SignedInUser.Current.Changed += Show;
        Show();
    }

    protected override void OnDisable() => SignedInUser.Current.Changed -= Show;

    public void GoToCourses() => Choose(DesktopFunctionManager.SourceIndexType.Course);

    public void GoToDesktop() => Choose(DesktopFunctionManager.SourceIndexType.Desktop);

    /// <summary>Asks, and leads back to signing in.</summary>
    public void SignOut()
    {
        if (TaskTurnOff.Instance is var ways && ways != null) ways.BackIndex();
    }

    private static void Choose(DesktopFunctionManager.SourceIndexType page) => DesktopFunctionManager.instance!.ChangeSourceIndexType((int)page);

    private void Show()
    {
        var user = SignedInUser.Current.Shown;
        var name = user.Name.Length > 0 ? user.Name : user.Account.Length > 0 ? user.Account : Guest;
        (userName.Text, initial.Text) = (name, name[..1]);
        userAccount.Text = name == Guest ? "未登录，学习记录只保存在这台电脑上" : string.Join("　", new[] { user.Role, user.Account }.Where(text => text.Length > 0));
        signOutBtn.Label!.Text = name == Guest ? "去登录" : "退出登录";
        var org = AccountManager.Instance is var account && account != null ? account.org?.name ?? "" : "";
        (orgName.Text, orgName.Owner.Active) = (org, org.Length > 0);
    }
}
