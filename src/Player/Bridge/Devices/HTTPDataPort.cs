using Engine.Base;
using Engine.Net;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>What a server has answered.</summary>
public sealed class HTTPResponseResult
{
    public bool success;
    public long responseCode;
    public string text = "";
    public byte[] data = [];
    public string? error;
}

/// <summary>Asks a web server, with one base address and the same headers for all requests. Closing it drops what is still to come.</summary>
public sealed class HTTPDataPort : DataPortBase
{
    private const int MostResponses = 1000;

    /// <summary>The one that woke last.</summary>
    public static HTTPDataPort? Instance => World.Latest<HTTPDataPort>();

    public static Dictionary<string, HTTPDataPort> dicUrlToHTTPDataPorts => DevicePort.Known<HTTPDataPort>();

    public string baseUrl = "";
    public int timeoutSeconds = 30;

    private readonly Dictionary<string, string> defaultHeaders = [];
    private readonly Queue<HTTPResponseResult> responseQueue = new();
    private int requestGeneration;

    public event Action<HTTPResponseResult>? OnResponseReceived;

    public bool portEnable { get; private set; } = true;

    public override bool IsOpen => portEnable;

    public static HTTPDataPort GetHTTPDataPort(SceneObject owner, string? urlKey) => DevicePort.Find<HTTPDataPort>(owner, urlKey);

    public void InitializePort(string? baseUrl, IReadOnlyDictionary<string, string>? headers = null, int timeout = 30)
    {
        if (!string.IsNullOrEmpty(baseUrl)) this.baseUrl = baseUrl;
        timeoutSeconds = timeout > 0 ? timeout : 30;
        defaultHeaders.Clear();
        foreach (var (name, value) in headers ?? new Dictionary<string, string>()) defaultHeaders[name] = value;
        portEnable = true;
        Log.Info("[HTTPDataPort] 初始化完成 | baseUrl: " + (this.baseUrl == "" ? "未设置" : this.baseUrl), this);
    }

    public void SetDefaultHeader(string key, string value) => defaultHeaders[key] = value;

    public void RemoveDefaultHeader(string key) => defaultHeaders.Remove(key);

    public IEnumerator<IWait?> SendGet(string? url, IReadOnlyDictionary<string, string?>? queryParams = null, IReadOnlyDictionary<string, string?>? headers = null,
        Action<HTTPResponseResult>? done = null, Action<string>? failed = null) =>
        SendRequest(url, "GET", queryParams, headers, null, null, null, null, done, failed);

    public IEnumerator<IWait?> SendPostJson(string? url, string? jsonBody, IReadOnlyDictionary<string, string?>? queryParams = null, IReadOnlyDictionary<string, string?>? headers = null,
        Action<HTTPResponseResult>? done = null, Action<string>? failed = null) =>
        SendRequest(url, "POST", queryParams, headers, null, jsonBody, null, "application/json", done, failed);

    public IEnumerator<IWait?> SendPostForm(string? url, IReadOnlyDictionary<string, string?>? formFields, IReadOnlyDictionary<string, string?>? queryParams = null, IReadOnlyDictionary<string, string?>? headers = null,
        Action<HTTPResponseResult>? done = null, Action<string>? failed = null) =>
        SendRequest(url, "POST", queryParams, headers, formFields, null, null, null, done, failed);

    public IEnumerator<IWait?> SendPostRaw(string? url, byte[]? rawBody, string? contentType, IReadOnlyDictionary<string, string?>? queryParams = null, IReadOnlyDictionary<string, string?>? headers = null,
        Action<HTTPResponseResult>? done = null, Action<string>? failed = null) =>
        SendRequest(url, "POST", queryParams, headers, null, null, rawBody, contentType, done, failed);

