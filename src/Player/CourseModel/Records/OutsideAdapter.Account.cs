using Engine.Interface;
using Player.Core;

namespace Player.CourseModel.Records;

// The learner signs in with an account of the platform.
public abstract partial class OutsideAdapter
{
    /// <summary>What learners call an account of the platform.</summary>
    protected abstract string AccountOf { get; }

    /// <summary>What the platform is called while it does not know a resource yet.</summary>
    protected virtual string ShortName => AccountOf;

    /// <summary>What ends the question whether to give up.</summary>
    protected abstract string GivingUp { get; }

    /// <summary>How the platform wants to see a password.</summary>
    protected abstract string Conceal(string password);

    /// <summary>The address under which people know the platform, where the settings tell it.</summary>
    protected string Site => Installation.Current.OutsideSites.GetValueOrDefault(Id, "");

    private string Place => (Installation.Current.Receiver.Name is { Length: > 0 } name ? name : AccountOf) + (Site.Length > 0 ? $"（{Site}）" : "");

    /// <summary>Another question can take the place of ours, and then nobody answers it.</summary>
    public override bool IsSigningIn => requesting || CanAskForAccess || IsOpen(StringInputWinManager.Instance) || IsOpen(MsgWinManager.Instance);

    private static bool IsOpen(QVStaticWindow? window) => window != null && window.isOpen;

    public override void LoginExtDataServer()
    {
        if (haveLogined || requesting) return;
        (loginExtServerFailed, LoginFailure) = (false, "");
        if (!KnowsResource) Fail($"{ShortName}的数据对接权限审核中，可正常使用，暂时不能提交数据和报告", TipsKind.Info);
        else if (WasSentHere) requested = false;
        else AskForAccount();
    }

    /// <summary>Asks until the learner types an account or gives up.</summary>
    protected void AskForAccount()
    {
        (requesting, requested, userName, userPw) = (false, true, "", "");
        var form = StringInputWinManager.Instance;
        if (form == null) GiveUp();
        else form.Show($"{Place}跳转来的资源，需要输入{AccountOf}的账户和密码后方可开始。", ["账户：", "密码："], [FieldKind.Plain, FieldKind.Password], Take, AskWhetherToGiveUp);
    }

    private void Take(string[] typed)
    {
        if (typed[0].Trim() is { Length: > 0 } name) (userName, userPw, requested) = (name, Conceal(typed[1]), false);
        else
        {
            TipsWinManager.Tell($"请正确输入{Place}的用户名和密码", TipsKind.Warning);
            AskForAccount();
        }
    }

    private void AskWhetherToGiveUp()
    {
        var question = MsgWinManager.Instance;
        if (question == null) GiveUp();
        else question.ShowMsg($"不正确输入{Place}的用户名和密码，本次操作将无法提交操作数据,{GivingUp}", "确定", GiveUp, AskForAccount);
    }

    private void GiveUp() => Fail("登录未完成", TipsKind.Info);
}
