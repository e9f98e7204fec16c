using Engine.Base;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using Player.Missions;

namespace Player.Hub;

/// <summary>What becomes of a resource that the learner wants to leave, or of the whole program.</summary>
public enum Leaving { Close, Quit, GoHome, Submit }

/// <summary>What the learner is asked before a resource closes, by the way in which the program was started and by what became of the run.</summary>
/// <param name="Otherwise">What the second answer leads to, if there is one.</param>
public sealed record ClosingQuestion(string Text, string Answer, Leaving Then, string Second = "", Leaving Otherwise = Leaving.Close)
{
    /// <summary>The run gives a record that may be handed in.</summary>
    public static bool IsScored(QVSrcCell entry) => entry is { IsScoreSource: true, IsPractice: false, LoadedFail: false };

    /// <summary>An empty record would take the place of an earlier score. Of a scene or tour that another one has replaced, nothing is left.</summary>
    private static bool HasBegun(QVSrcCell entry) => !entry.Loading && (HandingIn.ContainerOf(entry)?.HasBegun ?? OpenResources.RoleOf(entry) is not (SceneRole.Scene or SceneRole.Panorama));

    /// <summary>The server that is chosen now has the record already.</summary>
    public static bool IsHandedIn(QVSrcCell entry) => IsAt(Installation.Current.Receiver.Server, entry);

    private static bool IsAt(ExtServer server, QVSrcCell entry) => server.IsNational() ? entry.haveSubmitOpDataToExtServerNames.Contains(server.ToString()) : entry.haveSubmitOpDataToVLVRServer;

    /// <summary>Whom a national platform has sent owes it to that one, also when he has handed it in at the other one first.</summary>
    private static (ExtServer Server, string Name) Asking => Installation.Current.Receiver is var receiver && Launch.Current.AskedResource.Length > 0 && receiver.Usual.Server.IsNational() ? receiver.Usual : (receiver.Server, receiver.Name);

    private static bool IsForAnother => Launch.Current is { AskedResource.Length: > 0 } or { Standalone: true };

    /// <summary>Whom the question is about has the record: that is the school, unless the program was started for another server.</summary>
    public static bool IsSettled(QVSrcCell entry) => IsForAnother ? IsAt(Asking.Server, entry) : entry.haveSubmitOpDataToVLVRServer;

    /// <summary>What the button below the report is called that settles it. The school's is locked for whoever comes from a national platform.</summary>
    public static string ButtonToSubmit => (IsForAnother ? Asking.Server : ExtServer.none) switch
    {
        ExtServer.smartedu => "国家平台（高职）",
        ExtServer.ilabx or ExtServer.ilabxtest => "国家平台（本科）",
        _ when IsWithoutServer => "国家平台",
        _ => "提交报告",
    };

    /// <summary>Whether anybody would take the record of a test that has not begun yet: better known before it than after it.</summary>
    public static bool WouldBeTaken(QVSrcCell entry) => Of(entry, isOnly: true, hasBegun: true) is { Then: Leaving.Submit };

    /// <param name="isOnly">Nothing else is open.</param>
    /// <returns>None if it closes without a question.</returns>
    public static ClosingQuestion? Of(QVSrcCell entry, bool isOnly) => Of(entry, isOnly, HasBegun(entry));

    private static ClosingQuestion? Of(QVSrcCell entry, bool isOnly, bool hasBegun)
    {
        var (launch, platform, isScored) = (Launch.Current, Asking.Name, IsScored(entry) && hasBegun);
        if (launch.AskedResource.Length > 0)
        {
            if (!isOnly) return isScored ? OfRun(entry, hasBegun) : null;
            if (Installation.Current.Receiver.Root.Length == 0) return new("确定退出程序", "是", Leaving.Quit);
            Log.Info("数据要提交到外部服务器上");
            if (!isScored) return new("是否退出程序", "是", Leaving.Quit);
            if (IsStrange(entry)) return NotTaken with { Then = Leaving.Quit };
            return IsSettled(entry)
                ? new($"数据已经提交过{platform}，不重复提交，是否退出程序", "是", Leaving.Quit)
                : new("【注意】当前尚未提交资源操作数据，是否前去提交，若已有成绩这次提交会覆盖之前的成绩。", "去提交", Leaving.Submit, "不提交", Leaving.Quit);
        }
        if (launch.Standalone || launch.IsBound)
        {
            if (isScored && entry.ID.Length == 0) return NotTaken;
            // Without any server, 去提交 would lead to a button that is locked.
            if (!isOnly || launch.Standalone && isScored && Installation.Current.Receiver.Root.Length == 0) return isScored ? OfRun(entry, hasBegun) : null;
            if (!isScored) return new("是否退出程序", "是", Leaving.Quit);
            if (IsStrange(entry)) return NotTaken with { Then = Leaving.Quit };
            if (IsSettled(entry))
                return new($"数据已经提交过{(launch.Standalone ? platform : "")}，不重复提交，是否退出", "是", Leaving.Quit);
            return new("退出程序，是否提交资源操作数据。", "去提交", Leaving.Submit, "不提交", Leaving.Quit);
        }
        if (launch.IsBoundLocally && isOnly) return new("是否确定退出", "是", Leaving.GoHome);
        return OfRun(entry, hasBegun);
    }

