using Engine.Base;
using Engine.Files;
using Engine.Scenes;

namespace Player.Core;

/// <summary>Requests by their path to a server that is not the platform: it has an address and a token of its own.</summary>
public static class GeneralWebRequestUtility
{
    private sealed class Server
    {
        public string Address = "", Token = "";
    }

    public static string hostUrl { get => Owners.Of<Server>().Address; set => Owners.Of<Server>().Address = value; }

    public static string token { get => Owners.Of<Server>().Token; set => Owners.Of<Server>().Token = value; }

    public static void SetHostUrl(string _hostUrl) => hostUrl = _hostUrl;

    public static void SetToken(string _token) => token = _token;

    /// <param name="withToken">Whether the server learns who asks.</param>
    public static void Request(Component component, string urlWithoutHostUrl, WebRequestUtility.MethodType method, object? _object, Action<object>? callBack, string dataType, bool withToken, Action<string>? failedCallBack) =>
        Request(component, urlWithoutHostUrl, method, method == WebRequestUtility.MethodType.Post ? Json.Write(_object) : "", callBack, dataType, withToken, failedCallBack);

    public static void Request(Component component, string urlWithoutHostUrl, WebRequestUtility.MethodType method, string jsonString, Action<object>? callBack, string dataType, bool withToken, Action<string>? failedCallBack)
    {
        var (address, shown) = (WebRequestUtility.CombineHostUrlAndRelativeUrl(hostUrl, urlWithoutHostUrl), withToken ? token : "");
        if (method == WebRequestUtility.MethodType.GET) component.StartRoutine(HTTPUtility.RequestGet(address, callBack, dataType, shown, failedCallBack));
        if (method == WebRequestUtility.MethodType.Post) component.StartRoutine(HTTPUtility.RequestPost(address, jsonString, callBack, dataType, shown, failedCallBack));
    }
}
