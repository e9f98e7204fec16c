namespace Player.Core;

/// <summary>Requests to the platform server by their path.</summary>
public static partial class WebRequestUtility
{
    /// <summary>The request server's address; empty until the settings are in force.</summary>
    public static string hostUrl = "";

    /// <summary>What the server gave at sign-in and wants to see with every request; empty while nobody is signed in.</summary>
    public static string token = "";
}
