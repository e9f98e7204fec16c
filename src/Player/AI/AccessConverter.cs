using Engine.Base;
using Engine.Content;
using Engine.Files;
using Engine.Net;
using Engine.Scenes;
using Player.Bridge;
using Player.Core;

namespace Player.AI;

/// <summary>
/// What all converters share that ask a service: their access, from the scene, a text of the store or whoever shows them, and the
/// run without access, which tells an author that the wiring is right.
/// </summary>
public abstract class AccessConverter : FarWeaveBase, ISetAIAuth
{
    /// <summary>The run goes without a service.</summary>
    protected bool isTestMode;

    /// <summary>After so many seconds a run without a service has its result.</summary>
    protected float testTimeDuration = 2;
    private double startTestTime;

    [Authored] protected string url = "", apiKey = "";

    /// <summary>The address with which the key came; none for one that stands in the scene itself.</summary>
    private string? keyServer;

    /// <summary>The key for the present address.</summary>
    protected string Key => KeyFor(this, url, apiKey, keyServer);

    /// <summary>The text of the store with the access of converters that have none of their own.</summary>
    protected abstract string ConfigName { get; }

    /// <summary>Whether a service can be asked.</summary>
    protected abstract bool HasAccess { get; }

    /// <summary>Whether a service can be asked now: settings may have come after the scene.</summary>
    protected bool FindsAccess()
    {
        if (!HasAccess) OnLoadConfig();
        return HasAccess;
    }

    /// <summary>A run is on, and its result may still come.</summary>
    public bool IsBusy => lockIn || isTestMode && !drivenByLastDatum && Now - startTestTime < testTimeDuration + 1;

    /// <summary>A run without a service has its result now.</summary>
    protected bool IsTestDue => isTestMode && haveResultData && Now - startTestTime >= testTimeDuration;

    /// <param name="configJson">An object with texts; what it lacks stays as it is.</param>
    public virtual void SetAuthInfo(string configJson)
    {
        var config = Json.Parse(configJson);
        foreach (var name in config.Keys) Configure(name, config[name].Text);
        keyServer = ServerOfKey(config) ?? keyServer;
    }

    /// <summary>What came with another server is not handed to this one: a scene may name any address.</summary>
    /// <param name="keyServer">The address with which the key came; none for one that stands in the scene itself.</param>
    internal static string KeyFor(Component service, string url, string key, string? keyServer)
    {
        // A copy has the key, but not whose it is. A stranger's lesson could send it anywhere.
        if (keyServer is null && !Provenance.IsTrusted(service.Owner.Origin)) keyServer = Owners.Of<GivenKeys>().Servers.GetValueOrDefault(key);
        return keyServer is null || keyServer == url || WebAddress.IsSameServer(keyServer, url.Trim()) ? key : "";
    }

    /// <summary>The keys that came from outside, with their servers.</summary>
    private sealed class GivenKeys
    {
        public readonly Dictionary<string, string> Servers = [];
    }

    /// <summary>Where a key belongs that came alone: to the school's own service. None if there is no key.</summary>
    internal static string? ServerOfKey(Json config)
    {
        if (config[nameof(apiKey)].Text is not { Length: > 0 } key) return null;
        return Owners.Of<GivenKeys>().Servers[key] = config[nameof(url)].Text is { Length: > 0 } own ? own : Installation.Current.ModelRoot;
    }

    public abstract AIFunctionType GetAIFunctionType();

    public virtual string GetAIFarweaveType() => GetType().Name;

    /// <summary>Takes one value of the access; those of other names belong to others.</summary>
    protected virtual void Configure(string name, string value)
    {
        if (name == nameof(url)) url = value;
        else if (name == nameof(apiKey)) apiKey = value;
    }

    protected override void OnLoadConfig() => LoadConfig();

    /// <summary>Takes the access of the store's text, or of the settings where they have one of its name. Empty values change nothing: as shipped, all are empty.</summary>
    /// <returns>Whether there is such a text.</returns>
    protected bool LoadConfig()
    {
        var text = Installation.Current.ServiceAccess.GetValueOrDefault(ConfigName) ?? Store.Load<TextAsset>("services/" + ConfigName)?.Text;
        if (string.IsNullOrEmpty(text)) return false;
        var config = Json.Parse(text);
        foreach (var name in config.Keys)
            if (config[name].Text is { Length: > 0 } value) Configure(name, value);
        keyServer = ServerOfKey(config) ?? keyServer;
        return true;
    }

    /// <summary>Whether a run is on, which takes nothing further in.</summary>
    protected bool RefusesInput()
    {
        if (lockIn) Log.Info("数据Farweave入口处于锁定状态，执行完当前操作可以用Reset方法对其放开", this);
        return lockIn;
    }

    protected bool RefusesInput(string? content)
    {
        if (RefusesInput()) return true;
        if (string.IsNullOrEmpty(content)) Log.Info("转换传送的数据不能为空", this);
        return string.IsNullOrEmpty(content);
    }

    /// <summary>Begins a run without a service: nothing is sent, counted or locked.</summary>
    /// <param name="lacking">What may be missing.</param>
    protected void StartTest(string lacking)
    {
        Log.Info($"{lacking}中的一个或多个没有提供，以测试模式方式运行该Farweave", this);
        (isTestMode, startTestTime) = (true, Now);
        drivenByFirstDatum = drivenByLastDatum = false;
        haveDataIn = haveResultData = true;
    }
}
