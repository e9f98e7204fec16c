using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.CourseModel;
using Player.CourseModel.Records;

namespace Player.Missions;

/// <summary>
/// What can be done with a report: save it, and hand it in to the platform or to a national one that knows the resource.
/// Stands below the report; the record and the report themselves come from whoever shows the resource.
/// </summary>
public sealed class ReportActions : Component
{
    private static readonly Choice Platform = new(ExtServer.vlvr, "Veltrano虚拟仿真资源平台", "本次实验数据已经提交到平台服务器，不必重复提交");
    private static readonly Choice SmartEdu = new(ExtServer.smartedu, "国家智慧教育公共服务平台", "本次实验数据已经提交到国家智慧教育公共服务平台（职教，SmartEdu），不必重复提交");
    private static readonly Choice ILabx = new(ExtServer.ilabx, "国家虚拟仿真实验教学课程共享平台", "本次实验数据已经提交到国家虚拟仿真实验教学课程共享平台（本科，ILabx），不必重复提交");

    internal const string NotScored = "不是平台课程中的计分资源，不能提交", NotSignedIn = "登录后可以提交", NoPlatform = "没有连接平台服务器，不能提交";

    [Part("SaveBtn")] public Button downloadReportBtn = null!;
    [Part("SubmitBtn")] public Button submitDataBtn = null!;
    [Part("SmartBtn")] public Button submitToSmartBtn = null!;
    [Part("ILabxBtn")] public Button submitToILabxBtn = null!;

    private ScrollView sheet = null!;
    private Func<string, string> translate = null!;
    private Func<bool> isPractice = null!, isOver = null!;
    private Func<bool>? isWithinTask;
    private bool canSubmit;
    private Action rewrite = null!;
    private Button? waiting;
    private IReport? report;
    private IGetSrcInfoForExtDataServerFromConfigXML? viewer;

    private sealed record Choice(ExtServer Server, string Name, string AlreadyThere);

    /// <summary>Goes on when the page is turned; only closing the resource ends it.</summary>
    private Component Host => Owner.GetAbove<Window>()!;

    /// <summary>The opening that the report tells of.</summary>
    private object Visit => Opening is { } visit ? visit : this;

    private Visit? Opening => Owner.GetAbove<BaseSourceUICell>() is { MySrcCell: { } entry } ? entry.Visit : null;

    private bool HasServerRun => Run is var run && run != null && run.IsHandedIn;

    private SrcOpDataContainer? Run => Opening is { } visit ? SrcOpDataContainer.Of(visit) : null;

    /// <summary>Offers what is possible for this resource and this learner.</summary>
    /// <param name="sheet">Shows the whole report.</param>
    /// <param name="canSubmit">The resource counts: its runs can be handed in.</param>
    /// <param name="isOver">Nothing more can be done that would count.</param>
    /// <param name="rewrite">Writes the report as the run stands now.</param>
    /// <param name="isWithinTask">Something was done that brings in its points only with the rest of its task.</param>
    public void Offer(ScrollView sheet, bool canSubmit, Func<string, string> translate, Func<bool> isPractice, Func<bool> isOver, Action rewrite, Func<bool>? isWithinTask = null)
    {
        (this.sheet, this.translate, this.isPractice, this.isOver, this.rewrite) = (sheet, translate, isPractice, isOver, rewrite);
        (this.canSubmit, this.isWithinTask) = (canSubmit, isWithinTask);
        report = Owner.GetAbove<IReport>();
        Owner.Active = report.IsAlive();
        if (!Owner.Active) return;
        var reason = Hindrance(canSubmit);
        submitDataBtn.Interactable = reason.Length == 0;
        if (reason.Length > 0) submitDataBtn.Owner.GetOrAdd<Tooltip>().Text = translate(reason);
        Sheet.Begun = Refresh;
        Refresh();
    }