    /// <summary>Sends one request; a routine that ends with one of the two calls, or with none if the port was closed meanwhile.</summary>
    /// <param name="formFields">Where there are any, they are posted as a form, and no other body is.</param>
    public IEnumerator<IWait?> SendRequest(string? url, string? method, IReadOnlyDictionary<string, string?>? queryParams, IReadOnlyDictionary<string, string?>? headers,
        IReadOnlyDictionary<string, string?>? formFields, string? jsonBody, byte[]? rawBody, string? contentType, Action<HTTPResponseResult>? done, Action<string>? failed)
    {
        if (!portEnable)
        {
            failed?.Invoke("HTTP 数据站未启用");
            yield break;
        }
        var generation = requestGeneration;
        var address = BuildUrl(ResolveUrl(url), queryParams);
        if (!Reach.May(this, Outside.Server, address, static () => { }))
        {
            failed?.Invoke("没有得到允许，数据没有发送");
            yield break;
        }
        method = string.IsNullOrEmpty(method) ? "GET" : method.ToUpperInvariant();
        using var request = CreateWebRequest(address, method, formFields, jsonBody, rawBody, contentType).TimeOut(timeoutSeconds);
        foreach (var (name, value) in defaultHeaders)
            if (name != "" && headers?.ContainsKey(name) != true) request.Header(name, value);
        foreach (var (name, value) in headers ?? new Dictionary<string, string?>())
            if (name != "") request.Header(name, value ?? "");
        Log.Info($"[HTTPDataPort] 发送请求 | {method} {address}", this);
        yield return request.Send();
        if (generation != requestGeneration) yield break;
        if (!request.Succeeded)
        {
            Log.Error($"[HTTPDataPort] 请求失败 | {method} {address} | {request.Error}", source: this);
            failed?.Invoke(request.Error);
            yield break;
        }
        var result = new HTTPResponseResult { success = true, responseCode = request.Status, text = request.Text, data = request.Bytes };
        if (responseQueue.Count >= MostResponses) responseQueue.Dequeue();
        responseQueue.Enqueue(result);
        OnResponseReceived?.Invoke(result);
        done?.Invoke(result);
    }

    /// <summary>Takes the oldest answer that nobody has taken yet.</summary>
    public HTTPResponseResult? GetLatestResponse() => responseQueue.TryDequeue(out var result) ? result : null;

    public string GetLatestResponseText() => GetLatestResponse()?.text ?? "";

    public override void ClosePort()
    {
        portEnable = false;
        requestGeneration++;
        responseQueue.Clear();
        Log.Info("[HTTPDataPort] 数据站已关闭", this);
    }

    /// <summary>Behind a lesson it only waits: nobody would open it again.</summary>
    protected override void OnDisable()
    {
        if (!Owner.IsHeld) ClosePort();
    }

    private string ResolveUrl(string? url)
    {
        if (string.IsNullOrEmpty(url)) return baseUrl;
        var isWhole = url.StartsWith("http://", StringComparison.OrdinalIgnoreCase) || url.StartsWith("https://", StringComparison.OrdinalIgnoreCase);
        return isWhole || baseUrl == "" ? url : $"{baseUrl.TrimEnd('/')}/{url.TrimStart('/')}";
    }

    private static string BuildUrl(string url, IReadOnlyDictionary<string, string?>? parameters) =>
        url == "" || parameters is not { Count: > 0 } ? url : url + (url.Contains('?') ? '&' : '?') + Encode(parameters);

    private static string Encode(IReadOnlyDictionary<string, string?> fields) =>
        string.Join('&', fields.Select(static field => $"{Uri.EscapeDataString(field.Key)}={Uri.EscapeDataString(field.Value ?? "")}"));

    private static Request CreateWebRequest(string address, string method, IReadOnlyDictionary<string, string?>? form, string? json, byte[]? raw, string? contentType)
    {
        if (method == "GET") return Request.Get(address);
        if (form is { Count: > 0 }) return Request.Post(address, Encode(form)).Header("Content-Type", "application/x-www-form-urlencoded");
        if (raw is not null) return Request.Of(method, address, raw).Header("Content-Type", string.IsNullOrEmpty(contentType) ? "application/octet-stream" : contentType);
        if (!string.IsNullOrEmpty(json)) return Request.Of(method, address, json).Header("Content-Type", string.IsNullOrEmpty(contentType) ? "application/json" : contentType);
        return Request.Of(method, address);
    }
}
