namespace Player.Core;

/// <summary>Requests as the platform server and its like expect them.</summary>
public static partial class HTTPUtility
{
    /// <summary>A cookie for GET requests; none is sent while it is empty.</summary>
    public static string userSession = "";
}
