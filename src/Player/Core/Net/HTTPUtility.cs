using Engine.Base;
using Engine.Net;
using Engine.Scenes;

namespace Player.Core;

/// <summary>
/// Requests as the platform server and its like expect them. Each is a routine to be started on a component of the
/// caller; it calls back once, with the reply as it came or with a text that can be shown.
/// </summary>
public static partial class HTTPUtility
{
    private const string NotFound = "HTTP/1.1 404 Not Found";

    public static string userSession { get => SignedInUser.Current.Cookie; set => SignedInUser.Current.Cookie = value; }

    /// <summary>The form in which a caller wants the reply.</summary>
    public static class HandleType
    {
        public const string kHttpTEXT = "TEXT";
        public const string kHttpBYTE = "BYTE";
    }

    public static IEnumerator<IWait?> RequestGet(string url, Action<object>? callback, string dateType, string _token, Action<string>? errorCallBack)
    {
        using var request = Request.Get(url).Header("Content-Type", "application/json;charset=utf-8");
        if (userSession.Length > 0) request.Header("Cookie", userSession);
        Authorize(request, _token).Send();
        yield return request;
        Trace(request);
        if (request.Succeeded) Deliver(request, callback, dateType);
        else
        {
            Log.Error($"Request Error: {request.Error}");
            errorCallBack?.Invoke(Reason.Of(request));
        }
    }

    public static IEnumerator<IWait?> RequestPost(string url, string postData, Action<object>? callback, string dateType, string _token, Action<string>? failedCallBack, double seconds = 0)
    {
        var request = Authorize(Request.Post(url, postData).Header("Content-Type", "Application/json"), _token);
        return Post(seconds > 0 ? request.TimeOut(seconds) : request, callback, dateType, failedCallBack);
    }

    /// <summary>Sends what must arrive even if its sender, or the program, ends meanwhile.</summary>
    public static void PostOutliving(string url, string postData, string token, Action<object>? callback, Action<string>? failed) =>
        Authorize(Request.Post(url, postData).Header("Content-Type", "Application/json"), token).Outliving().Send(request =>
        {
            Trace(request);
            if (request.Succeeded) Deliver(request, callback, HandleType.kHttpTEXT);
            else failed?.Invoke(Reason.Of(request));
        });

    public static IEnumerator<IWait?> RequestPost(string url, byte[] postBytes, Action<object>? callback, string dateType, string _token, Action<string>? failedCallBack) =>
        Post(Authorize(Request.Post(url, postBytes).Header("Content-Type", "Application/json"), _token), callback, dateType, failedCallBack, "服务器当前不在线，或您的IP未在服务区域。");

    public static IEnumerator<IWait?> RequestPostWithoutData(string url, Action<object>? callback, string dateType, string _token, Action<string>? failedCallBack)
    {
        var request = Authorize(Request.Post(url).Header("Content-Type", "application/x-www-form-urlencoded"), _token);
        if (_token.Length > 0) request.Header("token", _token);
        return Post(request, callback, dateType, failedCallBack);
    }

    /// <param name="para">Pairs of a name, "=" and a value, joined by "&amp;".</param>
    /// <param name="fields">More of them, whose values may hold anything.</param>
    public static IEnumerator<IWait?> RequestPostWithFormData(string url, string para, Action<object>? callback, string dateType, string _token, Action<string>? failedCallBack,
        params (string Name, string Value)[] fields)
    {
        var form = Fill(new Form(), para, fields);
        return Post(Authorize(Request.Post(url, form), _token), callback, dateType, failedCallBack);
    }

    private static IEnumerator<IWait?> Post(Request request, Action<object>? callback, string dateType, Action<string>? failedCallBack,
        string missing = "网络连接失败，请检查网络，或联系管理员。")
    {
        using (request)
        {
            request.Send();
            yield return request;
            Trace(request);
            if (request.Succeeded) Deliver(request, callback, dateType);
            else failedCallBack?.Invoke(request.Error == NotFound ? missing : Reason.Of(request));
        }
    }

    private static Request Authorize(Request request, string token) => token.Length > 0 ? request.NoPage().Header("Authorization", token) : request.NoPage();

    /// <summary>Adds pairs to a form. A value may hold "=" itself; what has no "=" is a name without value.</summary>
    private static Form Fill(Form form, string pairs, (string Name, string Value)[] fields)
    {
        foreach (var pair in pairs.Split('&', StringSplitOptions.RemoveEmptyEntries))
        {
            var equals = pair.IndexOf('=');
            form.Add(equals < 0 ? pair : pair[..equals], equals < 0 ? "" : pair[(equals + 1)..]);
        }
        foreach (var (name, value) in fields) form.Add(name, value);
        return form;
    }

    private static void Deliver(Request request, Action<object>? callback, string dateType)
    {
        switch (dateType)
        {
            case HandleType.kHttpTEXT: callback?.Invoke(request.Text); break;
            case HandleType.kHttpBYTE: callback?.Invoke(request.Bytes); break;
            default: Log.Error("回调数据类型要么TEXT，要么BYTE."); break;
        }
    }

    /// <summary>Replies can hold names and tokens, so only their status and length are noted.</summary>
    private static void Trace(Request request) =>
        Log.Info($"{WebAddress.WithoutQuery(request.Address)} Status Code : {request.Status}, {request.Bytes.Length} bytes");
}