    /// <summary>Why a run cannot be handed in to the platform, in the words of the locked button; empty if it can. Whoever begins a test should know before.</summary>
    /// <param name="canSubmit">The resource counts.</param>
    internal static string Hindrance(bool canSubmit) => !canSubmit ? NotScored
        // There nobody has an account.
        : SystemSetting.standalone ? NoPlatform
        : SignedInUser.Current.Account.Account.Length == 0 ? NotSignedIn
        // Who came from a national platform has no account at ours, and no adapter for it.
        : SystemSetting.Instance is var settings && (settings == null || settings.Owner.Get<VLVRAdapter>() is null) ? NoPlatform : "";

    /// <summary>What national platforms know of a resource may arrive after it has opened, and the learner may choose another mode.</summary>
    private void Refresh()
    {
        // Practice leaves nothing to hand in; the button says so.
        submitDataBtn.Look = isPractice() ? ButtonLook.Plain : ButtonLook.Primary;
        viewer = FindViewer();
        submitToSmartBtn.Owner.Active = IsKnownTo(SmartEdu);
        submitToILabxBtn.Owner.Active = IsKnownTo(ILabx);

        bool IsKnownTo(Choice platform) => canSubmit && SystemSetting.Instance != null && viewer.IsAlive() && viewer.HaveExtDataServerInfo(platform.Server.ToString()) && Installation.Current.Receiver.Reaches(platform.Server);
    }

    public void SaveReport()
    {
        if (Refuses("当前为练习模式，没有报告可供下载。")) return;
        Wait(downloadReportBtn);
        OrEnd(() => report!.DownloadSrcReport(Pictured, End, _ => End()));
    }

    public void SubmitToPlatform() => HandIn(Platform, submitDataBtn);

    public void SubmitToSmart() => HandIn(SmartEdu, submitToSmartBtn);

    public void SubmitToILabx() => HandIn(Installation.Current.Receiver.Server == ExtServer.ilabxtest ? ILabx with { Server = ExtServer.ilabxtest } : ILabx, submitToILabxBtn);

    /// <summary>What the report can be pictured from; on some devices it is saved as a text.</summary>
    private ScrollView? Pictured => CtrllerManager.instance == null || CtrllerManager.instance.Device.PicturesReports ? sheet : null;

    private void HandIn(Choice platform, Button pressed)
    {
        if (Refuses("当前为练习模式，没有数据可供提交。")) return;
        if (platform == Platform ? report!.HaveSubmitDataToVLVRServer() : report!.HaveSubmitDataToExtServer(platform.Server.ToString()))
        {
            TipsWinManager.Tell(translate(platform.AlreadyThere));
            return;
        }
        // Who has done nothing yet comes for what that platform has not taken before; an empty run would only be in its way.
        if (platform != Platform && Launch.Current.AskedResource.Length == 0 && Run is var run && run != null && run.Judged is null && GeneralSrcOpDataManager.KeepsSomeFor(platform.Server)) Send(platform, pressed, onlyToSignIn: true);
        else if (isOver() || Sheet.IsFrozen || MsgWinManager.Instance == null) Send(platform, pressed);
        else MsgWinManager.Instance.ShowMsg(translate("还没有全部完成。现在提交的话，之后的操作不再计入成绩；若已有成绩，这次提交会覆盖之前的成绩。") + (isWithinTask?.Invoke() == true ? translate("当前子任务完成后才计分。") : ""), translate("现在提交"), () => { if (this != null) Send(platform, pressed); }, destroys: true);
    }

    private ReportSheet Sheet => sheet.Owner.GetBelow<ReportSheet>(inactiveToo: true)!;

    private void Send(Choice platform, Button pressed, bool onlyToSignIn = false)
    {
        // What the platform before this one has refused waits for it with all that was done since.
        if (Run is var run && run != null) GeneralSrcOpDataManager.KeepsAll(run);
        Installation.Current.Receiver.Choose(platform.Server, platform.Name, Visit);
        Wait(pressed);
        if (platform == Platform) Submit();
        else
        {
            if (viewer.IsAlive()) viewer.GetSrcInfoForExtDataServerFromConfigXML();
            Host.StartRoutine(WaitFinishingLoginToSubmitData(onlyToSignIn));
        }
    }