    /// <summary>What is asked about a test that ends with the resource, whatever else is open.</summary>
    public static ClosingQuestion? OfRun(QVSrcCell entry) => OfRun(entry, HasBegun(entry));

    private static ClosingQuestion? OfRun(QVSrcCell entry, bool hasBegun)
    {
        if (entry.IsPractice || entry.LoadedFail || !hasBegun) return null;
        // Whatever is clicked in a resource without steps counts; only where somebody hears of it is that a test.
        if (!entry.IsScoreSource && (HandingIn.ContainerOf(entry) is null or GeneralSrcOpDataContainer)) return null;
        if (!entry.IsScoreSource || entry.ID.Length == 0)
            return new("【注意】退出仿真，该资源未设置未“计分资源”，退出后本次操作的数据也不会留存，确定离开吗？", "确定", Leaving.Close);
        if (IsSettled(entry)) return null;
        return WouldTake(entry) ? new("【注意】退出仿真，是否提交资源操作数据，若已有成绩这次提交会覆盖之前的成绩。", "去提交", Leaving.Submit, "不提交", Leaving.Close) : NotTaken;
    }

    public static bool IsWithoutServer => Launch.Current.Standalone && Installation.Current.Receiver.Root.Length == 0;

    /// <summary>Whom a national platform has sent has no account at the school, and hands in there all the same. So does who works where the school has none of its own.</summary>
    private static bool WouldTake(QVSrcCell entry) => IsWithoutServer ? IsKnownTo(entry, ExtServer.smartedu) || IsKnownTo(entry, ExtServer.ilabx)
        : IsForAnother && Installation.Current.Receiver.Root.Length > 0 ? !IsStrange(entry) : SignedInUser.Current.Account.Account.Length > 0;

    /// <summary>A report only offers the national platforms that know its lesson.</summary>
    private static bool HasButton(QVSrcCell entry) => Asking.Server is var server && !server.IsNational()
        || !ViewerOf(entry).IsAlive() || IsKnownTo(entry, server == ExtServer.ilabxtest ? ExtServer.ilabx : server);

    private static bool IsKnownTo(QVSrcCell entry, ExtServer platform) => ViewerOf(entry) is var viewer && viewer.IsAlive() && viewer.HaveExtDataServerInfo(platform.ToString()) && Installation.Current.Receiver.Reaches(platform);

    private static IGetSrcInfoForExtDataServerFromConfigXML? ViewerOf(QVSrcCell entry) =>
        entry.MySrcUICell is var cell && cell == null ? null : cell.Owner.GetBelow<IGetSrcInfoForExtDataServerFromConfigXML>(inactiveToo: true);

    /// <summary>The platform for which the program was started does not know it, and would take its record for that of the lesson it was opened from.</summary>
    private static bool IsStrange(QVSrcCell entry) => IsForAnother && Asking.Server.IsNational() && (HandingIn.ContainerOf(entry) is { IsForSchool: true } || !HasButton(entry));

    /// <summary>What is asked before keys that are meant for slides end a run: also practice, which else closes at once.</summary>
    public static ClosingQuestion? OfPageKey(QVSrcCell entry) => entry.IsPractice && !entry.Loading && HandingIn.ContainerOf(entry) is { HasBegun: true } run and not GeneralSrcOpDataContainer
        // Whoever pages through his report presses once too often at its end.
        ? new(run.IsOver ? "练习已经完成，离开后这次的结果不再保留，确定离开吗？" : "练习还没有结束，离开后要重新开始，确定离开吗？", "确定", Leaving.Close) : null;

    /// <summary>Nobody would take the record.</summary>
    private static ClosingQuestion NotTaken => new("【注意】该资源实验数据不可提交，退出仿真，退出后本次操作的数据也不会留存，确定离开吗？", "确定", Leaving.Close);
}
