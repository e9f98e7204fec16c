using Engine.Files;
using Engine.Scenes;

namespace Player.Core;

/// <summary>Requests to the platform server by their path.</summary>
public static class WebRequestUtility
{
    public enum MethodType { GET = 0, Post = 1 }

    /// <summary>The request server that is asked; empty until the settings are in force.</summary>
    public static string hostUrl { get => SignedInUser.Current.Server; set => SignedInUser.Current.Server = value; }

    public static string token { get => SignedInUser.Current.Token; set => SignedInUser.Current.Token = value; }

    /// <summary>Joins two parts with exactly one "/" between them, and takes out blanks and line breaks.</summary>
    public static string CombineHostUrlAndRelativeUrl(string hostUrl, string relativeUrl)
    {
        var joined = (hostUrl.EndsWith('/'), relativeUrl.StartsWith('/')) switch
        {
            (true, true) => hostUrl + relativeUrl[1..],
            (false, false) => $"{hostUrl}/{relativeUrl}",
            _ => hostUrl + relativeUrl,
        };
        return string.Concat(joined.Where(sign => sign is not ('\n' or ' ' or '\t' or '\r')));
    }

    /// <summary>Sends a record as JSON, or asks for something, with the address and token in force now.</summary>
    public static void Request(Component component, string urlWithoutHostUrl, MethodType method, object? _object, Action<object>? callBack, string dataType, Action<string>? failedCallBack) =>
        Request(component, urlWithoutHostUrl, method, method == MethodType.Post ? Json.Write(_object) : "", callBack, dataType, failedCallBack);

    /// <param name="seconds">After so long a POST is given up; 0 for as long as the server is not silent.</param>
    public static void Request(Component component, string urlWithoutHostUrl, MethodType method, string jsonString, Action<object>? callBack, string dataType, Action<string>? failedCallBack, double seconds = 0)
    {
        var address = CombineHostUrlAndRelativeUrl(hostUrl, urlWithoutHostUrl);
        if (method == MethodType.GET) component.StartRoutine(HTTPUtility.RequestGet(address, callBack, dataType, token, failedCallBack));
        if (method == MethodType.Post) component.StartRoutine(HTTPUtility.RequestPost(address, jsonString, callBack, dataType, token, failedCallBack, seconds));
    }
}
