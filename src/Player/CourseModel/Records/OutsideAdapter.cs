using System.Xml;
using Engine.Base;
using Engine.Scenes;
using Player.Core;

namespace Player.CourseModel.Records;

/// <summary>
/// A national education platform. It gives access to those whom it has sent here itself, and to those who type their account;
/// it knows a resource by keys of its own. Every sign-in ends in <see cref="DataServerAdapterBase.haveLogined"/> or
/// <see cref="DataServerAdapterBase.loginExtServerFailed"/>.
/// </summary>
public abstract partial class OutsideAdapter : DataServerAdapterBase
{
    /// <summary>The request for access is on its way.</summary>
    public bool requesting;

    /// <summary>The last request for access has ended; the next one waits for a wish of the learner.</summary>
    public bool requested;

    /// <summary>What the learner typed, the password as a digest; empty again as soon as it has been used.</summary>
    protected string userName = "", userPw = "";

    private SignedInUser.Person? learner;

    public override SignedInUser.Person? Learner => learner;

    /// <summary>Counts the accesses that were given up: a reply to an earlier request is of no use.</summary>
    public int Turn { get; private set; }

    /// <summary>A request for access can go out, and nobody has to be asked for anything before.</summary>
    public bool CanAskForAccess => !requesting && !requested && !haveLogined && KnowsResource && (WasSentHere || userPw.Length > 0);

    /// <summary>The id of the platform in what resources say of themselves.</summary>
    protected abstract string Id { get; }

    /// <summary>Its id among the servers.</summary>
    public virtual string ServerId => Id;

    /// <summary>What is on its way still gets there when records go elsewhere meanwhile.</summary>
    protected string Root => Installation.Current.OutsideRoots.GetValueOrDefault(ServerId, Installation.Current.Receiver.Root);

    /// <summary>Where the platform is.</summary>
    public string Address => Root;

    /// <summary>How the platform knows the resource that is open: an access is for one alone.</summary>
    public abstract string ResourceKey { get; }

    /// <summary>The platform knows the resource that is open.</summary>
    public abstract bool KnowsResource { get; }

    /// <summary>The platform has sent the learner here, with a proof that was not refused yet.</summary>
    protected abstract bool WasSentHere { get; }

    /// <summary>Takes the keys of a resource.</summary>
    /// <returns>Whether they differ from those before.</returns>
    protected abstract bool TakeKeys(SceneObject resource, XmlElement info);

    // How the platform wants to be asked. Nothing of it may carry the token of our own platform.

    public abstract IEnumerator<IWait?> AskForAccess(Exchange exchange);
    public abstract IEnumerator<IWait?> SendRecord(SrcOpData record, Exchange exchange);
    /// <param name="originId">That of the record which the report belongs to.</param>
    /// <returns>Sends the content with the access of this moment, whatever has changed by then.</returns>
    public abstract Func<byte[], IEnumerator<IWait?>> SendReport(string originId, string fileName, Exchange exchange);
    public abstract IEnumerator<IWait?> SendReportFile(string originId, string path, Exchange exchange);

    /// <summary>The "originId" under which the platform takes a run that was handed in with an earlier access.</summary>
    public virtual string OriginNow(SrcOpData record) => record.originId;

    /// <summary>What the learner must know before a run of an earlier time goes out; mostly nothing.</summary>
    public virtual string WarningBefore => "";

    /// <summary>What a refusal means to the learner, where the platform's own words do not say it.</summary>
    public virtual string? Hindrance(int code) => null;

    /// <summary>Whether a refused report is there already: its first answer was lost on the way.</summary>
    public virtual bool HasReport(int code) => false;

    /// <summary>Takes the reply to a request for access.</summary>
    public abstract void ParseAccessInfo(Exchange exchange);

    /// <summary>What is told when there was no reply.</summary>
    public abstract string NoAccess { get; }

    /// <summary>Whether a refusal with this code means that the access has run out.</summary>
    public abstract bool EndsAccess(int code);

    public override void GetSrcInfoForExtDataServer(SceneObject resource, IReadOnlyList<XmlElement> infos)
    {
        Log.Info("为外接服务器获取资源信息，从资源配置文件中获取", this);
        if (infos.FirstOrDefault(info => info.GetAttribute("id") == Id) is not { } info) return;
        // An access holds for one resource.
        if (TakeKeys(resource, info)) ForgetAccess();
        Log.Info("外部服务器数据初始化或复写完毕", this);
    }

    /// <summary>The access is gone; whoever submits next asks for a new one.</summary>
    public void ForgetAccess()
    {
        (haveLogined, requesting, requested, learner) = (false, false, false, null);
        (userName, userPw) = ("", "");
        Turn++;
    }

    protected void Grant(SignedInUser.Person person)
    {
        (requesting, requested, haveLogined, learner) = (false, true, true, person);
        (userName, userPw) = ("", "");
        var message = $"成功登录{Installation.Current.Receiver.Name}后台，接下来请继续学习或操作";
        Log.Info(message, this);
        TipsWinManager.Tell(message, TipsKind.Success);
    }

    /// <summary>The request for access goes out.</summary>
    public virtual void BeginAccess() => (requesting, loginExtServerFailed, LoginFailure) = (true, false, "");

    /// <summary>The sign-in ends without access.</summary>
    public void Fail(string reason, TipsKind kind = TipsKind.Error)
    {
        (requesting, requested, loginExtServerFailed, LoginFailure) = (false, true, true, reason);
        (userName, userPw) = ("", "");
        TipsWinManager.Tell(reason, kind);
    }

    /// <summary>A value of the address that the program was started with. It is taken out there: it holds for this learner alone.</summary>
    internal static string? TakeArgument(string key)
    {
        var pairs = Launch.Current.Arguments.Split('&');
        if (Array.Find(pairs, pair => pair.StartsWith(key + "=", StringComparison.Ordinal)) is not { } found) return null;
        Launch.Current.Arguments = string.Join('&', pairs.Where(pair => pair != found));
        return found[(key.Length + 1)..];
    }

    /// <summary>An attribute of what a resource says of itself; the old value if it lacks it.</summary>
    protected string Attribute(XmlElement info, string name, string old)
    {
        if (info.HasAttribute(name)) return info.GetAttribute(name);
        Log.Info("xml中没有" + name, this);
        return old;
    }
}