    internal const string AskedLater = "已登录。以前没有交成的成绩，离开本资源时可以提交。", NothingYet = "已登录。还没有可以提交的操作，请先操作，再提交报告。";

    private const string NotFinished = "登录未完成";

    /// <summary>Its resource is still in front: whatever he has opened meanwhile would be handed in.</summary>
    private bool IsInFront => Installation.Current.Receiver.IsChosenFor(Visit) && (Opening is not { } visit || report!.IsInFront(visit));

    /// <summary>A national platform has accounts of its own.</summary>
    private IEnumerator<IWait?> WaitFinishingLoginToSubmitData(bool onlyToSignIn)
    {
        Log.Info("开始等待完成登录", this);
        yield return null;
        var adapter = GeneralSrcOpDataManager.Instance is var manager && manager != null ? manager.dataServerAdapter : null;
        if (adapter != null && !adapter.haveLogined)
        {
            adapter.loginExtServerFailed = false;
            adapter.LoginExtDataServer();
            while (adapter != null && adapter is { haveLogined: false, loginExtServerFailed: false, IsSigningIn: true } && Installation.Current.Receiver.IsChosenFor(Visit)) yield return null;
        }
        // Why he has no access he has read already.
        if (!IsInFront) TipsWinManager.Tell(translate(NotFinished), TipsKind.Warning);
        else if (adapter == null || adapter.haveLogined)
        {
            if (!onlyToSignIn)
            {
                Submit();
                yield break;
            }
            // What waits may be somebody else's, or of another resource.
            var tip = GeneralSrcOpDataManager.Instance is var records && records != null && records.KeepsSomeForLearner ? AskedLater : NothingYet;
            Installation.Current.Receiver.EndChoice(Visit);
            TipsWinManager.Tell(translate(tip));
            End();
            yield break;
        }
        Installation.Current.Receiver.EndChoice(Visit);
        Fail(NotFinished);
    }

    /// <summary>The record stays as it is now, and with it the page; unless nobody takes it.</summary>
    private void Submit()
    {
        Sheet.IsFrozen = true;
        OrEnd(() => report!.SubmitSrcOpData(Pictured, End, reason =>
        {
            // A platform may have the record and miss only the report, which must say the same.
            if (this != null && !HasServerRun)
            {
                Sheet.IsFrozen = false;
                // The learner may have worked on while nobody answered.
                rewrite();
            }
            Fail(reason);
        }));
    }

    /// <summary>A mistake in a resource's own record must not lock the page for good.</summary>
    private void OrEnd(Action call)
    {
        try { call(); }
        catch
        {
            End();
            throw;
        }
    }

    private bool Refuses(string tip)
    {
        if (isPractice()) TipsWinManager.Tell(translate(tip));
        return isPractice();
    }

    private void Wait(Button pressed)
    {
        (pressed.Waiting, Owner.GetOrAdd<Group>().Interactable) = (true, false);
        waiting = pressed;
    }

    private void Fail(string reason)
    {
        Log.Info("提交数据失败：" + reason);
        End();
    }

    private void End()
    {
        // The resource may have been closed meanwhile.
        if (this == null) return;
        waiting!.Waiting = false;
        Owner.Get<Group>()!.Interactable = true;
    }

    private IGetSrcInfoForExtDataServerFromConfigXML? FindViewer()
    {
        var window = Owner.GetAbove<Window>()!.Owner.Parent;
        return window == null ? null : window.GetBelow<IGetSrcInfoForExtDataServerFromConfigXML>(inactiveToo: true) is { } near ? near : window.GetAbove<IGetSrcInfoForExtDataServerFromConfigXML>();
    }
}
